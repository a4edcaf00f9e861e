#include "Game/Objects/Profile/GameProfile.h"

#include "Framework/Events/EventManager.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Profile/ProfileLists.h"
#include "Game/Objects/Profile/SaveFiles.h"
#include "Game/Objects/Towers/TowerManager.h"

CGameProfile::CGameProfile(CGameSystemPointers& systems, int32_t initialCoopRole)
    : Version(GetRunningVersion()), m_initialCoopRole(initialCoopRole), m_systems(systems)
{
}

CGameProfile::~CGameProfile()
{
    DiscardDummyTower();
}

// Its boosts may still name it.
void CGameProfile::DiscardDummyTower()
{
    if (m_dummyTower)
        m_systems.towerManager->DiscardTower(m_dummyTower.release());
}

void CGameProfile::SetUpGame(const SGameProfileSetup& setup)
{
    static_cast<SGameChoices&>(*this) = setup;
    m_setupNames = setup.names;
    if (PlimbHuntEventID.empty())
        ClearPlimbHuntState();
    else
        m_plimbHuntRules = setup.plimbHuntRules;
    UpdateTrackGroup();
    if (m_loaded)
        return;

    Health = setup.startingHealth;
    Money = setup.startingMoney;
    CurrentRound = setup.startingRound + (m_systems.gameRules ? m_systems.gameRules->startRoundOffset : 0);
    Inventory.clear();
    for (const auto& [type, count] : setup.freeTowers)
        Inventory[GetInventoryTowerType(m_systems.towerFactory->GetTypeName(type))] += count;
}

void CGameProfile::UpdateTrackGroup()
{
    for (const STrack& track : m_systems.trackList.GetAllTracks())
        if (track.ID == Level)
            m_trackGroup = track.DIFFICULTY;
}

std::string CGameProfile::GetTrackTextKey() const
{
    for (const STrack& track : m_systems.trackList.GetAllTracks())
        if (track.ID == Level)
            return track.NAME_LOC_ID;
    return "Invalid";
}

void CGameProfile::AddMoney(double amount)
{
    Money += amount;
    AnnounceMoney();
}

void CGameProfile::SpendMoney(double amount)
{
    Money = amount > Money ? 0.0 : Money - amount;
    AnnounceMoney();
}

void CGameProfile::AnnounceMoney() const
{
    m_systems.eventManager->SendEvent(CMoneyUpdatedEvent(Money));
}

int32_t CGameProfile::GetInventoryAmount(uint64_t towerType) const
{
    return ProfileLists::ValueOrZero(Inventory, towerType);
}

bool CGameProfile::TakeInventoryTower(uint64_t towerType)
{
    return ProfileLists::TakeOne(Inventory, towerType);
}

bool CGameProfile::HasAgentInInventory() const
{
    return std::ranges::any_of(
        Inventory, [this](const auto& entry)
        { return entry.second != 0 && m_systems.towerFactory->GetTowerInfo(entry.first)->prototype->IsAgent; });
}

uint64_t CGameProfile::GetInventoryTowerType(const std::string& name) const
{
    return m_systems.profile->GetInventoryTypeForName(name);
}
