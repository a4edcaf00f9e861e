#pragma once

// Towers, and how they come to pop Plimbs.
//
// A tower has a row of weapon slots and a stack of modifiers. Each step it looks for a target for each weapon and lets
// the weapon run: ready, wind-up, shot, cooldown. A shot is a set of weapon tasks (Weapons/WeaponTask.h), which live on
// without the weapon. Every number on the way is the definition's, passed through the modifiers.
//
// The tower factory builds a tower, the tower manager takes it into play and lets it go when IsExpired is set: that is
// all that selling does. The object is deleted later, when no CTowerReference names it any more.

#include "Framework/Events/Observer.h"
#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Math/CollisionDetection/BoundingGeometry/AABoundingBox2D.h"
#include "Game/Events/TowerEvents.h"
#include "Game/Objects/Towers/ModifierStack.h"
#include "Game/Objects/Towers/TargetingFilter.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/Towers/WeaponSlot.h"

#include <memory>
#include <vector>

class CAircraft;
class CCompoundSprite;
class CPlimb;
class CPlimbEscapedEvent;
class CSpinner;
class CSprite;
class CWeapon;
struct CGameSystemPointers;
struct SGameNetTick;

// What a tower's definition says, and its upgrades change. A new tower gets a copy of its prototype's.
struct STowerSettings
{
    uint64_t Type = TOWER_NONE;
    bool IsAircraft = false; // the object is a CAircraft
    bool IsAgent = false;

    int32_t TargetMode = TARGET_FIRST;
    bool CanTargetCamo = false; // by itself: ask CanDetectCamo
    bool CanSpotForTowers = true;
    bool RotatesToTarget = false;
    bool TargetIsWeaponOrigin = false;

    float Duration = -1.0f;        // seconds of life; unlimited unless above 0
    int32_t DestroyAfterPops = -1; // likewise
    bool FireWeaponAndDestroy = false;

    bool CanBePlacedInWater = false;
    bool CanBePlacedOnLand = true;
    bool CanBePlacedOnPath = false;
    bool CanBeOverlapped = false;
    bool CanBePlacedMultipleTimes = false;
    bool UseRadiusPlacement = true;
    float PlacementRadius = 20.0f;
    float PlacementW = 0.0f;
    float PlacementH = 0.0f;

    // All of these hold slot indices.
    bool FiresWeaponsInSequence = false;
    std::vector<std::vector<int32_t>> FiringSequence; // of each list one weapon runs at a time
    std::vector<uint32_t> FiringSequenceCursor;       // one for each list
    std::vector<int32_t> PlacementFiringSequence;
    std::vector<int32_t> SlotsToFireOnDestroyAfterPops;
    std::vector<int32_t> SlotsToFireOnPlimbEscape;
    std::vector<int32_t> SlotsToFireEveryNShots;
    uint32_t NumberOfShotsToFire = 0;

    bool UseDefaultRangeCircle = false;
    float DefaultRangeSize = 35.0f;
    bool SkipFirstFrameWhenFiring = false;
    bool DontResetAnimation = false;
    int32_t AnimationWeaponSlotIndex = -1; // without a valid one every weapon plays the animation
    bool PlayAllAnimationsOnFire = false;
    bool DrawWeaponsOnTop = false;
    bool ConfirmLevel4FirstUpgrade = false;
};

class CBaseTower : public CBasePositionableObject,
                   public STowerSettings,
                   public CObserver<CPlimbEscapedEvent>,
                   public CObserver<CTowerRemovedEvent>
{
public:
    explicit CBaseTower(int32_t ownerId);
    ~CBaseTower() override;

    // The next tower gets the number after this one. In co-op the two players count from far apart.
    static void SetUniqueIdCounter(uint32_t last);

    void SetGameSystems(CGameSystemPointers* systems);
    void SetSprite(std::unique_ptr<CCompoundSprite> sprite);
    // It lies under the tower's own sprite and does not turn.
    void AddChildSprite(std::unique_ptr<CSprite> sprite);
    // The tower is credited to its creator and goes when the creator goes. Needs the game systems.
    void SetParentTower(CBaseTower* parent);
    // By another tower's weapon. In a resumed game it no longer knows whose.
    bool IsBuiltByTower() const { return ParentTower || IsTaskCreated; }
    CAircraft* AsAircraft();
    bool IsLocal() const; // it belongs to the player of this machine; in co-op the partner's towers play here too

    void SetRandomSeed(uint32_t seed);
    uint32_t NextRandom();
    float NextRandomFraction(); // 0 or more and below 1

    void OnAddedToGame();
    // From here on neither the tower nor its weapons hear an event.
    virtual void OnRemovedFromGame();
    void Process(const SGameTime& time) override;
    // Its aircraft expire; those that are not in play yet are deleted at once.
    virtual void RemoveChildren();

    virtual uint32_t GetPopCount() const { return PopCount; }
    virtual void SetPopCount(uint32_t count) { PopCount = count; }
    virtual void AddPops(uint32_t count, CPlimb* popped);
    void IncrementUpgradeLevel(uint32_t path);
    int32_t GetUpgradeLevel(uint32_t path) const { return path == UPGRADE_PATH_A ? UpgradePathA : UpgradePathB; }

    // Null for an index that names no slot, or no weapon.
    CWeaponSlot* GetWeaponSlot(int32_t index) const;
    CWeapon* GetWeapon(int32_t index) const;
    // Adds empty slots up to this one.
    CWeaponSlot& GetOrAddWeaponSlot(uint32_t index);
    CWeaponSlot* FindWeaponSlot(const CWeapon* weapon) const { return GetWeaponSlot(FindWeaponSlotIndex(weapon)); }
    int32_t FindWeaponSlotIndex(const CWeapon* weapon) const; // -1 when none holds it
    bool IsWeaponActive(const CWeapon* weapon) const;
    void RefreshWeaponEnables();
    void RefreshWeapons();
    // What its weapons hold goes to the player who owns it. Before the tower expires, or a save would miss the money.
    void PayOut();
    // Fires the PlacementFiringSequence; nothing before the tower is in play.
    void FireWeaponsNow();
    void OnPlimbEscaped(CPlimb* plimb);
    void OnWeaponFired(const CWeaponSlot* slot);
    void OnWeaponCycleEnded(const CWeaponSlot* slot);

    float GetEffectiveRange() const;
    bool CanDetectCamo() const;
    // By the weapon's or the tower's target mode, among the Plimbs that pass the Plimb manager's current filter.
    CPlimb* FindTarget(const CWeapon& weapon, CVec2 origin, float range) const;
    void SetTargetPosition(CVec2 point);
    virtual void AppendTargetPointChange(SGameNetTick& tick);
    void TurnTo(CVec2 point);
    CVec2 GetMuzzlePosition() const;
    AABoundingBox2D GetPlacementRect() const;

    void SetChildTowersPosition(CVec2 position);
    void SetChildTowersRotation(float degrees);
    void ResetChildAircraft();

    using CBasePositionableObject::Draw;
    void Draw();
    void DrawRange();
    void DrawRangeCircle(float radius) const;
    void PlayFireAnimation();
    void StopFireAnimation();

    CGameSystemPointers* GameSystems = nullptr;
    uint32_t UniqueId;
    int32_t OwnerId;      // the player, 0 or 1
    int32_t RefCount = 1; // the first stands for being in play, or on the way there; see CTowerReference
    uint32_t RandomSeed = 0;
    uint32_t RandomState = 1;

    bool IsInPlay = false; // in its manager's live list
    bool IsActive = true;  // not while a helicopter carries it
    bool IsExpired = false;
    bool IsSelected = false; // its range is shown
    bool IsTaskCreated = false;
    bool IsInCrucible = false;
    bool CanBeSold = true;
    bool IsSaleBlocked = false; // towers stand on the ground that it made
    bool CanUpgradeInMenu = true;
    bool CanSacrifice = true;

    int32_t UpgradePathA = 0;
    int32_t UpgradePathB = 0;
    uint32_t UpgradeComboBit = 0; // one bit for each pair of levels
    int32_t MoneySpent = 0;
    uint32_t PopCount = 0;
    uint32_t Age = 0;       // rounds
    float TimeAlive = 0.0f; // seconds; only a tower with a Duration counts them
    bool TowerHasLimitedTime = false;
    float TowerLimitedTimeRemaining = 0.0f; // seconds of round time

    CModifierStack Modifiers;
    bool ModifiersDirty = false;                           // the manager rebuilds c_mergedBuffSlot
    std::vector<std::unique_ptr<CWeaponSlot>> WeaponSlots; // none is null
    uint32_t ShotCounter = 0;

    std::vector<int32_t> AvailableTargetModes; // from upgrades; while empty, the definition's apply
    CVec2 TargetPoint;
    bool TargetPointChanged = false;
    CVec2 SecondaryPoint = {-1.0f, -1.0f}; // where a mortar last aimed
    CBaseTower* SpottingTower = nullptr;   // while a weapon runs whose target another tower found

    std::vector<CBaseTower*> ChildTowers;    // its aircraft, which the aircraft manager owns
    CTrackedPointer<CBaseTower> ParentTower; // the tower whose weapon built it

    std::unique_ptr<CCompoundSprite> Sprite;
    std::unique_ptr<CSpinner> BuildSpinner;
    CVec2 FirePosition; // the muzzle, from the centre of the unturned tower
    CRGBA TowerColour = c_White;
    CRGBA RangeCircleColour = {0, 0, 0, 64};
    bool IsPlayingFireAnimation = false;
    bool IsHoverScaled = false;
    float HoverScale = 1.05f;

private:
    friend class CWeaponSlot;

    void HandleEvent(const CPlimbEscapedEvent& event) override;
    void HandleEvent(const CTowerRemovedEvent& event) override;

    bool IsSlotActive(int32_t index) const;
    // The weapon whose range the player sees.
    CWeapon* FindLongestRangedWeapon() const;
    // These two tell whether one of the weapons aims by itself.
    bool ProcessAllSlots(const SGameTime& time);
    bool ProcessSequences(const SGameTime& time);
    // These two tell whether the weapon fired.
    bool ProcessSlot(const SGameTime& time, int32_t index);
    bool UpdateWeapon(const SGameTime& time, CWeapon& weapon);
    // True when the target was found with a spotter's camo sight.
    bool ChooseTarget(CWeapon& weapon);
    CPlimb* FindTargetBySpotters(const CWeapon& weapon, bool seesCamo);
    CPlimb* FindTargetInArc(const CWeapon& weapon, CVec2 origin, float range) const;
    void FaceIndependentWeapons();
    void ProcessLifetime(float frameTime);
    void FireEveryNShotsVolley();
    void FireWithoutTarget(CWeapon& weapon);

    void ProcessSprites(const SGameTime& time);
    bool IsAnimationSlot(const CWeaponSlot* slot) const;
    void ResetFireAnimation();
    void DrawWeapons();
    void DrawBase();

    std::vector<std::unique_ptr<CWeapon>> m_retiredWeapons;
    std::vector<std::unique_ptr<CSprite>> m_childSprites; // other children belong to their effects
    CPlimbTargetingFilter m_queryFilter;                  // kept from query to query for its memory
    bool m_popLimitReached = false;
};
