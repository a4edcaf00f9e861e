/*
 * Runs the town's shared life: its start and end, the frame, the bar of balances, the quest marks,
 * and the questions put to the player. Events of the profile lead to RefreshTopBar, and new
 * settings make the version check due again. Process drives the offer and the marks, and opens
 * start-up popups when nothing is in front. A question is kept in m_question by Ask and carried
 * out by AnswerYes when the confirmation's button reports back through ButtonPressed.
 */
#include "Game/Screens/Generic/Menu/MainMenuScreen.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/DailyQuests/DailyQuest.h"
#include "Game/Objects/DailyQuests/DailyQuestManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_rankBarMargin = 5.0f;
constexpr float c_rankTextMargins = 12.0f; // the bar is round at both ends
constexpr float c_widestMenuSum = 88.0f;   // what fits between its icon and the button that leaves

} // namespace

CMainMenuScreen::CMainMenuScreen(CGameSystemPointers* systems) : CPlimbsBaseScreen("MainMenuScreen", systems) {}

// Defined here, where CSparkleBurst is complete; the header only declares it, and the emitters'
// unique_ptr needs the full type to delete.
CMainMenuScreen::~CMainMenuScreen() = default;

void CMainMenuScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    SubscribeAll(eventManager);
    m_version.SetFromPacked(app->m_version.GetPacked());
    for (const char* const sheet : {"shared_sheet", "newshared"}) // with the icons of the events' offers
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_22_grey_stroke");

    m_gameSystems->dailyQuestManager->RefreshQuests(true);
    m_gameSystems->bossManager->Update();
    m_gameSystems->crucibleManager->Update();
    m_gameSystems->mixNMatchManager->Update();
    CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(*m_gameSystems->profile);
}

void CMainMenuScreen::Uninit()
{
    // First, so that no event reaches the widgets while they go. The cleared m_rankBar and
    // m_newQuestsMark then make RefreshTopBar, ScreenClosed and UpdateDailyQuestsIndicator return
    // early.
    UnsubscribeAll();
    m_tokensButton.reset();
    m_zoderiVerurButton.reset();
    m_rankBar.reset();
    m_offerRoot.reset();
    m_emitters.clear();
    m_newQuestsMark = m_questRewardMark = nullptr;
    CPlimbsBaseScreen::Uninit();
}

void CMainMenuScreen::Process(const SGameTime& time)
{
    m_gameSystems->profile->RetryPendingSave(fileIO);
    m_gameSystems->plimbvasionManager->Update();
    for (const auto& emitter : m_emitters)
        emitter->Process(time.frameTime);
    ProcessOffer(time);
    UpdateDailyQuestsIndicator();
    // The empty list of children is what keeps the popups to one at a time; the next is looked for
    // in a frame after the last has closed.
    if (m_arrived && m_popupsDue && m_children.empty())
        OpenNextStartUpPopup();
}

void CMainMenuScreen::SetSpriteAnimationsPlaying(const CCompoundSprite& compound, bool playing)
{
    for (const CCompoundSprite* const actor : compound.GetSubCompounds())
    {
        if (CAnimationSystem* const animation = actor->GetAnimation())
            playing ? animation->PlayLooping(true) : animation->Stop();
    }
}

void CMainMenuScreen::OpenChild(const std::string& name, const IScreenData* data)
{
    // Callers pass the address of a local as data, so it is good only for the length of this call.
    if (std::unique_ptr<CPlimbsBaseScreen> screen = GetScreen(name, m_gameSystems))
        AddChild(std::move(screen), data, 0, -1.0f);
}

void CMainMenuScreen::ScreenClosed(SScreenClosed closed)
{
    if (!m_rankBar) // the town has gone first
        return;
    if (closed.name == "SpecialtiesScreen")
        BuildSpecialtyLand();
    if (!FindChildByName("CurrencyRewardScreen")) // which shows the new balance when it arrives
        RefreshTopBar();
}

// What the player owns

void CMainMenuScreen::CreateTopBar()
{
    m_rankBar.reset(new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "probar_bg"), false, 0.0f, 0.0f));
    m_rankBar->SetXY(RoundHalfUp(static_cast<float>(CScreenSettings::GetInstance().width) * 0.5f),
                     RoundHalfUp(m_rankBar->GetHeight() + c_rankBarMargin));
    // Starts 1 inside the left end of the bar, and being aligned left it grows only to the right.
    m_rankFill = AddNode<CSprite>(*m_rankBar, textureManager->GetSpriteInfoPtr("shared_sheet", "probar_fill"), false,
                                  1.0f - m_rankBar->GetHalfWidth(), 0.0f);
    m_rankFill->SetHorizontalAlignment(SA_LEFT);
    m_rankText = AddNode<CTextObject>(*m_rankBar, CVec2(0.0f, -2.0f), m_mainFont, "");

    const bool canAdd = storeInterface && storeInterface->standardRewards;
    m_tokensButton.reset(CreateTokensButton(this, canAdd, false));
    m_zoderiVerurButton.reset(CreateZoderiVerurButton(this, canAdd, "ZoderiVerur", true));
    // Last, because RefreshTopBar checks only the rank bar and then uses both buttons and the
    // text.
    RefreshTopBar();
}

void CMainMenuScreen::RefreshTopBar()
{
    // Events can arrive from Init on, before CreateTopBar has run.
    if (!m_rankBar)
        return;
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    // The full length is the bar less 1 at each end. With a bar of 200, a fill sprite of 10 and a
    // progress of 0.5, the scale is 198 * 0.5 / 10 = 9.9, which makes the fill 99 long.
    m_rankFill->SetScaleX((m_rankBar->GetWidth() - 2.0f) * player.GetRankProgress() / m_rankFill->GetWidth());
    FitLabel(*m_rankText, StringHelper::Format(loc->GetText(c_textRankNumber), player.Rank), 1.0f,
             m_rankBar->GetWidth() - c_rankTextMargins);
    m_tokensButton->SetValueText(std::to_string(player.Tokens));
    FitLabel(*m_zoderiVerurButton->GetValueText(), FormatZoderiVerur(player.ZoderiVerur), 1.0f, c_widestMenuSum);
}

void CMainMenuScreen::HandleEvent(const CMoveToTopBarEvent& event)
{
    SCurrencyRewardScreenData flight;
    flight.amount = event.amount;
    flight.currency = event.currency;
    flight.startX = event.start.x;
    flight.startY = event.start.y;
    // Every currency but REWARD_TOKENS flies to the other button. The button is used at once for
    // the end point, so the top bar has to exist before such an event is sent.
    flight.targetButton = (event.currency == REWARD_TOKENS ? m_tokensButton : m_zoderiVerurButton).get();
    flight.endX = flight.targetButton->GetX();
    flight.endY = flight.targetButton->GetY();
    OpenChild("CurrencyRewardScreen", &flight);
}

void CMainMenuScreen::UpdateDailyQuestsIndicator()
{
    if (!m_newQuestsMark)
        return;
    const CDailyQuestManager& quests = *m_gameSystems->dailyQuestManager;
    // An owed reward outranks new quests, so the two marks are not shown together. The list may
    // hold null entries, hence the test of the pointer.
    const bool rewardWaits = std::ranges::any_of(quests.GetActiveQuests(),
                                                 [](const CDailyQuest* quest) { return quest && quest->IsOwed(); });
    m_questRewardMark->SetVisible(rewardWaits);
    m_newQuestsMark->SetVisible(!rewardWaits && quests.newQuests);
}

void CMainMenuScreen::RefreshTrackList()
{
    m_gameSystems->trackList.Load(fileIO, "tracklist.json");
}

void CMainMenuScreen::OnNewSettings()
{
    // Set even before the arrival, since Process holds the popups back until m_arrived.
    m_versionCheckDue = m_popupsDue = true;
    // Before the arrival the countdown is left alone, or the offer would start its turns too
    // early.
    if (m_arrived)
        m_offerSeconds = 0.0f; // by the next frame the specials have heard of the settings too
}

// Buttons and questions

void CMainMenuScreen::BackButtonPressed()
{
    if (m_children.empty())
        AskToLeave();
    else
        DeliverBackPress();
}

void CMainMenuScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const std::string name = button->GetName();
    if (name == "ShutDown")
        AskToLeave();
    else if (name == "ZoderiVerur")
        ShowShopPopup(this, this, false);
    else if (name == "Tokens")
        ShowBuyPopup(this);
    else if (name == "OfferButton")
        FollowOffer();
    else if (name == "ConfirmYes")
        AnswerYes();
}

void CMainMenuScreen::Ask(eQuestion question, const char* titleKey, const std::string& body)
{
    // There is one question at a time, and a new one replaces the last. A refusal is not handled
    // in ButtonPressed, so the value then stays until the next Ask.
    m_question = question;
    SConfirmationScreenData data;
    data.listener = this;
    data.titleText = loc->GetText(titleKey);
    data.bodyText = body;
    OpenChild("ConfirmationScreen", &data);
}

void CMainMenuScreen::AskToLeave()
{
    Ask(eQuestion::Leave, "LOC_LEAVE_TITLE", loc->GetText("LOC_LEAVE_BODY"));
}

void CMainMenuScreen::AnswerYes()
{
    // Cleared before acting, so a second press of the button finds None and does nothing.
    const eQuestion question = std::exchange(m_question, eQuestion::None);
    if (question == eQuestion::Leave)
        app->RequestQuit();
    else if (question == eQuestion::GetNewVersion)
        OpenURL(CLiveContent::GetStorePageURL());
    else if (question == eQuestion::KeepCloudCopy)
        OpenChild("SaveDataScreen");
}
