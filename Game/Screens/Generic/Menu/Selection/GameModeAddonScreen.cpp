/*
 * Lets the player set the last options for a chosen mode and starts the game. Init copies the
 * incoming packet into m_packet, and the option buttons then change that copy together with the
 * profile's switches. Play runs from PressPlay, which may ask about replacing a saved game, to
 * StartGame, which takes the entry fee, completes the packet and hands it to the game screen or to
 * the co-op host screen. m_feePaid and m_replacesSavedGame keep a second Play from charging or
 * asking again.
 */
#include "Game/Screens/Generic/Menu/Selection/GameModeAddonScreen.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr int32_t c_textFastTrackOfferTitle = 126;
constexpr unsigned int c_textFastTrackOfferBody = 127;
constexpr unsigned int c_textOptionRank = 405;

constexpr uint32_t c_fastTrackPrice = 3000;
constexpr uint32_t c_extremeEntryFee = 50;
constexpr uint32_t c_optionsRank = 10; // of reverse and classic

constexpr CVec2 c_modeDisplayPlace = {-165.0f, -62.0f};
constexpr float c_modeDisplayLabelY = -35.0f;
constexpr float c_modeDisplayRewardY = 34.0f;
constexpr CVec2 c_modeDescriptionPlace = {-110.0f, -56.0f}; // its left edge
constexpr float c_modeDescriptionWidth = 310.0f;
constexpr float c_optionsY = 42.0f;
constexpr float c_optionLabelY = 42.0f;
constexpr float c_fastTrackX = -165.0f;
constexpr float c_reverseX = -55.0f;
constexpr float c_classicX = 55.0f;
constexpr float c_playX = 165.0f;
constexpr CVec2 c_optionLightPlace = {20.0f, -8.0f};
constexpr CVec2 c_optionLampPlace = {15.0f, -15.0f}; // on the light
constexpr CVec2 c_extremeInformationPlace = {0.0f, 114.0f};

} // namespace

void CGameModeAddonScreen::SOption::Show(bool on) const
{
    button->SetColour(on ? c_White : c_lockedTint);
    lightOn->SetVisible(on);
}

void CGameModeAddonScreen::Init(const IScreenData* data)
{
    CModeChoicePopup::Init(data);
    AddNavButton("GameModeAddOn_Close");
    const auto* const game = dynamic_cast<const SGameModeAddonScreenPacket*>(data);
    if (!game)
        return;
    m_packet = game->packet;
    m_isExtremeTrack = game->isExtremeTrack;
    m_isCoop = game->isCoop;
    // A switch left on in the profile turns the option on even if the caller did not;
    // CreateRankedOption may still clear it for a low rank.
    m_packet.reverse |= m_gameSystems->profile->ReverseActive;
    m_packet.classic |= m_gameSystems->profile->ClassicActive;
    // Only a standard saved game counts, and neither co-op nor sandbox asks about it.
    m_replacesSavedGame = !m_isCoop && m_packet.mode != eGameMode::Sandbox &&
                          CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Standard);

    CreateModeDisplay();
    // CreateModeDisplay leaves m_buttonDef on the map_select sheet with its own label height, so
    // both must be set again before the options are created.
    m_buttonDef.buttonSheet = "newshared";
    m_buttonDef.labelY = c_optionLabelY;
    CreateFastTrackOption();
    m_reverse =
        CreateRankedOption("Reverse", "LOC_CHOOSE_GAME_Reverse", "reverse_tracks_icon", c_reverseX, m_packet.reverse);
    m_classic = CreateRankedOption("Classic", "LOC_CHOOSE_GAME_Classic", "classic_icon", c_classicX, m_packet.classic);
    AddButton("Play", "newshared_button", "play_icon", "LOC_CHOOSE_GAME_Play", {c_playX, c_optionsY});
    if (m_isExtremeTrack)
    {
        CBasePositionableObject* const information = CreateExtremeInformation();
        information->SetXY(c_extremeInformationPlace);
        AddPopupObject(information, m_main.get(), 1);
    }
}

void CGameModeAddonScreen::CreateModeDisplay()
{
    const SModeChoice& choice = FindModeChoice(m_packet.mode, m_packet.difficulty);
    m_buttonDef.buttonSheet = "map_select";
    m_buttonDef.labelY = c_modeDisplayLabelY;
    CMainButton* const display = AddButton(choice.name, choice.icon, "", choice.labelKey, c_modeDisplayPlace);
    display->SetInputDisabled(true);
    if (m_packet.mode == eGameMode::Standard)
        AddReward(*display, c_modeDisplayRewardY, m_packet);

    m_textFont = m_buttonDef.font;
    m_layout.body = c_modeDescriptionPlace;
    m_layout.bodyWrapWidth = c_modeDescriptionWidth;
    m_layout.bodyAlignment = SA_LEFT;
    CreateBodyText(loc->GetText(choice.descriptionKey));
}

// The options

CGameModeAddonScreen::SOption CGameModeAddonScreen::CreateOption(const char* name, const char* labelKey,
                                                                 const char* icon, float x)
{
    const auto cell = [&](const char* cellName) { return textureManager->GetSpriteInfoPtr("newshared", cellName); };
    SOption option;
    option.button = AddButton(name, "newshared_button", icon, labelKey, {x, c_optionsY});
    option.light = option.button->AddSprite(cell("newshared_button_light"), c_optionLightPlace.x, c_optionLightPlace.y);
    // Both lamps share one place on the light: the lit one is added second, to cover the unlit
    // one, and only it is kept for Show to switch.
    const auto addLamp = [&](const char* lamp)
    { return AddNode<CSprite>(*option.light, cell(lamp), false, c_optionLampPlace.x, c_optionLampPlace.y); };
    addLamp("newshared_lightOFF_small");
    option.lightOn = addLamp("newshared_lightON_small");
    return option;
}

void CGameModeAddonScreen::CreateFastTrackOption()
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    const bool available = m_packet.mode != eGameMode::Deflation && m_packet.mode != eGameMode::Sandbox &&
                           !m_isExtremeTrack && !m_isCoop && !m_packet.mastery;
    // Overrides whatever the caller put in the packet, unlike reverse and classic, which keep the
    // caller's wish.
    m_packet.fastTrack = available && player.FastTrackUnlocked && player.FastTrackActive;
    m_fastTrack = CreateOption("FastTrack", "LOC_CHOOSE_GAME_FastTrack", "fast_tracks_icon", c_fastTrackX);
    m_fastTrack.Show(m_packet.fastTrack);

    CMainButton& button = *m_fastTrack.button;
    // Unavailable is not the same as locked: it gets a cross and no input, while a locked option
    // stays clickable to open the offer.
    if (!available)
    {
        button.AddSprite(textureManager->GetSpriteInfoPtr("map_select", "large_cross"), 0.0f, 0.0f);
        button.SetInputDisabled(true);
    }
    else if (!player.FastTrackUnlocked)
    {
        button.ShowOverlay(CMainButton::OVERLAY_LOCK, true);
        m_fastTrack.light->SetVisible(false);
        m_fastTrackPrice = AddPriceTag(button, c_fastTrackPrice);
    }
}

// Takes on by reference, so that a rank too low clears the field in m_packet as well as the light.
// With ReverseActive set, rank 9 gives false and rank 10 leaves it true.
CGameModeAddonScreen::SOption CGameModeAddonScreen::CreateRankedOption(const char* name, const char* labelKey,
                                                                       const char* icon, float x, bool& on)
{
    const SOption option = CreateOption(name, labelKey, icon, x);
    const bool locked = m_gameSystems->profile->Rank < c_optionsRank;
    on = on && !locked; // the switches outlast a reset of the profile
    option.Show(on);
    option.light->SetVisible(!locked);
    if (locked)
        LockByRank(*option.button, c_textOptionRank, c_optionsRank);
    return option;
}

void CGameModeAddonScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    const std::string& name = button->GetName();
    if (name == "FastTrack")
        PressFastTrack();
    else if (name == "Reverse")
        PressRankedOption(m_reverse, m_packet.reverse, player.ReverseActive);
    else if (name == "Classic")
        PressRankedOption(m_classic, m_packet.classic, player.ClassicActive);
    else if (name == "Play")
        PressPlay();
    else if (name == "BuyYes")
        BuyFastTrack();
    else if (name == "BuyNo")
        CloseOffer();
    else if (name == "ConfirmYes")
    {
        // Cleared so that pressing Play again, after the shop or the host screen, does not ask a
        // second time.
        m_replacesSavedGame = false;
        StartGame();
    }
    else
        CModeChoicePopup::ButtonPressed(button, event);
}

// While locked, a press only opens the offer. Afterwards it flips the option in the packet and in
// the profile together, so that the next visit starts with the same choice.
void CGameModeAddonScreen::PressFastTrack()
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (!player.FastTrackUnlocked)
        return Offer(c_textFastTrackOfferTitle, c_textFastTrackOfferBody, c_fastTrackPrice);
    player.FastTrackActive = m_packet.fastTrack = !m_packet.fastTrack;
    m_fastTrack.Show(m_packet.fastTrack);
}

// Does nothing without a price tag, which is missing when the option is unavailable or already
// bought. Buying only removes the lock; the option is switched on by the next press of its button.
void CGameModeAddonScreen::BuyFastTrack()
{
    if (!m_fastTrackPrice ||
        !AcceptOffer(c_fastTrackPrice, "Fast Track Mode", m_gameSystems->profile->FastTrackUnlocked))
        return;
    m_fastTrack.button->ShowOverlay(CMainButton::OVERLAY_LOCK, false);
    m_fastTrack.light->SetVisible(true);
    std::exchange(m_fastTrackPrice, nullptr)->SetVisible(false);
}

// Here on is the packet's field and remembered the profile's; both get the flipped value. The rank
// is checked again, so a press on a locked option changes neither.
void CGameModeAddonScreen::PressRankedOption(const SOption& option, bool& on, bool& remembered)
{
    if (m_gameSystems->profile->Rank < c_optionsRank)
        return;
    remembered = on = !on;
    option.Show(on);
}

// Starting

void CGameModeAddonScreen::PressPlay()
{
    if (!m_replacesSavedGame)
        return StartGame();
    HideAllButtons(
        [this](int)
        {
            SConfirmationScreenData question;
            question.listener = this;
            question.titleText = GetText(c_textReplaceSaveTitle);
            question.bodyText = GetText(c_textReplaceSaveBody);
            OpenInFront(*this, m_gameSystems, "ConfirmationScreen", &question);
        });
}

// Can run more than once, since the shop or the host screen may lead back to Play. The fee comes
// first, so an unpaid game is not handed over.
void CGameModeAddonScreen::StartGame()
{
    if (!PayEntryFee())
    {
        input->Reset();
        return HideAllButtons([this](int) { ShowShopPopup(this, nullptr, true); });
    }
    FinishGamePacket();
    if (m_isCoop)
        return HideAllButtons([this](int) { OpenCoopHostScreen(); });
    m_starting = HandOver(m_gameSystems, "GameScreen", std::make_shared<SGameScreenPacket>(m_packet), -1.0f);
    s_openPopups = 0;
}

// Once, however often the host's screen is opened and closed.
bool CGameModeAddonScreen::PayEntryFee()
{
    if (!m_isExtremeTrack || m_feePaid)
        return true;
    CPlayerProfileV1& player = *m_gameSystems->profile;
    m_feePaid = player.SpendZoderiVerur(c_extremeEntryFee, "Extreme Map: " + m_packet.mapName, "in_frontend");
    if (!m_feePaid)
        return false;
    player.Save(fileIO);
    eventManager->SendEvent(CZoderiVerurUpdated(player.ZoderiVerur));
    return true;
}

// Assigns rather than adds, so it can run again when the options have changed since the last Play.
// Without classic, allowedTowers is emptied.
void CGameModeAddonScreen::FinishGamePacket()
{
    m_packet.modeFiles = ModeFileList::ForChosenGame(m_packet, m_isCoop);
    m_packet.allowedTowers = m_packet.classic ? std::optional(SGameScreenPacket::c_classicTowers) : std::nullopt;
}

void CGameModeAddonScreen::OpenCoopHostScreen()
{
    SCoopHostPrivateGameScreenData game;
    // The host screen gets a pointer to the member itself, so this screen must outlive its use
    // there.
    game.packet = &m_packet;
    OpenInFront(*this, m_gameSystems, "CoopHostPrivateGameScreen", &game);
    // No child means that the host screen did not open, so the buttons that StartGame hid must
    // come back.
    if (m_children.empty())
        ShowAllButtons();
}

// Once StartGame has handed over to the game screen, the base class's reaction to closed screens
// is skipped.
void CGameModeAddonScreen::ScreenClosed(SScreenClosed closed)
{
    if (!m_starting)
        CModeChoicePopup::ScreenClosed(closed);
}
