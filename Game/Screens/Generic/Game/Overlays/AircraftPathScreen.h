#pragma once

#include "Game/Screens/Generic/Game/Overlays/AimingOverlay.h"

class CAircraft;
class CReticule;

// The player says where a helicopter flies: the two ends of its patrol, or the one point that it holds.
class CAircraftPathScreen : public CAimingOverlay
{
public:
    enum eStep : int32_t
    {
        STEP_PATROL_START = 0,
        STEP_PATROL_END = 1,
        STEP_SINGLE_POINT = 2
    };

    explicit CAircraftPathScreen(CGameSystemPointers* systems);
    ~CAircraftPathScreen() override;

    void Init(const IScreenData* data) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;

private:
    static constexpr CVec2 c_notChosen = {-100.0f, -100.0f}; // off the screen

    void OnTowerRemoved(const CBaseTower* tower) override;
    void HandlePoint(bool released, const SGameTime& time, CVec2 point);
    void StartPatrol();

    CTrackedPointer<CAircraft> m_aircraft;
    std::unique_ptr<CReticule> m_reticule;
    CVec2 m_firstPoint = c_notChosen;
    CVec2 m_secondPoint = c_notChosen;
    int32_t m_step = STEP_PATROL_START;
};
