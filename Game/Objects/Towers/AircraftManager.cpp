#include "Game/Objects/Towers/AircraftManager.h"

#include "Framework/Math/Angles.h"
#include "Game/Objects/Paths/SparseGraph.h"

#include <initializer_list>

namespace
{

constexpr CVec2 c_hoverOffset = {0.0f, -15.0f}; // where a new helicopter waits, from its pad

struct SLoop
{
    CVec2 centre;
    float radius;
    float startAngle; // degrees
    float turn;       // 1 is clockwise, -1 the other way
};

SGraphNode MakeFlightShape(std::initializer_list<SLoop> loops)
{
    constexpr int c_pieces = 200;
    SGraphNode shape;
    for (const SLoop& loop : loops)
        for (int i = 0; i <= c_pieces; ++i)
        {
            const float degrees = loop.startAngle + loop.turn * 360.0f * float(i) / c_pieces;
            shape.points.push_back(loop.centre + loop.radius * UnitVector(ToRadians(degrees)));
        }
    return shape;
}

void HoverOverPad(CBaseTower& tower)
{
    if (CAircraft* aircraft = tower.AsAircraft())
        aircraft->SetFollowPoint(aircraft->GetXY() + c_hoverOffset);
}

} // namespace

CAircraftManager::CAircraftManager() : FlightShapes(std::make_unique<CSparseGraph>())
{
    ShowBuildSpinner = false;
    FlightShapes->AddNode(MakeFlightShape({{{0.0f, -0.5f}, 0.5f, 90.0f, -1.0f}, {{0.0f, 0.5f}, 0.5f, 270.0f, 1.0f}}));
    FlightShapes->AddNode(MakeFlightShape({{{0.5f, 0.0f}, 0.5f, 180.0f, -1.0f}, {{-0.5f, 0.0f}, 0.5f, 0.0f, 1.0f}}));
    FlightShapes->AddLink(FLIGHT_SHAPE_UPRIGHT_EIGHT, FLIGHT_SHAPE_UPRIGHT_EIGHT, 0, 1);
    FlightShapes->AddNode(MakeFlightShape({{{0.0f, 0.0f}, 0.75f, 0.0f, 1.0f}}));
}

// The aircraft go before the shapes that their routes point to.
CAircraftManager::~CAircraftManager()
{
    CTowerManager::DeleteAll();
}

void CAircraftManager::Add(CBaseTower* tower)
{
    if (tower->IsInPlay)
        return;
    CTowerManager::Add(tower);
    HoverOverPad(*tower);
}

void CAircraftManager::AddPreviewTower(CBaseTower* tower)
{
    CTowerManager::AddPreviewTower(tower);
    HoverOverPad(*tower);
}

void CAircraftManager::HandleFollowPointer(const CInput::SPointer& pointer)
{
    const std::optional<CVec2> point = GetPointOnField(pointer);
    if (!point)
        return;
    for (CBaseTower* tower : m_objects)
    {
        CAircraft* aircraft = tower->AsAircraft();
        if (!aircraft || aircraft->FlightMode != FLIGHT_FOLLOW_PLAYER || !aircraft->OwnerTower)
            continue;
        // A finger that has selected the pad is busy with its panel.
        const CBaseTower& pad = *aircraft->OwnerTower;
        const bool isBusy = pad.IsSelected && pointer.kind != CInput::c_mouse;
        if (pad.IsLocal() && !isBusy && !pad.GetPlacementRect().Contains(*point))
            aircraft->SetFollowPoint(*point);
    }
}

CAircraft* CAircraftManager::FindPorterOf(uint32_t towerId) const
{
    for (CBaseTower* tower : m_objects)
    {
        CAircraft* aircraft = tower->AsAircraft();
        if (aircraft && aircraft->FlightMode == FLIGHT_REDEPLOY_TOWER &&
            aircraft->RedeployOrder.RedeployTowerId == towerId)
            return aircraft;
    }
    return nullptr;
}
