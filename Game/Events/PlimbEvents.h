#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Math/Vec2.h"

class CPlimb;

// What happens to Plimbs. All are sent at once; the Plimb is valid until the Plimb manager's next update.
class CBasePlimbEvent : public IEvent
{
public:
    explicit CBasePlimbEvent(CPlimb* plimb_) : plimb(plimb_) {}

    CPlimb* plimb;
};

// It stands at its start. Not sent for children, nor for what a Plimb regrows into.
class CPlimbSpawnedEvent : public CBasePlimbEvent
{
public:
    using CBasePlimbEvent::CBasePlimbEvent;
};

class CPlimbEscapedEvent : public CBasePlimbEvent
{
public:
    using CBasePlimbEvent::CBasePlimbEvent;
};

// One for each layer. The children exist, but are not on the path yet.
class CPlimbPoppedEvent : public CBasePlimbEvent
{
public:
    CPlimbPoppedEvent(CPlimb* plimb_, CPlimb* firstChild_, bool destroyed_)
        : CBasePlimbEvent(plimb_), firstChild(firstChild_), destroyed(destroyed_)
    {
    }

    CPlimb* firstChild; // null without children
    bool destroyed;     // with all that was inside it: the pop is worth the type's whole RBE
};

// Of bosses and the golden Plimb only.
class CPlimbDamagedEvent : public CBasePlimbEvent
{
public:
    CPlimbDamagedEvent(CPlimb* plimb_, bool applied_, float amount_)
        : CBasePlimbEvent(plimb_), applied(applied_), amount(amount_)
    {
    }

    bool applied; // false: it is immune to the type
    float amount;
};

class CPlimbUpgradedEvent : public CBasePlimbEvent
{
public:
    CPlimbUpgradedEvent(CPlimb* plimb_, CPlimb* newPlimb_) : CBasePlimbEvent(plimb_), newPlimb(newPlimb_) {}

    CPlimb* newPlimb; // null when the type has no definition
};

// A projectile glances off the armoured boss.
class CPlimbSparkEvent : public CBasePlimbEvent
{
public:
    CPlimbSparkEvent(CPlimb* plimb_, CVec2 point_, float angle_) : CBasePlimbEvent(plimb_), point(point_), angle(angle_)
    {
    }

    CVec2 point;
    float angle; // degrees
};

// A shredder lets go of what it could not pop.
class CPlimbLeftStoreEvent : public CBasePlimbEvent
{
public:
    using CBasePlimbEvent::CBasePlimbEvent;
};

// A boss throws a fireball at a tower.
class CPlimbStunProjectileEvent : public CBasePlimbEvent
{
public:
    CPlimbStunProjectileEvent(CPlimb* plimb_, CVec2 from_, CVec2 to_) : CBasePlimbEvent(plimb_), from(from_), to(to_) {}

    CVec2 from;
    CVec2 to;
};
