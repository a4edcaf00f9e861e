#pragma once

#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class IButtonDelegate;
class ITransitionLoader;
struct SSpriteInfo;

// What the common popups are given when they open. The opener builds a record on its stack; the popup copies what it
// keeps. Nothing here is owned.

struct SConfirmationScreenData : IScreenData
{
    IButtonDelegate* listener = nullptr; // told of the chosen button after the popup has closed
    std::string bodyText;
    std::string titleText;
    int32_t buttonSet = 0; // 0: "ConfirmNo" and "ConfirmYes"; 1: "ConfirmOk"; else none
    CVec2 buttonOrigin;
    CVec2 bodyTextOffset;
};

// The same with labels of its own.
struct SGenericConfirmationScreenData : IScreenData
{
    IButtonDelegate* listener = nullptr;
    std::string bodyText;
    std::string titleText;
    std::string yesLabel;
    std::string noLabel;
    std::string extraLine;
    std::string noName = "GenericConfirmNo";
    std::string yesName = "GenericConfirmYes";
};

struct SAlertScreenData : IScreenData
{
    int32_t titleTextId = 0;
    int32_t bodyTextId = 0;
};

struct SInfoBoxPopUpData : IScreenData
{
    int32_t titleTextId = 0; // the numbers count where the texts are empty
    std::string navButtonName = "Close";
    int32_t bodyTextId = 0;
    CRGBA bodyTextColour = c_White;
    bool showExtraButton = false;
    std::string extraButtonText;
    IButtonDelegate* extraButtonDelegate = nullptr; // after the popup itself
    std::string extraButtonName;
    CVec2 extraButtonPosition;
    CBasePositionableObject* ExtraIcon = nullptr; // this one or several, not both
    std::vector<CBasePositionableObject*> vectorExtraIcons;
    uint32_t bodyWrapWidth = 0; // 0: the popup's own
    float bodyTextHeight = 0.0f;
    CVec2 bodyTextOffset;
    SPRITE_ALIGNMENT bodyAlignment = SA_CENTRE;
    std::string titleText;
    std::string bodyText;
    std::vector<std::string> textures; // to load before it opens
};

struct STransitionScreenData : IScreenData
{
    mutable std::unique_ptr<CBaseScreen> nextScreen; // the transition takes it
    std::shared_ptr<const IScreenData> nextScreenData;
    float nextScreenDepth = 6.0f;
    ITransitionLoader* loader = nullptr;
    float loaderTimeout = -1.0f; // seconds; none unless above 0
    bool closeOtherScreens = true;
    uint32_t addFlags = 0; // CBaseScreen::eAddOptions
};
