#include "Game/Screens/Generic/Game/GameScreen.h"

#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"

#include <algorithm>

namespace
{

// The lab items of which the better player's level counts for both.
constexpr const char* c_sabotageItem = "BigPlimbSabotage";
constexpr const char* c_livesItem = "StartingLives";

using ItemNames = std::vector<std::string>;

// What the lab adds to a game: fragments of mode files.
class CLabAdjustments
{
public:
    CLabAdjustments(const CGameSystemPointers& systems, const SGameScreenPacket& packet)
        : m_lab(*systems.labFactory), m_player(*systems.profile), m_packet(packet)
    {
    }

    // The player's own items first, then those that only the partner brings. `without` is left out for both.
    template <class Factory>
    void Apply(Factory& factory, const ItemNames& blocked, ItemNames shared, const std::string& without = {}) const
    {
        for (const std::string& item : m_player.LabItems)
        {
            if (item == without || std::ranges::count(blocked, item))
                continue;
            const bool isShared = std::erase(shared, item) > 0;
            ApplyLevel(factory, item, std::max(GetOwnLevel(item), isShared ? GetPartnerLevel(item) : 0));
        }
        for (const std::string& item : shared)
        {
            if (item != without)
                ApplyLevel(factory, item, GetPartnerLevel(item));
        }
    }

private:
    const SLabInfo& GetItem(const std::string& item) const { return *m_lab.GetInfo(item + ".json"); }

    uint32_t GetOwnLevel(const std::string& item) const
    {
        const auto xp = m_player.Levels.Lab.find(item);
        return GetItem(item).GetLevelForValue(xp == m_player.Levels.Lab.end() ? 0 : ClampToUnsigned(xp->second));
    }

    uint32_t GetPartnerLevel(const std::string& item) const
    {
        const SCoopPartner& partner = m_packet.partner;
        uint32_t level = 0;
        for (size_t i = 0; m_packet.coop && i < std::min(partner.LabItems.size(), partner.LabItemValues.size()); ++i)
        {
            if (partner.LabItems[i] == item)
                level = GetItem(item).GetLevelForValue(partner.LabItemValues[i]);
        }
        return level;
    }

    template <class Factory> void ApplyLevel(Factory& factory, const std::string& item, uint32_t level) const
    {
        if (const SLabLevelInfo* const entry = level > 0 ? GetItem(item).GetLevel(level) : nullptr)
            factory.AdjustBaseRecord(entry->factoryData);
    }

    CLabFactory& m_lab;
    const CPlayerProfileV1& m_player;
    const SGameScreenPacket& m_packet;
};

template <class Factory> void LayPacketRulesOver(Factory& factory, const SGameScreenPacket& packet)
{
    if (!packet.rules.IsEmpty())
        factory.SetBaseRecord(factory.GetInfo(packet.rules.Get(), "AdditionalRules"));
}

} // namespace

void CGameScreen::BuildGameRules()
{
    CGameRuleFactory factory(m_gameSystems);
    const ItemNames blocked = factory.LoadModeFiles(m_packet.modeFiles)->blockedLabUpgrades;
    CLabAdjustments(*m_gameSystems, m_packet).Apply(factory, blocked, {c_sabotageItem});
    LayPacketRulesOver(factory, m_packet);
    m_gameRules = factory.Instantiate(factory.GetBaseRecord(), 0);
    m_gameSystems->gameRules = m_gameRules.get();
    if (m_packet.allowedTowers)
        m_gameRules->disallowedTowers = ~*m_packet.allowedTowers;
    RestartLifeDrain();
    m_loseLivesActive = m_loseLivesCountdown > 0.0f;
}

bool CGameScreen::CreateGameProfile(bool resuming)
{
    m_gameProfile = std::make_unique<CGameProfile>(*m_gameSystems, m_packet.coopSide);
    m_gameSystems->currentGame = m_gameProfile.get();
    m_gameProfile->m_playerDisplayName = GetPlayerDisplayName(*this);
    m_gameProfile->m_partner = m_packet.partner;
    m_gameProfile->m_coopRole = m_packet.coopSide;
    if (resuming)
    {
        if (!m_gameProfile->Load(m_packet.gameType, true))
            return false;
        m_gameSystems->towerManager->SortForDrawing();
    }
    ApplyTeamEvent(resuming);
    ReapplySkins();
    return true;
}

void CGameScreen::BuildGameSetup(bool resuming)
{
    CGameSetupFactory factory(m_gameSystems);
    factory.LoadModeFiles(m_packet.modeFiles);
    LayPacketRulesOver(factory, m_packet);
    const bool oneLifeOnly = m_packet.difficulty == eGameDifficulty::Dorovedidi;
    CLabAdjustments(*m_gameSystems, m_packet)
        .Apply(factory, m_gameRules->blockedLabUpgrades, {c_sabotageItem, c_livesItem}, oneLifeOnly ? c_livesItem : "");
    m_gameSetup = factory.Instantiate(factory.GetBaseRecord(), 0);

    for (const std::string& file : m_gameSetup->roundFiles)
        m_gameSystems->roundManager->AddRoundDefinition(file);
    if (!resuming)
        PlaceSetupTowers();
    if (const COdysseyManager* const odyssey = GetOdyssey()) // all its tracks share the lives
    {
        m_gameSetup->health = odyssey->livesLeft;
        m_packet.missionId = odyssey->name;
    }
}

void CGameScreen::PlaceSetupTowers()
{
    CTowerFactory& factory = *m_gameSystems->towerFactory;
    for (const SSetupTower& entry : m_gameSetup->towers)
    {
        if (!factory.GetTypeByName(entry.type))
        {
            QZLog("The mode's set-up names the unknown tower \"%s\"", entry.type);
            continue;
        }
        std::unique_ptr<CBaseTower> tower = factory.InstantiateTower(entry.type + ".tower", m_gameProfile->m_coopRole);
        if (!tower)
            continue;
        tower->SetXY(m_mapOffset + CVec2(static_cast<float>(entry.position[0]), static_cast<float>(entry.position[1])));
        tower->ResetChildAircraft();
        tower->CanBeSold = false;
        for (const UPGRADE_PATH path : {UPGRADE_PATH_A, UPGRADE_PATH_B})
        {
            for (int32_t level = 0; level < std::min(entry.upgrades[path], c_maxUpgradeLevel); ++level)
                m_gameSystems->towerManager->UpgradeTower(tower.get(), path, false);
        }
        m_gameSystems->towerManager->Add(tower.release());
    }
}

// Saving

bool CGameScreen::CanSaveGame() const
{
    const eGameType type = m_packet.gameType;
    return !IsSandbox() && !m_packet.coop && !m_savingDisabled && type != eGameType::Boss &&
           type != eGameType::TheCrucible && type != eGameType::MixNMatch;
}

bool CGameScreen::CanResumeGame() const
{
    return CanSaveGame() && CGameProfile::HasSavedGame(*m_gameSystems, m_packet.gameType);
}

bool CGameScreen::IsPlayedOn() const
{
    return CanSaveGame() && !m_gameCompleted;
}

void CGameScreen::SaveGame()
{
    if (!IsPlayedOn())
    {
        m_playerProfile->SaveInBackground(fileIO);
        return;
    }
    m_playerProfile->MarkRoundStart();
    m_gameProfile->SaveWithPlayer();
}

void CGameScreen::SaveBetweenRounds()
{
    if (m_gameSystems->roundManager->running || m_gameLost)
        return;
    m_gameProfile->CurrentRound = GetRound(); // before the first round it names that round
    SaveGame();
}

bool CGameScreen::HasBegun() const
{
    return GetRound() > 0 || !m_gameSystems->towerManager->GetObjects().empty();
}

// Behind a transition the game is about to be restarted or given up, and its file may be gone on purpose.
void CGameScreen::SaveBeforeLeaving()
{
    if (m_bossDefeated && m_bossDefeatTimer >= 0.0f) // it still explodes
        EndBossGameWon();
    if (GetState() == STATE_RUNNING && !IsTransitionShown() && HasBegun())
        SaveBetweenRounds();
}

void CGameScreen::DeleteSavedGame()
{
    m_playerProfile->KeepRound();
    m_playerProfile->SaveNow(fileIO); // first, or a kill in between would lose what the game has earned
    if (CanSaveGame())
        CGameProfile::DeleteSavedGame(*m_gameSystems, m_packet.gameType);
}

void CGameScreen::SavePlayerProfile()
{
    m_playerProfile->Save(fileIO);
}
