/*
 * Builds the buttons that show the player's tokens and money, and opens the shops where more is
 * sold. Both public creators go first through CreateCurrencyButton, which makes and anchors the
 * button, and then through FinishCurrencyButton, which reads that anchoring to place the amount
 * and the plus sign, so the order of the two matters. The amounts are read from the profile once,
 * at creation. The two popup methods open a shop page while the store has its standard rewards,
 * and a notice otherwise.
 */
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

// What the player owns, and where more of it is sold.

namespace
{

constexpr unsigned int c_textNoShopTitle = 160;
constexpr unsigned int c_textNoShopBody = 161;
constexpr unsigned int c_textNoTokenShopTitle = 162;
constexpr unsigned int c_textNoTokenShopBody = 163;

// With digits grouped in threes, "$999,999" has 8 characters and keeps its size, while
// "$1,000,000" has 10 and is shrunk.
constexpr size_t c_longestFullSizeSum = 8; // characters

// Opens nothing when GetScreen returns null. The data is a local of the calling function and is
// passed on by pointer, so it is gone once that function returns.
void OpenOver(CBaseScreen& parent, const std::string& name, const IScreenData& data, CGameSystemPointers* systems)
{
    if (std::unique_ptr<CPlimbsBaseScreen> screen = GetScreen(name, systems))
        parent.AddChild(std::move(screen), &data, 0, -1.0f);
}

void OpenShopPage(CBaseScreen& parent, eShopPage page, bool resumeGameOnClose, CGameSystemPointers* systems)
{
    SShopPopUpData shop;
    shop.shopPage = page;
    shop.resumeGameOnClose = resumeGameOnClose;
    OpenOver(parent, "ShopPopUp", shop, systems);
}

} // namespace

std::string CPlimbsBaseScreen::FormatZoderiVerur(uint64_t amount) const
{
    return "$" + GroupDigits(*loc, static_cast<int64_t>(amount));
}

CPlayerCurrencyButton* CPlimbsBaseScreen::CreateTokensButton(IButtonDelegate* delegate, bool canAdd, bool rightAligned)
{
    CPlayerCurrencyButton* const button = CreateCurrencyButton(
        delegate, "Tokens", textureManager->GetSpriteInfoPtr("shared_sheet", "tokens_icon_shared"), rightAligned, true);
    // Tokens are shown without digit grouping, unlike the money, and at full size however many
    // there are.
    FinishCurrencyButton(*button, std::to_string(m_gameSystems->profile->Tokens), c_OrangeText, canAdd);
    return button;
}

CPlayerCurrencyButton* CPlimbsBaseScreen::CreateZoderiVerurButton(IButtonDelegate* delegate, bool canAdd,
                                                                  const std::string& name, bool atSeenEdge)
{
    CPlayerCurrencyButton* const button = CreateCurrencyButton(
        delegate, name, textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"), true, atSeenEdge);
    const std::string sum = FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur);
    FinishCurrencyButton(*button, sum, c_GreenText, canAdd);
    // The value text is made by FinishCurrencyButton, so the scaling has to follow that call.
    if (sum.size() > c_longestFullSizeSum)
        button->GetValueText()->SetScale(0.75f, 0.75f);
    return button;
}

CPlayerCurrencyButton* CPlimbsBaseScreen::CreateCurrencyButton(IButtonDelegate* delegate, const std::string& name,
                                                               SSpriteInfo* icon, bool rightAligned, bool atSeenEdge)
{
    CPlayerCurrencyButton* const button = new CPlayerCurrencyButton(m_gameSystems, input, name, 0.0f, 0.0f, icon);
    button->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    button->SetHitScale({2.0f, 2.0f});
    button->SetExtraSprite(textureManager->GetSpriteInfoPtr("newshared", "newshared_leaves"), 0.0f, 0.0f,
                           rightAligned ? -1.0f : 1.0f, 1.0f); // their flower lies in the corner
    // Set before Reposition, and read again by FinishCurrencyButton to choose the sides.
    button->anchorRight = rightAligned;
    // The alternate edge layout overrides a caller that asks for the seen edge.
    button->anchorToContent = atSeenEdge && !CScreenSettings::GetInstance().alternateEdgeLayout;
    button->Reposition();
    return button;
}

// The value stands on the side of the icon that faces the middle of the screen, the plus sign on the other.
void CPlimbsBaseScreen::FinishCurrencyButton(CPlayerCurrencyButton& button, const std::string& value,
                                             const CRGBA& colour, bool canAdd)
{
    const bool right = button.anchorRight;
    // With a half width of 20, the text of a right-hand button ends at -16 and its plus sign is at
    // 16; the text of a left-hand one begins at 25 and its plus sign is at -15.
    const CVec2 half(button.GetHalfWidth(), button.GetHalfHeight());
    button.CreateValueText(m_mainFont, value, {RoundHalfUp(right ? -0.8f * half.x : half.x + 5.0f), 0.0f}, colour,
                           right ? SA_RIGHT : SA_LEFT, SA_CENTRE);
    // Made even when there is no plus sign, so a finished button has its decorations node either
    // way.
    button.decorations = AddNode<CBasePositionableObject>(button);
    if (!canAdd)
        return;
    const float x = RoundHalfUp((right ? 0.8f : -0.75f) * half.x);
    const float y = RoundHalfUp((right ? -0.6f : -0.75f) * half.y);
    AddNode<CSprite>(*button.decorations, textureManager->GetSpriteInfoPtr("newshared", "newshared_button _small"),
                     false, x, y);
    AddNode<CSprite>(*button.decorations, textureManager->GetSpriteInfoPtr("shared_sheet", "add_symbol_green"), false,
                     x, y);
    // Reached only with a plus sign. A button without one keeps its delegate but is not told to
    // scale on a press.
    button.SetScaleOnPress(true);
}

void CPlimbsBaseScreen::ShowShopPopup(CBaseScreen* parent, IButtonDelegate* delegate, bool resumeGameOnClose)
{
    // The delegate goes only to the notice, and resumeGameOnClose only to the shop. A null
    // storeInterface counts as having no shop.
    if (storeInterface && storeInterface->standardRewards)
        return OpenShopPage(*parent, SHOP_ZODERI_VERUR, resumeGameOnClose, m_gameSystems);
    SConfirmationScreenData notice;
    notice.listener = delegate;
    notice.titleText = loc->GetText(c_textNoShopTitle);
    notice.bodyText = loc->GetText(c_textNoShopBody);
    notice.buttonSet = BUTTON_SET_OK;
    OpenOver(*parent, "ConfirmationScreen", notice, m_gameSystems);
}

void CPlimbsBaseScreen::ShowBuyPopup(CBaseScreen* parent)
{
    // Same choice as in ShowShopPopup, but the token shop is always told to resume the game when
    // it closes.
    if (storeInterface && storeInterface->standardRewards)
        return OpenShopPage(*parent, SHOP_TOKENS, true, m_gameSystems);
    const SBuyPopupData notice(nullptr, true, c_textNoTokenShopTitle, CURRENCY_TOKENS, loc->GetText(c_textAcknowledge),
                               nullptr, loc->GetText(c_textNoTokenShopBody), true);
    OpenOver(*parent, "BuyPopup", notice, m_gameSystems);
}
