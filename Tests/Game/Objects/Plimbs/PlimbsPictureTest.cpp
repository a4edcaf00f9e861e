#include "Framework/BaseApplication/BaseScreen.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Factories/Plimbs/PlimbInfo.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Tests/Support/HeadlessGame.h"
#include "Tests/Support/SceneRunner.h"

#include <gtest/gtest.h>

namespace
{

// Kind, place and age of every Plimb that popped.
using PopLog = std::vector<std::tuple<uint32_t, float, float>>;

// A fight with children, an airship's changing looks, glue and splashes.
class CLoggedFight
{
public:
    explicit CLoggedFight(CTextureManager* textures) : game(GetOptions(textures))
    {
        for (const float x : {100.0f, 130.0f, 160.0f})
        {
            game.Place("BombTower", {x, 130.0f});
            game.Place("GlueGunner", {x, 190.0f});
            game.Place("TackTower", {x, 160.0f});
            game.Spawn("Ceramic", x).health = 2.0f;
        }
        game.Spawn("VUVA", 100.0f).health = 8.0f;
        game.StartEmptyRound();
    }

    CHeadlessGame game;
    PopLog log;

private:
    static SHeadlessOptions GetOptions(CTextureManager* textures)
    {
        SHeadlessOptions options;
        options.textures = textures;
        return options;
    }

    CEventCounter<CPlimbPoppedEvent> m_pops{game, [this](const CPlimbPoppedEvent& pop) {
                                                log.emplace_back(pop.plimb->GetType(), pop.plimb->distance,
                                                                 pop.plimb->age);
                                            }};
};

class CFightScreen : public CBaseScreen
{
public:
    CFightScreen() : CBaseScreen("Fight") {}
    void PreloadAssets() override { StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame"); }
    void Draw() override
    {
        if (!fight)
            return;
        fight->game.Draw();
        fight->game.systems.plimbManager->GetPopEffectPool().Draw();
    }

    CLoggedFight* fight = nullptr;
};

// Looks are built and animated only when they are drawn, which must not show in the rules.
TEST(PlimbsPictureTest, AGameEndsTheSameWhetherItIsDrawnOrNot)
{
    constexpr int c_frames = 30;
    constexpr int c_stepsAFrame = 6;
    CSceneRunner runner({.width = 320, .height = 240});
    ASSERT_TRUE(runner.Open(std::make_unique<CFightScreen>())) << runner.GetError();
    auto& screen = static_cast<CFightScreen&>(*runner.GetScene());

    PopLog logs[2];
    for (const bool drawn : {false, true})
    {
        CLoggedFight fight(screen.textureManager);
        for (int frame = 0; frame < c_frames; ++frame)
        {
            fight.game.Step(c_stepsAFrame);
            screen.fight = &fight;
            runner.Step(drawn);
            screen.fight = nullptr;
        }
        logs[drawn] = fight.log;
    }
    EXPECT_GT(logs[0].size(), 20u);
    EXPECT_EQ(logs[0], logs[1]);
}

} // namespace
