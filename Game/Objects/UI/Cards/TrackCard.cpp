/*
 * Turns the upgrade card into a display piece for one co-op track, with a picture, a name, a
 * plaque for its group and a row of medals. The constructor fits picture and texts to the frame in
 * the card's layout, then adds the medals, which ShowCoopMedal makes visible one by one. Process
 * lets the base class run first and then takes back the input that it gave the buttons.
 */
#include "Game/Objects/UI/Cards/TrackCard.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <algorithm>

namespace
{

constexpr int32_t c_trackFrameActor = 5;
constexpr float c_trackFrameRims = 10.0f;
constexpr float c_trackPictureY = -50.0f;
constexpr float c_trackNameY = 10.0f;
constexpr float c_trackPlaqueLift = 4.0f;
constexpr CRGBA c_trackPlaqueShade = {180, 77, 34, 255}; // dark, so that every group's colour shows on it
constexpr CVec2 c_firstMedalPin = {-70.0f, 40.0f};
constexpr float c_pinnedMedalScale = 0.62f; // so that six hang side by side

// From left to right.
constexpr struct
{
    eMedal medal;
    const char* cell;
} c_coopMedals[] = {{MEDAL_REVERSE, "reverse_coop_medal"},       {MEDAL_BRONZE, "bronze_coop_medal"},
                    {MEDAL_SILVER, "silver_coop_medal"},         {MEDAL_GOLD, "gold_coop_medal"},
                    {MEDAL_DOROVEDIDI, "dorovedidi_coop_medal"}, {MEDAL_CLASSIC, "gold_coop_medal"}};

} // namespace

// The base class is initialised before info, so the display name is read before the track is moved
// from. Code in the body must use info, not track.
CTrackCard::CTrackCard(CGameSystemPointers* systems, SSpriteInfo* thumbnail, SMapSelectInfo track)
    : CCardUpgrades(new CSprite(thumbnail, false, 0.0f, c_trackPictureY), systems->fontManager->GetFont("oetztype_24"),
                    NewLayout(*systems, "wooden_card_w_large_parch.json"), systems, nullptr, track.displayName, "",
                    nullptr, nullptr, 0.0f, 0.0f),
      info(std::move(track))
{
    m_infoButton->SetInvisibleAndDisabled();
    FitToFrame();
    CreateMedalRow();
}

// A layout without the frame actor falls back to the card itself as the measure.
void CTrackCard::FitToFrame()
{
    const CBasePositionableObject* frame = static_cast<CCompoundSprite*>(m_content)->GetObjectById(c_trackFrameActor);
    if (!frame)
        frame = this;
    const float width = frame->GetScaledWidth() - c_trackFrameRims;
    // A frame 210 wide leaves 200 inside the rims, so a picture 400 wide is scaled by 0.5. The
    // test avoids a division by zero.
    if (m_icon->GetWidth() > 0.0f)
        m_icon->SetUniformScale(width / m_icon->GetWidth());

    m_commonLayer->AddChild(m_titleText);
    m_titleText->SetXY(0.0f, c_trackNameY);
    m_titleText->SetWrapWidth(0.0f);
    m_titleText->ScaleToFitWidth(width, 0.0f);

    CSprite* const plaque = AddNode<CSprite>(
        *m_commonLayer, m_systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_button_wide"), false, 0.0f,
        0.0f);
    // The plaque's centre lies a quarter of its height below the frame's top edge, less the lift.
    // For a frame at -10 that is 200 high and a plaque 40 high: -10 - 100 + 10 - 4 = -104.
    plaque->SetY(RoundHalfUp(frame->GetY() - 0.5f * frame->GetScaledHeight() + 0.5f * plaque->GetHalfHeight() -
                             c_trackPlaqueLift));
    plaque->SetColour(c_trackPlaqueShade);
    // The group titles must have consecutive text numbers in the order of the difficulty values:
    // difficulty 2 reads the third title.
    const std::string group =
        m_systems->loc->GetText(c_textFirstGroupTitle + static_cast<unsigned int>(info.difficulty));
    AddNode<CTextObject>(*plaque, m_titleText->GetFont(), group)
        ->SetColour({info.colour.r, info.colour.g, info.colour.b, 255});
}

// Pin, sprite and table entry share one index, which ShowCoopMedal relies on. The table needs an
// entry for every column.
void CTrackCard::CreateMedalRow()
{
    medals = AddNode<CMedalRow>(*m_commonLayer, *m_systems->textureManager, c_firstMedalPin, c_pinnedMedalScale);
    for (size_t i = 0; i < m_coopMedals.size(); ++i)
        m_coopMedals[i] = medals->AddMedal(i, c_coopMedals[i].cell);
}

// Searches by medal because the table's order is that of the pins. Calls add up, since nothing is
// hidden again; a medal that is not in the table changes nothing.
void CTrackCard::ShowCoopMedal(eMedal medal)
{
    for (size_t i = 0; i < m_coopMedals.size(); ++i)
    {
        if (c_coopMedals[i].medal == medal)
            m_coopMedals[i]->SetVisible(true);
    }
}

void CTrackCard::Process(const SGameTime& time)
{
    CCardUpgrades::Process(time);
    if (!m_content)
        return;
    m_infoButton->SetInputDisabled(true); // the current card's have just been enabled
    m_backButton->SetInputDisabled(true);
    medals->SwingBack();
}
