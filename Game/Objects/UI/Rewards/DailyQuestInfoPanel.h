#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <string>
#include <vector>

class CBuildingName;
class CCompoundSprite;
class CDailyQuest;
class CFont;
class CScissorObject;
class CSprite;
class CSpriteButton;
class CTextObject;
class IButtonDelegate;
struct CGameSystemPointers;

// One daily quest in a window of 380 x 88: its texts, progress, cup and rewards, and the button that collects them.
//
// Collecting stamps the rewards and the button's tick one after the other. When the claim has retired the quest, the
// window then bounces, its parts shrink away, and those of `pendingQuest` grow in their place.
class CDailyQuestInfoPanel : public CBasePositionableObject
{
public:
    // The delegate hears of the button, and calls Collect on the panel whose button has that name.
    CDailyQuestInfoPanel(CTransitions* transitions, CDailyQuest* quest, const std::shared_ptr<CFont>& titleFont,
                         const std::shared_ptr<CFont>& bodyFont, IButtonDelegate* delegate,
                         CGameSystemPointers* systems);
    ~CDailyQuestInfoPanel() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    // A popup grows its content with the flag set and shrinks it without: the texts come and go with it.
    void SetUniformScale(float scale, bool allowNegative = false) override;
    void OnDeleteChildren() override { m_collectButton = nullptr; }

    void AnimateTexts(bool show, float scale, float delay);
    void RefreshQuest();
    void ShowProgress();
    void UpdateCollectButton();
    void UpdateTimeLeft();
    void Collect();

    std::string GetCollectButtonName() const;
    CDailyQuest* GetQuest() const { return m_quest; }

    CDailyQuest* pendingQuest = nullptr; // shown as soon as the panel is at rest

private:
    struct SStamp
    {
        CBasePositionableObject* object;
        TransitionSlot scale;
    };

    CBuildingName* AddText(CBasePositionableObject& parent, const std::shared_ptr<CFont>& font, CVec2 place,
                           const CRGBA& colour);
    void CreateTexts();
    void CreateFillBar();
    void CreateCup();
    void CreateCollectButton(IButtonDelegate* delegate);

    void ShowTexts();
    void ShowCup();
    void BuildRewardIcons();
    CBasePositionableObject* CreateRewardIcon(const std::string& iconName, const std::string& text,
                                              const std::string& prefixIcon) const;

    void AdvanceFade();
    void AdvanceStamps();
    void StartBounce();
    void AdvanceBounce();

    CGameSystemPointers* m_systems;
    CTransitions* m_transitions;
    std::shared_ptr<CFont> m_titleFont;
    std::shared_ptr<CFont> m_bodyFont;
    CDailyQuest* m_quest;

    CCompoundSprite* m_window = nullptr; // these hang below the panel
    CBasePositionableObject* m_contentRoot = nullptr;
    CBasePositionableObject* m_rewardRoot = nullptr;
    CBasePositionableObject* m_fillRoot = nullptr;
    CScissorObject* m_fillScissor = nullptr;
    CBuildingName* m_titleText = nullptr;
    CBuildingName* m_descriptionText = nullptr;
    CBuildingName* m_progressText = nullptr;
    CBuildingName* m_timeLeftText = nullptr;
    CCompoundSprite* m_completeFlare = nullptr;
    CCompoundSprite* m_cup = nullptr;
    CSpriteButton* m_collectButton = nullptr; // null once the children are gone
    CTextObject* m_collectLabel = nullptr;
    CSprite* m_collectIcon = nullptr;
    std::vector<CBasePositionableObject*> m_rewardIcons;

    float m_fillWidth = 0.0f;
    TransitionSlot m_bounce;
    TransitionSlot m_fade;
    std::vector<SStamp> m_stamps; // those of a collect that have not landed; the tick's is the last
    bool m_partsHiding = false;
    bool m_collecting = false;
};
