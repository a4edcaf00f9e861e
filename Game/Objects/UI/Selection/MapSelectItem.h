#pragma once

// The widgets of the track selection. They decide nothing: the screen tells a card whether it is locked and which
// medals it has, and the statistics panel shows what the screen has counted.

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Game/Objects/UI/MedalRow.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <array>

class CCompoundSprite;
class CSparkleBurst;
class CSprite;
class CTextObject;
class CTexture;
class CTrackBadges;
struct CGameSystemPointers;

// The card of one track: its picture in a frame, six medals on pins, a padlock while it is locked. It shrinks with its
// distance from the middle of its scroller. The small preview stands in until the screen has loaded the thumbnail.
class CMapSelectItem : public CBaseScrollerItem
{
public:
    enum eMedalSet : int32_t
    {
        MEDALS_NORMAL = 0, // or co-op
        MEDALS_MASTERY = 1
    };

    // Either cell may be null.
    CMapSelectItem(CGameSystemPointers* systems, SSpriteInfo* placeholderInfo, SSpriteInfo* thumbInfo,
                   SMapSelectInfo info, bool coop, const std::string& borderName);
    ~CMapSelectItem() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;

    // The text tells a locked card's player how to open it.
    void SetLocked(bool locked, const std::string& unlockText = "");
    bool IsLocked() const { return m_locked; }
    void WobblePadlock() { m_wobbleTime = 0.0f; }
    // The card takes it. It fades as the card gains focus.
    void SetOverlay(CSprite* overlay);
    void DrawOverlay();
    void ShowMasteryBanner(bool shown);

    // Hides the medals of the set that it leaves.
    void SetMedalSet(eMedalSet set);
    void ShowMedals(int32_t medalMask);
    void HideMedals(); // with their pins
    void SwingMedals(float degrees);
    // A queued medal is unseen until the reveal lets it pop in.
    void QueueMedalReveal(int32_t medal);
    void StartMedalReveal();

    bool IsWrapped() const;
    void Unwrap();

    const SMapSelectInfo& GetInfo() const { return m_info; }
    CTrackBadges& GetBadges() const { return *m_badges; }
    CTexture* GetThumbnailTexture() const; // null without a thumbnail

    float focus = 1.0f;   // 0 to 1: enlarges the card
    bool centred = false; // the pointer is down on it, in the middle of the scroller
    bool isNew = false;

private:
    CSprite* AddSprite(CBasePositionableObject& parent, const char* sheet, const std::string& cell, CVec2 place);
    void CreatePictures(SSpriteInfo* placeholderInfo, SSpriteInfo* thumbInfo, CVec2 size);
    void CreateMedals();
    void AdvanceMedalReveal();
    void FadePresent();
    void ScaleByDistance();
    void FadeOverlay();
    void AdvanceWobble(float frameTime);

    CGameSystemPointers* m_systems;
    SMapSelectInfo m_info;
    bool m_coop;
    bool m_locked = false;

    CBasePositionableObject* m_frontLayer; // drawn only in view
    CBasePositionableObject* m_backLayer;
    CTrackBadges* m_badges = nullptr;
    CSprite* m_mapImage = nullptr;
    CSprite* m_placeholder = nullptr;
    CSprite* m_flames = nullptr;
    CSprite* m_masteryBanner = nullptr;
    CSprite* m_padlock = nullptr;
    CTextObject* m_titleText = nullptr;
    CCompoundSprite* m_present = nullptr;
    CSprite* m_overlay = nullptr;
    float m_overlayAlpha = -1.0f;

    CMedalRow* m_medalRow = nullptr;
    // By column and eMedalSet; a co-op card has no mastery medal.
    std::array<std::array<CSprite*, 2>, CMedalRow::c_columns> m_medals = {};
    eMedalSet m_medalSet;
    std::vector<CSprite*> m_revealMedals;
    TransitionSlot m_reveal;
    bool m_revealStarted = false;
    bool m_revealBurstDone = false;
    std::unique_ptr<CSparkleBurst> m_sparkles; // made for the first reveal

    TransitionSlot m_presentFade;
    bool m_unwrapping = false;
    float m_wobbleTime;
    bool m_wobbleRising = true;
};
