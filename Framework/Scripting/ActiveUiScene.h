#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Graphics/Widgets/BaseButton.h"

#include <vector>

class CAssetBag;

// What scripts act on: where they put their objects, who hears of their buttons, and the functions they want called.
// A scripted screen has one and makes it the host's active one before it calls into its script.
struct ActiveUiScene
{
    struct SCallback
    {
        int reference; // to a function, in the Lua registry; the scene's own
        CTrackedPointer<CBaseButton> button;
    };

    ActiveUiScene() = default;
    ActiveUiScene(const ActiveUiScene&) = delete;
    ActiveUiScene& operator=(const ActiveUiScene&) = delete;
    virtual ~ActiveUiScene(); // the host turns to the empty scene

    CBasePositionableObject* root = nullptr;
    std::vector<CTrackedPointer<CBaseButton>> inputObjects;
    IButtonDelegate* buttonDelegate = nullptr;
    CAssetBag* assetBag = nullptr;
    std::vector<SCallback> callbacks;
};
