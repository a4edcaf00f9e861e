#pragma once

// Rows of a CDynamicScroller, made of objects that their screen has built and placed. A row takes the objects, and
// decides which of them show and in what order.

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Framework/Steam/AchievementScoreInterface.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <initializer_list>

class CSprite;
struct CGameSystemPointers;

// A row with a player's picture. A placeholder stands in while there is none, or it is still loading.
class CAvatarScrollerItem : public CBaseScrollerItem
{
public:
    ~CAvatarScrollerItem() override { DeleteChildren(); }
    void OnDeleteChildren() override { m_root = nullptr; }

protected:
    CAvatarScrollerItem(CBasePositionableObject* root, CBasePositionableObject* placeholder, CSprite* avatar);
    void AddToRoot(std::initializer_list<CBasePositionableObject*> objects); // those that are not null
    void SwapAvatar();

    CBasePositionableObject* m_root; // null once the children are gone
    CBasePositionableObject* m_placeholder;
    CSprite* m_avatar;
};

class CChallengeScrollerItem : public CAvatarScrollerItem
{
public:
    CChallengeScrollerItem(CBasePositionableObject* root, SChallengeInfo challenge,
                           CBasePositionableObject* placeholder, CSprite* avatar, CBasePositionableObject* extraA,
                           CBasePositionableObject* extraB);
    void Draw(bool drawChildren) override;

    const SChallengeInfo challengeInfo;
};

class CFriendScrollerItem : public CAvatarScrollerItem
{
public:
    CFriendScrollerItem(CBasePositionableObject* root, SPlayerInfo player, CBasePositionableObject* placeholder,
                        CSprite* avatar, CBasePositionableObject* checkBox, CBasePositionableObject* tick,
                        CBasePositionableObject* label);
    void Draw(bool drawChildren) override;
    // A point of the screen, which must lie inside the check box, not on its edge.
    void ToggleIfHit(float x, float y);

    const SPlayerInfo friendInfo;
    bool selected = false;

private:
    CBasePositionableObject* m_checkBox;
    CBasePositionableObject* m_tick;
    CBasePositionableObject* m_label;
};

// Cut off at the edges of its scroller.
class CLeaderboardScrollerItem : public CAvatarScrollerItem
{
public:
    CLeaderboardScrollerItem(CBasePositionableObject* root, CBasePositionableObject* extraB,
                             CBasePositionableObject* placeholder, CSprite* avatar, CBasePositionableObject* extraC,
                             CBasePositionableObject* extraD, CBasePositionableObject* extraA, int32_t first,
                             int32_t second);
    void Draw(bool drawChildren) override;

    const int32_t firstValue; // both are the screen's
    const int32_t secondValue;
};

class CObjectScrollerItem : public CBaseScrollerItem
{
public:
    explicit CObjectScrollerItem(CBasePositionableObject* object);
    ~CObjectScrollerItem() override { DeleteChildren(); }

    void Draw(bool drawChildren) override;
    void OnDeleteChildren() override { m_object = nullptr; }

    bool clipToScroller = false;

private:
    CBasePositionableObject* m_object;
};

// Its icon either sparkles all the time, or beats every few seconds with a burst.
class CTowerLevelUpScrollerItem : public CObjectScrollerItem
{
public:
    // Bursts appear this far from the sparkles' target; continuous sparkles right on it.
    static constexpr CVec2 c_burstOffset = {55.0f, -45.0f};

    // What pulses may be null. It and the target hang in the object.
    CTowerLevelUpScrollerItem(const CGameSystemPointers& systems, CTransitions* transitions,
                              CBasePositionableObject* object, CBasePositionableObject* pulseObject,
                              bool continuousSparkles, CBasePositionableObject* sparkleTarget);

    void StartSparkles();
    void Process(const SGameTime& time) override;
    void Draw(bool drawChildren) override;

private:
    const CGameSystemPointers& m_systems;
    TransitionSlot m_pulse;
    CTrackedPointer<CBasePositionableObject> m_pulseObject;
    CTrackedPointer<CBasePositionableObject> m_sparkleTarget;
    bool m_continuousSparkles;
    CBasePositionableObject m_sparkleAnchor; // the particles hang in it
    std::unique_ptr<CSparkleBurst> m_sparkles;
};

// Bit 0 mirrors x, bit 1 y.
CVec2 FlipFlagsToScale(uint32_t flags);
