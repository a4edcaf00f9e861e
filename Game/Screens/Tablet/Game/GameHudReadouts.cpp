// The HUD's numbers: cash and lives over the track; round, mode, rank and experience on the side bar.

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/Waves/RoundManager.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <cmath>
#include <numeric>

namespace
{

constexpr unsigned int c_textRound = 243;
constexpr unsigned int c_textMode = 244;
constexpr unsigned int c_textRoundTotal = 245;
constexpr unsigned int c_textRank = 246;

// Cash and lives are a group each, which is enlarged to be read over any track.
constexpr CVec2 c_livesGroupPlace = {18.0f, 18.0f};
constexpr CVec2 c_cashGroupPlace = {88.0f, 18.0f};
constexpr CVec2 c_bossCashGroupPlace = {18.0f, 46.0f}; // under the lives, which leaves the top to the boss's health
constexpr float c_purseGroupGap = 16.0f;               // very many lives push the cash aside
constexpr float c_purseGroupScale = 1.45f;
constexpr float c_purseIconScale = 0.7f;
constexpr CVec2 c_purseTextScale = {0.7f, 0.75f};
constexpr CVec2 c_purseTextPlace = {10.0f, 0.0f};
constexpr CVec2 c_buyButtonPlace = {5.5f, 5.5f};
constexpr float c_buyButtonScale = 0.5f;
constexpr CVec2 c_buyButtonHitScale = {4.0f, 2.0f}; // about the middle of the icon and its number
constexpr float c_sandboxPurseFromRight = 51.0f;
constexpr float c_sandboxPurseY = 17.0f;
constexpr float c_sandboxPurseStep = 28.0f;
constexpr float c_sandboxTextGap = 9.0f;

// On the side bar: x from the right edge, y from the top.
constexpr float c_infoLeft = -59.0f;
constexpr float c_infoRight = -4.5f;
constexpr float c_infoGap = 1.5f; // at least, between a label and its value
constexpr CRGBA c_infoLabelColour = {255, 226, 122, 255};
constexpr float c_infoTextScale = 0.8f;
constexpr float c_roundRowY = 8.0f;
constexpr float c_modeRowY = 17.0f;
constexpr float c_roundTotalRowY = 26.0f;
constexpr float c_rankRowFromBottom = 20.0f;
constexpr float c_experienceBarFromBottom = 8.5f;
constexpr float c_experienceFillLeft = 13.5f; // in the bar, past its star
constexpr float c_experienceFillShare = 0.74f;
constexpr float c_experienceFillMargin = 2.0f;
constexpr float c_experienceFillHeight = 6.0f;
constexpr float c_experienceTextScale = 0.8f;
constexpr CVec2 c_experienceTextOffset = {4.5f, 0.0f}; // from the middle of the bar
constexpr float c_experienceTextWidth = 46.0f;

// Writes a value at the right end of its row, and narrows it when it would reach the label.
void WriteInfoValue(CTextObject& value, const std::string& text)
{
    value.SetText(text);
    value.RefreshVertices();
    const float room = value.GetX() - value.GetParent()->GetWidth() - c_infoGap;
    value.SetScale(std::min(c_infoTextScale, room / value.GetWidth()), c_infoTextScale);
}

// At the last rank there is no next.
double GetNextRankXP(const CPlayerProfileV1& profile)
{
    return profile.NextRankXP < CPlayerProfileV1::c_unreachableXP ? profile.NextRankXP : 0.0;
}

std::string DescribeRound(int32_t round, int32_t target)
{
    if (round == 0)
        return "-";
    return target < 0 ? std::to_string(round) : StringHelper::Format("%d / %d", round, target);
}

} // namespace

void CGameHudScreen_Tablet::CreateSandboxPurse()
{
    CVec2 place = {m_area->GetWidth() - c_sandboxPurseFromRight, c_sandboxPurseY};
    for (const char* const cell : {"cash_icon", "lives_icon"})
    {
        CSprite* const icon = AddHudSprite(*this, *m_purseLayer, cell, place);
        icon->SetScale(c_purseIconScale, c_purseIconScale);
        CTextObject* dash;
        SetupFontObject(&dash, m_purseLayer, fontManager->GetFont("oetztype_30_black_stroke"),
                        place + CVec2(c_sandboxTextGap, 0.0f), SA_LEFT, SA_CENTRE, "-", c_White);
        place.x += c_sandboxPurseStep;
    }
}

void CGameHudScreen_Tablet::CreatePurse()
{
    const bool canBuy = m_gameSystems->gameRules->canEarnMoney;
    m_cash.text = CreatePurseGroup(IsBossFight() ? c_bossCashGroupPlace : c_cashGroupPlace, "cash_icon", canBuy);
    m_lives.text =
        CreatePurseGroup(c_livesGroupPlace, "lives_icon", canBuy && m_packet.difficulty != eGameDifficulty::Dorovedidi);
}

CTextObject* CGameHudScreen_Tablet::CreatePurseGroup(CVec2 place, const char* icon, bool canBuy)
{
    auto* const group = AddNode<CBasePositionableObject>(*m_purseLayer);
    group->SetXY(place);
    group->SetUniformScale(c_purseGroupScale);
    AddHudSprite(*this, *group, icon)->SetUniformScale(c_purseIconScale);
    if (canBuy)
    {
        CSpriteButton* const buy = CreateButton(*group, "BuyCashLives", "add_symbol_yellow");
        buy->SetXY(c_buyButtonPlace);
        buy->SetUniformScale(c_buyButtonScale);
        const CVec2 reach = CVec2(buy->GetHalfWidth(), buy->GetHalfHeight()) * c_buyButtonHitScale;
        const float level = -c_buyButtonPlace.y / c_buyButtonScale;
        buy->SetHitGeometry(std::make_unique<AABoundingBox2D>(-reach.x, reach.x, level - reach.y, level + reach.y));
    }
    CTextObject* text;
    SetupFontObject(&text, group, fontManager->GetFont("oetztype_30_black_stroke"), c_purseTextPlace, SA_LEFT,
                    SA_CENTRE, "", c_White);
    text->SetScale(c_purseTextScale);
    return text;
}

void CGameHudScreen_Tablet::CreateInfoPanel()
{
    CTextObject* const round = CreateInfoRow(c_textRound, c_roundRowY);
    if (!IsBossFight()) // which has no rounds to speak of
        m_round.text = round;
    const CGameProfile& game = *m_gameSystems->currentGame;
    const bool hasMode = game.Mode != eGameMode::Standard && game.Mode != eGameMode::NotSet;
    WriteInfoValue(*CreateInfoRow(c_textMode, c_modeRowY),
                   loc->GetText("LOC_GM_" + (hasMode ? ModeName(game.Mode) : DifficultyName(game.Difficulty))));
    m_roundTotal.text = CreateInfoRow(c_textRoundTotal, c_roundTotalRowY);
    m_rank.text = CreateInfoRow(c_textRank, m_area->GetHeight() - c_rankRowFromBottom);
}

// Answers the value's text. The row is as wide as its label.
CTextObject* CGameHudScreen_Tablet::CreateInfoRow(unsigned int label, float y)
{
    const std::shared_ptr<CFont> font = fontManager->GetFont("oetztype_20_black_stroke");
    auto* const row = AddNode<CBasePositionableObject>(*m_sideLayer);
    row->SetXY(m_area->GetWidth() + c_infoLeft, y);
    CTextObject* text;
    SetupFontObject(&text, row, font, {}, SA_LEFT, SA_CENTRE, loc->GetText(label), c_infoLabelColour);
    text->SetUniformScale(c_infoTextScale);
    row->SetWidth(text->GetScaledWidth());
    SetupFontObject(&text, row, font, {c_infoRight - c_infoLeft, 0.0f}, SA_RIGHT, SA_CENTRE, " ", c_White);
    return text;
}

void CGameHudScreen_Tablet::CreateExperienceBar()
{
    m_experienceBar = AddHudSprite(*this, *m_sideLayer, "xp_bar");
    m_experienceBar->SetXY(m_area->GetWidth() + (c_infoLeft + c_infoRight) * 0.5f,
                           m_area->GetHeight() - c_experienceBarFromBottom);
    SetupSpriteObject(&m_experienceFill, m_experienceBar, "shared_sheet", "probar_fill", SA_LEFT, SA_CENTRE,
                      c_experienceFillLeft - m_experienceBar->GetHalfWidth(), 0.0f);
    m_experienceFill->SetScale(GetExperienceFillScale(), c_experienceFillHeight / m_experienceFill->GetHeight());

    m_experienceTooltip = AddNode<CTooltip>(*m_frontLayer, m_gameSystems);
    m_experienceTooltip->maxBackgroundAlpha = 0;
    m_experienceTooltip->margin = 0.0f;
    m_experienceTooltip->AddLine(fontManager->GetFont("oetztype_16_black_stroke"), "");
    m_experienceTooltip->CentreFirstLine();
    m_experienceTooltip->SetWidth(2.0f * m_experienceBar->GetWidth()); // long numbers shrink instead of wrapping
    m_experienceTooltip->SetXY(m_experienceBar->GetXY() + c_experienceTextOffset);
}

float CGameHudScreen_Tablet::GetExperienceFillScale() const
{
    return (m_experienceBar->GetWidth() * c_experienceFillShare - c_experienceFillMargin) *
           m_gameSystems->profile->GetRankProgress() / m_experienceFill->GetWidth();
}

void CGameHudScreen_Tablet::UpdateHudTexts()
{
    if (IsSandbox())
        return;
    const CGameProfile& game = *m_gameSystems->currentGame;
    const CRoundManager& rounds = *m_gameSystems->roundManager;
    if (m_cash.Changes(std::floor(game.Money)))
        m_cash.text->SetText(StringHelper::Format("%.0f", std::floor(game.Money)));
    if (m_lives.Changes(game.Health))
    {
        UpdateTextObject(m_lives.text, std::to_string(std::max(game.Health, 0)));
        const float livesEnd =
            c_livesGroupPlace.x + c_purseGroupScale * (c_purseTextPlace.x + m_lives.text->GetScaledWidth());
        if (!IsBossFight())
            m_cash.text->GetParent()->SetX(std::max(c_cashGroupPlace.x, livesEnd + c_purseGroupGap));
    }
    if (m_round.Changes(rounds.GetRoundNumber()))
        WriteInfoValue(*m_round.text, DescribeRound(rounds.GetRoundNumber(), m_gameSystems->gameRules->targetRound));
    if (m_roundTotal.Changes(rounds.GetRoundTotalRBE()))
        WriteInfoValue(*m_roundTotal.text, std::to_string(rounds.GetRoundTotalRBE()));
    if (m_rank.Changes(static_cast<double>(m_gameSystems->profile->Rank)))
        WriteInfoValue(*m_rank.text, std::to_string(m_gameSystems->profile->Rank));
    UpdateExperience();
}

void CGameHudScreen_Tablet::UpdateExperience()
{
    m_experienceFill->SetScaleX(std::midpoint(m_experienceFill->GetScale().x, GetExperienceFillScale()));

    const CPlayerProfileV1& profile = *m_gameSystems->profile;
    const auto experience = Truncate<uint32_t>(profile.RankXP);
    if (m_experienceTooltip->GetFadeState() > CTooltip::SHOWN ||
        std::exchange(m_shownExperience, experience) == experience)
        return;
    const uint32_t next = std::max(experience, Truncate<uint32_t>(GetNextRankXP(profile)));
    m_experienceTooltip->SetLine(0, StringHelper::Format("%i / %i", experience, next));
    m_experienceTooltip->SetUniformScale(
        std::min(c_experienceTextScale, c_experienceTextWidth / m_experienceTooltip->GetLine(0)->GetWidth()));
}

void CGameHudScreen_Tablet::ProcessExperienceTooltip(const SGameTime& time)
{
    const CVec2 offset = GetPointerPlace(*input) - m_experienceBar->GetAbsolutePosition();
    if (std::abs(offset.x) <= m_experienceBar->GetHalfWidth() && std::abs(offset.y) <= m_experienceBar->GetHalfHeight())
        m_experienceTooltip->Show();
    else
        m_experienceTooltip->Hide();
    m_experienceTooltip->Process(time);
}
