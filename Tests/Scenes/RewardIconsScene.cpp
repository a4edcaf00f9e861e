/*
 * Shows one reward in two forms, as a group of icons and as a line of text. Activate fills in the
 * reward, has it build both from the running game's systems and hangs them below a root in the
 * middle of the screen. The font and sheets are asked for earlier, in PreloadAssets.
 */
#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/PlimbWarsGame.h"
#include "Tests/Scenes/Scene.h"

namespace
{

class CRewardIconsScene : public CBaseScreen
{
public:
    CRewardIconsScene() : CBaseScreen("RewardIcons") {}
    ~CRewardIconsScene() override { m_root.DeleteChildren(); }

    void PreloadAssets() override
    {
        StartUsingAsset(CAssetBag::ASSET_FONT, c_font);
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "daily_quests");
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "quest_icons");
    }
    void Activate() override
    {
        CBaseScreen::Activate();
        // The cast is to a reference, so it throws std::bad_cast if the running app is of another
        // type.
        const CGameSystemPointers& systems = *dynamic_cast<CPlimbWarsGame&>(*app).GetGameSystems();
        const std::shared_ptr<CFont> font = fontManager->GetFont(c_font);
        CGameRewardData reward;
        reward.ZoderiVerur = 100;
        reward.Tokens = 2;
        reward.Towers[TOWER_TACK_TOWER] = 1;
        m_root.SetXY(256, 192);
        // The root takes a plain pointer; release gives up ownership, and the destructor deletes
        // the icons.
        m_root.AddChild(reward.CreateRewardIcons(systems, font, 1.0f).release());
        m_root.AddChild(new CTextObject({0, 60}, font, reward.GetRewardText(systems)));
    }
    void Draw() override { m_root.Draw(true); }

private:
    static constexpr const char* c_font = "oetztype_16_black_stroke";

    CBasePositionableObject m_root;
};

const CSceneEntry s_rewardIcons("RewardIcons", "A reward as icons and as a line of text",
                                [] { return std::make_unique<CRewardIconsScene>(); });

} // namespace
