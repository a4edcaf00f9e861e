#pragma once

#include "Game/Objects/UI/Odyssey/OdysseyKit.h"

#include <optional>

class CFont;
class COdysseyManager;
class COdysseyPathDisplay;
class CSprite;
class CTextObject;
struct CGameSystemPointers;

// The chosen path of the loaded trek, and how it stands. It belongs in the middle of the screen; its owner draws the
// header layer right after it. Islands and rewards are unseen until PlayPopInAnimation.
class COdysseyInfoPanel : public CBasePositionableObject
{
public:
    COdysseyInfoPanel(CGameSystemPointers* systems, std::shared_ptr<CFont> titleFont, std::shared_ptr<CFont> bodyFont,
                      bool animateShipArrival);
    ~COdysseyInfoPanel() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_pathDisplay = nullptr; }
    void HandleInput(const SGameTime& time);
    void Relayout();

    // After a change of the path: the one, then the other.
    void CreatePathDisplay();
    void RefreshPathInfo();

    void PlayPopInAnimation();
    void PlayPopOutAnimation();
    bool IsAnimating() const;
    // What is said once the path is won. It fades in only once.
    void FadeInStatusMessage(bool delayed);

    CBasePositionableObject& GetHeaderLayer() const { return *m_headerLayer; }
    CBasePositionableObject& GetPathLayer() const { return *m_pathLayer; }
    COdysseyPathDisplay& GetPathDisplay() const { return *m_pathDisplay; }

    bool dragEnabled = true;
    bool rewardsHidden = false;
    bool scrolledFar = false;

private:
    int32_t GetPath() const;
    float GetPathWidth() const;
    CTextObject* AddText(const std::shared_ptr<CFont>& font, float y, const std::string& text = "");
    void CreateHeader();
    void CreateMedal();
    void CreateStatusTexts();
    void RefreshProgressTexts();
    void RefreshTimeTexts();
    void CreateCompletionRewards();
    void PlayPop(CStaggeredPop::eDirection direction);
    void ScrollPathLayer(float distance);

    CGameSystemPointers* const m_systems;
    const COdysseyManager& m_odyssey;
    const std::shared_ptr<CFont> m_titleFont;
    const std::shared_ptr<CFont> m_bodyFont;
    const bool m_animateShipArrival;

    CBasePositionableObject* const m_pathLayer; // its x is how far it was dragged
    CCompoundSprite* m_sea = nullptr;
    COdysseyPathDisplay* m_pathDisplay = nullptr; // null once the children are gone

    const OwnedTree<> m_headerLayer; // the rest hangs below it
    CCompoundSprite* m_sundial = nullptr;
    CCompoundSprite* m_border = nullptr;
    CCompoundSprite* m_medal = nullptr;
    CBasePositionableObject* m_rewardHolder = nullptr;
    CTextObject* m_titleText = nullptr;
    CTextObject* m_timeText = nullptr;
    CTextObject* m_progressText = nullptr; // these four only for a path that was not won when the panel was made
    CTextObject* m_livesText = nullptr;
    CSprite* m_livesIconLeft = nullptr;
    CSprite* m_livesIconRight = nullptr;
    CTextObject* m_messageText = nullptr; // only for one that was

    CStaggeredPop m_pop; // of the rewards and the medal
    TransitionSlot m_messageFade;
    int64_t m_shownSecond = -1;
    std::optional<float> m_lastTouchX; // while it is dragged
    bool m_dragReleaseHandled = true;
    bool m_waitingForNextOdyssey = false;
};
