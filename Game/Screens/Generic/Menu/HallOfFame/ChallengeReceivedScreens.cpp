/*
 * Shows a received challenge as four lines of text on a board of planks with two buttons.
 * PreloadAssets names the sheet and the fonts that Init then takes from the managers. Init hangs
 * the buttons and labels under the planks sprite, so that one tree is processed, drawn and freed
 * as a whole. The shared code knows nothing of the kind of challenge: it asks GetLines, and the
 * two subclasses at the end turn their own data into the lines.
 */
#include "Game/Screens/Generic/Menu/HallOfFame/ChallengeReceivedScreens.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"

namespace
{

constexpr const char* c_plankSheet = "challenge_popup";
constexpr const char* c_plankHeadingFont = "oetztype_30_black_stroke";
constexpr const char* c_plankTextFont = "oetztype_22_black_stroke";

constexpr CVec2 c_planksPlace = {256.0f, 182.0f};
constexpr float c_plankTextWidth = 250.0f;
constexpr CVec2 c_acceptPlace = {45.0f, 88.0f};
// One entry for each line that GetLines returns, in the same order. The y is measured from the
// planks' own place, so the first line, at -57, stands at 182 - 57 = 125. Init indexes this table
// with the line's number, so it needs at least as many entries as Lines has.
constexpr struct
{
    const char* font;
    float y;
    CRGBA colour;
} c_plankLines[] = {{c_plankHeadingFont, -57.0f, c_White},
                    {c_plankHeadingFont, -19.0f, c_GoldText},
                    {c_plankTextFont, 16.0f, c_White},
                    {c_plankTextFont, 53.0f, c_White}};

} // namespace

void CChallengeReceivedScreen::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, c_plankSheet);
    for (const char* const font : {c_plankHeadingFont, c_plankTextFont})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CChallengeReceivedScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    AddFlags(SCREEN_BLOCKS_INPUT);
    m_planks.reset(
        new CSprite(textureManager->GetSpriteInfoPtr(c_plankSheet, "planks"), false, c_planksPlace.x, c_planksPlace.y));
    const auto addButton = [this](const char* name, SSpriteInfo* cell, float x) {
        AddNode<CSpriteButton>(*m_planks, input, name, cell, true, x, c_acceptPlace.y)
            ->AddDelegate({1, BE_CLICK, this});
    };
    addButton("AcceptChallenge", textureManager->GetSpriteInfoPtr(c_plankSheet, "save_icon"), c_acceptPlace.x);
    addButton("Later", textureManager->GetSpriteInfoPtr(c_plankSheet, "delete_icon"), -c_acceptPlace.x);

    const Lines lines = GetLines(data);
    for (size_t index = 0; index < lines.size(); ++index)
    {
        const auto& [font, y, colour] = c_plankLines[index];
        auto* const text = AddNode<CTextObject>(*m_planks, CVec2(0.0f, y), fontManager->GetFont(font), lines[index]);
        text->ScaleToFitWidth(c_plankTextWidth, 0.0f);
        text->SetColour(colour);
    }
}

void CChallengeReceivedScreen::Uninit()
{
    // The buttons hold this screen as their delegate, so they go before the base class is taken
    // down.
    m_planks.reset();
    CPlimbsBaseScreen::Uninit();
}

void CChallengeReceivedScreen::ProcessInput(const SGameTime& time)
{
    ProcessButtons(time);
}

void CChallengeReceivedScreen::Process(const SGameTime& time)
{
    m_planks->ProcessTree(time);
}

void CChallengeReceivedScreen::Draw()
{
    m_planks->Draw(true);
}

void CChallengeReceivedScreen::ButtonPressed(CBaseButton*, SButtonCB&)
{
    MarkForRemoval();
}

CChallengeReceivedScreen::Lines CChallengeAchievementReceivedScreen::GetLines(const IScreenData* data) const
{
    // Data that is null or of another type gives four empty strings. Init then still builds its
    // labels, without text.
    const auto* const sent = dynamic_cast<const SChallengeAchievementReceivedData*>(data);
    return sent ? Lines{sent->challenger, sent->achievement, sent->description, sent->message} : Lines();
}

CChallengeReceivedScreen::Lines CChallengeScoreReceivedScreen::GetLines(const IScreenData* data) const
{
    const auto* const sent = dynamic_cast<const SChallengeScoreReceivedData*>(data);
    return sent ? Lines{sent->challenger, std::to_string(sent->score), sent->leaderboard, sent->message} : Lines();
}
