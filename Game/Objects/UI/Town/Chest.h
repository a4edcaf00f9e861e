#pragma once

#include "Framework/BaseApplication/AssetBag.h"
#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/UI/WidgetKit.h"

class CTextObject;

// The town's chest, which opens once in a day of the machine's calendar. Its stage file shows it shut at the start and
// open at the end. While it is empty the button is disabled.
class CChest : public CCompoundSpriteButton
{
public:
    CChest(SCompoundSprite* definition, CGameSystemPointers* systems, float textScale, float labelOffset);
    ~CChest() override { DeleteChildren(); }

    // Grants today's reward. Only while it is enabled; the caller saves the profile.
    CGameRewardData OpenReward();

    void Draw(bool) override { CCompoundSprite::Draw(true); }
    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;
    void OnDeleteChildren() override;

private:
    void AddLabels(float textScale, float labelOffset);
    void Refresh();

    CGameSystemPointers* m_systems;
    CAssetBag m_assetBag;
    CCompoundSprite* m_stars = nullptr; // these are children
    CBasePositionableObject* m_nameLabel = nullptr;
    CTextObject* m_chestLabel = nullptr;
    TransitionSlot m_labelTransition;
};
