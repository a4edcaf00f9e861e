#pragma once

#include "Game/Objects/Weapons/WeaponTask.h"

#include <string>

class CAircraft;

// Gives the tower one more aircraft. It flies a shape around a point, a route of its own, or runs at Plimbs.
class CLaunchAircraftTask : public CWeaponTask
{
public:
    // A waypoint is drawn from within it. In the file: [[minX, maxX], [minY, maxY]].
    struct SWaypointBox
    {
        float minX = 0.0f;
        float maxX = 0.0f;
        float minY = 0.0f;
        float maxY = 0.0f;
    };

    explicit CLaunchAircraftTask(CWeaponFactory* factory) : CWeaponTask(factory, TASK_LAUNCH_AIRCRAFT) {}

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;

    std::string Aircraft;     // the tower definition, with its extension
    int32_t MaxAircraft = -1; // of the tower at a time; -1 is no limit
    bool ResetToIdle = false; // the weapon skips its cooldown

    int32_t PathIndex = 0; // the flight shape
    CVec2 PathOrigin;
    bool HasPathOrigin = false; // else the shape lies around the fire point
    bool EvenlySpace = false;
    std::vector<SWaypointBox> Path;
    bool HasPath = false;
    bool UseTargetPath = false; // strafing runs

private:
    bool Launch();
    void Attach(CAircraft& aircraft);
    std::vector<CVec2> DrawWaypoints() const;
    void SpaceEvenly(CAircraft& aircraft) const;
};
