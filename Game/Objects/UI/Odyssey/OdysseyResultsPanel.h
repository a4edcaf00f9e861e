#pragma once

#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <string>
#include <vector>

class CBuildingName;
class CFont;
class CSprite;
class CTextObject;
struct CGameSystemPointers;

// One reward of a trek. Once started it flies to its place, sparkles, counts its amount up and pulses.
class COdysseyRewardItem : public CBasePositionableObject
{
public:
    // It takes the icon. The format has one place for an integer. Without a sparkle it makes no sound either.
    COdysseyRewardItem(CTransitions* transitions, CSprite* icon, const std::shared_ptr<CFont>& font, int32_t amount,
                       std::string format, SSpriteInfo* sparkle, const CRGBA& colour);
    ~COdysseyRewardItem() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    void Draw(bool drawChildren) override;
    void OnDeleteChildren() override { m_icon = nullptr; }

    // From where it is now.
    void SetFlightTarget(CVec2 target);
    // Only the first call of these two counts.
    void Start();
    void Dismiss();
    bool IsDone() const { return m_flight.IsFinished() && m_shownAmount == m_targetAmount; }
    bool IsGone() const { return m_dismissed && m_dismissal.IsFinished(); }

private:
    void CountUp();
    void Arrive();

    CSprite* m_icon; // null once the children are gone
    CTextObject* m_text;
    TransitionSlot m_popIn;
    TransitionSlot m_flight;
    TransitionSlot m_pulse;
    TransitionSlot m_bump;
    TransitionSlot m_dismissal;
    CSparkleBurst m_sparkles;
    CCubicBezierCurve m_curve;
    const std::string m_format;
    const int32_t m_targetAmount;
    int32_t m_shownAmount = 0;
    bool m_started = false;
    bool m_arrived = false;
    bool m_dismissed = false;
};

// What the chosen path of a trek pays, handed out tile by tile:  started -> finished -> a tap -> closed.
class COdysseyResultsPanel : public CBasePositionableObject
{
public:
    // The tiles set out from the offset, and line up below it.
    COdysseyResultsPanel(CGameSystemPointers* systems, std::shared_ptr<CFont> font, CVec2 tileOffset);
    ~COdysseyResultsPanel() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override;
    void DismissOnTap();

    const std::vector<COdysseyRewardItem*>& GetTiles() const { return m_tiles; }

    bool started = false;
    bool finished = false;
    bool closed = false;

private:
    void CreateXPLabel(uint32_t xp);
    void CreateTiles();
    void AddAgentTile(uint64_t type, uint32_t count);
    void AddRewardTile(const char* sheet, const std::string& cell, uint32_t amount, const char* format,
                       const CRGBA& colour);
    void HandOutTiles(const SGameTime& time);

    CGameSystemPointers* const m_systems;
    const std::shared_ptr<CFont> m_font;
    const CVec2 m_tileOffset;
    size_t m_tileCount = 0; // places in the row; that of a reward without a picture stays empty
    std::vector<COdysseyRewardItem*> m_tiles;
    CBuildingName* m_xpLabel = nullptr;
};
