/*
 * Draws one kind of tower at each allowed pair of upgrade levels, in blocks made before, during
 * and after the use of a skin. Activation does the work: a temporary game builds the sprites, and
 * they are moved into the scene, which draws them when that game is gone.
 */
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Tests/Scenes/Scene.h"
#include "Tests/Support/HeadlessGame.h"

namespace
{

constexpr float c_lookStep = 45.0f;
constexpr float c_blockStep = 228.0f;

// Three blocks, each with path A downwards and path B to the right. The skin lends the looks of another tower.
class CTowerLooksScene : public CBaseScreen
{
public:
    CTowerLooksScene() : CBaseScreen("TowerLooks") {}

    void PreloadAssets() override { StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame"); }

    void Activate() override
    {
        CBaseScreen::Activate();
        m_grass.SetColour(CRGBA(126, 200, 80, 255));
        SHeadlessOptions options;
        // The sprites outlive the local game, so it borrows the scene's texture manager.
        options.textures = textureManager;
        CHeadlessGame game(options);
        SProjectileSkinInfo skin;
        // Maps, for example, burr_tosser_a4.json to the prefix long_pipe_ and the file a4.json.
        for (const std::string look : {"plain.json", "a.json", "b.json", "a4.json", "b4.json"})
            skin.towerMap["burr_tosser_" + look] = {"long_pipe_", look, "Assets/JSON/TowerSprites/"};

        AddLooks(game, 0);
        game.systems.towerFactory->ApplyTowerSkin(&skin, 0);
        AddLooks(game, 1);
        game.systems.towerFactory->RestoreTowerSprites();
        AddLooks(game, 2);
    }

    void Draw() override
    {
        m_grass.Draw(true);
        for (const auto& look : m_looks)
            look->Draw(true);
    }

private:
    void AddLooks(CHeadlessGame& game, int block)
    {
        CBaseTower& tower = game.Place("DiruRidaze", {});
        for (uint32_t a = 0; a < STowerInfo::c_Levels; ++a)
        {
            // Stops at the first b that does not go with a, so the allowed levels have to come
            // without gaps.
            for (uint32_t b = 0; b < STowerInfo::c_Levels && STowerInfo::CanCombineLevels(a, b); ++b)
            {
                tower.UpgradePathA = int32_t(a);
                tower.UpgradePathB = int32_t(b);
                game.systems.towerFactory->UpdateSpriteGraphic(&tower);
                // Takes the sprite away from the tower, so UpdateSpriteGraphic has to supply a new
                // one for the next pair.
                m_looks.push_back(std::move(tower.Sprite));
                // For block 1, a = 2 and b = 3, x is -60 + 228 + 135 = 303 and y is 50 + 148 =
                // 198.
                m_looks.back()->SetXY(-60.0f + float(block) * c_blockStep + float(b) * c_lookStep,
                                      50.0f + float(a) * 74.0f);
            }
        }
    }

    CColouredQuad m_grass{256.0f, 192.0f, 700.0f, 384.0f};
    std::vector<std::unique_ptr<CCompoundSprite>> m_looks;
};

const CSceneEntry s_towerLooks("TowerLooks", "A tower's 21 looks: plain, with a skin, and with the skin taken off",
                               [] { return std::make_unique<CTowerLooksScene>(); });

} // namespace
