#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Weapons/WeaponTask.h"

#include <map>
#include <memory>
#include <vector>

class CCompoundSprite;
class CSprite;
struct SCompoundSprite;
struct SSpriteInfo;

// All that a clone takes from its template.
struct SProjectileSettings
{
    static constexpr int32_t c_unlimitedPierce = -1;

    int32_t NumPersists = 0;    // how many more Plimbs it may hit
    bool ForcePersists = false; // no modifier changes that
    bool TerminateOnZeroPersists = true;
    uint32_t CollisionType = 0;
    float Radius = 0.0f;
    uint32_t IgnoreStatusEffect = 0; // passes Plimbs that carry one of these
    bool CollidesOnlyWithTarget = false;
    bool OnlyCollidePastCutOff = false;
    bool PastCutOff = false;

    std::vector<int32_t> TasksToProcessOnCollision; // all when empty
    std::vector<int32_t> TasksToProcessOnTerminate; // none when empty
    bool OnlyFireTerminateTasksOnZeroPersists = false;

    bool HasLimitedDuration = false;
    float LimitedDuration = 0.0f;
    bool TerminateOnTowerRemoved = false;
    bool RemoveOnRoundEnd = false;
    bool GrowsOnRoundEnd = false;
    uint32_t AmountToGrow = 0;
    uint32_t MaxGrowth = 0;

    bool HasSpreadAngle = false;
    float SpreadAngle = 0.0f; // the whole cone, in degrees
    CVec2 Direction;
    CVec2 LastPosition; // hits are looked for on the way from there

    float SpinRate = 0.0f; // degrees a second
    bool HasRandomOrientation = false;
    bool HasFixedAngle = false;
    bool LoopAnimation = true;
    std::map<int32_t, float> GraphicsAtPierceLevels; // from this pierce up, that moment of the animation
};

// The task that flies. Its movement moves it, the Plimb manager tells it what it touches, and at each of those it fires
// its collision sub-tasks and spends one pierce.
class CProjectile : public CWeaponTask,
                    public SProjectileSettings,
                    public CObserver<CRoundEndedEvent>,
                    public CObserver<CTowerRemovedEvent>
{
public:
    // It has no graphic until it is given one.
    explicit CProjectile(CWeaponFactory* factory, TASK_TYPE type = TASK_PROJECTILE);
    CProjectile(const CProjectile& other);
    ~CProjectile() override;

    // A Plimb remembers the ids that hit it. A new one lets a projectile hit the same Plimbs again; a volley that
    // shares one hits each Plimb once.
    static int32_t NextShotId();

    void SetGraphicSprite(SSpriteInfo* cell);
    void SetGraphicCompound(SCompoundSprite* definition);

    std::unique_ptr<CWeaponTask> Clone() const override;
    void FireAt(CPlimb* target, CVec2 origin, CVec2 direction) override;
    void Process(const SGameTime& time) override;
    virtual void HitPlimb(CPlimb* plimb);
    void OnCutOff() override;
    void Expire() override;
    void Draw() override;

    void SetDirection(CVec2 direction) override { Direction = direction.Normalise(); }
    CVec2 GetDirection() const override { return Direction; }
    CTrackedPointer<CPlimb>* GetTarget() override { return &Target; }

    int32_t ShotId = NextShotId();
    std::vector<int32_t> HitPlimbIds; // of airships, which keep no list of their own
    CTrackedPointer<CPlimb> Target;
    float TimeAlive = 0.0f;
    std::unique_ptr<CSprite> Graphic; // a child; a CCompoundSprite when it says IsCompound
    WeaponTaskList CollisionTasks;    // prepared once, cloned for each hit

protected:
    // For a clone that takes only some of the settings.
    CProjectile(const CProjectile& other, const SProjectileSettings& settings);

    WeaponTaskList CloneListedSubTasks(const std::vector<int32_t>& indices) const;
    // True when the Plimb shrugged off damage among them in a way that stops the projectile.
    bool FireCollisionTasks(CPlimb& plimb);
    void RememberAirship(const CPlimb& plimb);

private:
    void HandleEvent(const CRoundEndedEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;

    void SetGraphic(std::unique_ptr<CSprite> graphic);
    CCompoundSprite* GetCompound() const;
    void ApplySpread();
    void StartGraphic();
    void UpdateGraphic(const SGameTime& time);
    void TurnToDirection();
    void ShowDeflection(CPlimb& plimb);

    CVec2 m_facedDirection; // what the angle was last worked out for
    float m_facing = 90.0f;
};
