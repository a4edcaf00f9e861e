#include "Tests/Support/HeadlessGame.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Management/TextureLoader.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/WinFileIO.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Events/RoundEvents.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Factories/Rules/GameSetupFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Maps/MapMaskModifier.h"
#include "Game/Objects/Paths/SparseGraph.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Objects/Weapons/ManualWeaponManager.h"
#include "Game/Objects/Weapons/WeaponTaskManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Screens.h"
#include "Tests/Support/BuildPaths.h"
#include "Tests/Support/ImageWriter.h"

#include <filesystem>
#include <stdexcept>

namespace
{

constexpr const char* c_madeTrack = "firing_range";

// A full set of keys, so that a test names only those it cares about. Each of the two upgrade
// paths has two upgrades and as many prices; a test that replaces one list should keep the other
// in step.
constexpr const char* c_plainTower = R"({
    "TargetingMode": "First", "TargetIsWeaponOrigin": false, "CanTargetCamo": false, "RotatesToTarget": true,
    "Icon": "", "BaseCost": 200, "RankToUnlock": 0,
    "Upgrades": [["A1", "A2"], ["B1", "B2"]], "UpgradePrices": [[100, 100], [100, 100]],
    "CanBePlacedInWater": false, "CanBePlacedOnLand": true, "CanBePlacedOnPath": false, "PlacementRadius": 10})";
constexpr const char* c_plainWeapon = R"({"TargetRange": 160, "CooldownTime": 0.9, "FireDelayTime": 0.1, "Tasks": []})";

// The game's files as they lie before packing, so that a folder of the test's own can come first.
class CHeadlessFiles : public WinFileIO
{
public:
    CHeadlessFiles() : ownFolder((std::filesystem::temp_directory_path() / "pwar-game-XXXXXX").string())
    {
        // mkdtemp replaces the six X in place, so from here on `ownFolder` is the real path and
        // the folders below can be built from it.
        if (!mkdtemp(ownFolder.data()))
            throw std::runtime_error("No folder for the game's definitions");
        m_asset = CFilePolicy("Asset");
        int folderId = 100; // beyond the program's
        for (const std::string& folder : {ownFolder, GetSourceFolder(), GetBuildFolder() + "/content"})
        {
            // The ids become 101, 102 and 103 in the order of search, so a definition of the test
            // hides the game's file of the same path.
            AddFolder(++folderId, folder);
            m_asset.AddFolderLocation(folderId);
        }
        AddFolder(FolderDocuments, ownFolder + "/Docs");
        CApp::OpenArchive(GetBuildFolder() + "/run/Assets/PWAR.jet"); // it is asked which folders there are
    }
    ~CHeadlessFiles() override
    {
        // With an error code remove_all reports a failure instead of throwing, which a destructor
        // must not do.
        std::error_code ignored;
        std::filesystem::remove_all(ownFolder, ignored);
    }

    std::string ownFolder;
};

// Only the top level is merged: a key in `keys` replaces the whole value, lists included.
// {"Upgrades": [["X"]]} over the plain tower leaves one path with one upgrade, while the prices
// keep their two paths.
JsonValue LayKeysOver(JsonValue definition, const std::string& keys)
{
    JsonValue parsed;
    std::string error;
    if (!ParseJson(keys, parsed, &error))
        throw std::runtime_error("Not JSON (" + error + "): " + keys);
    definition.update(parsed);
    return definition;
}

// Each route becomes a single node that is both start and end, so no links are needed and the
// routes stay independent of each other.
std::string MakeRoutesFile(const std::vector<std::vector<CVec2>>& routes)
{
    JsonValue file = {{"Nodes", JsonValue::array()}, {"Links", JsonValue::array()}};
    for (const std::vector<CVec2>& route : routes)
    {
        JsonValue points = JsonValue::array();
        for (const CVec2& point : route)
            points.push_back({point.x, point.y});
        file["Nodes"].push_back({{"Points", points}, {"Flags", NODE_START | NODE_END}});
    }
    return file.dump();
}

// The file is the width and the height, four bytes each with the lowest first, and then runs of
// two bytes: a count and a pair of cells, one in each half of the byte. A width of 480, for
// example, would be written as E0 01 00 00.
std::string MakeMaskFile(const SPlayArea& pond)
{
    const auto width = uint32_t(CMap::c_size.x);
    const auto height = uint32_t(CMap::c_size.y);
    std::string bytes;
    for (const uint32_t side : {width, height})
        bytes += {char(side), char(side >> 8), 0, 0};
    // One step covers two cells, and both get the value found at the even x. A pond from x = 101
    // therefore starts at 102.
    for (float y = 0.0f; y < CMap::c_size.y; ++y)
        for (float x = 0.0f; x < CMap::c_size.x; x += 2.0f)
        {
            const bool isRoad = y >= 150.0f && y < 170.0f;
            const bool isWater = x >= pond.minX && x < pond.maxX && y >= pond.minY && y < pond.maxY;
            // The road wins where the pond overlaps it. The value has to fit into four bits,
            // because the next line puts it into both halves of a byte.
            const uint32_t cell = isRoad ? MASK_BLOCKED | MASK_PATH : isWater ? uint32_t(MASK_WATER) : 0;
            const char pair = char(cell | cell << 4);
            // A run ends with its row. The test of x also keeps the first pair from being compared
            // with the header. The count is the byte before the pair and holds at most 255, so
            // half a row must not be longer than that.
            if (x > 0.0f && bytes.back() == pair)
                ++bytes[bytes.size() - 2];
            else
                bytes += {char(1), pair};
        }
    return bytes;
}

} // namespace

SPlayArea CStandInGameScreen::GetPlayerArea(int player) const
{
    SPlayArea area = playArea;
    // Player 0 gets the left half and any other player the right one; without co-op everybody has
    // the whole area.
    if (isCoop)
        (player == 0 ? area.maxX : area.minX) = playArea.GetCentre().x;
    return area;
}

// The order of the members matters. `systems` is built from pointers to the members above it, so
// these must be declared first; what follows uses the systems and is destroyed before them.
struct CHeadlessGame::SParts
{
    explicit SParts(CTextureManager* drawnTextures) : systems(MakeServices(drawnTextures)) {}

    IBasePointers MakeServices(CTextureManager* drawnTextures)
    {
        IBasePointers services;
        services.fileIO = &files;
        services.eventManager = &events;
        services.transitions = &transitions;
        services.loc = &loc;
        services.textureManager = drawnTextures ? drawnTextures : &textures;
        if (!drawnTextures)
            ReadCellSizes();
        return services;
    }

    // They are the radii of shots and the spacing of children. Without a window no set of textures has been chosen.
    void ReadCellSizes()
    {
        constexpr int32_t c_highTextures = 1;
        int32_t& resolution = CScreenSettings::GetInstance().textureResolution;
        // The resolution is global, so it is changed for this one load only and then put back.
        const int32_t before = std::exchange(resolution, c_highTextures);
        textures.LoadTextureXMLFile("Assets/Textures/SpriteInfo.xml");
        resolution = before;
    }

    CHeadlessFiles files;
    CEventManager events;
    CTextureLoader loader{files};
    CTextureManager textures{loader, files};
    CTransitions transitions;
    CLoc loc{&files};
    CGameSystemPointers systems;
    std::unique_ptr<CGameRules> rules;
    std::unique_ptr<CGameProfile> game;
    std::unique_ptr<CMap> map;
    SGameTime time{c_stepTime};
    uint32_t seed = 0;
    std::unique_ptr<CScreenManager> screens;
    CGameScreen* gameScreen = nullptr;
    std::optional<CScreenSettings> screenSettings; // as they were before the game screen
};

CHeadlessGame::CHeadlessGame(const SHeadlessOptions& options)
    : m_parts(std::make_unique<SParts>(options.textures)), systems(m_parts->systems)
{
    // The seed comes before the systems are created, so that random numbers drawn during their
    // creation repeat as well. The tower ids restart for the same reason: an earlier game in this
    // process would have moved the counter on.
    EngineSeed(m_parts->seed = options.seed);
    CBaseTower::SetUniqueIdCounter(0);
    systems.CreateGameSystems();
    systems.plimbManager->CreatePopEffectPool();
    systems.profile->InitialiseRanks(systems.fileIO);
    systems.profile->ResetToDefaults();
    systems.manualWeaponManager->Subscribe();
    systems.gameScreen = &screen;

    m_parts->game = std::make_unique<CGameProfile>(systems, 0);
    systems.currentGame = m_parts->game.get();
    systems.currentGame->Level = options.track.empty() ? c_madeTrack : options.track;
    systems.currentGame->Mode = eGameMode::Standard;
    // The modes write health and money into the current game, which therefore has to be set
    // already.
    LoadModes(options.modeFiles);

    if (options.track.empty())
        WriteTrack(options);
    // The files of a made track must be on disk by now, because Load looks for them by the level's
    // name.
    m_parts->map = std::make_unique<CMap>(&systems);
    systems.currentMap = m_parts->map.get();
    systems.currentMap->Load(systems.currentGame->Level, false, {}, false, false);
    if (!systems.plimbManager->defaultSpawnPath)
        throw std::runtime_error("No route on the track " + systems.currentGame->Level);
    screen.playArea = systems.currentMap->GetPlayArea();
}

CHeadlessGame::~CHeadlessGame()
{
    Leave();
    if (m_parts->screenSettings)
        CScreenSettings::GetInstance() = *m_parts->screenSettings;
}

void CHeadlessGame::Leave()
{
    m_parts->screens.reset();
    m_parts->gameScreen = nullptr;
    systems.screenManager = nullptr;
    systems.ResetGameSystems();
    m_parts->map.reset();
    m_parts->game.reset();
    systems.currentGame = nullptr;
    systems.gameRules = nullptr;
    systems.gameScreen = nullptr;
}

SGameScreenPacket CHeadlessGame::MakePacket(const std::string& track, eGameDifficulty difficulty)
{
    SGameScreenPacket packet;
    packet.difficulty = difficulty;
    packet.mode = eGameMode::Standard;
    packet.mapName = track;
    packet.modeFiles = ModeFileList::ForTrack(difficulty, track);
    return packet;
}

CGameScreen& CHeadlessGame::Play(const SGameScreenPacket& packet)
{
    Leave();
    CScreenSettings& settings = CScreenSettings::GetInstance();
    // Only the first Play saves the settings; a second one would save the values that the first
    // has set.
    if (!m_parts->screenSettings)
        m_parts->screenSettings = settings;
    settings.width = 512; // the window's layout
    settings.height = 384;
    settings.desktopLayout = PARADIGM_TABLET;

    m_parts->screens = std::make_unique<CScreenManager>(systems);
    // The game screen is constructed with these systems, so the manager has to be known to them
    // beforehand.
    systems.screenManager = m_parts->screens->screenManager = m_parts->screens.get();
    auto opening = std::make_unique<CGameScreen>(&systems);
    // The seed must be set before AddChild, which takes the screen over and opens it with the
    // packet.
    opening->SetSeed(m_parts->seed);
    CGameScreen& opened = *m_parts->screens->AddChild(std::move(opening), &packet);
    m_parts->gameScreen = &opened;
    if (opened.GetState() == CBaseScreen::STATE_LOADING) // else it is closing: its track is missing
    {
        opened.Activate();
        // The answer is dropped; the call is made for what it does to the screen.
        opened.IsReadyToFinish();
    }
    return opened;
}

// It needs a screen from Play. A lost game ends the wait too and also gives true, so false means
// only that the limit was reached. StepUntil asks before its first step, so this counts on the
// request to set `running` at once.
bool CHeadlessGame::PlayRound(int limit)
{
    CGameScreen& played = *m_parts->gameScreen;
    played.RequestStartRound();
    return StepUntil([&] { return !systems.roundManager->running || played.m_gameLost; }, limit) >= 0;
}

void CHeadlessGame::LoadModes(const std::vector<std::string>& modeFiles)
{
    CGameRuleFactory ruleFactory(&systems);
    m_parts->rules = ruleFactory.Instantiate(ruleFactory.LoadModeFiles(modeFiles), 0);
    systems.gameRules = m_parts->rules.get();

    CGameSetupFactory setupFactory(&systems);
    const SGameSetup& setup = *setupFactory.LoadModeFiles(modeFiles);
    systems.currentGame->Health = setup.health;
    systems.currentGame->Money = setup.money;
    for (const std::string& file : setup.roundFiles)
        systems.roundManager->AddRoundDefinition(file);
}

void CHeadlessGame::WriteTrack(const SHeadlessOptions& options)
{
    const std::string name = m_parts->files.ownFolder + "/" + CMap::GetFolder(c_madeTrack) + c_madeTrack;
    WriteTestFile(name + ".path", MakeRoutesFile(options.routes));
    WriteTestFile(name + ".mask", MakeMaskFile(options.pond));
    WriteTestFile(name + ".map", "{}");
}

void CHeadlessGame::Define(const std::string& path, const std::string& text)
{
    WriteTestFile(m_parts->files.ownFolder + "/Assets/JSON/" + path, text);
}

const std::string& CHeadlessGame::GetOwnFolder() const
{
    return m_parts->files.ownFolder;
}

void CHeadlessGame::DefineTower(const std::string& type, const std::string& keys)
{
    // The name and the weapon lie lowest, then the plain tower, then the test's keys, so the test
    // has the last word. The tower "DiruRidaze" asks for "DiruRidaze.weapon", which DefineWeapon
    // supplies when both of its types are "DiruRidaze".
    const JsonValue named = {{"TypeName", type}, {"DefaultWeapons", JsonValue::array({type + ".weapon"})}};
    Define("TowerDefinitions/" + type + ".tower", LayKeysOver(LayKeysOver(named, c_plainTower), keys).dump());
}

void CHeadlessGame::DefineWeapon(const std::string& towerType, const std::string& weaponType, const std::string& keys)
{
    Define("WeaponDefinitions/" + towerType + "/" + weaponType + ".weapon",
           LayKeysOver(LayKeysOver({{"Type", weaponType}}, c_plainWeapon), keys).dump());
}

// The caller owns the tower, which no manager knows yet; Place hands it on. Its seed is drawn from
// the engine's random numbers, so the order in which towers are built affects how each of them
// behaves.
CBaseTower* CHeadlessGame::Build(const std::string& type, CVec2 position, int owner)
{
    std::unique_ptr<CBaseTower> tower = systems.towerFactory->InstantiateTower(type + ".tower", owner);
    if (!tower || tower->Type == TOWER_NONE)
        throw std::runtime_error("No tower " + type);
    tower->SetRandomSeed(uint32_t(EngineRand()));
    tower->SetXY(position);
    tower->SetChildTowersPosition(position);
    return tower.release();
}

CBaseTower& CHeadlessGame::Place(const std::string& type, CVec2 position, int owner)
{
    CBaseTower* tower = Build(type, position, owner);
    systems.towerManager->Add(tower);
    tower->ResetChildAircraft();
    return *tower;
}

// This marks the tower and announces the sale but deletes nothing itself.
void CHeadlessGame::Sell(CBaseTower& tower)
{
    tower.IsExpired = true;
    systems.eventManager->SendEvent(CTowerSoldEvent(&tower));
}

CPlimb& CHeadlessGame::Spawn(const std::string& type, float distance)
{
    CPlimb* plimb = systems.plimbFactory->InstantiateByName(type + ".plimb").release();
    if (!plimb)
        throw std::runtime_error("No Plimb " + type);
    plimb->distance = distance;
    systems.plimbManager->Add(plimb);
    // The grid is rebuilt at once, so that a shot fired before the next step can find the Plimb at
    // its distance.
    systems.plimbManager->RebuildCollisionGrid();
    return *plimb;
}

void CHeadlessGame::StopPlimbs()
{
    // Each type is one bit, and types without a definition are skipped. The speed is changed in
    // the info that all Plimbs of a type share, so it has to be set again there to let them walk.
    for (int bit = 0; bit < c_plimbTypeCount; ++bit)
        if (SPlimbInfo* info = systems.plimbFactory->GetInfoByType(1u << bit))
            info->baseSpeed = 0.0f;
}

void CHeadlessGame::StartRound(int round)
{
    systems.currentGame->CurrentRound = round;
    systems.roundManager->StartRound(round);
}

// Listeners see a round begin, but the round manager's StartRound is not called. `running` is set
// before the event here and cleared after it in EndRound, so listeners find a running round both
// times.
void CHeadlessGame::StartEmptyRound()
{
    CRoundManager& rounds = *systems.roundManager;
    rounds.running = true;
    systems.eventManager->SendEvent(CRoundStartedEvent(rounds.GetRoundNumber(), rounds.GetRoundDuration()));
}

void CHeadlessGame::EndRound()
{
    CRoundManager& rounds = *systems.roundManager;
    systems.eventManager->SendEvent(CRoundEndedEvent(rounds.GetRoundNumber(), rounds.GetRoundDuration()));
    rounds.running = false;
}

void CHeadlessGame::Step(int steps)
{
    for (int i = 0; i < steps; ++i)
    {
        // The real screen runs the game itself, so updating the systems here as well would advance
        // them twice in a step.
        if (m_parts->gameScreen)
        {
            m_parts->transitions.Process(c_stepTime);
            m_parts->gameScreen->ProcessGame();
            continue;
        }
        m_parts->time.totalTime += c_stepTime;
        systems.currentGame->TimePlayed += c_stepTime;
        systems.UpdateGameSystems(m_parts->time);
    }
}

// The condition is checked before each step and once more at the limit. If it comes true after
// three steps, a limit of 3 gives 3 and a limit of 2 gives -1; a limit of 0 only asks.
int CHeadlessGame::StepUntil(const std::function<bool()>& isDone, int limit)
{
    int steps = 0;
    for (; !isDone(); ++steps)
    {
        if (steps == limit)
            return -1;
        Step();
    }
    return steps;
}

void CHeadlessGame::Draw()
{
    // A task is drawn once for each call that shares a layer with it, so one with bits in two of
    // the groups below is drawn twice.
    const auto drawTasks = [this](int32_t layers)
    {
        for (CWeaponTask* task : systems.weaponTaskManager->GetObjects())
            if (task->DrawLayer & layers)
                task->Draw();
    };
    drawTasks(TASK_LAYER_UNDER_TOWERS);
    systems.plimbManager->DrawLayer(PLIMB_LAYER_UNDER_COVER | PLIMB_LAYER_GROUND | PLIMB_LAYER_OVER_MIDLAY);
    systems.towerManager->Draw();
    drawTasks(TASK_LAYER_GROUND);
    systems.plimbManager->DrawLayer(PLIMB_LAYER_AIR);
    systems.aircraftManager->Draw();
    drawTasks(TASK_LAYER_FULL_SCREEN | TASK_LAYER_TEXT);
}

std::vector<CWeaponTask*> CHeadlessGame::GetTasks(TASK_TYPE type) const
{
    // The list is copied, so removing entries leaves the manager's own untouched. The order is
    // kept, which lets a test take the last one as the newest. The tasks still belong to the
    // manager.
    std::vector<CWeaponTask*> tasks = systems.weaponTaskManager->GetObjects();
    std::erase_if(tasks, [type](const CWeaponTask* task) { return task->TaskType != type || task->IsExpired; });
    return tasks;
}

size_t CHeadlessGame::CountPlimbs() const
{
    // Popped Plimbs can still be in the manager's list, so its size would count too many.
    return size_t(std::ranges::count(systems.plimbManager->GetObjects(), false, &CPlimb::popped));
}
