/*
 * Builds the popup's four co-op choices and opens the screen that belongs to the one pressed. Init
 * makes the board and the buttons, and ButtonPressed tells them apart by the names they got there.
 * A choice that opens another popup goes through HideAllButtons first and opens it from the
 * callback, while hosting hands over to the track selection and hides this popup.
 */
#include "Game/Screens/Generic/Menu/Coop/CoopGameSelectPopup.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

namespace
{

enum eCoopChoiceText : unsigned int
{
    COOP_CHOICE_TITLE = 412,
    COOP_CHOICE_QUICK_MATCH = 413,
    COOP_CHOICE_MEDALS = 414,
    COOP_CHOICE_PRIVATE_MATCH = 415,
    COOP_CHOICE_OFFLINE = 417,
    COOP_CHOICE_OFFLINE_TITLE = 430
};

constexpr CVec2 c_coopChoiceCell = {165.0f, 105.0f};
constexpr int c_coopChoiceColumns = 2;
constexpr float c_coopChoicesY = -2.0f;
constexpr float c_coopChoiceLabelY = 48.0f;
// 15 less than the width of a cell, so the labels of neighbouring choices keep a gap.
constexpr float c_coopChoiceLabelWidth = 150.0f;
constexpr CVec2 c_newTracksSashPlace = {25.0f, -25.0f};
constexpr float c_newTracksSashScale = 0.65f;

} // namespace

void CCoopGameSelectPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = m_processLayers = true;
    m_buttonDef.labelY = c_coopChoiceLabelY;
    CreateLargeBoard(GetText(COOP_CHOICE_TITLE));
    AddNavButton();
    AddChoice("QuickMatch", "quick_match_icon_shared", COOP_CHOICE_QUICK_MATCH);
    AddChoice("Medals", "medals_icon_shared", COOP_CHOICE_MEDALS);
    AnnounceNewTracks(*AddChoice("PrivateMatch", "private_match_icon_shared", COOP_CHOICE_PRIVATE_MATCH));
    AddChoice("JoinMatch", "join_private_icon_shared", c_textJoinMatch);
    // Four choices in two columns make two rows; a fifth would begin a third row.
    LayoutButtons(m_buttonParent, 0.0f, c_coopChoicesY, c_coopChoiceCell.x, c_coopChoiceCell.y, c_coopChoiceColumns);
}

CMainButton* CCoopGameSelectPopup::AddChoice(const char* name, const char* icon, unsigned int textId)
{
    CMainButton* const button = AddButton(name, "newshared_button", icon, GetText(textId), {});
    if (CTextObject* const label = button->GetLabel())
        label->ScaleToFitWidth(c_coopChoiceLabelWidth, 0.0f);
    return button;
}

void CCoopGameSelectPopup::AnnounceNewTracks(CMainButton& button)
{
    // Without new tracks there is no sash at all, rather than one that says 0.
    const int count = CountTracksInListFile("coop_tracklist.json", "_coop");
    if (count == 0)
        return;
    auto* const sash =
        AddNode<CNewSashNotification>(button, textureManager, m_buttonDef.font, static_cast<uint32_t>(count));
    sash->SetXY(c_newTracksSashPlace);
    sash->SetScale(c_newTracksSashScale, c_newTracksSashScale);
}

void CCoopGameSelectPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    // The strings compared below must stay the same as those that Init gives to AddChoice; a name
    // that matches none of them does nothing.
    const std::string name = button->GetName();
    // The order matters: the back button and the medals are dealt with before the network is
    // looked at, so both work offline. The matches come after that test and may rely on it.
    if (button == m_backButton)
        CPopupScreenBase::ButtonPressed(button, event);
    else if (name == "Medals")
        OpenInstead("TrackListPopup");
    else if (app->GetReachability() == 0)
        ShowOfflineAlert();
    else if (name == "QuickMatch")
        OpenInstead("CoopQuickMatchScreen");
    else if (name == "JoinMatch")
        OpenInstead("CoopJoinGameScreen");
    else if (name == "PrivateMatch")
        ChooseTrackToHost();
}

void CCoopGameSelectPopup::OpenInstead(const std::string& screen)
{
    // The name is captured by value, because the callback may run after this method has returned
    // and the caller's temporary string is gone.
    HideAllButtons([this, screen](int) { OpenInFront(*this, m_gameSystems, screen, nullptr); });
}

void CCoopGameSelectPopup::ShowOfflineAlert()
{
    HideAllButtons(
        [this](int)
        {
            // Made inside the callback, so that it exists while OpenInFront reads it through the
            // pointer.
            SAlertScreenData alert;
            alert.titleTextId = COOP_CHOICE_OFFLINE_TITLE;
            alert.bodyTextId = COOP_CHOICE_OFFLINE;
            OpenInFront(*this, m_gameSystems, "AlertScreen", &alert);
        });
}

// Hidden, not closed: the hub below would show its buttons again.
void CCoopGameSelectPopup::ChooseTrackToHost()
{
    HandOver(m_gameSystems, "TrackSelectionScreen", std::make_shared<SCoopTrackSelectData>());
    HidePopup();
    // Set after HidePopup, so the count ends at 0 whatever hiding does to it.
    s_openPopups = 0;
}
