/*
 * Brings a real game to the start of a chosen round before its first frame is shown, then leaves
 * it to run as usual. A scripted beginner buys towers between rounds, and the game is stepped
 * directly while a round is on. The Make functions only fill in the packet that describes the
 * game: its track, and a boss or a hunt where there is one.
 */
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/PlimbTypes.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/ScriptedPlayer.h"

namespace
{

// A game that has been played unseen up to the start of a round, and then runs by itself.
class CPlayedGameScene : public CGameScreen
{
public:
    CPlayedGameScene(SGameScreenPacket packet, int round)
        : CGameScreen(GetSceneSystems()), m_start(std::move(packet)), m_round(round)
    {
        // A fixed seed, set before Init plays the rounds, so that random choices repeat from run
        // to run.
        SetSeed(1);
    }

    void Init(const IScreenData*) override
    {
        CGameScreen::Init(&m_start);
        CScriptedPlayer player(*m_gameSystems, c_beginner);
        const CRoundManager& rounds = *m_gameSystems->roundManager;
        // Ends only when the wanted round is under way, not merely next. For round 38, the pause
        // before it still gets a visit to the shop and a start. A lost game ends the loop too, as
        // the round might never come.
        while ((rounds.GetRoundNumber() < m_round || !rounds.running) && !m_gameLost)
        {
            if (rounds.running)
                ProcessGame();
            else
            {
                player.Shop();
                RequestStartRound();
            }
        }
        // Popups queued during the unseen rounds would otherwise all turn up at once when the
        // scene appears.
        m_popUpQueue = {};
    }

private:
    SGameScreenPacket m_start;
    int m_round;
};

std::unique_ptr<CBaseScreen> MakeBossFight(ePlimbType boss)
{
    SGameScreenPacket packet = CHeadlessGame::MakePacket("monkey_lane");
    packet.gameType = eGameType::Boss;
    packet.bossType = boss;
    packet.modeFiles.push_back("Modes/Boss.mode");
    return std::make_unique<CPlayedGameScene>(packet, 1);
}

std::unique_ptr<CBaseScreen> MakeHunt()
{
    SGameScreenPacket packet = CHeadlessGame::MakePacket("igloos");
    packet.plimbHuntEventId = "hunt";
    packet.plimbHuntType = PLIMB_GOLDEN;
    packet.plimbHuntRound = 12;
    packet.plimbHuntMMAward = 100;
    packet.plimbHuntMinDrop = 3.0f;
    packet.plimbHuntMaxDrop = 8.0f;
    packet.plimbHuntAgentAward = TOWER_PONTOON;
    // The hunt's own round is also the one to play up to, so changing plimbHuntRound moves both
    // together.
    return std::make_unique<CPlayedGameScene>(packet, packet.plimbHuntRound);
}

const CSceneEntry
    s_lateRound("LateRound", "Round 38 of an easy game, against a beginner's towers",
                [] { return std::make_unique<CPlayedGameScene>(CHeadlessGame::MakePacket("monkey_lane"), 38); });
const CSceneEntry s_vortexBoss("VortexBoss", "After 20 s a boss comes out of a vortex",
                               [] { return MakeBossFight(PLIMB_ZEZADO); });
const CSceneEntry s_lavaBoss("LavaBoss", "After 20 s a boss comes in a burst of lava",
                             [] { return MakeBossFight(PLIMB_DEROVEVAVUDAZO); });
const CSceneEntry s_armouredBoss("ArmouredBoss", "After 20 s a boss with a shield comes",
                                 [] { return MakeBossFight(PLIMB_ZEDIREVUVA); });
const CSceneEntry s_snowHunt("SnowHunt", "Snow falls, and after 20 s the golden Plimb comes the other way", MakeHunt);

} // namespace
