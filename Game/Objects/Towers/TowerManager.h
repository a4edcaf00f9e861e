#pragma once

#include "Framework/IO/Input.h"
#include "Framework/Math/Vec2.h"
#include "Game/Objects/ObjectManager.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/Towers/TargetingFilter.h"

#include <cstdint>
#include <optional>
#include <vector>

struct SGameNetTick;

// The towers of a game. Beside those in play (GetObjects) it knows three kinds that are on their way there: previews,
// which the player is still dragging; deferred ones, which a weapon built in the middle of a step; and pending ones,
// which wait for the moment that both players of a co-op game agreed on.
class CTowerManager : public ObjectManager<CBaseTower*>
{
public:
    struct SPendingTower
    {
        float StartTime; // on the game's clock; a negative one is never reached
        CBaseTower* Tower;
    };

    ~CTowerManager() override;

    // Takes the tower over and into play, and its aircraft with it. Nothing for one that is in play.
    void Add(CBaseTower* tower) override;
    void Remove(CBaseTower* tower) override;
    // All but the previews, whoever still names them.
    void DeleteAll() override;
    void Update(const SGameTime& time) override;
    void Draw() override;

    // It stays the caller's.
    virtual void AddPreviewTower(CBaseTower* tower);
    void AddAllPreviewTowers();
    void ClearGhostTowers() { PreviewTowers.clear(); }
    void AddDeferredTower(CBaseTower* tower) { DeferredTowers.push_back(tower); }
    void AddPendingTower(float startTime, CBaseTower* tower);
    // The tower is the caller's again.
    void RemovePendingTower(CBaseTower* tower);
    // The way to be rid of a tower that will not come into play, listed here or not. It sends no event. Its aircraft go
    // with it; it is deleted at once, or when the last reference to it is gone.
    void DiscardTower(CBaseTower* tower);

    void LoadSounds();
    void UpgradeTower(CBaseTower* tower, uint32_t path, bool charge);
    void SendAbilityTips(const CBaseTower& tower);
    void AddAgentPlacementXP(uint64_t type);
    void DistributeRoundXP(uint32_t round, float experience);

    void HandlePointer(const CInput::SPointer& pointer);
    void CollectTargetPointChanges(SGameNetTick& tick);
    void ResetTowerStateFlag();

    CBaseTower* GetTowerAt(CVec2 point, bool includeSelected, bool onlyLocal) const;
    CBaseTower* FindTowerById(uint32_t uniqueId) const; // among those in play
    // These two append the towers that pass Filter.
    void GetTowersInRadius(float radius, CVec2 centre, std::vector<CBaseTower*>& out) const;
    void GetTowersInRect(CVec2 centre, CVec2 size, std::vector<CBaseTower*>& out) const;
    uint32_t CountTowersOfType(uint64_t type) const;
    uint32_t CountTopLevelTowers() const;
    static bool TowersOverlap(const CBaseTower& a, const CBaseTower& b);
    bool OverlapsAnyTower(const CBaseTower& tower) const;

    // Lakes and pontoons first, then from the top of the screen down.
    static void SortForDrawing(std::vector<CBaseTower*>& towers);
    void SortForDrawing() { SortForDrawing(m_objects); }

    std::vector<CBaseTower*> PreviewTowers;
    std::vector<CBaseTower*> DeferredTowers;
    std::vector<SPendingTower> PendingTowers;
    std::vector<CBaseTower*> AllTowers; // in play, or out of it and still referenced
    CTowerTargetingFilter Filter;
    bool ShowBuildSpinner = true;
    bool AddDeferredNow = false;
    CBaseTower* HoveredTower = nullptr;
    int32_t SellSoundId = -1;
    int32_t PlaceSoundId = -1;
    int32_t UpgradeSoundId = -1;
    int32_t LevelUpSoundId = -1;

protected:
    // Where the player points, if that is on the play field.
    std::optional<CVec2> GetPointOnField(const CInput::SPointer& pointer) const;

private:
    // These two tell whether a tower came into play.
    bool UpdatePendingTowers(const SGameTime& time);
    bool UpdateDeferredTowers();
    void UpdateLiveTowers(const SGameTime& time);
    void DeleteUnreferencedTowers();
    void RefreshTowerModifierSlot(CBaseTower& tower);
    void AddChildrenOf(const CBaseTower& tower);
    void SendUpgradeTips(const CBaseTower& tower);
};
