/*
 * Opens the menus for missions and treks in states that normally follow a victory, and shows two
 * track cards on their own. Each Make function starts from the same well advanced player, writes
 * the victory into the profile or the trek, and then builds the real screen. Where the screen
 * expects data from a win screen, a wrapper keeps them and passes them to Init. The profile and
 * the trek belong to the shared systems, so they must be prepared before the screen reads them.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/TrackCard.h"
#include "Game/Screens/Generic/Menu/Missions/MissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Missions/SpecialMissionSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Odyssey/OdysseyPathSelectionScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Of a player of rank 24 who has all towers.
CGameSystemPointers* PrepareMissionPlayer()
{
    CGameSystemPointers* const systems = GetSceneSystems();
    systems->profile->Rank = 24;
    // Tower types are single bits, so doubling goes from one to the next, and the last is
    // included. A tower placed outside this range would stay locked.
    for (uint64_t type = TOWER_DIRU_RIDAZE; type <= TOWER_REZADI_DAD; type <<= 1)
        systems->profile->UnlockTower(type);
    return systems;
}

// As a win screen would open it.
template <class Screen, class Data> class CAfterAWin : public Screen
{
public:
    // The data move into the screen itself, so the address that Init passes on stays valid for as
    // long as the screen exists. Whatever Init is given from outside is ignored.
    CAfterAWin(CGameSystemPointers* systems, Data data) : Screen(systems), m_data(std::move(data)) {}
    void Init(const IScreenData*) override { Screen::Init(&m_data); }

private:
    Data m_data;
};

std::unique_ptr<CBaseScreen> MakeWonMission()
{
    CGameSystemPointers* const systems = PrepareMissionPlayer();
    // The same number goes into the profile and into the screen's data below, so that the two
    // agree on which mission was won.
    systems->profile->AddRandomMissionCompletion(7);
    return std::make_unique<CAfterAWin<CMissionSelectionScreen, CMissionSelectData>>(systems,
                                                                                     CMissionSelectData(7, true));
}

std::unique_ptr<CBaseScreen> MakeWonSpecialMission()
{
    CGameSystemPointers* const systems = PrepareMissionPlayer();
    // Marks every special mission's unlocking as already seen, so that only the win is left as
    // news.
    for (const char* const mission : CSpecialMissionSelectionScreen::c_missions)
        systems->profile->MarkMapUnlockViewed(mission);
    systems->profile->AddCompletedSpecialMission("there_can_be_only_one");
    return std::make_unique<CAfterAWin<CSpecialMissionSelectionScreen, CSpecialMissionSelectData>>(
        systems, CSpecialMissionSelectData("there_can_be_only_one", true));
}

// The week's trek, cut to four tracks of its second path, so many of which are won.
std::unique_ptr<CBaseScreen> MakeTrekUnderWay(int32_t wins, bool rewarded = false)
{
    CGameSystemPointers* const systems = PrepareMissionPlayer();
    systems->profile->MarkScreenHelpViewed("OdysseyPathScreen");
    COdysseyManager& odyssey = *systems->odysseyManager;
    odyssey.StartOdyssey();
    odyssey.pathIndex = 1;
    // Makes the path exactly four tracks long: a longer one is cut, and a shorter one is filled up
    // with monkey_lane. Index 1 is the second path, and the rewards below use the same index.
    odyssey.paths[1].maps.resize(4, {"monkey_lane"});
    odyssey.rewards[1].Agents[TOWER_BEE_KEEPER] = 2;
    odyssey.rewards[1].Towers[TOWER_NINJA_MONKEY] = 1;
    odyssey.livesLeft = odyssey.ComputeStartingLives();
    // Advances once more than there are wins: 2 wins take three steps and bring the ship to the
    // third track, while 4 wins take five and finish the path.
    for (int32_t step = 0; step <= wins; ++step)
        odyssey.AdvanceProgress();
    // Comes after the steps, when the trek is complete. The flag is also passed on, inverted, in
    // the screen's data.
    if (rewarded)
        odyssey.GrantCompletionReward();
    return std::make_unique<CAfterAWin<COdysseyPathSelectionScreen, COdysseyContinueData>>(
        systems, COdysseyContinueData(!rewarded));
}

std::unique_ptr<CBaseScreen> MakeNewTrek()
{
    CGameSystemPointers* const systems = PrepareMissionPlayer();
    systems->odysseyManager->StartOdyssey();
    // Needs no wrapper, because no track has been played and there is no result to pass on.
    return std::make_unique<COdysseyPathSelectionScreen>(systems);
}

class CTrackCardsScene : public CPlimbsBaseScreen
{
public:
    CTrackCardsScene() : CPlimbsBaseScreen("TrackCards", PrepareMissionPlayer()) {}

    void Init(const IScreenData* data) override
    {
        CPlimbsBaseScreen::Init(data);
        // The sheets and the font are taken into use before the cards are built, as AddCard looks
        // up a sprite in the last sheet at once.
        for (const char* const sheet : {"newshared", "medal_icons", "map_select", "random_mission_map_thumbs"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
        StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_24");
        AddCard(140.0f, "igloos", "Sledge Run", TRACK_GROUP_INTERMEDIATE).ShowCoopMedal(MEDAL_BRONZE);
        CTrackCard& mastered = AddCard(372.0f, "siege", "Across Town, and Further Still", TRACK_GROUP_EXPERT);
        // Goes through the whole table of medals, so this card shows each of them, while the first
        // has only bronze.
        for (const auto& [medal, flag] : c_medalFlags)
            mastered.ShowCoopMedal(medal);
    }
    void Draw() override { m_root->Draw(true); }

private:
    // The tree owns the new card; the reference is only for adding medals. The picture's name is
    // built from the track: "siege" gives "random_siege_thumb", which has to be in the sheet.
    CTrackCard& AddCard(float x, const std::string& track, const std::string& name, eTrackGroup group)
    {
        SMapSelectInfo info;
        info.displayName = name;
        info.difficulty = group;
        CTrackCard* const card = AddNode<CTrackCard>(
            *m_root, m_gameSystems,
            textureManager->GetSpriteInfoPtr("random_mission_map_thumbs", "random_" + track + "_thumb"), info);
        card->SetXY(x, 192.0f);
        return *card;
    }

    OwnedTree<> m_root{new CBasePositionableObject};
};

const CSceneEntry s_missionScenes[] = {
    {"WonMission", "A numbered mission is stamped, and the next one comes", MakeWonMission},
    {"WonSpecialMission", "A special mission is stamped; the one beside it is locked", MakeWonSpecialMission},
    {"NewTrek", "The three paths of the week's Long Trek", MakeNewTrek},
    {"TrekUnderWay", "The ship sails on to the third of four tracks", [] { return MakeTrekUnderWay(2); }},
    {"TrekWon", "The medal rises and the rewards fly in", [] { return MakeTrekUnderWay(4); }},
    {"TrekRewarded", "A trek that is over for this player", [] { return MakeTrekUnderWay(4, true); }},
    {"TrackCards", "Two cards of the co-op list", [] { return std::make_unique<CTrackCardsScene>(); }}};

} // namespace
