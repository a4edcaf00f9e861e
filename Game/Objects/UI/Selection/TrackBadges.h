#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CBossTrailEmitter;
class CCompoundSprite;
class CPoppingObject;
class CRewardCycleManager;
class CSprite;
class CTextObject;
struct CGameSystemPointers;
struct CMonkeyTeamInfo;
struct CPreferredMonkeyInfo;

// What the timed events put on a track's card: the collectible's and the hunt's badge in its upper corners, and at most
// one banner across it. A banner has a compact form, for when the card needs the room.
class CTrackBadges : public CBasePositionableObject
{
public:
    CTrackBadges(CGameSystemPointers* systems, std::string track, CVec2 cardSize);
    ~CTrackBadges() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;

    // Asks the profile whether the track has the two badges now; the next two show those that it has.
    void ShowEventBadge();
    void SetHighlighted(bool on);
    void ShowPlimbHunt(bool on);
    bool HasCollectibleBadge() const { return m_hasCollectibleBadge; }
    bool HasPlimbHuntBadge() const { return m_hasPlimbHuntBadge; }

    // Null takes that event's banner away, and leaves another's.
    void ShowPreferredMonkeyBadge(const CPreferredMonkeyInfo* info);
    void ShowMonkeyTeamBadge(const CMonkeyTeamInfo* info);
    void ShowCycleBanner(const CRewardCycleManager* manager, bool completed);
    void SetCompact(bool compact);

    void UpdateTimers(); // once a second is enough

private:
    enum class eBanner
    {
        None,
        Preferred,
        Team,
        Cycle
    };

    CPoppingObject* AddBadge();
    CVec2 GetCorner(const CSprite& badge) const;
    void CreateCollectibleBadge(const std::string& sheet, const std::string& cell);
    void CreatePlimbHuntBadge(const std::string& plimbType);
    void UpdateCollectibleTimer();

    bool BeginBanner(eBanner kind, bool wanted);
    CBasePositionableObject& AddTeamBanner(const char* icon, unsigned int title, const char* file, float x);
    CTextObject* AddText(CBasePositionableObject& parent, const std::string& text, CVec2 place, float scale,
                         CRGBA colour);
    void AddMultiplier(CBasePositionableObject& banner, float multiplier, CVec2 place);
    void AddBonusBuilding(CBasePositionableObject& banner, const std::string& building, float bonus, float x);

    CGameSystemPointers* m_systems;
    std::string m_track;
    CVec2 m_cardSize;

    CBasePositionableObject* m_fullAnchor;
    CBasePositionableObject* m_compactAnchor;
    eBanner m_banner = eBanner::None;
    const CRewardCycleManager* m_cycleManager = nullptr; // these three count with the cycle's banner
    CTextObject* m_cycleText = nullptr;
    bool m_cycleCompleted = false;

    CPoppingObject* m_collectibleBadge = nullptr;
    CPoppingObject* m_collectibleTextHolder = nullptr;
    CCompoundSprite* m_collectibleFlare = nullptr;
    CSprite* m_collectibleIcon = nullptr;
    CTextObject* m_collectibleText = nullptr;
    TransitionSlot m_collectiblePulse;
    bool m_hasCollectibleBadge = false;
    bool m_collectibleRotates = false; // its tracks begin and end by the clock, not with the day
    bool m_highlighted = false;

    CPoppingObject* m_plimbHuntBadge = nullptr;
    CCompoundSprite* m_plimbHuntCompound = nullptr;
    CBossTrailEmitter* m_plimbHuntEmitter = nullptr;
    bool m_hasPlimbHuntBadge = false;
};

// A tower's or an agent's face in a small box. It makes the parent's last child.
CSprite* AddTowerBox(CBasePositionableObject& parent, const CGameSystemPointers& systems, const std::string& tower,
                     CVec2 place);
// Where the thing of that index stands in a row around 0.
float GetPlaceInRow(size_t index, size_t count, float spacing);
