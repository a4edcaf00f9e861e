#include "Game/Screens/Generic/Game/Popups/GameOverScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_reasonY = -98.0f;
constexpr float c_lossTipY = -30.0f;
constexpr float c_dropWithoutContinue = 22.0f; // of both, into the room that it leaves
constexpr CVec2 c_lossTipIcon = {-128.0f, 0.0f};
constexpr CVec2 c_lossTipText = {28.0f, 0.0f};
constexpr float c_lossTipWidth = 250.0f;
constexpr CVec2 c_continuePlace = {-95.0f, 42.0f};
constexpr CVec2 c_continueGiftPlace = {68.0f, 33.0f};
constexpr CVec2 c_continuePursePlace = {68.0f, 51.0f};
constexpr float c_continueTextWidth = 184.0f;
constexpr float c_lossButtonStep = 110.0f;
constexpr float c_agentTransitionDepth = -5.0f;

const char* GetReasonText(const SGameOverScreenPacket& loss)
{
    if (loss.reason == LOSS_NO_TOWER_LEFT)
        return "LOC_GAME_OVER_NO_TOWERS";
    if (loss.reason != LOSS_NO_LIVES)
        return "LOC_GAME_OVER_GAVE_UP";
    const auto gameType = static_cast<eGameType>(loss.gameType);
    return gameType == eGameType::Boss      ? "LOC_GAME_OVER_BOSS"
           : gameType == eGameType::Odyssey ? "LOC_GAME_OVER_TREK"
                                            : "LOC_GAME_OVER_NO_LIVES";
}

} // namespace

void CGameOverScreen::PreloadAssets()
{
    CGamePopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "game_over_hints_icons");
}

void CGameOverScreen::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    const CGameScreen* const game = GetGame();
    if (!game)
        return MarkForRemoval();
    IgnoreFirstClicks();
    const auto* const loss = dynamic_cast<const SGameOverScreenPacket*>(data);
    const bool canContinue = game->m_gameRules->allowContinueOnGameOver && game->CanResumeGame();
    const float drop = canContinue ? 0.0f : c_dropWithoutContinue;

    CreateLargeBoard(loc->GetText("LOC_GAME_OVER_TITLE"), "newshared_banner_red");
    ShowReason(loss ? *loss : SGameOverScreenPacket(), c_reasonY + drop * 0.5f);
    ShowTip(c_lossTipY + drop * 1.5f);
    CreateButtons(*game);
    if (canContinue)
        OfferContinue(*game);
    C_GameSFXManager::GetInstance().Play(SOUND_GAME_OVER);
}

std::string CGameOverScreen::GetHeading(const SGameOverScreenPacket& loss) const
{
    const int32_t round = m_gameSystems->roundManager->GetRoundNumber();
    switch (static_cast<eGameType>(loss.gameType))
    {
    case eGameType::Boss: // whose rounds nobody counts
        return loc->GetText("LOC_BOSS_NAME_" +
                            m_gameSystems->plimbFactory->GetTypeName(static_cast<uint32_t>(loss.bossType)));
    case eGameType::Plimbvasion: // whose prizes ask for rounds that are over
        return StringHelper::Format(loc->GetText("LOC_GAME_OVER_FLOOD"), std::max(round - 1, 0));
    default:
        return StringHelper::Format(loc->GetText("LOC_GAME_OVER_ROUND"), round);
    }
}

void CGameOverScreen::ShowReason(const SGameOverScreenPacket& loss, float y)
{
    AddHeading(GetHeading(loss), {0.0f, y});
    AddParagraph(loc->GetText(GetReasonText(loss)), {0.0f, y + 19.0f});
}

// Whether the player can place the tower that a tip speaks of, if it speaks of one.
bool CGameOverScreen::IsWithinReach(const std::string& tower) const
{
    const uint64_t type = m_gameSystems->towerFactory->GetTypeByName(tower);
    return tower.empty() || (m_gameSystems->profile->IsTowerUnlocked(type) && IsTowerAllowedHere(*m_gameSystems, type));
}

void CGameOverScreen::ShowTip(float y)
{
    const CHintsManager& hints = CHintsManager::GetInstance();
    std::vector<uint32_t> tips;
    for (uint32_t index = 0; index < hints.CountGameOverTips(); ++index)
    {
        if (IsWithinReach(hints.GetGameOverTipTower(index)))
            tips.push_back(index);
    }
    if (tips.empty())
        return;
    const uint32_t tip = tips[static_cast<size_t>(SceneRand()) % tips.size()];
    CSprite* const note = AddPicture(textureManager->GetSpriteInfoPtr("game_popups", "parchment_note"), {0.0f, y});
    AddNode<CSprite>(*note, textureManager->GetSpriteInfoPtr("game_over_hints_icons", hints.GetGameOverTipIcon(tip)),
                     false, c_lossTipIcon.x, c_lossTipIcon.y);
    auto* const text =
        AddNode<CTextObject>(*note, c_lossTipText, m_font24, loc->GetText(hints.GetGameOverTipText(tip)));
    text->SetWrapWidth(c_lossTipWidth);
    text->SetColour(c_InkText);
}

void CGameOverScreen::OfferContinue(const CGameScreen& game)
{
    const int32_t lives = game.GetContinueLives();
    const std::string cash = GroupDigits(*loc, CGameScreen::c_continueCash);
    m_continueGift = lives > 0 ? StringHelper::Format(loc->GetText("LOC_CONTINUE_GIFT"), lives, cash)
                               : StringHelper::Format(loc->GetText("LOC_CONTINUE_GIFT_CASH"), cash);
    AddChoice("Continue", "newshared_button_wide", loc->GetText("LOC_GAME_OVER_CONTINUE"), c_continuePlace);
    AddHeading(m_continueGift, c_continueGiftPlace, c_continueTextWidth);
    CBasePositionableObject* const holder = new CBasePositionableObject; // it grows; the text's scale makes it fit
    holder->SetXY(c_continuePursePlace);
    m_purseText = AddNode<CTextObject>(*holder, m_font24, "");
    AddPopupObject(holder, m_main.get(), 1);
    ShowPurse();
}

void CGameOverScreen::ShowPurse()
{
    m_shownPurse = m_gameSystems->profile->ZoderiVerur;
    FitLabel(*m_purseText,
             StringHelper::Format(loc->GetText("LOC_CONTINUE_PRICE"), c_continuePrice, GroupDigits(*loc, m_shownPurse)),
             1.0f, c_continueTextWidth);
}

void CGameOverScreen::CreateButtons(const CGameScreen& game)
{
    AddChoice("Home", "newshared_button_mid_red", loc->GetText("LOC_POPUP_HOME"), {});
    AddChoice("Agents", "newshared_button_mid_blue", loc->GetText("LOC_GAME_OVER_AGENTS"), {});
    if (game.m_gameRules->allowRetryOnGameOver && game.OffersRestart())
        AddChoice("Retry", "newshared_button_mid", loc->GetText("LOC_GAME_OVER_RETRY"), {});
    LayoutButtons(m_buttonParent, 0.0f, c_buttonRow, c_lossButtonStep, 0.0f, 3);
}

// The shops, which open over this popup, change what the player has.
void CGameOverScreen::Process(const SGameTime& time)
{
    CGamePopup::Process(time);
    if (m_purseText && m_shownPurse != m_gameSystems->profile->ZoderiVerur)
        ShowPurse();
}

void CGameOverScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const std::string name = button->GetName();
    if (name == "Continue")
        HideAllButtons([this](int) { AskForPayment(); });
    else if (name == "BuyYes")
        m_agreedToPay = true;
    else if (name == "Agents")
        OpenAgentShop();
    else if (name == "Retry" || name == "Home")
        Choose(name);
}

void CGameOverScreen::AskForPayment()
{
    const SLocText* const title = loc->FindText("LOC_CONTINUE_QUESTION");
    const SBuyPopupData offer(this, true, title ? title->id : 0, CURRENCY_ZODERI_VERUR,
                              FormatZoderiVerur(c_continuePrice),
                              textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_shared"),
                              StringHelper::Format(loc->GetText("LOC_CONTINUE_BODY"), m_continueGift), false);
    AddChild(GetScreen("BuyPopup", m_gameSystems), &offer, 0, -1.0f);
}

void CGameOverScreen::ScreenClosed(SScreenClosed closed)
{
    const bool agreed = std::exchange(m_agreedToPay, false);
    if (agreed && m_gameSystems->profile->ZoderiVerur >= c_continuePrice)
        return Choose("Continue");
    const size_t children = m_children.size();
    if (agreed)
        ShowShopPopup(this, nullptr, false);
    if (m_children.size() == children) // nothing has opened in its place
        CGamePopup::ScreenClosed(closed);
}

// This popup stays: nothing else would be left when the shop closes.
void CGameOverScreen::OpenAgentShop()
{
    STransitionScreenData transition;
    transition.nextScreen = GetScreen("SpecialAgentScreen", m_gameSystems);
    transition.nextScreenDepth = -1.0f;
    transition.closeOtherScreens = false;
    if (transition.nextScreen)
        screenManager->AddChild(std::make_unique<CTransitionScreen>(m_gameSystems), &transition, 0,
                                c_agentTransitionDepth);
}

void CGameOverScreen::Act(CGameScreen& game, const std::string& choice)
{
    if (choice == "Continue")
        return PayAndContinue(game);
    if (choice == "Retry")
        return RestartBehindTransition(game);
    game.DeleteSavedGame();
    if (game.m_packet.gameType == eGameType::Odyssey)
    {
        m_gameSystems->odysseyManager->LogOdysseyEvent("OdysseyLost");
        m_gameSystems->odysseyManager->ResetOdyssey();
    }
    if (game.m_packet.gameType == eGameType::Plimbvasion)
    {
        auto selection = std::make_shared<CTrackSelectData>(); // whose popup shows the prizes
        selection->plimbvasion = true;
        HandOver(m_gameSystems, "TrackSelectionScreen", selection);
    }
    else
        HandOver(m_gameSystems, "MainMenuScreen");
}

// Paid only now, so that nobody pays for a game that the program's end keeps from continuing.
void CGameOverScreen::PayAndContinue(CGameScreen& game)
{
    m_gameSystems->profile->SpendZoderiVerur(c_continuePrice, "Continue", game.m_packet.mapName);
    if (game.m_packet.gameType == eGameType::Odyssey)
        m_gameSystems->odysseyManager->LogOdysseyEvent("OdysseyContinue");
    game.ContinueAfterGameOver();
}
