#include "Game/Screens/Generic/Game/Popups/CoopPopups.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameMusicManager.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/UI/Hud/DecisionObject.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Generic/Game/CoopPlayers.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Menu/Selection/ModeChoicePopup.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr int c_longestPlayerName = 24;

constexpr CVec2 c_welcomeTrackPlace = {0.0f, -39.0f};
constexpr float c_welcomeTrackWidth = 184.0f;
constexpr float c_welcomeFrame = 2.0f;
constexpr CRGBA c_ownHalfShade = {94, 214, 0, 70};
constexpr CRGBA c_partnersHalfShade = {58, 36, 20, 110};
constexpr float c_welcomeNameY = -8.0f; // from the middle of the track
constexpr float c_welcomeRoleY = 10.0f;
constexpr float c_welcomeNameMargin = 5.0f;
constexpr float c_welcomeTermsY = 42.0f;
constexpr float c_welcomePrizeY = 62.0f;

constexpr float c_coopHeadingY = -92.0f;
constexpr float c_coopQuestionY = -58.0f;
constexpr CVec2 c_decisionPlace = {45.0f, 18.0f}; // the partner's; the player's lies opposite
constexpr float c_coopAnswersX = 75.0f;
constexpr float c_showAnswersSeconds = 1.2f;

// A partner's name is whatever he sent.
std::string GetShownName(const std::string& name)
{
    std::string shown =
        StringHelper::UTF8Substring(CTextObject::ErrorAndFixIfInvalidText(name), 0, c_longestPlayerName);
    std::ranges::replace_if(
        shown, [](unsigned char c) { return c < ' '; }, ' ');
    return shown;
}

} // namespace

// The welcome

void CCoopWelcomePopup::PreloadAssets()
{
    CGamePopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "random_mission_map_thumbs");
}

void CCoopWelcomePopup::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    const auto* const welcome = dynamic_cast<const SCoopWelcomePopup*>(data);
    if (!welcome || !welcome->packet)
        return MarkForRemoval();
    CreateLargeBoard(loc->GetText("LOC_COOP_GAME_WELCOME_TITLE"));
    ShowHalves(*welcome->packet);
    ShowTerms(*welcome->packet);
    m_backButton =
        AddChoice("Close", "newshared_button_wide", loc->GetText("LOC_COOP_GAME_START"), {0.0f, c_buttonRow});
}

void CCoopWelcomePopup::ShowHalves(const SGameScreenPacket& packet)
{
    auto* const holder = new CBasePositionableObject;
    holder->SetXY(c_welcomeTrackPlace);
    auto* const frame = AddNode<CColouredQuad>(*holder, 0.0f, 0.0f, 0.0f, 0.0f);
    auto* const track = AddNode<CSprite>(
        *holder, textureManager->GetSpriteInfoPtr("random_mission_map_thumbs", "random_" + packet.mapName + "_thumb"),
        false, 0.0f, 0.0f);
    track->SetUniformScale(c_welcomeTrackWidth / std::max(track->GetWidth(), 1.0f));
    const CVec2 half = {c_welcomeTrackWidth * 0.5f, track->GetScaledHeight()};
    frame->SetWH(c_welcomeTrackWidth + 2.0f * c_welcomeFrame, half.y + 2.0f * c_welcomeFrame);
    frame->SetColour(c_InkText);

    for (const int side : {0, 1})
    {
        const bool own = side == packet.coopSide;
        const float x = (side == 0 ? -0.5f : 0.5f) * half.x;
        AddNode<CColouredQuad>(*holder, x, 0.0f, half.x, half.y)->SetColour(own ? c_ownHalfShade : c_partnersHalfShade);
        const auto addLine = [&](const std::string& text, float y, const CRGBA& colour)
        {
            auto* const line = AddNode<CTextObject>(*holder, CVec2(x, y), m_buttonDef.font, text);
            line->SetColour(colour);
            line->ScaleToFitWidth(half.x - 2.0f * c_welcomeNameMargin, 0.0f);
        };
        addLine(GetShownName(own ? GetPlayerDisplayName(*this) : packet.partner.PlayerName), c_welcomeNameY, c_White);
        addLine(loc->GetText(own ? "LOC_COOP_GAME_YOU" : "LOC_COOP_GAME_PARTNER"), c_welcomeRoleY, c_GoldText);
    }
    AddNode<CColouredQuad>(*holder, 0.0f, 0.0f, c_welcomeFrame, half.y)->SetColour(c_InkText);
    AddPopupObject(holder, m_main.get(), 1);
}

void CCoopWelcomePopup::ShowTerms(const SGameScreenPacket& packet)
{
    const std::vector<STrack> tracks = m_gameSystems->coopTrackList.GetAllTracks();
    const auto track = std::ranges::find(tracks, packet.mapName, &STrack::ID);
    std::string terms = track == tracks.end() ? packet.mapName : loc->GetText(track->NAME_LOC_ID);
    if (const std::string key = "LOC_GM_" + DifficultyName(packet.difficulty); loc->HasText(key))
        terms += " - " + loc->GetText(key);
    AddHeading(terms, {0.0f, c_welcomeTermsY});
    const uint32_t prize = GetWinReward(m_gameSystems, packet, false, true);
    AddParagraph(StringHelper::Format(loc->GetText("LOC_COOP_GAME_PRIZE"), FormatZoderiVerur(prize)),
                 {0.0f, c_welcomePrizeY});
}

// The victory

void CCoopWinScreen::CreateButtons(const CGameScreen&)
{
    AddChoice("Next", "newshared_button_wide", loc->GetText("LOC_WIN_NEXT"), {0.0f, c_buttonRow});
}

// The guest may see the last round end, and then hear from the host that it was lost. Whoever's partner has gone by now
// is asked next whether to go on alone.
void CCoopWinScreen::Act(CGameScreen& game, const std::string&)
{
    game.Unpause();
    if (!game.m_gameLost && game.IsCoop())
        game.OpenPopup("CoopFreeplayChoice", nullptr);
}

// The questions

void CCoopQuestion::CreateAnswers(const SAnswer& yes, const SAnswer& no)
{
    const auto addPlayer = [this](bool isLocal, const std::string& name)
    {
        auto* const player = new CDecisionObject(m_gameSystems, m_buttonDef.font, isLocal, GetShownName(name));
        player->SetXY(isLocal ? -c_decisionPlace.x : c_decisionPlace.x, c_decisionPlace.y);
        AddPopupObject(player, m_main.get(), 1);
        return player;
    };
    m_own = addPlayer(true, GetPlayerDisplayName(*this));
    m_partners = addPlayer(false, m_gameSystems->currentGame->m_partner.PlayerName);
    m_noButton = AddChoice(no.name, "newshared_button_mid_red", no.label, {-c_coopAnswersX, c_buttonRow});
    AddChoice(yes.name, "newshared_button_mid", yes.label, {c_coopAnswersX, c_buttonRow});
}

void CCoopQuestion::Uninit()
{
    if (m_own && m_outcome != eOutcome::Together)
        Answer(DECISION_NO);
    m_own = m_partners = nullptr;
    CGamePopup::Uninit();
}

void CCoopQuestion::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    input->Reset();
    if (!m_outcome)
        Answer(button == m_noButton ? DECISION_NO : DECISION_YES);
}

void CCoopQuestion::Answer(int32_t decision)
{
    if (decision == m_own->decision) // it might arrive after the partner's question has ended, and answer the next
        return;
    eventManager->SendEvent(CFreeplayDecision(decision));
    SAllyFreeplayDecision answer;
    answer.Decision = decision;
    SendNetworkEvent(answer, networkQueue);
}

void CCoopQuestion::Process(const SGameTime& time)
{
    CGamePopup::Process(time);
    if (!m_own || GetPopupState() != POPUP_OPEN)
        return;
    if (!m_outcome)
        return WatchAnswers();
    m_settledSeconds += time.frameTime;
    if (m_settledSeconds >= c_showAnswersSeconds)
        ClosePopup();
}

void CCoopQuestion::WatchAnswers()
{
    const auto refuses = [](const CDecisionObject* player)
    { return player->decision != DECISION_OPEN && player->decision != DECISION_YES; };
    if (refuses(m_own))
        m_outcome = eOutcome::Home;
    else if (refuses(m_partners))
        m_outcome = GetGame()->IsCoop() ? eOutcome::Home : eOutcome::Alone;
    else if (m_own->decision == DECISION_YES && m_partners->decision == DECISION_YES)
        m_outcome = eOutcome::Together;
    else
        return;
    m_partners->Refresh();
    m_gameSystems->currentGame->m_partner.m_allyFreeplayDecision = DECISION_OPEN; // else it answers the next question
}

void CCoopQuestion::Act(CGameScreen& game, const std::string&)
{
    if (m_outcome == eOutcome::Together)
        GoOnTogether(game);
    else if (m_outcome == eOutcome::Alone && !game.m_gameLost)
        game.Unpause();
    else
        HandOver(m_gameSystems, "MainMenuScreen");
}

void CCoopFreeplayChoice::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    if (!GetGame())
        return MarkForRemoval();
    CreateLargeBoard(loc->GetText("LOC_COOP_GAME_FREEPLAY_TITLE"), "newshared_banner_green");
    AddParagraph(loc->GetText("LOC_COOP_GAME_FREEPLAY_BODY"), {0.0f, c_coopQuestionY});
    CreateAnswers({"FreeplayYes", GetText(c_textYes)}, {"FreeplayNo", GetText(c_textNo)});
    m_backButton = m_noButton;
}

void CCoopGameOverScreen::Init(const IScreenData* data)
{
    CGamePopup::Init(data);
    if (!GetGame())
        return MarkForRemoval();
    IgnoreFirstClicks();
    CreateLargeBoard(loc->GetText("LOC_GAME_OVER_TITLE"), "newshared_banner_red");
    AddHeading(StringHelper::Format(loc->GetText("LOC_GAME_OVER_ROUND"), m_gameSystems->roundManager->GetRoundNumber()),
               {0.0f, c_coopHeadingY});
    AddParagraph(loc->GetText("LOC_COOP_GAME_RETRY_BODY"), {0.0f, c_coopQuestionY});
    CreateAnswers({"Retry", loc->GetText("LOC_GAME_OVER_RETRY")}, {"Home", loc->GetText("LOC_POPUP_HOME")});
    C_GameMusicManager::GetInstance().ResumeMusic();
    C_GameSFXManager::GetInstance().Play(SOUND_GAME_OVER);
}
