/*
 * Collects the player's ticks in one bit mask and searches for a partner with it. The two columns
 * fill separate groups of bits, and SetTicked is the one place that changes them, so mask and
 * boxes agree. Pressing the play button gives the mask to the lobby and connects; OnServerIdle
 * makes the request once the service is reached. The ticks are locked from that press on, so that
 * the lobby and the service work with the same choice.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopQuickMatchScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/ToggleButton.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Coop/QuickMatchChoice.h"

namespace
{

enum eQuickMatchText : unsigned int
{
    QUICK_MATCH_TITLE = 419,
    QUICK_MATCH_TRACKS = 420,
    QUICK_MATCH_DIFFICULTY = 421,
    QUICK_MATCH_FIRST_GAME_DIFFICULTY = 1093
};

constexpr const char* c_columnHeaderFont = "oetztype_36";
constexpr float c_mapColumnX = -160.0f; // the left edge
constexpr float c_gameColumnX = 25.0f;
constexpr float c_columnHeaderY = -94.0f;
constexpr float c_firstTickY = -62.0f;
constexpr float c_tickRowHeight = 30.0f;
constexpr float c_tickIndent = 12.0f;
constexpr float c_tickLabelX = 20.0f; // from the box
// Rows 0 and 1 of each column start ticked, so a search can begin without touching a box.
constexpr int c_rowsTickedAtFirst = 2;
constexpr CVec2 c_searchButtonPlace = {0.0f, 88.0f};
constexpr CVec2 c_searchStatusPlace = {42.0f, 88.0f};
constexpr float c_searchStatusWidth = 126.0f;

} // namespace

CCoopQuickMatchScreen::CCoopQuickMatchScreen(CGameSystemPointers* systems)
    : CCoopLobbyScreen(systems, "CoopQuickMatchScreen", CCoopLobby::eRole::QuickMatch, QUICK_MATCH_TITLE)
{
}

void CCoopQuickMatchScreen::Init(const IScreenData* data)
{
    CCoopLobbyScreen::Init(data);
    StartUsingAsset(CAssetBag::ASSET_FONT, c_columnHeaderFont);
    CreateColumn("MapDifficulty", c_mapColumnX, QUICK_MATCH_TRACKS, c_textFirstGroupName,
                 QuickMatch::MapDifficultyBit(0));
    CreateColumn("GameDifficulty", c_gameColumnX, QUICK_MATCH_DIFFICULTY, QUICK_MATCH_FIRST_GAME_DIFFICULTY,
                 QuickMatch::GameDifficultyBit(0));
    m_playButton = AddButton("Play", "newshared_button", "new_icon_shared", "", c_searchButtonPlace);
    CreateStatusView(c_searchButtonPlace, c_searchStatusPlace, c_searchStatusWidth, SA_LEFT);
    // Needs the finished button and the ticks of both columns.
    UpdatePlayButton();
}

void CCoopQuickMatchScreen::CreateColumn(const char* toggleName, float x, unsigned int headerTextId,
                                         unsigned int firstTextId, uint32_t firstBit)
{
    auto* const column = new CBasePositionableObject;
    column->SetXY(x, 0.0f);
    auto* const header = AddNode<CTextObject>(*column, CVec2(0.0f, c_columnHeaderY),
                                              fontManager->GetFont(c_columnHeaderFont), GetText(headerTextId));
    header->SetHorizontalAlignment(SA_LEFT);
    header->SetColour(c_GoldText);
    for (int row = 0; row < QuickMatch::c_difficulties; ++row)
    {
        // The text ids of a column must follow one another: the game difficulties use 1093, 1094
        // and so on. A row without text is left out, but later rows keep their place and their
        // bit, since both come from the row number.
        const std::string text = GetText(firstTextId + static_cast<unsigned int>(row));
        if (text.empty())
            continue;
        // Row 2 lies at -62 + 2 * 30 = -2.
        const float y = c_firstTickY + static_cast<float>(row) * c_tickRowHeight;
        auto* const toggle = AddNode<CToggleButton>(
            *column, input, this, toggleName, textureManager->GetSpriteInfoPtr("newshared", "newshared_box"), nullptr,
            textureManager->GetSpriteInfoPtr("newshared", "newshared_box_selected"), false, CVec2(), CVec2());
        toggle->SetXY(c_tickIndent, y);
        auto* const label = AddNode<CTextObject>(*column, CVec2(c_tickIndent + c_tickLabelX, y), m_font24, text);
        label->SetHorizontalAlignment(SA_LEFT);
        // The label's width is read just below for the hit area, so its vertices are brought up to
        // date first. A label 100 wide makes the area end 120 to the right of the box's centre.
        label->RefreshVertices();
        // The words tick it too.
        toggle->SetHitGeometry(std::make_unique<AABoundingBox2D>(-toggle->GetHalfWidth(),
                                                                 c_tickLabelX + label->GetWidth(),
                                                                 -toggle->GetHalfHeight(), toggle->GetHalfHeight()));
        // Has to be stored before SetTicked, whose lookup with at() throws for an unknown toggle.
        m_toggleBits[toggle] = firstBit << row;
        SetTicked(*toggle, row < c_rowsTickedAtFirst);
    }
    AddPopupObject(column, m_main.get(), 1);
}

void CCoopQuickMatchScreen::SetTicked(CToggleButton& toggle, bool ticked)
{
    const uint32_t bit = m_toggleBits.at(&toggle);
    m_selectionMask = ticked ? m_selectionMask | bit : m_selectionMask & ~bit;
    toggle.SetToggled(ticked);
}

void CCoopQuickMatchScreen::UpdatePlayButton()
{
    // Subtracting one from the first map bit gives a mask of all the bits below it, where the game
    // difficulties must lie. If that bit were 16, the mask would be 15: a selection of 51 leaves 3
    // and is accepted, while 3 has no track tick and 48 no game tick, so both are refused.
    const uint32_t gameDifficulties = m_selectionMask & (QuickMatch::MapDifficultyBit(0) - 1);
    SetUsable(*m_playButton, gameDifficulties != 0 && gameDifficulties != m_selectionMask);
}

void CCoopQuickMatchScreen::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    auto* const toggle = dynamic_cast<CToggleButton*>(button);
    if (!toggle && button != m_playButton)
        return CCoopLobbyScreen::ButtonPressed(button, event);
    // The lobby already has the mask, so a later tick would make the two differ.
    if (m_searching)
        return;
    if (!toggle)
        return StartSearch();
    // The toggle does not flip by itself here; its new state is set together with its bit.
    SetTicked(*toggle, !toggle->IsToggled());
    UpdatePlayButton();
}

// The spinner takes the place of the button's arrow.
void CCoopQuickMatchScreen::StartSearch()
{
    // Nothing sets this back. After a time-out the base class connects a new client itself, and
    // the request is repeated with the same ticks.
    m_searching = true;
    m_lobby->SetSelectionMask(m_selectionMask);
    m_lobby->GetClient()->ConnectToServer();
    SetUsable(*m_playButton, false);
    m_playButton->GetIcon()->SetVisible(false);
    m_statusView->SetVisible(true);
}

// The request has to wait for this call, because StartSearch only begins to connect. It also
// carries the player's rank.
void CCoopQuickMatchScreen::OnServerIdle(const SGameTime&)
{
    m_lobby->GetClient()->LookForGame(m_selectionMask, static_cast<float>(m_gameSystems->profile->Rank));
}
