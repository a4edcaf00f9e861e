/*
 * Runs a real co-op game screen with no second machine. Init puts a private queue in the place of
 * the application's and makes it look connected; from then on the digit keys send the events that
 * a partner's messages would cause. Uninit gives the application its queue back. The two scenes
 * differ just in the side the player takes.
 */
#include "Framework/IO/Input.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/PartnerMessages.h"

#include <utility>

namespace
{

// A co-op game whose partner is played with the digit keys.
class CCoopGameScene : public CGameScreen
{
public:
    explicit CCoopGameScene(int side) : CGameScreen(GetSceneSystems()), m_side(side) {}

    void Init(const IScreenData*) override
    {
        // With all tips seen, none covers the screen.
        m_playerProfile->TipsSeen = TIP_ALL;
        SGameScreenPacket packet = CHeadlessGame::MakePacket("z_factor");
        // Reads difficulty and map from the packet, so MakePacket has to come first.
        packet.modeFiles = ModeFileList::ForTrack(packet.difficulty, packet.mapName, true);
        packet.coop = true;
        packet.coopSide = m_side;
        packet.partner.PlayerName = "Marmalade";
        // Must happen before the base's Init, because the children made there copy the pointer and
        // would otherwise keep the application's queue.
        m_appQueue = std::exchange(m_gameSystems->networkQueue, &m_queue);
        networkQueue = &m_queue; // which the children copy
        PretendConnection(m_queue);
        StartLoading();
        CGameScreen::Init(&packet);
        // The partner reports after Init, when the screen is there to hear it.
        HearFromPartner(eventManager, NET_LOADED);
        // The answer is dropped; the call is made for its effect on the loading begun above.
        IsReadyToFinish();
    }

    void Uninit() override
    {
        CGameScreen::Uninit();
        // The base goes first, while its queue is still in place. Then the pointer has to be put
        // back, as m_queue dies with this screen and the systems would be left with a dangling
        // one.
        m_gameSystems->networkQueue = m_appQueue;
    }

    void Process(const SGameTime& time) override
    {
        // Zero is polled too, but PlayPartner has no case for it, so it does nothing.
        for (char key = '0'; key <= '9'; ++key)
        {
            if (input->IsKeyState(key, CInput::KEY_WENT_DOWN))
                PlayPartner(key);
        }
        CGameScreen::Process(time);
    }

private:
    void PlayPartner(char key)
    {
        // Used by key 4 alone, as the prize of a won game.
        STrackRewards rewards;
        rewards.medal = MEDAL_BRONZE;
        rewards.zoderiVerur = 250;
        rewards.xp = 1000;
        switch (key)
        {
        case '1':
            HearFromPartner(eventManager, NET_GAVE_MONEY, 500.0);
            return HearFromPartner(eventManager, NET_TICK, 12345.0);
        case '2':
            return HearFromPartner(eventManager, NET_REQUEST_CASH);
        case '3':
            // The partner builds on the other half: at x 80 if this player has side 0, at -80 if
            // he has side 1. The time sent lies 0.2 ahead of this game's clock.
            return HearFromPartner(eventManager, NET_BUILT_TOWER, 0x50000000, uint64_t{TOWER_DIRU_RIDAZE},
                                   CVec2(m_side == 0 ? 80.0f : -80.0f, 48.0f), 1, m_gameProfile->TimePlayed + 0.2);
        case '4':
            return eventManager->SendEvent(CWonGameEvent(rewards));
        case '5':
            // Set before the event, so that the profile agrees with the reason given for the loss.
            m_gameProfile->Health = 0;
            return eventManager->SendEvent(CLostGameEvent(LOSS_NO_LIVES));
        case '6':
            return HearFromPartner(eventManager, NET_FREEPLAY_DECISION, DECISION_YES);
        case '7':
            return HearFromPartner(eventManager, NET_FREEPLAY_DECISION, DECISION_NO);
        case '8':
            return HearFromPartner(eventManager, NET_LOADED);
        case '9':
            // Acts on m_queue, which Init made this screen's queue; the application's connection
            // is not touched.
            return networkQueue->Disconnect();
        }
    }

    // 0 for the host, 1 for the guest, who plays on the right half.
    int m_side;
    CLegacyNetworkQueue m_queue; // nobody updates it
    CLegacyNetworkQueue* m_appQueue = nullptr;
};

const CSceneEntry s_coopHost("CoopHost",
                             "A co-op game. The partner: 1 gives, 2 asks, 3 builds; 4 won, 5 lost; 6 yes, 7 no, "
                             "8 has loaded, 9 leaves",
                             [] { return std::unique_ptr<CBaseScreen>(new CCoopGameScene(0)); });
const CSceneEntry s_coopGuest("CoopGuest", "The same from the right half",
                              [] { return std::unique_ptr<CBaseScreen>(new CCoopGameScene(1)); });

} // namespace
