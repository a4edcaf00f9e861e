/*
 * Runs a popup's life: it grows in, rests, shrinks away and is removed, while what lies behind it
 * darkens and clears again. SetPopupState starts each phase and resets its clock; Process calls
 * Animate, which moves the members and lets FinishState end a closing or hiding phase. Init has to
 * come before any content is made, as it creates the three layers that the content hangs in.
 * Animated members are held by tracked pointers along with their scale at rest, while the title,
 * the board and the corner sprites are also reached through raw pointers, which Uninit drops
 * together with the layers.
 */
#include "Game/Screens/Generic/PopupScreenBase.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Transitions/Easing.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_growSeconds = 0.25f;
constexpr float c_shrinkSeconds = 0.15f;
constexpr float c_dimSeconds = 0.2f;
// Longer than c_shrinkSeconds, so the members are already at nothing for the last 0.1 seconds of
// leaving.
constexpr float c_leaveSeconds = 0.25f; // until the last letter of the title has gone
constexpr float c_dimAlpha = 0.6f;
constexpr float c_dimWithoutBoard = 0.8f;  // the texts stand right on what lies behind
constexpr float c_buttonsOnBoard = 54.0f;  // below its middle
constexpr float c_titleOnBoard = 42.0f;    // below its upper edge
constexpr float c_navButtonOnBoard = 8.0f; // from its corner
constexpr float c_bannerTextWidth = 220.0f;

// The layers are placed here, so positions inside them count from the middle of the screen:
// negative x is left, negative y is up.
CVec2 ScreenCentre()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    return CVec2(static_cast<float>(screen.width), static_cast<float>(screen.height)) * 0.5f;
}

std::unique_ptr<CBasePositionableObject> CreateLayer()
{
    auto layer = std::make_unique<CBasePositionableObject>();
    layer->SetXY(ScreenCentre());
    return layer;
}

// An empty pointer is accepted, so Uninit also works when the layers were never made.
void DeleteLayer(std::unique_ptr<CBasePositionableObject>& layer)
{
    if (layer)
        layer->DeleteChildren();
    layer.reset();
}

} // namespace

int CPopupScreenBase::s_openPopups = 0;

CPopupScreenBase::CPopupScreenBase(CGameSystemPointers* systems, const std::string& name)
    : CPlimbsBaseScreen(name, systems)
{
    AddFlags(SCREEN_BLOCKS_INPUT);
    // Groups 1 to 4 start after 0.1, 0.2, 0.3 and 0.4 seconds. Group 0 keeps its default of -1,
    // which GrowMembers treats as no delay. The last group is therefore at full size after 0.65
    // seconds.
    for (int group = 1; group < c_animationGroups; ++group)
        m_groups[static_cast<size_t>(group)].delay = 0.1f * static_cast<float>(group);
}

CPopupScreenBase::~CPopupScreenBase() = default;

void CPopupScreenBase::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet");
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "newshared");
}

void CPopupScreenBase::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    for (const char* const font : {"oetztype_24", "oetztype_30", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
    // The body text uses this font unless a derived popup replaces m_textFont before it calls
    // CreateBodyText.
    m_textFont = m_font24 = fontManager->GetFont("oetztype_24");
    m_font30 = fontManager->GetFont("oetztype_30");
    m_buttonDef.font = fontManager->GetFont("oetztype_24_black_stroke");
    m_buttonDef.labelColour = c_White;
    m_buttonDef.buttonSheet = "newshared";

    m_background = CreateLayer();
    m_main = CreateLayer();
    m_overlay = CreateLayer();
    m_buttonParent = new CBasePositionableObject;
    m_main->AddChild(m_buttonParent);
    // The dimmer is the first child of the background, ahead of any board or corner sprite. It
    // starts out clear, and Animate raises its alpha. PlaceEdges sets its size and uses it without
    // a null check, so it must exist before that call.
    m_dimmer = new CColouredQuad(0.0f, 0.0f, 0.0f, 0.0f);
    m_dimmer->SetColour(c_Black);
    m_dimmer->SetAlpha(0.0f);
    m_background->AddChild(m_dimmer);
    PlaceEdges();
}

void CPopupScreenBase::Activate()
{
    CPlimbsBaseScreen::Activate();
    // Remembers that this popup is in s_openPopups, so that Uninit takes it out once at most, and
    // not at all if it was never activated.
    m_counted = true;
    ++s_openPopups;
    SetPopupState(m_startHidden ? POPUP_HIDDEN : POPUP_OPENING);
}

void CPopupScreenBase::Uninit()
{
    // The count may have been set to 0 for a new game while this popup was still open; without the
    // lower bound it would then fall to -1.
    if (std::exchange(m_counted, false))
        s_openPopups = std::max(0, s_openPopups - 1);
    DeleteLayer(m_background);
    DeleteLayer(m_main);
    DeleteLayer(m_overlay);
    // These are raw pointers to sprites that went with the layers, so they must not outlive them.
    m_corners.clear();
    m_title = nullptr;
    m_navButton = nullptr;
    m_backButton = nullptr;
    m_board = nullptr;
    CPlimbsBaseScreen::Uninit();
}

std::string CPopupScreenBase::GetText(unsigned int id) const
{
    return loc->GetText(id);
}

// Opening and closing

void CPopupScreenBase::SetPopupState(ePopupState state)
{
    // Each change restarts the clock from which growing, shrinking and the end of leaving are
    // measured. The old state is needed below to tell whether the members were at rest.
    const ePopupState before = std::exchange(m_popupState, state);
    m_stateTime = 0.0f;
    const bool shrinks = state == POPUP_CLOSING || state == POPUP_HIDING || state == POPUP_HIDING_BUTTONS;
    if (m_title && state == POPUP_OPENING)
        m_title->StartLetterTransitions();
    if (m_title && shrinks)
        m_title->StopLetterTransitions();

    // Members move between nothing and the scale that their screen gave them last.
    const bool wasMoving = before == POPUP_OPENING || before == POPUP_HIDING_BUTTONS;
    // Scales are recorded only when a movement begins from rest. Coming from opening or hiding
    // buttons, a member may be halfway, and its passing size would be taken for its full one. If a
    // screen sets a resting member to 0.75, the next closing records 0.75, and a later opening
    // grows it back to that.
    if (wasMoving || (!shrinks && state != POPUP_OPENING))
        return;
    for (SMember& member : m_members)
    {
        // A member at zero has been shrunk away, so it keeps the scale recorded earlier.
        if (member.object && member.object->GetScale().x != 0.0f)
            member.scale = member.object->GetScale().x;
    }
}

// A closed popup counts as leaving too, so ShowAllButtons can't bring it back and it no longer
// dims.
bool CPopupScreenBase::IsLeaving() const
{
    return m_popupState == POPUP_CLOSING || m_popupState == POPUP_HIDING || m_popupState == POPUP_CLOSED;
}

// Only an open popup at rest may start to leave. The refusal is a format string whose %s takes the
// popup's name.
void CPopupScreenBase::Close(ePopupState state, const char* refusal)
{
    if (m_popupState == POPUP_OPEN)
        SetPopupState(state);
    else
        QZLog(refusal, m_name);
}

void CPopupScreenBase::ClosePopup()
{
    Close(POPUP_CLOSING, "CPopupScreenBase::ClosePopup() : Trying to close popup thats not static : %s!!!!");
}

void CPopupScreenBase::HidePopup()
{
    Close(POPUP_HIDING, "CPopupScreenBase::HidePopup() : Trying to hide popup thats not static : %s!!!!");
}

void CPopupScreenBase::HideAllButtons(std::function<void(int)> done)
{
    // Checked before Close, which changes the state. In any other state the callback is dropped
    // and will not be called. The flag is set at once and stays set after the state has returned
    // to open, which keeps input off until ShowAllButtons.
    if (m_popupState == POPUP_OPEN)
    {
        m_buttonsHiddenCallback = std::move(done);
        m_buttonsHidden = true;
    }
    Close(POPUP_HIDING_BUTTONS,
          "CPopupScreenBase::HideAllButtons() : Trying to hide buttons on popup thats not static : %s!!!!");
}

void CPopupScreenBase::ShowAllButtons()
{
    if (m_popupState == POPUP_OPENING)
    {
        QZLog("CPopupScreenBase::ShowAllButtons() : Pop up %s already trying to show!!!!", m_name);
        return;
    }
    // Leaving popups stay on their way out, and an open one with its buttons in view has nothing
    // to do. A popup that started hidden passes this test, so this call is also what opens it.
    if (IsLeaving() || (m_popupState == POPUP_OPEN && !m_buttonsHidden))
        return;
    m_buttonsHidden = false;
    SetPopupState(POPUP_OPENING);
}

void CPopupScreenBase::ScreenClosed(SScreenClosed closed)
{
    // A dialog tells its answer and its closing at once: the answer may just have hidden the buttons.
    if (!closed.flag && m_popupState != POPUP_HIDING_BUTTONS)
        ShowAllButtons();
}

// The frame

void CPopupScreenBase::ScaleMember(SMember& member, float scale, bool grows)
{
    // SetUniformScale may hide an object that gets small. Only what was hidden that way is shown
    // again on growing, so an object that its screen has hidden on purpose stays hidden.
    const bool wasVisible = member.object->IsVisible();
    member.object->SetUniformScale(scale, grows);
    member.hiddenByScaling |= wasVisible && !member.object->IsVisible();
    if (grows && std::exchange(member.hiddenByScaling, false))
        member.object->SetVisible(true);
}

// Returns true once all moving members have reached full size; with no members that is at once, so
// an empty popup opens in its first frame.
bool CPopupScreenBase::GrowMembers()
{
    bool done = true;
    for (SMember& member : m_members)
    {
        const SAnimationGroup& group = m_groups[static_cast<size_t>(member.group)];
        // Members of a group that doesn't grow are left alone while they have a size, but are
        // still brought back if they were shrunk to zero.
        if (!member.object || (!group.grows && member.object->GetScale().x != 0.0f))
            continue;
        // Each group runs on its own clock: at 0.3 seconds, group 2 with its delay of 0.2 is 0.1
        // seconds into its growth. The clamp returns the upper bound itself, so the exact
        // comparison below does become true.
        const float time = std::clamp(m_stateTime - std::max(0.0f, group.delay), 0.0f, c_growSeconds);
        done = done && time == c_growSeconds;
        const auto ease = GetTransitionFunctionFromType(TRANSITION_BACK_OUT);
        ScaleMember(member, ease(time, 0.0f, member.scale, c_growSeconds), true);
    }
    return done;
}

void CPopupScreenBase::ShrinkMembers()
{
    // Falls evenly from 1 to 0: after 0.06 of 0.15 seconds, 0.6 is left. It multiplies the scale
    // at rest, not the current one, so the result doesn't depend on the number of frames.
    const float left = std::max(0.0f, 1.0f - m_stateTime / c_shrinkSeconds);
    for (SMember& member : m_members)
    {
        if (member.object && member.object->GetScale().x != 0.0f && m_groups[static_cast<size_t>(member.group)].shrinks)
            ScaleMember(member, member.scale * left, false);
    }
}

bool CPopupScreenBase::WantsDimming() const
{
    return !IsLeaving() && m_popupState != POPUP_HIDDEN;
}

// The uppermost popup dims for all: together they would leave the town black.
bool CPopupScreenBase::IsUnderDimmingPopup() const
{
    // A child popup that doesn't dim itself is searched further, since one of its own children
    // may. A child that is no popup ends the search on that branch.
    return std::ranges::any_of(GetChildren(),
                               [](const std::unique_ptr<CBaseScreen>& child)
                               {
                                   const auto* const popup = dynamic_cast<const CPopupScreenBase*>(child.get());
                                   return popup && (popup->WantsDimming() || popup->IsUnderDimmingPopup());
                               });
}

void CPopupScreenBase::Animate(float frameTime)
{
    m_stateTime += frameTime;
    const bool leaves = IsLeaving();
    const bool dims = WantsDimming() && !IsUnderDimmingPopup();
    // A full change takes 0.2 seconds either way, so a frame of 0.05 seconds moves it by 0.25.
    // When a child popup takes over the dimming, this one fades out while the other fades in.
    m_dimming = std::clamp(m_dimming + (dims ? frameTime : -frameTime) / c_dimSeconds, 0.0f, 1.0f);
    m_dimmer->SetAlpha(m_dimming * (m_standsOnBoard ? c_dimAlpha : c_dimWithoutBoard));

    if (m_popupState == POPUP_OPENING)
    {
        if (GrowMembers())
            SetPopupState(POPUP_OPEN);
    }
    else if ((leaves && m_popupState != POPUP_CLOSED) || m_popupState == POPUP_HIDING_BUTTONS)
    {
        ShrinkMembers();
        // Waits for the title's letters, not just for the members, which are gone earlier.
        if (m_stateTime >= c_leaveSeconds)
            FinishState();
    }
}

void CPopupScreenBase::FinishState()
{
    if (m_popupState == POPUP_HIDING_BUTTONS)
    {
        // The popup is open again before the callback runs, so the callback may close or hide it.
        // The stored function is emptied first, so a new HideAllButtons from inside the callback
        // can store its own.
        SetPopupState(POPUP_OPEN);
        if (const auto done = std::exchange(m_buttonsHiddenCallback, nullptr))
            done(0);
        return;
    }
    // Must be read before the state becomes closed, as it tells the parent whether the popup was
    // hidden or closed. OnClosed runs before the parent hears of it, and the removal is asked for
    // last.
    const bool hidden = m_popupState == POPUP_HIDING;
    SetPopupState(POPUP_CLOSED);
    OnClosed();
    if (m_parent)
        m_parent->ScreenClosed({m_name, hidden});
    MarkForRemoval();
}

void CPopupScreenBase::Process(const SGameTime& time)
{
    Animate(time.frameTime);
    // Without m_processLayers only the title is processed, so animated content in the main or
    // overlay layer stands still. The background layer is not processed here in either case.
    if (m_processLayers)
    {
        m_main->ProcessTree(time);
        m_overlay->ProcessTree(time);
    }
    else if (m_title)
        m_title->Process(time);
}

void CPopupScreenBase::ProcessInput(const SGameTime& time)
{
    if (m_popupState != POPUP_OPEN || m_buttonsHidden)
        return;
    if (m_passInputToLayers)
    {
        PassInputToButtons(m_main.get(), time);
        PassInputToButtons(m_overlay.get(), time);
    }
    else if (m_navButton)
        m_navButton->ProcessInput(time);
    // The state is tested again because a button handled just above may already have started to
    // close the popup.
    if (m_dismissable && m_popupState == POPUP_OPEN && input->IsPointerState(0, CInput::POINTER_ENDED))
        ClosePopup();
}

void CPopupScreenBase::BackButtonPressed()
{
    // Children come first: while there is one, the back key goes to it and this popup does
    // nothing, whatever its own state.
    if (!m_children.empty())
    {
        DeliverBackPress();
        return;
    }
    if (m_popupState != POPUP_OPEN || m_buttonsHidden)
        return;
    SButtonCB press;
    // Acts like a press on the button, so its delegates decide what happens. With the one from
    // AddNavButton this leads to ButtonPressed and closes the popup. The dismissable case counts
    // only when there is no such button.
    if (m_backButton)
        m_backButton->NotifyDelegates(press);
    else if (m_dismissable)
        ClosePopup();
}

void CPopupScreenBase::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    // Other buttons are ignored here. A derived popup that overrides this has to pass the event
    // on, or close itself, for the navigation button to work.
    if (button != m_navButton)
        return;
    input->Reset();
    ClosePopup();
}

void CPopupScreenBase::Draw()
{
    m_background->Draw(true);
    m_main->Draw(true);
    if (m_drawOverlay)
        DrawOverlay();
}

void CPopupScreenBase::DrawDimming()
{
    m_dimmer->Draw(false);
}

void CPopupScreenBase::ScreenSizeChanged()
{
    CPlimbsBaseScreen::ScreenSizeChanged();
    PlaceEdges();
}

void CPopupScreenBase::PlaceEdges()
{
    // Positions are relative to the middle, so the edges lie at plus and minus half of the seen
    // size. This runs again after a change of screen size and whenever a board, navigation button
    // or corner sprite is added.
    const CVec2 half = GetSeenSize() * 0.5f;
    m_dimmer->SetWH(half.x * 2.0f, half.y * 2.0f);
    // On a board the button sits at the upper left corner: with half sizes of 150 and 100 and the
    // board at (0, 0), that is (-142, -92). Without m_board it goes to the corner of the seen
    // area.
    if (m_navButton && m_board)
        m_navButton->SetXY(m_board->GetX() - m_board->GetHalfWidth() + c_navButtonOnBoard,
                           m_board->GetY() - m_board->GetHalfHeight() + c_navButtonOnBoard);
    else if (m_navButton)
        m_navButton->SetXY(m_navButton->GetHalfWidth() + 5.0f - half.x, m_navButton->GetHalfHeight() + 5.0f - half.y);
    for (const auto& [sprite, corner] : m_corners)
    {
        // Keeps the whole sprite in view: with 600 x 400 seen, a sprite of 100 x 80 reaches 250
        // and 160 from the middle. A flipped sprite has a negative scale, hence the absolute
        // values.
        const CVec2 reach =
            half - CVec2(std::abs(sprite->GetScaledWidth()), std::abs(sprite->GetScaledHeight())) * 0.5f;
        const bool right = corner == POPUP_TOP_RIGHT || corner == POPUP_BOTTOM_RIGHT;
        const bool bottom = corner == POPUP_BOTTOM_LEFT || corner == POPUP_BOTTOM_RIGHT;
        sprite->SetXY(right ? reach.x : -reach.x, bottom ? reach.y : -reach.y);
    }
}

// Content

void CPopupScreenBase::CreateTitle(const std::string& text, bool inOverlay)
{
    // The title joins no animation group; SetPopupState starts and stops its letters instead. Its
    // place is read from the layout now, so a board has to be created before it.
    m_title = new CBuildingName(transitions, m_mainFont, 0.1f);
    m_title->SetColour(m_titleColour);
    m_title->SetName(text);
    m_title->ResetLetters();
    m_title->SetXY(m_layout.title);
    (inOverlay ? m_overlay : m_main)->AddChild(m_title);
}

void CPopupScreenBase::CreateBoard(float y, const std::string& cell)
{
    m_standsOnBoard = true;
    m_board = new CSprite(textureManager->GetSpriteInfoPtr("newshared", cell), false, 0.0f, y);
    // Call this before making the title, body text and button rows, which read the layout. With y
    // = -20 and a half height of 120, the title goes to -98, the body from -14 to -34 and the
    // buttons to 34. The body is moved by adding, so a second call would move it again.
    m_layout.title = {0.0f, y - m_board->GetHalfHeight() + c_titleOnBoard};
    m_layout.body.y += y;
    m_layout.y = y + c_buttonsOnBoard;
    AddPopupObject(m_board, m_background.get(), 0);
    PlaceEdges();
}

void CPopupScreenBase::CreateLargeBoard(const std::string& title, const std::string& bannerCell, CVec2 scale)
{
    m_standsOnBoard = true;
    // Unlike CreateBoard, this leaves m_board null and the layout as it is, so the navigation
    // button stays in the corner of the screen. Board and banner hang under one node and therefore
    // grow as one.
    CBasePositionableObject* const board = new CBasePositionableObject;
    AddNode<CSprite>(*board, textureManager->GetSpriteInfoPtr("newshared", "newshared_board_large"), false, 0.0f, 0.0f)
        ->SetScale(scale);
    AddNode<CSprite>(*board, textureManager->GetSpriteInfoPtr("newshared", bannerCell), false, 0.0f,
                     m_layout.title.y + 5.0f);
    AddPopupObject(board, m_background.get(), 0);
    CreateTitle(title);

    // A temporary text in the same font finds the scale at which the title fits the banner, and
    // the title then takes it over.
    CTextObject measure(m_mainFont, title);
    measure.ScaleToFitWidth(c_bannerTextWidth, 0.0f);
    m_title->SetScale(measure.GetScale());
}

CSprite* CPopupScreenBase::CreateMultiplierBadge(float x, float y)
{
    CSprite* const badge =
        new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "yellow_sticker_icon_small"), false, x, y);
    CCompoundSprite* const icon = new CCompoundSprite(
        {}, textureManager->LoadCompound("Assets/JSON/", "mm_multiplier_icon.json", false), eventManager);
    icon->SetScale(0.7f, 0.7f);
    icon->SetAnimationTime(0.0f);
    badge->AddChild(icon);
    badge->AddChild(new CTextObject({0.0f, 7.0f}, fontManager->GetFont("oetztype_24_black_stroke"),
                                    FormatFactor(*loc, CSpecialsManager::GetInstance().GetMoneyBonus())));
    return badge;
}

CTextObject* CPopupScreenBase::CreateBodyText(const std::string& text, const CRGBA& colour)
{
    CTextObject* const body = new CTextObject(m_layout.body, m_textFont, text);
    body->SetWrapWidth(m_layout.bodyWrapWidth);
    body->SetHorizontalAlignment(m_layout.bodyAlignment);
    // Set before AddPopupObject, which records the scale at rest and may then shrink the text to
    // nothing until the popup opens.
    body->SetScale(m_layout.bodyScale, m_layout.bodyScale);
    body->SetColour(colour);
    AddPopupObject(body, m_main.get(), 1);
    return body;
}

CSpriteButton* CPopupScreenBase::AddNavButton(const std::string& name, bool back)
{
    m_navButton = CreateBackButton(this, name.empty() ? "Close" : name, back);
    m_backButton = m_navButton;
    // PlaceEdges has to follow, because it replaces the position that CreateBackButton chose with
    // one measured from the middle of the overlay.
    AddPopupObject(m_navButton, m_overlay.get(), 0);
    PlaceEdges();
    return m_navButton;
}

CSpriteButton* CPopupScreenBase::CreateOverlaySpriteButton(IButtonDelegate* delegate, const std::string& name)
{
    CSpriteButton* const button = CreateHelpButton(delegate, name);
    AddPopupObject(button, m_overlay.get(), 0);
    return button;
}

CMainButton* CPopupScreenBase::AddButton(const std::string& name, const std::string& buttonCell,
                                         const std::string& iconCell, const std::string& label, CVec2 position)
{
    return AddButtonAlt(m_buttonParent, name, buttonCell, iconCell, label, position);
}

CMainButton* CPopupScreenBase::AddButtonAlt(CBasePositionableObject* parent, const std::string& name,
                                            const std::string& buttonCell, const std::string& iconCell,
                                            const std::string& label, CVec2 position)
{
    SSpriteInfo* const icon =
        iconCell.empty() ? nullptr : textureManager->GetSpriteInfoPtr(m_buttonDef.iconSheet, iconCell);
    CMainButton* const button =
        new CMainButton(input, this, name, label, textureManager->GetSpriteInfoPtr(m_buttonDef.buttonSheet, buttonCell),
                        icon, m_buttonDef);
    button->CreateOverlay(CMainButton::OVERLAY_LOCK, textureManager->GetSpriteInfoPtr("shared_sheet", "padlock_shared"),
                          0.0f, 0.0f);
    button->SetXY(position);
    AddPopupObject(button, parent, 2);
    // The order of adding is the order in the rows. The button stays at the given position unless
    // LayoutButtons is called afterwards.
    m_layoutObjects.emplace_back(button);
    return button;
}

void CPopupScreenBase::LayoutButtons()
{
    LayoutButtons(m_buttonParent, m_layout.x, m_layout.y, m_layout.cellWidth, m_layout.cellHeight, m_layout.perRow);
}

void CPopupScreenBase::LayoutButtons(CBasePositionableObject* parent, float x, float y, float cellWidth,
                                     float cellHeight, int perRow)
{
    std::vector<CBasePositionableObject*> objects;
    for (const auto& object : m_layoutObjects)
    {
        // Skips objects that no longer exist and those under other parents. Asking for the main
        // root also collects what hangs under m_buttonParent, where AddButton puts its buttons.
        if (object &&
            (object->GetParent() == parent || (parent == m_main.get() && object->GetParent() == m_buttonParent)))
            objects.push_back(object.Get());
    }
    const int count = static_cast<int>(objects.size());
    // Centres the rows on y. Five buttons, three to a row and 70 high, make two rows at y - 35 and
    // y + 35. perRow must not be 0.
    const float top = y - static_cast<float>((count - 1) / perRow) * cellHeight * 0.5f;
    for (int index = 0; index < count; ++index)
    {
        const int row = index / perRow;
        // The last row may be shorter and is centred by itself: with five buttons in cells 150
        // wide, the first row is at x - 150, x and x + 150, the second at x - 75 and x + 75.
        const int inRow = std::min(perRow, count - row * perRow);
        const float column = static_cast<float>(index % perRow) - static_cast<float>(inRow - 1) * 0.5f;
        objects[static_cast<size_t>(index)]->SetXY(x + column * cellWidth, top + static_cast<float>(row) * cellHeight);
    }
}

void CPopupScreenBase::AddPopupObject(CBasePositionableObject* object, CBasePositionableObject* parent, int group)
{
    parent->AddChild(object);
    AddToAnimationGroup(object, group);
}

// Forgets the object in both lists before it leaves the tree, so it is neither scaled nor laid out
// any more. It keeps its current scale, which is zero if it had been shrunk away.
void CPopupScreenBase::RemovePopupObject(CBasePositionableObject* object)
{
    std::erase_if(m_members, [=](const SMember& member) { return member.object.Get() == object; });
    std::erase_if(m_layoutObjects, [=](const auto& entry) { return entry.Get() == object; });
    object->RemoveFromParent();
}

void CPopupScreenBase::AddToAnimationGroup(CBasePositionableObject* object, int group)
{
    // An object that arrives with no size is taken to be of size 1 at rest. Groups outside the
    // range are clamped, so 7 becomes 4.
    const float scale = object->GetScale().x == 0.0f ? 1.0f : object->GetScale().x;
    m_members.push_back(
        {CTrackedPointer<CBasePositionableObject>(object), std::clamp(group, 0, c_animationGroups - 1), scale});
    // In an open popup the object appears at once. Otherwise it is shrunk to nothing, to grow with
    // its group, unless that group doesn't grow.
    const bool shown = m_popupState == POPUP_OPEN && !m_buttonsHidden;
    if (!shown && m_groups[static_cast<size_t>(m_members.back().group)].grows)
        ScaleMember(m_members.back(), 0.0f, false);
}

void CPopupScreenBase::AddCornerSprite(CBasePositionableObject& root, const std::string& sheet, const std::string& cell,
                                       eCorner corner, float scaleX, float scaleY, int flips)
{
    CSprite* const sprite = new CSprite(textureManager->GetSpriteInfoPtr(sheet, cell), false, 0.0f, 0.0f);
    // A flip becomes a negative scale. Corner sprites join no animation group, so they don't grow
    // or shrink with the popup.
    sprite->SetScale(FlipFlagsToScale(static_cast<uint32_t>(flips)) * CVec2(scaleX, scaleY));
    root.AddChild(sprite);
    m_corners.push_back({sprite, corner});
    PlaceEdges();
}

void CPopupScreenBase::SetBackgroundCornerSprite(const std::string& sheet, const std::string& cell, eCorner corner,
                                                 float scaleX, float scaleY, int flips)
{
    AddCornerSprite(*m_background, sheet, cell, corner, scaleX, scaleY, flips);
}

void CPopupScreenBase::SetOverlayCornerSprite(const std::string& sheet, const std::string& cell, eCorner corner,
                                              float scaleX, float scaleY, int flips)
{
    AddCornerSprite(*m_overlay, sheet, cell, corner, scaleX, scaleY, flips);
}
