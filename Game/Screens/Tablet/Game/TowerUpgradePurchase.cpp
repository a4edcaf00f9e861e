// The upgrade panel's button that unlocks a tower's upgrades in the store. The application's own store delegate grants
// them; the panel only holds the game while the store is busy.

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Tablet/Game/HudParts.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"
#include "Platform/dialogs.h"

namespace
{

// BuyLevelUp orders with this id and ProductPurchased compares the store's answer with it, so both
// must go on using the same constant.
constexpr const char* c_levelUpProduct = "pwartowerlevelup";
constexpr float c_purchaseTimeout = 25.0f; // seconds
constexpr float c_purchaseCoverDepth = -2.0f;

} // namespace

// In the screen's bottom right corner.
void CTowerUpgradeScreen_Tablet::CreateUnlockButton(float backgroundHeight)
{
    // Counted from m_root, whose top lies one background height above the layout's lower edge.
    // With a background 100 units high, a y of 101 is therefore one unit below that edge.
    const CVec2 corner = {GetLayoutSize().x, backgroundHeight + 1.0f};
    m_unlockButton = AddHudButton(*this, *m_root, "UnlockUpgrades", "max_upgrades_unlock", this, corner);
    m_unlockButton->MoveXY(-m_unlockButton->GetHalfWidth(), -m_unlockButton->GetHalfHeight());
    CTextObject* const label = CreateText(*m_unlockButton, "oetztype_20_black_stroke", {0.0f, -2.0f});
    label->SetText(loc->GetText(c_textUnlock));
    label->SetScale(c_smallPrint, c_smallPrint);
    // The wrap width is divided by the scale because the label is drawn smaller than it is laid
    // out: for a button 70 units wide it is 70 / 0.7 = 100, which covers 70 again once drawn.
    label->SetWrapWidth(m_unlockButton->GetWidth() / c_smallPrint);
}

void CTowerUpgradeScreen_Tablet::UpdateUnlockButton()
{
    // The last level of path B stands for the whole set. Levels count from zero here, hence the
    // minus one. A tower must be selected.
    const bool offered =
        storeInterface->standardRewards && HasUpgradePaths() && !m_gameScreen->IsCoop() &&
        !m_gameSystems->profile->IsTowerLevelUpUnlocked(m_selectedTower->Type, UPGRADE_PATH_B, c_maxUpgradeLevel - 1);
    if (offered)
        m_unlockButton->SetVisibleAndEnabled();
    else
        m_unlockButton->SetInvisibleAndDisabled();
}

void CTowerUpgradeScreen_Tablet::BuyLevelUp()
{
    // In any state but ready nothing is ordered and the player gets a message; only being offline
    // has a text of its own.
    if (const int state = storeInterface->GetStoreState(); state != CStoreInterface::c_readyToBuy)
        return ShowMessageBox(
            loc->GetText(c_textPurchaseFailed),
            loc->GetText(state == CStoreInterface::c_offline ? c_textStoreOffline : c_textSomethingWentWrong));
    // ButtonPressed notes the tower's type in the profile before it comes here for UnlockUpgrades.
    // Saving first puts that note on disk before the store takes over.
    m_gameSystems->profile->Save(fileIO);
    storeInterface->BuyProduct(c_levelUpProduct, GetName(),
                               m_gameSystems->towerFactory->GetTowerName(m_selectedTower->Type));
}

void CTowerUpgradeScreen_Tablet::PurchaseStarted()
{
    // Must be false before the cover is added: the cover has this panel as its loader, and
    // IsLoadingDone answers with this flag.
    m_purchaseFinished = false;
    m_purchaseTimer = 0.0f;
    m_gameScreen->Pause(false);
    STransitionScreenData cover;
    cover.loader = this;
    // The panel and the game have to stay open under the cover, since the panel is the loader that
    // it asks.
    cover.closeOtherScreens = false;
    screenManager->AddChild(std::make_unique<CTransitionScreen>(m_gameSystems), &cover, 0, c_purchaseCoverDepth);
}

void CTowerUpgradeScreen_Tablet::ProductPurchased(const std::string& productId)
{
    if (productId == c_levelUpProduct)
    {
        // Hides the button only if the profile already holds the unlock at this moment, because
        // the profile is all that is asked.
        UpdateUnlockButton();
        C_GameSFXManager::GetInstance().Play(SOUND_BUY);
    }
    else
        QZLog("Product %s purchased without corrosponding ID in app.", productId);
    m_gameSystems->profile->Save(fileIO);
    // An unknown product ends the wait as well; otherwise the game would stand still until the
    // time-out.
    EndPurchaseWait();
}

void CTowerUpgradeScreen_Tablet::WatchPurchase(float frameTime)
{
    // The timer advances only while a purchase is open, as the first test cuts the second one
    // short. At exactly 25 seconds the wait still goes on; 24.99 plus a frame of 0.02 ends it.
    if (m_purchaseFinished || (m_purchaseTimer += frameTime) <= c_purchaseTimeout)
        return;
    QZLog("Purchase timed out");
    // Has to come before the new pause, since its Unpause would lift that one again.
    EndPurchaseWait();
    m_gameScreen->Pause(true); // the player is probably looking elsewhere
}

// An answer that comes after the time-out must not start the game under the pause popup.
void CTowerUpgradeScreen_Tablet::EndPurchaseWait()
{
    // Of all the answers to one purchase only the first finds the flag false and lets the game go
    // on. The flag starts out true, so an answer without a PurchaseStarted before it changes
    // nothing.
    if (!std::exchange(m_purchaseFinished, true))
        m_gameScreen->Unpause();
}
