/*
 * Runs the side bar from which towers are picked: two scrolling columns that move as one, with a
 * fixed row above them. The lists are filled from JSON order files, and in each frame every tower
 * button gets its state anew from rank, rules and cash. The lists report touches, drags, clicks
 * and keys back to this screen; a valid pick ends in BeginTowerPlacement, which opens the
 * placement overlay, and CTowerPlacementDone closes that cycle. In between, m_placing holds back
 * the descriptions and changes what a click means. The columns' scroll offset is kept in the
 * current game, not in the bar.
 */
#include "Game/Screens/Tablet/Game/TowerSelectionScreen_Tablet.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Factories/Rules/GameRules.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerLimits.h"
#include "Game/Objects/Towers/TowerManager.h"
#include "Game/Objects/UI/Hud/Tooltip.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/TowerPlacementScreen.h"
#include "Game/Screens/Screens.h"
#include "Game/Screens/Tablet/Game/GameHudScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <cmath>

namespace
{

constexpr unsigned int c_textNotAvailable = 237;

const std::string c_towerOrderFolder = "Assets/JSON/ScreenDefinitions/TowerSelectionScreen/";
const std::string c_towersIgnoreLevel = "towersIgnoreLevel";
const std::string c_towersIgnoreMoney = "towersIgnoreMoney";

// From the top of the side bar's middle line.
constexpr CVec2 c_towerInfoPlace = {22.0f, 40.0f};
constexpr float c_towerInfoHitScale = 1.5f;
constexpr float c_columnShares[] = {-0.22f, 0.25f}; // of the bar's width
constexpr float c_fixedRowY = 64.0f;
constexpr float c_columnsTop = 92.0f;
constexpr float c_rowGap = 8.0f;
constexpr int c_visibleRows = 6;
constexpr float c_columnLimitBias = -2.0f; // rows
constexpr int c_firstCentredRow = 2;
constexpr int c_rowsAPage = 3;
constexpr float c_pageOrigin = -1.5f;
constexpr float c_pageUpY = 86.0f;
constexpr float c_pageDownY = 323.5f;
constexpr CVec2 c_pageArrowHitScale = {1.5f, 1.0f};
constexpr float c_shelvesY = 60.0f; // while the columns' offset is 0

constexpr float c_descriptionWidth = 130.0f;
constexpr size_t c_shortcutLine = 3;

// Null stands for no item (a negative index) as well as for a blank button that only fills up a
// column, so callers need a single test.
CTowerSelectionButtons* GetTowerButton(const CDynamicScroller& list, int index)
{
    auto* const button = index >= 0 ? static_cast<CTowerSelectionButtons*>(list.GetItem(index)) : nullptr;
    return button && button->towerType != TOWER_NONE ? button : nullptr;
}

} // namespace

// Building

void CTowerSelectionScreen_Tablet::Init(const IScreenData* data)
{
    CTowerSelectionScreen_Base::Init(data);
    UseHudAssets(*this);
    // The cast to a reference throws if the screen is opened with any other data. The HUD has to
    // be known before the root is placed, as its inset is part of the sum below.
    const auto& bar = dynamic_cast<const STowerSelectionData&>(*data);
    m_gameScreen = bar.gameScreen;
    m_hud = bar.hud;

    m_root.reset(new CBasePositionableObject);
    m_root->SetWidth(GetHudCell(*this, "side_hud_bg_01")->spriteWidth);
    // Puts the bar's right edge at the inset: in a layout 1000 wide with an inset of 20, a bar of
    // 140 is centred on 910.
    m_root->SetX(GetLayoutSize().x - m_hud->GetInset() - m_root->GetHalfWidth());
    m_infoButton = AddHudButton(*this, *m_root, "Info", "info_button", this, c_towerInfoPlace);
    m_infoButton->SetHitScale({c_towerInfoHitScale, c_towerInfoHitScale});
    m_shelves = AddNode<CCompoundSprite>(
        *m_root, CVec2(), textureManager->LoadCompound("Assets/JSON/UILayout/", "side_bar.json", true), nullptr);
    m_pageUp = AddHudButton(*this, *m_root, "PageLeft", "scroll_up_arrow", this, {1.0f, c_pageUpY});
    m_pageDown = AddHudButton(*this, *m_root, "PageRight", "scroll_down_arrow", this, {1.0f, c_pageDownY});
    m_pageUp->SetHitScale(c_pageArrowHitScale);
    m_pageDown->SetHitScale(c_pageArrowHitScale);

    // The lists take their sizes from the root and must exist before the order files are loaded
    // into them. Events are subscribed to last, so that no handler meets a half-built bar.
    CreateLists();
    LoadTowerOrder(*m_scrollers[LEFT_FIXED], c_towerOrderFolder + "FixedTowerTop.json");
    LoadTowerOrder(*m_scrollers[RIGHT_FIXED], c_towerOrderFolder + "FixedTowerBottom.json");
    FillColumns();
    SubscribeAll(eventManager);
}

void CTowerSelectionScreen_Tablet::Uninit()
{
    // Comes first, because the handlers walk through the lists. The list pointers are then cleared
    // before the root goes, as they point at nodes in its tree.
    UnsubscribeAll();
    CTowerSelectionScreen_Base::Uninit();
    m_scrollers = {};
    m_root.reset();
}

void CTowerSelectionScreen_Tablet::CreateLists()
{
    const SSpriteInfo& box = *GetHudCell(*this, "tower_thumbs_box");
    const float pitch = box.spriteHeight + c_rowGap;
    m_window = AddNode<CBasePositionableObject>(*m_root);
    // The window shows exactly six rows: with boxes 40 high the pitch is 48 and the window 288,
    // its centre at 92 + 144 = 236.
    m_window->SetWH(m_root->GetWidth(), c_visibleRows * pitch);
    m_window->SetY(c_columnsTop + m_window->GetHalfHeight());

    for (size_t index = 0; index < m_scrollers.size(); ++index)
    {
        // Relies on the order of the list indices: the scrolling columns come before LEFT_FIXED,
        // and even indices are the left side, odd ones the right, which is how index % 2 finds the
        // share of the width.
        const bool scrolls = index < LEFT_FIXED;
        CDynamicScroller* const list = m_scrollers[index] =
            AddNode<CDynamicScroller>(*m_root, *this, std::trunc(m_root->GetWidth()) * c_columnShares[index % 2],
                                      scrolls ? m_window->GetY() : c_fixedRowY, box.spriteWidth,
                                      scrolls ? m_window->GetHeight() : box.spriteHeight);
        list->step = {0.0f, pitch};
        list->itemLength = pitch;
        list->wheelStep = pitch;
        list->sideDragDetection = true;
        list->dragScrolling = scrolls;
        list->momentum = scrolls;
        list->sideDragAngle = scrolls ? c_barScrollAngle : 0.0f; // with nowhere to scroll, any way leads out
        if (scrolls)
            list->SetLimits(CDynamicScroller::LIMIT_VIEW, c_columnLimitBias, 0.0f);
        list->AddDelegate(this);
    }
}

// Also runs when a hidden tower has been unlocked, so it first empties both columns and builds
// them again. The fixed row stays as it is.
void CTowerSelectionScreen_Tablet::FillColumns()
{
    CDynamicScroller& left = *m_scrollers[LEFT_COLUMN];
    CDynamicScroller& right = *m_scrollers[RIGHT_COLUMN];
    left.DeleteChildren();
    right.DeleteChildren();
    LoadTowerOrder(left, c_towerOrderFolder + "TowerOrderTop.json");
    LoadTowerOrder(right, c_towerOrderFolder + "TowerOrderBottom.json");
    // Hidden towers can shorten either; columns of one length have the same limits.
    while (left.GetItemCount() != right.GetItemCount())
        (left.GetItemCount() < right.GetItemCount() ? left : right).AddItem(new CTowerSelectionButtons);

    // Takes up the offset that the current game remembers, so a refill doesn't throw the player
    // back to the top.
    left.SetScrollOffset(m_gameSystems->currentGame->m_towerBarOffset);
    right.SetScrollOffset(left.GetScrollOffset());
    // Read back in case the list has settled on another value than it was given; SyncColumns would
    // take the difference for a movement.
    m_gameSystems->currentGame->m_towerBarOffset = left.GetScrollOffset();
    // No time passes; this is to set the page arrows and the shelves to the restored offset.
    SyncColumns(SGameTime());
    RefreshTowerButtons();
}

void CTowerSelectionScreen_Tablet::HandleEvent(const CTowerUnlockedEvent& event)
{
    // Only towers that are hidden while locked matter here, as their unlocking adds a button. The
    // others have theirs already, and the next refresh changes its state.
    if (event.path == 0 && event.reason == UNLOCK_TOWER &&
        m_gameSystems->towerFactory->GetTowerInfo(event.towerType)->hideWhenLocked)
        m_awaitedTowers.insert(event.towerType);
}

// The event only asks for a popup: it is that which unlocks the tower.
void CTowerSelectionScreen_Tablet::AddUnlockedTowers()
{
    // Asked in every frame until the profile agrees. Towers unlocked together cost one refill,
    // since erase_if returns how many were taken out and any number above zero will do.
    if (std::erase_if(m_awaitedTowers, [this](uint64_t type) { return m_gameSystems->profile->IsTowerUnlocked(type); }))
        FillColumns();
}

CVec2 CTowerSelectionScreen_Tablet::GetFirstTowerButtonPosition()
{
    const CBaseScrollerItem* const first = m_scrollers[LEFT_COLUMN]->GetItem(0);
    return first ? first->GetAbsolutePosition() : CVec2();
}

CTowerSelectionButtons* CTowerSelectionScreen_Tablet::FindButton(uint64_t towerType) const
{
    for (const CDynamicScroller* const list : m_scrollers)
        for (int index = 0; index < list->GetItemCount(); ++index)
            if (CTowerSelectionButtons* const button = GetTowerButton(*list, index);
                button && button->towerType == towerType)
                return button;
    return nullptr;
}

// What can be bought

bool CTowerSelectionScreen_Tablet::IsDebugSwitchOn(const std::string& name) const
{
    return debugXml && debugXml->GetValue(name);
}

// The first obstacle found is the one shown, so the order of the tests matters: a tower that is
// locked and too dear as well is Locked, not CannotAfford.
eTowerButtonState CTowerSelectionScreen_Tablet::GetTowerAvailability(const CTowerSelectionButtons* button) const
{
    if (!button || button->towerType == TOWER_NONE)
        return eTowerButtonState::Locked;
    const STowerInfo& info = *m_gameSystems->towerFactory->GetTowerInfo(button->towerType);
    if (info.prototype->Type == TOWER_NONE)
        return eTowerButtonState::Locked;
    // Skips everything below, the rules of the game and the price included, not just the ranks.
    if (m_gameSystems->profile->BypassRanks)
        return eTowerButtonState::Available;
    if (!IsTowerUnlocked(info) && !IsDebugSwitchOn(c_towersIgnoreLevel))
        return eTowerButtonState::Locked;
    if (!IsTowerAllowedHere(*m_gameSystems, button->towerType))
        return eTowerButtonState::NotAllowed;
    if (!CanAffordTower(button->towerType) && !IsDebugSwitchOn(c_towersIgnoreMoney))
        return eTowerButtonState::CannotAfford;
    return eTowerButtonState::Available;
}

bool CTowerSelectionScreen_Tablet::IsTowerUnlocked(const STowerInfo& info) const
{
    const CPlayerProfileV1& profile = *m_gameSystems->profile;
    // Both are needed: a high enough rank alone doesn't open a tower that the profile hasn't
    // unlocked.
    return profile.Rank >= info.rankToUnlock && profile.IsTowerUnlocked(info.prototype->Type);
}

bool CTowerSelectionScreen_Tablet::CanAffordTower(uint64_t type) const
{
    // A tower in stock needs no cash. Otherwise the exact price is enough: 200 buys a tower for
    // 200.
    return IsTowerInStock(*m_gameSystems, type) || m_gameSystems->currentGame->Money >= GetTowerPrice(type);
}

int32_t CTowerSelectionScreen_Tablet::GetTowerPrice(uint64_t type) const
{
    const STowerInfo& info = *m_gameSystems->towerFactory->GetTowerInfo(type);
    // The -1 means that there is no such tower. CanAffordTower would let it pass, but
    // GetTowerAvailability has answered Locked before it asks about money.
    return info.prototype->Type == TOWER_NONE ? -1 : m_gameSystems->gameRules->GetTowerCost(*info.prototype, info);
}

// Cash, rank and stock are polled rather than followed by events, so this has to run in each
// frame. Blank buttons are passed over.
void CTowerSelectionScreen_Tablet::RefreshTowerButtons()
{
    for (const CDynamicScroller* const list : m_scrollers)
        for (int index = 0; index < list->GetItemCount(); ++index)
            if (CTowerSelectionButtons* const button = GetTowerButton(*list, index))
                button->SetState(GetTowerAvailability(button));
}

// The frame

void CTowerSelectionScreen_Tablet::Process(const SGameTime& time)
{
    // Runs on without a placement, too; it means something only because BeginTowerPlacement sets
    // it back to zero.
    m_placingTime += time.frameTime;
    AddUnlockedTowers();
    RefreshTowerButtons();
    // Also processes the two columns, which is why only the fixed lists follow. The hover comes
    // last, to judge by this frame's states.
    SyncColumns(time);
    m_scrollers[LEFT_FIXED]->Process(time);
    m_scrollers[RIGHT_FIXED]->Process(time);
    UpdateHover();
}

// Whichever column has moved, by drag, flick or wheel, takes the other along.
void CTowerSelectionScreen_Tablet::SyncColumns(const SGameTime& time)
{
    // The stored offset is the one both columns had after the last frame, so a column that now
    // differs from it is the one that moved. With -2 stored, a right column dragged to -2.5 takes
    // the left one to -2.5, and that is stored. If both have moved, the left one wins.
    CDynamicScroller& left = *m_scrollers[LEFT_COLUMN];
    CDynamicScroller& right = *m_scrollers[RIGHT_COLUMN];
    float& offset = m_gameSystems->currentGame->m_towerBarOffset;
    // A column still gliding would move against the finger on the other one, and a gliding left
    // column would even overrule a drag of the right.
    if (left.IsDragging())
        right.StopScrollTransition();
    if (right.IsDragging())
        left.StopScrollTransition();
    left.Process(time);
    right.Process(time);
    if (left.GetScrollOffset() != offset)
        right.SetScrollOffset(left.GetScrollOffset());
    else if (right.GetScrollOffset() != offset)
        left.SetScrollOffset(right.GetScrollOffset());
    offset = left.GetScrollOffset();

    // The up arrow shows from centred row 3 on. The down arrow needs more than three rows from the
    // centred one to the end: of 10 rows, 6 still shows it and 7 doesn't.
    ShowPageArrow(*m_pageUp, left.GetCentredItem() > c_firstCentredRow);
    ShowPageArrow(*m_pageDown, left.GetCentredItem() + c_rowsAPage < left.GetItemCount());
    // The shelves follow the columns' offset in pixels, so the buttons seem to stand on them.
    m_shelves->SetY(c_shelvesY + left.GetPixelOffset());
}

// Goes by whole pages of three rows. With row 4 centred, the integer division gives page start 3;
// a page down asks for -1.5 - 6 = -7.5, a page up for -1.5 - 0 = -1.5. Both columns get the same
// value, so SyncColumns has nothing to even out.
void CTowerSelectionScreen_Tablet::Page(int rows)
{
    const int pageStart = m_scrollers[LEFT_COLUMN]->GetCentredItem() / c_rowsAPage * c_rowsAPage;
    for (CDynamicScroller* const column : {m_scrollers[LEFT_COLUMN], m_scrollers[RIGHT_COLUMN]})
        column->SetScrollOffset(c_pageOrigin - static_cast<float>(pageStart + rows));
}

void CTowerSelectionScreen_Tablet::Draw()
{
    m_infoButton->Draw(true);
    m_pageUp->Draw(true);
    m_pageDown->Draw(true);
    for (CDynamicScroller* const list : {m_scrollers[LEFT_FIXED], m_scrollers[RIGHT_FIXED]})
        list->Draw(true);
    // Drawn in a pass of their own, so that no neighbouring button covers an overlay.
    for (const CDynamicScroller* const list : {m_scrollers[LEFT_FIXED], m_scrollers[RIGHT_FIXED]})
        DrawButtonOverlays(*list);

    // Clips whatever is drawn from here to the end of the function, so the fixed row and the
    // arrows have to come before it. Rows scrolled out of the window are cut off at its edge.
    const CClipToNode clip(*m_window);
    m_shelves->Draw(true);
    for (CDynamicScroller* const column : {m_scrollers[LEFT_COLUMN], m_scrollers[RIGHT_COLUMN]})
        column->Draw(true);
    for (const CDynamicScroller* const column : {m_scrollers[LEFT_COLUMN], m_scrollers[RIGHT_COLUMN]})
        DrawButtonOverlays(*column);
}

// Input

void CTowerSelectionScreen_Tablet::ProcessInput(const SGameTime& time)
{
    // Lets UpdateHover tell whether the lists have had input in this frame.
    m_lastInputFrame = input->GetFrame();
    ProcessButtons(time);
    for (CDynamicScroller* const list : m_scrollers)
        list->ProcessInput(time);
}

void CTowerSelectionScreen_Tablet::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button != m_infoButton)
    {
        // Anything that is neither the info button nor the up arrow counts as the down arrow.
        Page(button == m_pageUp ? -c_rowsAPage : c_rowsAPage);
        return;
    }
    STowerInfoScreenData info;
    // The tower last touched, hovered over or picked; without one, the screen opens on a fixed
    // type.
    info.towerType = m_currentButton ? m_currentButton->towerType : TOWER_DIRU_RIDAZE;
    info.gameScreen = m_gameScreen;
    OpenInFront(*screenManager, m_gameSystems, "TowerInfoScreen", &info);
}

void CTowerSelectionScreen_Tablet::ItemTouched(CDynamicScroller* list, int index)
{
    // A touch on a blank button leaves the earlier choice for the info button.
    if (CTowerSelectionButtons* const button = GetTowerButton(*list, index))
        m_currentButton = button;
}

void CTowerSelectionScreen_Tablet::ItemDragged(CDynamicScroller* list, int index)
{
    CTowerSelectionButtons* const button = GetTowerButton(*list, index);
    // Dragging a tower out belongs to the touch scheme. With the mouse scheme it is the click in
    // ItemSelected that starts a placement.
    if (button && button->GetState() == eTowerButtonState::Available && !m_gameSystems->profile->UsesMouseScheme())
        BeginTowerPlacement(*button);
}

void CTowerSelectionScreen_Tablet::ItemSelected(CDynamicScroller* list, int index)
{
    // A button without its icon is the one whose tower is being placed, and clicking it puts the
    // tower back. Within 0.4 seconds of the start the click counts as the second of a double
    // click: the placement is cancelled and begun again. Worked out before CancelPlacement, which
    // clears m_placing.
    CTowerSelectionButtons* const button = GetTowerButton(*list, index);
    // A double click takes it.
    const bool putsBack = m_placing && button && !button->IsIconShown() && m_placingTime > c_doubleClickSeconds &&
                          m_gameSystems->profile->UsesMouseScheme();
    // An overlay that is not in its running state can't be cancelled, so the click is dropped
    // rather than starting a second placement over it.
    if (m_placing && !CancelPlacement())
        return;
    if (putsBack || !button || button->GetState() != eTowerButtonState::Available)
        return;
    m_currentButton = button;
    if (m_gameSystems->profile->UsesMouseScheme())
        BeginTowerPlacement(*button);
    else
        m_hud->AskForDrag(*button);
}

void CTowerSelectionScreen_Tablet::ItemShortcutPressed(CDynamicScroller* list, int index)
{
    // A key does the same as a click, but not while the game is paused.
    if (!m_gameScreen->m_paused)
        ItemSelected(list, index);
}

// Placing

bool CTowerSelectionScreen_Tablet::CancelPlacement()
{
    // Having no overlay counts as success: there is nothing to cancel, and the flag alone is
    // cleared. False means that an overlay is there but not running, and m_placing then stays as
    // it was.
    if (auto* const overlay =
            dynamic_cast<CTowerPlacementScreen*>(m_gameScreen->FindChildByName(c_placementOverlayName)))
    {
        if (overlay->GetState() != STATE_RUNNING)
            return false;
        overlay->CancelPlacement();
    }
    m_placing = false;
    return true;
}

void CTowerSelectionScreen_Tablet::BeginTowerPlacement(CTowerSelectionButtons& button)
{
    m_hud->RequestTooltip(false);
    CTowerPlacementScreen::GiveWay(*m_gameScreen);
    m_gameSystems->towerManager->ResetTowerStateFlag();
    // The upgrade panel makes way for the placement.
    if (CBaseScreen* const panel = m_hud->FindChildByName(c_upgradePanelName))
        panel->MarkForRemoval();

    STowerPlacementData placement;
    placement.towerName = m_gameSystems->towerFactory->GetTypeName(button.towerType);
    placement.position = GetPointerPlace(*input);
    // The hidden icon is also the mark by which ItemSelected recognises this button.
    button.HideIcon();
    m_currentButton = &button;
    // Set before the overlay opens, so that a CTowerPlacementDone sent while it opens would not
    // have its reset undone.
    m_placing = true;
    m_placingTime = 0.0f;
    m_gameScreen->OpenOverlay(c_placementOverlayName, &placement);
}

void CTowerSelectionScreen_Tablet::HandleEvent(const CTowerPlacementDone& event)
{
    // When another tower of the kind follows at once, the placement is still going on and the icon
    // stays hidden.
    if ((event.Placed && event.Continuing) || GetState() != STATE_RUNNING)
        return;
    // Goes through all items, blank ones too, rather than search for the one that gave the tower.
    for (const CDynamicScroller* const list : m_scrollers)
        for (CBaseScrollerItem* const item : list->GetItems())
            static_cast<CTowerSelectionButtons*>(item)->RevealIcon(event.Placed);
    m_currentButton = nullptr;
    // Ends the cycle, so descriptions may show again.
    m_placing = false;
    // With the mouse, a tower just placed gets its upgrade panel at once, unless it is marked to
    // fire and be destroyed. The event may come without a tower.
    if (event.Placed && event.Tower && !event.Tower->FireWeaponAndDestroy &&
        input->GetPointer(0).kind == CInput::c_mouse)
        m_hud->OpenUpgradePanel(*event.Tower);
}

// The description

void CTowerSelectionScreen_Tablet::UpdateHover()
{
    CTowerSelectionButtons* hovered = nullptr;
    for (const CDynamicScroller* const list : m_scrollers)
        if (CTowerSelectionButtons* const button = m_placing ? nullptr : GetTowerButton(*list, list->GetActiveItem()))
            hovered = button;
    // Kept when the mouse leaves the bar, so that the info button still knows the tower on the way
    // to it.
    if (hovered)
        m_currentButton = hovered;
    // Under a popup the lists get no input, and still name the item that the mouse was last on.
    if (!hovered || hovered->GetState() == eTowerButtonState::Locked || !hovered->IsIconShown() ||
        input->GetFrame() != m_lastInputFrame)
    {
        // The tooltip is shared, so the request is taken back once, when this bar's own
        // description ends. Doing so in every frame would put out a tooltip that someone else has
        // asked for.
        if (std::exchange(m_describing, false))
            m_hud->RequestTooltip(false);
        return;
    }
    // The text is written when the hover begins or moves to another button, not in each frame.
    if (m_describing && m_describedButton.Get() == hovered)
        return;
    m_describing = true;
    m_describedButton = hovered;
    // Makes the lines that FillTooltip then writes into, so the order is fixed.
    PrepareTooltip(*hovered);
    FillTooltip(*hovered);
}

// Beside the button; the HUD keeps it off the bar.
void CTowerSelectionScreen_Tablet::PrepareTooltip(const CTowerSelectionButtons& button)
{
    CTooltip& tooltip = *m_hud->GetTooltip();
    tooltip.followX = tooltip.followY = false;
    // Whoever used the tooltip before may have left other lines behind.
    tooltip.RemoveLinesFrom(0);
    tooltip.SetWidth(c_descriptionWidth);
    tooltip.AddLine(fontManager->GetFont("oetztype_20_black_stroke"), "");
    // The last line has the smaller font: number 3, the shortcut, with the mouse scheme, or number
    // 2, the description, without it.
    tooltip.SetLineWithFont(m_gameSystems->profile->UsesMouseScheme() ? c_shortcutLine : c_shortcutLine - 1,
                            fontManager->GetFont("oetztype_16_black_stroke"), "");
    tooltip.SetLineColour(0, 255, 204, 0);
    tooltip.SetLineColour(1, 255, 204, 0);
    tooltip.SetXY(GetLayoutSize().x, button.GetAbsolutePosition().y);
    m_hud->RequestTooltip(true);
}

void CTowerSelectionScreen_Tablet::FillTooltip(const CTowerSelectionButtons& button)
{
    CTooltip& tooltip = *m_hud->GetTooltip();
    // UpdateHover has turned away Locked buttons, so the price is not the -1 of a missing tower.
    const std::string price = GroupDigits(*loc, GetTowerPrice(button.towerType));
    const bool allowed = button.GetState() != eTowerButtonState::NotAllowed;
    tooltip.SetLine(0, button.towerName);
    tooltip.SetLine(1, allowed ? "$" + price : loc->GetText(c_textNotAvailable));
    tooltip.SetLine(2,
                    loc->GetText("LOC_TOWER_DESC_OSX_" + m_gameSystems->towerFactory->GetTypeName(button.towerType)));
    if (m_gameSystems->profile->UsesMouseScheme() && button.shortcut != '\0')
        tooltip.SetLine(c_shortcutLine, GetShortcutText(*loc, button.shortcut));
    tooltip.SetY(button.GetAbsolutePosition().y);
}
