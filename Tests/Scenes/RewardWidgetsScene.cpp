/*
 * Gathers the widgets that show or sell rewards on one popup board and opens the matching shop
 * popup when one is pressed. Init builds the board, the currency buttons in the corner, the prizes
 * and a row of three buttons. Presses arrive in ButtonPressed, which tells the buttons apart by
 * name, except for the Plimbs, which it knows by type.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Rewards/QuickPlayPlimbs.h"
#include "Game/Objects/UI/Rewards/RewardDisplay.h"
#include "Game/Objects/UI/Rewards/RewardItems.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/PopupScreenBase.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Tests/Scenes/Scene.h"

namespace
{

class CRewardWidgetsScene : public CPopupScreenBase
{
public:
    CRewardWidgetsScene() : CPopupScreenBase(GetSceneSystems(), "RewardWidgets") {}

    void PreloadAssets() override
    {
        CPopupScreenBase::PreloadAssets();
        for (const char* const sheet : {"prize_sheet", "title", "congrats_rewards_popup"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    }

    void Init(const IScreenData* data) override
    {
        CPopupScreenBase::Init(data);
        m_passInputToLayers = m_processLayers = true;
        CreateBoard(40.0f);
        // Set before the currency buttons are made, so that they start with this amount.
        m_gameSystems->profile->ZoderiVerur = 12500;
        CBasePositionableObject* const corner = AddNode<CBasePositionableObject>(*m_overlay);
        // Cancels the overlay's own offset, so the buttons are placed from the screen's origin: an
        // overlay at (256, 192) gets a corner at (-256, -192).
        corner->SetXY(m_overlay->GetXY() * -1.0f);
        corner->AddChild(CreateTokensButton(this, true, false));
        corner->AddChild(CreateZoderiVerurButton(this, true, "Money", true));
        ShowRewards();
        // ButtonPressed compares against these names, so a change here needs one there.
        for (const char* const name : {"Card", "Item", "Gift"})
            AddButton(name, "newshared_button_mid", "", name, {});
        LayoutButtons(m_buttonParent, 0.0f, 100.0f, 108.0f, 0.0f, 3);
    }

    void ButtonPressed(CBaseButton* button, SButtonCB&) override
    {
        const std::string name = button->GetName();
        // Filled in for every press, though only the last branch below uses it. "Gift" differs
        // from "Card" in currency and icon; "Item" replaces the whole offer.
        SBuyPopupData offer(nullptr, true, c_textShop, name == "Gift" ? CURRENCY_GIFT : CURRENCY_TOKENS, "25",
                            Cell(name == "Gift" ? "monkey_money_icon_shared" : "tokens_icon_shared"),
                            "Is it a deal, neighbour?", false);
        if (name == "Item")
            offer = {nullptr, c_textShop, "250", Cell("tokens_icon_shared"), "x3", c_OrangeText, "A handful of seeds"};
        // The last branch takes whatever is left, which is the row of three: "Card" opens its own
        // popup, "Item" and "Gift" share the other. The offer is a local variable, so its address
        // is good only during this call.
        if (name == "Money")
            ShowShopPopup(this, nullptr, false);
        else if (name == "Tokens")
            ShowBuyPopup(this);
        else if (auto* const plimbs = dynamic_cast<CQuickPlayPlimbs*>(button))
            plimbs->Animate();
        else
            AddChild(GetScreen(name == "Card" ? "BuyPopupCard" : "BuyPopup", m_gameSystems), &offer, 0, -1.0f);
    }

private:
    static constexpr int32_t c_textShop = 162;

    SSpriteInfo* Cell(const char* name) { return textureManager->GetSpriteInfoPtr("shared_sheet", name); }

    void ShowRewards()
    {
        m_main->AddChild(CreateMultiplierBadge(-120.0f, 0.0f));
        // With a count of 3 the format gives "x3".
        AddNode<CRewardItem>(*m_main, *m_gameSystems, new CSprite(Cell("tokens_icon_shared"), false, 0.0f, 0.0f), 3,
                             "x%d", SA_CENTRE, true, m_font24, c_White)
            ->SetX(-50.0f);
        CGameRewardData reward;
        reward.ZoderiVerur = 125;
        reward.Tokens = 1;
        CBasePositionableObject* const card = AddNode<CBasePositionableObject>(*m_main);
        card->SetXY(95.0f, -60.0f);
        // The same reward is passed twice, to show a card with more than one entry.
        SpecialTimedEventHelper::SetupRewardsHelper(*card, 100.0f, 100.0f, *m_gameSystems, {reward, reward});

        auto* const plimbs = AddNode<CQuickPlayPlimbs>(
            *m_main, input, "QuickPlay", transitions,
            textureManager->LoadCompound("Assets/JSON/UILayout/", "quick_play_plimbs.json", false),
            textureManager->GetSpriteInfoPtr("congrats_rewards_popup", "main_menu_pop"));
        // Sends clicks on the Plimbs to ButtonPressed, which plays their animation.
        plimbs->AddDelegate({c_anyPointer, BE_CLICK, this});
        plimbs->SetY(-110.0f);
        plimbs->SlideIn();
    }
};

const CSceneEntry s_rewardWidgets("RewardWidgets", "Currencies, prizes, Plimbs to pop, and the popups that sell",
                                  [] { return std::make_unique<CRewardWidgetsScene>(); });

} // namespace
