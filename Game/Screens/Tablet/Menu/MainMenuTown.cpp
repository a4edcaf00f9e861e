/*
 * Fills the town with its buildings and keeps them in step with the player's progress. BuildTown
 * loads the stage and matches its actors by name against a fixed table; the map that results is
 * where the other steps look buildings up, and one that the stage lacks is passed over. Up to
 * three entries then get live objects in place of their stage actors, so the specialty plot can be
 * dressed only after that. Later a profile refresh or a tower unlock changes the same map and
 * sprites in place, without loading the stage again.
 */
#include "Game/Screens/Tablet/Menu/MainMenuScreen_Tablet.h"

#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Town/Chest.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Game/Objects/UI/Town/NewsBuilding.h"
#include "Game/Objects/UI/Town/Season.h"
#include "Game/Objects/UI/Town/SpecialtyBuilding.h"

#include <algorithm>
#include <utility>

// The buildings of the town, and how they follow the player's progress.

namespace
{

// These must equal what GetActorName returns: a layout file's name without ".json", or the name of
// a plain sprite. With a misspelt one the building is simply not found.
constexpr const char* c_fountain = "fountain_compoundsprite";
constexpr const char* c_agentsHut = "special_agents_building";
constexpr const char* c_lodgePlot = "for_sale_sign";
constexpr const char* c_noticeBoard = "more_games_compound";
constexpr const char* c_chestPlace = "money_chest_compoundsprite";
constexpr const char* c_upgradeShop = "upgrades_building_compoundsprite";
constexpr const char* c_temple = "temple_building_compoundsprite";
constexpr const char* c_postie = "postie";
constexpr const char* c_townTrees = "main_menu_trees";

// An actor of the stage that has no row here is only scenery: it gets no entry in the map, so
// neither taps nor progress can reach it.
constexpr struct
{
    const char* actor;
    const char* screenName;
    float radius;
    // Negative is up. The notice board's -30 puts the circle's middle 30 above the actor's place.
    float touchY; // of the circle's middle, from the actor's place
    uint64_t towerType = 0;
} c_townBuildings[] = {{c_fountain, "TowerInfoScreen", 60.0f, 10.0f},
                       {"hall_of_fame_building", "HallOfFameScreen", 55.0f, 0.0f},
                       {c_agentsHut, "SpecialAgentScreen", 50.0f, 0.0f},
                       {"settings_building_compound", "SettingsScreen", 55.0f, 0.0f},
                       {c_lodgePlot, "SpecialtiesScreen", 60.0f, -10.0f},
                       {c_noticeBoard, "MoreGames", 50.0f, -30.0f},
                       {c_chestPlace, "Chest", 50.0f, -5.0f},
                       {c_upgradeShop, "UpgradeShop", 50.0f, -35.0f},
                       {"monkey_lab", "MonkeyLabScreen", 60.0f, -40.0f},
                       {c_temple, "GameSelectionScreen", 70.0f, -50.0f},
                       {"present_bounce", "PresentPopUp", 30.0f, -40.0f, TOWER_REZADI_DAD},
                       {c_postie, "DailyQuests", 45.0f, -18.0f}, // with the mark over his head
                       {c_townTrees, "", 0.0f, 0.0f}};

// The BelowCircle distances count from the circle's middle, so touchY is part of the sum. The sign
// stands at -10 + 55 = 45 below the place in the stage file, a lodge at -10 + 35 = 25, and the
// board at -30 + 30 = 0, exactly on it. Whoever changes touchY of these rows moves the building
// too.
constexpr float c_signBelowCircle = 55.0f;
constexpr float c_lodgeBelowCircle = 35.0f;
constexpr float c_lodgeScale = 0.7f;
constexpr float c_boardBelowCircle = 30.0f;
constexpr float c_townSashScale = 0.65f;
constexpr float c_townSashStepSeconds = 0.5f;
constexpr float c_questMarkY = -50.0f;
constexpr unsigned int c_textTemple = 49;
constexpr float c_templeLabelY = -87.0f;
constexpr CRGBA c_templeLabelColour = {220, 205, 88, 255};
constexpr float c_presentHaste = 2.0f; // seconds taken from its rest between two hops

std::string GetActorName(const CSprite& actor)
{
    // A compound has to be tried first, as it is named by its stage file and not by a sprite.
    // Without a definition or sprite info the name is empty and matches no row. If ".json" is not
    // found, substr keeps the whole name.
    if (const auto* const compound = dynamic_cast<const CCompoundSprite*>(&actor))
    {
        const std::string file = compound->GetDefinition() ? compound->GetDefinition()->name : "";
        return file.substr(0, file.find(".json"));
    }
    return actor.GetSpriteInfo() ? actor.GetSpriteInfo()->name : "";
}

} // namespace

void CMainMenuScreen_Tablet::BuildTown()
{
    m_town.reset(
        new CCompoundSprite(GetScreenCentre(), LoadStage(GetTabletLayoutFolder(), GetMainMenuLayoutName()), nullptr));
    // Puts the actors in their places for time zero before FindBuildings copies their positions
    // and scales.
    m_town->SetAnimationTime(0.0f);
    FindBuildings();
    for (const auto& [name, building] : m_buildings)
    {
        if (building.towerType != 0)
            QuickenPresent(building);
    }
    ShowTowerBuildings();
    DressTemple();
    // Has to come before BuildSpecialtyLand, which uses m_specialtyBuilding without a check
    // whenever the plot is in the map.
    AddLiveBuildings();
    BuildSpecialtyLand();
    AddSashes();
    AddQuestMarks();
    UpdateDailyQuestsIndicator();
}

void CMainMenuScreen_Tablet::FindBuildings()
{
    for (CSprite* const actor : m_town->GetObjects())
    {
        const std::string name = GetActorName(*actor);
        for (const auto& known : c_townBuildings)
        {
            // The map holds one building for each name, so of two actors with the same name the
            // later one wins.
            if (name == known.actor)
                m_buildings[name] = {.screenName = known.screenName,
                                     .radius = known.radius,
                                     .centre = m_town->GetXY() + actor->GetXY() + CVec2(0.0f, known.touchY),
                                     .towerType = known.towerType,
                                     .sprite = actor,
                                     .scale = actor->GetScale()};
        }
    }
}

CMainMenuScreen_Tablet::SBuilding* CMainMenuScreen_Tablet::GetBuilding(const std::string& name)
{
    // Not operator[], which would insert an entry without a sprite for a building that the stage
    // lacks. The pointer stays good while the entry exists, as a std::map does not move its
    // elements.
    const auto found = m_buildings.find(name);
    return found != m_buildings.end() ? &found->second : nullptr;
}

void CMainMenuScreen_Tablet::DressTemple()
{
    const SBuilding* const temple = GetBuilding(c_temple);
    if (!temple)
        return;
    // The label hangs on the temple's sprite and not on the town, so its place is counted from the
    // temple.
    auto* const label =
        AddNode<CTextObject>(*temple->sprite, CVec2(0.0f, c_templeLabelY), m_mainFont, loc->GetText(c_textTemple));
    label->SetScale(0.8f, 0.8f);
    label->SetColour(c_templeLabelColour);
}

void CMainMenuScreen_Tablet::AddSashes()
{
    const auto addSash = [this](const char* name, int count, CVec2 offset) -> CNewSashNotification*
    {
        const SBuilding* const building = GetBuilding(name);
        // Nothing new means no sash at all, so callers must expect null, m_agentsSash included.
        if (!building || count <= 0)
            return nullptr;
        auto* const sash = AddNode<CNewSashNotification>(
            *m_town, textureManager, fontManager->GetFont("oetztype_22_grey_stroke"), static_cast<uint32_t>(count));
        // Sash and building both hang in the town, so their coordinates can be added as they are.
        sash->SetXY(building->sprite->GetXY() + offset);
        sash->SetScale(c_townSashScale, c_townSashScale);
        return m_sashes.emplace_back(sash);
    };
    // One sash sums up three sources: with 2 co-op tracks, 1 other track and an Odyssey available
    // it shows 4.
    addSash(c_temple,
            CountTracksInListFile("coop_tracklist.json", "_coop") + CountTracksInListFile("tracklist.json", "") +
                (m_gameSystems->odysseyManager->IsOdysseyAvailable() ? 1 : 0),
            {40.0f, -130.0f});
    addSash(c_fountain, m_gameSystems->towerFactory->CountNewTowers(), {30.0f, -5.0f});
    m_agentsSash = addSash(c_agentsHut, m_gameSystems->towerFactory->CountUnviewedAgents(), {30.0f, -15.0f});
}

void CMainMenuScreen_Tablet::BurstSashes()
{
    float delay = 0.0f;
    // The delay grows before it is assigned, so the sashes go off at 0.5, 1.0 and 1.5 seconds, in
    // the order in which AddSashes made them.
    for (CNewSashNotification* const sash : m_sashes)
        sash->playDelay = delay += c_townSashStepSeconds;
}

void CMainMenuScreen_Tablet::RemoveSashes()
{
    // It points to one of the sashes deleted below, so it must not outlive them. The exchange
    // likewise empties the list before the first delete.
    m_agentsSash = nullptr;
    for (const CNewSashNotification* const sash : std::exchange(m_sashes, {}))
        delete sash;
}

void CMainMenuScreen_Tablet::AddQuestMarks()
{
    const SBuilding* const postie = GetBuilding(c_postie);
    if (!postie)
        return;
    const auto addMark = [&](const char* file)
    {
        // The mark hangs in the town, not on the postie, hence his position is added.
        auto* const mark = AddNode<CCompoundSprite>(*m_town, postie->sprite->GetXY() + CVec2(0.0f, c_questMarkY),
                                                    LoadStage("Assets/JSON/UILayout/Daily Quests/", file), nullptr);
        mark->SetAnimationTime(0.0f);
        return mark;
    };
    m_newQuestsMark = addMark("quest_exclamation_mark.json");
    m_questRewardMark = addMark("quest_question_mark.json");
}

// The stage file only marks the places of these three.
void CMainMenuScreen_Tablet::AddLiveBuildings()
{
    const std::string folder = GetTabletLayoutFolder();
    const auto stand = [](SBuilding& place, CCompoundSprite& building, float belowCircle)
    {
        // The circle's middle is on the screen, but the building hangs in the town, whose origin
        // is the screen's centre; so that centre is taken off again.
        building.SetXY(place.centre - GetScreenCentre() + CVec2(0.0f, belowCircle));
        SetSpriteAnimationsPlaying(building, true);
        // From here on the map leads to the live building, and whatever looks the place up later
        // no longer gets the stage's actor.
        place.sprite = &building;
    };
    if (SBuilding* const plot = GetBuilding(c_lodgePlot))
    {
        m_specialtyBuilding =
            AddNode<CSpecialtyBuilding>(*m_town, input, "", LoadStage(folder, "for_sale_sign.json"), "");
        stand(*plot, *m_specialtyBuilding, c_signBelowCircle);
    }
    if (SBuilding* const place = GetBuilding(c_chestPlace))
    {
        m_chest =
            AddNode<CChest>(*m_town, LoadStage(folder, "money_chest_compoundsprite.json"), m_gameSystems, 0.75f, 10.0f);
        stand(*place, *m_chest, 0.0f);
    }
    if (SBuilding* const place = GetBuilding(c_noticeBoard))
    {
        m_newsBuilding =
            AddNode<CNewsBuilding>(*m_town, input, "", LoadStage(folder, "more_games_compound.json"), m_gameSystems);
        stand(*place, *m_newsBuilding, c_boardBelowCircle);
    }
}

// The sign while the plot is for sale, then the bare plot, then the lodge that was chosen first.
void CMainMenuScreen_Tablet::BuildSpecialtyLand()
{
    SBuilding* const plot = GetBuilding(c_lodgePlot);
    if (!plot)
        return;
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    std::string file;
    // Without the land the name stays empty, which selects the sign below. With the land but no
    // specialty yet it is the bare plot, else the first entry of the list.
    if (player.HasSpecialtyBuilding(c_specialtyLand))
        file = player.Upgrades.Specialties.empty() ? c_specialtyLand : player.Upgrades.Specialties.front();
    const CSpecialtyInfo* const specialty = m_gameSystems->specialtyFactory->GetInfo(file);
    const bool isLand = specialty && file == c_specialtyLand;

    // A sheet that is being replaced may still be loading, so it is set aside for
    // ReleaseLodgeSheets and not destroyed here.
    if (m_lodgeSheet)
        m_oldLodgeSheets.push_back(std::move(m_lodgeSheet));
    if (specialty && !isLand) // the plot is in the town's own sheet
    {
        m_lodgeSheet = std::make_unique<CAssetBag>(*this, "Lodge");
        m_lodgeSheet->StartUsing(CAssetBag::ASSET_TEXTURE, GetSeasonalSheet(specialty->name));
    }

    CSpecialtyBuilding& building = *m_specialtyBuilding;
    building.buildingFile = file;
    const std::string signFolder = IsChristmasSeason() ? GetTabletLayoutFolder() : GetUILayoutFolder();
    building.CreateFromCompound(specialty ? LoadStage(GetSpecialtyLayoutFolder(), specialty->name + ".json")
                                          : LoadStage(signFolder, "for_sale_sign_compoundsprite.json"));
    building.SetVisible(!specialty);
    building.SetXY(plot->centre - GetScreenCentre() + CVec2(0.0f, specialty ? c_lodgeBelowCircle : c_signBelowCircle));
    // Each level is a tenth of a second further on in the animation: level 1 gives 0.0, level 3
    // gives 0.2. Level 0 would give a negative time and is held at 0.
    building.SetAnimationTime(0.1f * std::max(0.0f, static_cast<float>(player.GetSpecialtyBuildingLevel(file)) - 1.0f));
    // The sign is drawn at the lodge's scale too; only the bare plot has full size. The map's copy
    // must agree with the sprite.
    plot->scale = isLand ? CVec2(1.0f, 1.0f) : CVec2(c_lodgeScale, c_lodgeScale);
    building.SetScale(plot->scale);
}

void CMainMenuScreen_Tablet::ReleaseLodgeSheets()
{
    // Sheets that are still loading stay in the list for a later call. The one in use is not in
    // it.
    std::erase_if(m_oldLodgeSheets, [](const auto& sheet) { return sheet->AllLoaded(); });
}

// The present

void CMainMenuScreen_Tablet::QuickenPresent(const SBuilding& present)
{
    const STowerInfo* const tower = m_gameSystems->towerFactory->GetTowerInfo(present.towerType);
    const auto* const compound = dynamic_cast<CCompoundSprite*>(present.sprite);
    CAnimationSystem* const hops = compound ? compound->GetAnimation() : nullptr;
    // The present hurries only once the pops suffice for its tower; a count equal to popsToUnlock
    // is enough.
    if (!tower || !hops || m_gameSystems->profile->GetTowerUnlockPopCount(present.towerType) < tower->popsToUnlock)
        return;
    hops->CutOpening(c_presentHaste);
    hops->speed = 1.5f;
}

void CMainMenuScreen_Tablet::ShowTowerBuildings()
{
    for (auto& [name, building] : m_buildings)
    {
        if (building.towerType == 0)
            continue;
        // Works both ways: a refreshed profile in which the tower is locked brings the building
        // back.
        building.enabled = !m_gameSystems->profile->IsTowerUnlocked(building.towerType);
        building.sprite->SetVisible(building.enabled);
    }
}

void CMainMenuScreen_Tablet::HandleEvent(const CTowerUnlockedEvent& event)
{
    for (auto& [name, building] : m_buildings)
    {
        // Buildings without a tower hold 0, so an event with type 0 must not match, or it would
        // hide them all.
        if (building.towerType != 0 && building.towerType == event.towerType)
        {
            building.enabled = false;
            building.sprite->SetVisible(false);
        }
    }
}

void CMainMenuScreen_Tablet::HandleEvent(const SProfileRefreshedEvent&)
{
    ShowTowerBuildings();
    BuildSpecialtyLand();
    RefreshTopBar();
    // AddSashes only appends, so the old sashes must go first or each building would carry two.
    RemoveSashes();
    AddSashes();
    BurstSashes();
}

// The offer

bool CMainMenuScreen_Tablet::ShowPromotion(const SSpecial* special)
{
    const bool shown = CMainMenuScreen::ShowPromotion(special);
    // Done even if no offer is shown, so that trees hidden for an earlier offer come back.
    if (const SBuilding* const trees = GetBuilding(c_townTrees))
        trees->sprite->SetVisible(m_offerType != SPECIAL_PROMO_QRTF);
    if (!shown)
        return false;

    const float side = m_offerButton->GetWidth();
    const bool otherGame = m_offerType == SPECIAL_PROMO_QRTC_MENU || m_offerType == SPECIAL_PROMO_QRTF;
    // The places follow the button's width: at a width of 100 it sits 75 above the root, and the
    // text of an ordinary offer 28 above it.
    m_offerButton->SetXY(0.0f, -0.75f * side);
    m_offerGlow->SetXY(m_offerButton->GetXY());
    m_offerButton->SetHitScale(otherGame ? CVec2(2.5f, 2.0f) : CVec2(1.0f, 1.0f));
    if (otherGame)
    {
        m_offerScaleFactor = 0.6f;
        m_offerRoot->SetXY(m_offerType == SPECIAL_PROMO_QRTF ? 165.0f : 185.0f, 110.0f);
        m_offerTextHolder->SetXY(32.0f, -5.0f);
    }
    else
    {
        m_offerRoot->SetXY(172.0f, 94.0f);
        m_offerTextHolder->SetXY(0.0f, -0.28f * side);
    }

    const SBuilding* const shop = GetBuilding(c_upgradeShop);
    auto* const stall = shop ? dynamic_cast<CCompoundSprite*>(shop->sprite) : nullptr;
    // The exchange stands last, so the flag is set only when there is a stall and the sale is on.
    // After that the sale's stage is not loaded again with each new offer.
    if (stall && CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_IAP_SALE) == 1.0f &&
        !std::exchange(m_shopShowsSale, true))
    {
        stall->CreateFromCompound(LoadStage(GetTabletLayoutFolder(), "upgrades_building_compoundsprite_sale.json"));
        stall->SetAnimationTime(0.0f);
    }
    return true;
}
