#pragma once

#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TowerReference.h"

#include <memory>
#include <vector>

class CCubicBezierCurve;
class CMapMaskModifier;
class CPath;
class CPlimbPoppedEvent;
class CPlimbUpgradedEvent;
class CSparseGraph;

// What an aircraft's definition says beside its STowerSettings.
struct SAircraftSettings
{
    int32_t FlightMode = FLIGHT_FOLLOW_PATH; // change it with SetPathMode
    std::vector<int32_t> AvailableFlightModes;
    int32_t FlightPathIndex = 0; // one of the aircraft manager's FlightShapes
    bool TerminateAtEndOfPath = false;
    float AircraftRadius = 0.0f; // the size of the shapes
    float AircraftSpeed = 0.0f;
};

struct SAircraftPatrol
{
    CVec2 PatrolPointA;
    CVec2 PatrolPointB;
    int32_t PatrolTarget = 0; // 0 on the way to A, 1 to B

    CVec2 GetGoal() const { return PatrolTarget == 0 ? PatrolPointA : PatrolPointB; }
};

// A helicopter's job: fetch a tower and put it down elsewhere.
struct SRedeployOrder
{
    uint32_t RedeployTowerId = 0;
    CVec2 DropPoint;
    bool IsCarrying = false;
    bool IsPausing = false;
    float PauseTimer = 0.0f;
    bool SavedCanUpgradeInMenu = true;
};

// The Plimb that an aircraft chases, followed through its layers.
struct SPursuitInfo : CObservers<CPlimbEscapedEvent, CPlimbPoppedEvent, CPlimbUpgradedEvent>
{
    SPursuitInfo();
    ~SPursuitInfo() override;

    void Start(CEventManager* events, CAircraft* aircraft);
    void Stop();

    void HandleEvent(const CPlimbEscapedEvent& event) override;
    void HandleEvent(const CPlimbPoppedEvent& event) override;
    void HandleEvent(const CPlimbUpgradedEvent& event) override;

    CTrackedPointer<CPlimb> Target;
    CAircraft* Aircraft = nullptr;
};

// A tower that flies. It is the child of the tower that launched it, which gets its pops and takes it along when it
// goes.
class CAircraft : public CBaseTower, public SAircraftSettings
{
public:
    explicit CAircraft(int32_t ownerId);
    ~CAircraft() override;

    // Joins the owner's ChildTowers, and leaves those of an earlier one.
    void SetOwnerTower(CBaseTower* owner);
    void ResetAircraft();

    // An aircraft that is not on the path yet steers towards it.
    void SetFlightPath(int32_t index, bool onPath);
    void SetAnchor(CVec2 anchor);
    void SetCustomFlightGraph(const std::vector<CVec2>& points);
    float GetRouteLength() const;
    void SetPathMode(int32_t mode);
    void SetFollowPoint(CVec2 point);
    void SetPatrol(const SAircraftPatrol& patrol) { Patrol = patrol; }
    // Sets off to fetch the tower, and returns to the present mode afterwards.
    void StartRedeploy(uint32_t towerId, CVec2 dropPoint);

    void Process(const SGameTime& time) override;
    // With no time it puts an aircraft that is on its path where PathDistance says.
    void UpdateFlight(float frameTime);
    void RemoveChildren() override;
    void OnRemovedFromGame() override;
    uint32_t GetPopCount() const override;
    void AddPops(uint32_t count, CPlimb* popped) override;
    void AppendTargetPointChange(SGameNetTick& tick) override;

    CTowerReference OwnerTower;
    int32_t PreviousFlightMode = FLIGHT_UNSET; // during a redeploy

    std::unique_ptr<CSparseGraph> CustomFlightGraph;
    std::unique_ptr<CPath> FlightPath;
    bool IsOnPath = true;
    float PathDistance = 0.0f; // along the unit shape, or in points along a strafing segment
    CVec2 Velocity;
    CVec2 Anchor;

    CVec2 FollowPoint;
    bool FollowPointChanged = false;
    SAircraftPatrol Patrol;
    SRedeployOrder RedeployOrder;
    SPursuitInfo Pursuit;

    bool HasStrafingRun = false;
    uint32_t StrafeSegment = 0;
    std::vector<CCubicBezierCurve> StrafeSegments;

private:
    void LeaveOwnersList();
    void BuildRoute(CSparseGraph& graph, int32_t node);

    void FollowPath(float frameTime);
    void FlyOnRoute(float frameTime);
    void SteerTowardsRoute(float frameTime);
    CPlimb* ChooseStrafeTarget() const;
    bool StartStrafingRun();
    void FlyStrafingRun(float frameTime);

    // These three give the way from the aircraft to where it wants to be.
    CVec2 UpdatePatrol();
    CVec2 UpdatePursuit();
    CVec2 UpdateRedeploy(float frameTime);
    void KeepApart(float frameTime);
    void FlyAlong(CVec2 way, float frameTime);
    void TurnToGoal(float frameTime);

    CBaseTower* FindRedeployTower() const;
    void PickUp(CBaseTower& tower);
    void PutDown(CBaseTower& tower);
    // Gives the tower its state back, wherever it stands, and frees the drop point.
    void BreakOffRedeploy(); // if there is one
    void EndRedeploy();
    void ReserveDropPoint(const CBaseTower& tower);
    void ReleaseReservedArea();

    std::unique_ptr<CMapMaskModifier> m_reservedArea; // keeps the drop point free
};
