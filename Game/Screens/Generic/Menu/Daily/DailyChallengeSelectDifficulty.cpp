#include "Game/Screens/Generic/Menu/Daily/DailyChallengeSelectDifficulty.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/Menu/Daily/DailyChallengeScreen.h"
#include "Game/Screens/Screens.h"
#include "Platform/calendar.h"

namespace
{

// The sums are those that the challenges' mode files pay.
constexpr struct
{
    const char* button;
    const char* icon;
    unsigned int label;
    uint32_t firstWin;
    uint32_t laterWin;
} c_challengeChoices[c_difficultyCount] = {{"EasyChallenge", "dc_easy_icon_shared", 1093, 100, 40},
                                           {"MediumChallenge", "dc_medium_icon_shared", 1094, 250, 100},
                                           {"HardChallenge", "dc_hard_icon_shared", 1095, 500, 200},
                                           {"DorovedidiChallenge", "dc_dorovedidi_icon_shared", 1096, 750, 300}};

constexpr unsigned int c_textWonThisWeek = 341;
constexpr unsigned int c_textDaysLeft = 345;
constexpr unsigned int c_textChooseDifficulty = 481;
constexpr int32_t c_daysOfWeek = 7;

constexpr CVec2 c_choiceBoardScale = {1.1f, 1.14f};
constexpr CVec2 c_choicesPlace = {-20.0f, -10.0f};
constexpr CVec2 c_choiceCell = {200.0f, 100.0f};
// From the middle of a button.
constexpr float c_choiceLabelY = 35.0f;
constexpr CVec2 c_choiceWinsPlace = {42.0f, -15.0f};
constexpr CVec2 c_choiceRewardPlace = {42.0f, -3.0f};
constexpr CVec2 c_choiceMoneyIconPlace = {50.0f, 20.0f};
constexpr CVec2 c_choiceMoneyPlace = {60.0f, 14.0f};
constexpr float c_choiceWinsScale = 1.1f;
constexpr CRGBA c_choiceRewardColour = {255, 204, 0, 255};

constexpr CVec2 c_calendarInset = {20.0f, 10.0f};
constexpr float c_calendarNumberY = -2.0f;
constexpr float c_calendarNumberScale = 2.2f;
constexpr float c_calendarCaptionY = 25.0f;
constexpr float c_weeklyTotalY = 120.0f;

} // namespace

void CDailyChallengeSelectDifficulty::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    UseAssets(CAssetBag::ASSET_FONT, {"oetztype_30_black_stroke", "oetztype_22_black_stroke"});
}

void CDailyChallengeSelectDifficulty::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_gameSystems->profile->RefreshDailyChallenge();
    m_buttonDef.labelY = c_choiceLabelY;
    for (size_t difficulty = 0; difficulty < c_difficultyCount; ++difficulty)
        AddDifficultyButton(difficulty);
    CreateLargeBoard(GetText(c_textChooseDifficulty), "newshared_banner_blue", c_choiceBoardScale);
    CreateCalendar();
    CreateWeeklyTotal();
    AddNavButton("DailyChallengeSelectDiffiulty_Close");
    LayoutButtons(m_buttonParent, c_choicesPlace.x, c_choicesPlace.y, c_choiceCell.x, c_choiceCell.y, 2);
}

void CDailyChallengeSelectDifficulty::AddDifficultyButton(size_t difficulty)
{
    const auto& choice = c_challengeChoices[difficulty];
    const SChallengeOfDay& today = m_gameSystems->profile->DailyChallenge.ByDifficulty[difficulty];
    const uint32_t reward = GetPaidZoderiVerur(today.Completed ? choice.laterWin : choice.firstWin);

    CMainButton* const button = AddButton(choice.button, "newshared_button", choice.icon, GetText(choice.label), {});
    CTextObject* const wins = button->AddLabel(m_buttonDef.font, StringHelper::Format("%i/7", today.ThisWeek),
                                               c_choiceWinsPlace.x, c_choiceWinsPlace.y, c_BlueText);
    wins->SetHorizontalAlignment(SA_LEFT);
    wins->SetUniformScale(c_choiceWinsScale);

    const std::shared_ptr<CFont> small = fontManager->GetFont("oetztype_22_black_stroke");
    button
        ->AddLabel(small, GetText(c_textRewardCaption), c_choiceRewardPlace.x, c_choiceRewardPlace.y,
                   c_choiceRewardColour)
        ->SetAlignment(SA_LEFT, SA_TOP);
    button->AddSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "2x_money_icon"), c_choiceMoneyIconPlace.x,
                      c_choiceMoneyIconPlace.y);
    button->AddLabel(small, FormatZoderiVerur(reward), c_choiceMoneyPlace.x, c_choiceMoneyPlace.y, c_GreenText)
        ->SetAlignment(SA_LEFT, SA_TOP);

    button->CreateOverlay(CMainButton::OVERLAY_BADGE,
                          textureManager->GetSpriteInfoPtr("shared_sheet", "daily_challenge_complete"),
                          -button->GetHalfWidth(), button->GetHalfHeight() * -0.5f);
    button->ShowOverlay(CMainButton::OVERLAY_BADGE, today.Completed);
}

void CDailyChallengeSelectDifficulty::CreateCalendar()
{
    auto* const calendar =
        new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "daily_challenge_calendar"), false, 0.0f, 0.0f);
    const CVec2 reach = (GetLayoutSize() - calendar->GetScaledWH()) * 0.5f - c_calendarInset;
    calendar->SetXY(-reach.x, reach.y);

    const int32_t daysLeft = c_daysOfWeek - GetLocalDate(g_GameTime.wallClock).weekday;
    CTextObject* text = nullptr;
    SetupFontObject(&text, calendar, m_font30, {0.0f, c_calendarNumberY}, SA_CENTRE, SA_CENTRE,
                    std::to_string(daysLeft), c_Black);
    text->SetUniformScale(c_calendarNumberScale);
    SetupFontObject(&text, calendar, m_buttonDef.font, {0.0f, c_calendarCaptionY}, SA_CENTRE, SA_CENTRE,
                    GetText(c_textDaysLeft), c_BlueText);
    text->ScaleToFitWidth(calendar->GetWidth() - c_calendarInset.y, 0.0f);
    AddPopupObject(calendar, m_main.get(), 1);
}

void CDailyChallengeSelectDifficulty::CreateWeeklyTotal()
{
    uint32_t wins = 0;
    for (const SChallengeOfDay& challenge : m_gameSystems->profile->DailyChallenge.ByDifficulty)
        wins += challenge.ThisWeek;
    m_textFont = fontManager->GetFont("oetztype_30_black_stroke");
    m_layout.body = {0.0f, c_weeklyTotalY};
    CreateBodyText(StringHelper::Format(GetText(c_textWonThisWeek), wins), c_BlueText);
}

void CDailyChallengeSelectDifficulty::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    for (size_t difficulty = 0; difficulty < c_difficultyCount; ++difficulty)
    {
        if (button->GetName() == c_challengeChoices[difficulty].button)
            return OpenChallenge(static_cast<eGameDifficulty>(difficulty));
    }
    CPopupScreenBase::ButtonPressed(button, event);
}

void CDailyChallengeSelectDifficulty::OpenChallenge(eGameDifficulty difficulty)
{
    HideAllButtons(nullptr);
    HandOver(m_gameSystems, "DailyChallengeScreen", std::make_shared<SDailyChallengeScreenData>(difficulty), -1.0f);
    s_openPopups = 0;
}
