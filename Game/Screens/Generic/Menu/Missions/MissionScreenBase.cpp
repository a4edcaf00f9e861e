/*
 * The common ground of the mission screens: a strip of panels that scrolls sideways between two
 * layers of backdrop, with a title for the panel in the middle and a few buttons on top. A derived
 * screen has to call CreateList before the first frame, as Process uses the list unchecked. On
 * arrival a won mission's stamp plays first and holds back input and unlock popups until it ends.
 * Leaving for a game goes through StartMission, which asks first when a saved game would be
 * replaced.
 */
#include "Game/Screens/Generic/Menu/Missions/MissionScreenBase.h"

#include "Framework/Graphics/Font/BuildingName.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Diagnostics/DebugXml.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/SpriteButtonExtra.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionBackdrop.h"
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr float c_missionPitch = 240.0f;
constexpr float c_missionTitleAboveMiddle = 114.0f;
constexpr float c_missionTitleMargins = 90.0f;
constexpr float c_missionGlideRate = 5.0f; // of the remaining way, a second

} // namespace

CMissionScreenBase::CMissionScreenBase(const std::string& name, CGameSystemPointers* systems)
    : CPlimbsBaseScreen(name, systems)
{
}

CMissionScreenBase::~CMissionScreenBase() = default;

void CMissionScreenBase::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    Subscribe(eventManager);
    for (const char* const sheet :
         {"shared_sheet", "newshared", "map_select", "mission_select", "mission_select_panels"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    for (const char* const font : {"oetztype_20", "oetztype_22_grey_stroke", "oetztype_24_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);

    m_backdrop = std::make_unique<CSelectionBackdrop>(*this);
    m_furniture.reset(new CBasePositionableObject);
    m_title = AddNode<CBuildingName>(*m_furniture, transitions, m_mainFont, 0.0f);
    m_title->SetXY(GetLayoutSize() * 0.5f - CVec2(0.0f, c_missionTitleAboveMiddle));
    m_zoderiVerurButton =
        CreateZoderiVerurButton(this, storeInterface && storeInterface->standardRewards, "ZoderiVerur", true);
    // The button is handed to the furniture, as is the home button below, so both pointers are
    // good only until Uninit resets it.
    m_furniture->AddChild(m_zoderiVerurButton);
    m_homeButton = CreateBackButton(this, "Home", true);
    m_furniture->AddChild(m_homeButton);
}

void CMissionScreenBase::Activate()
{
    CPlimbsBaseScreen::Activate();
    LoadGameAhead();
}

void CMissionScreenBase::Uninit()
{
    // Has to come before the furniture goes, because the handler writes to the currency button in
    // it.
    Unsubscribe(eventManager);
    m_list.reset();
    m_furniture.reset();
    m_backdrop.reset();
    CPlimbsBaseScreen::Uninit();
}

// The strip

void CMissionScreenBase::CreateList(float width)
{
    const CVec2 middle = GetLayoutSize() * 0.5f;
    m_list.reset(new CDynamicScroller(*this, middle.x, middle.y, width, middle.y));
    m_list->step = {c_missionPitch, 0.0f};
    m_list->itemLength = c_missionPitch;
    m_list->snap = m_list->wheelByItems = true;
    // 0.55 of 240 is 132, slightly more than the 120 that lie between a panel's centre and the
    // midpoint to its neighbour.
    m_list->tapReach = c_missionPitch * 0.55f; // or an arrow's release would count for the nearest panel
    m_list->SetLimits(CDynamicScroller::LIMIT_ITEMS, 0.5f, 0.0f);
    m_list->AddDelegate(this);
}

std::unique_ptr<CMissionInfoPanel> CMissionScreenBase::CreatePanel() const
{
    return std::make_unique<CMissionInfoPanel>(m_gameSystems, fontManager->GetFont("oetztype_20"),
                                               fontManager->GetFont("oetztype_22_grey_stroke"),
                                               fontManager->GetFont("oetztype_24_black_stroke"));
}

CMissionInfoPanel* CMissionScreenBase::GetPanel(int index) const
{
    // Gives null for an empty list or an index outside it, which the callers rely on. The cast is
    // unchecked, so nothing but mission panels may be put in the list.
    const bool exists = index >= 0 && index < m_list->GetItemCount();
    return exists ? static_cast<CMissionInfoPanel*>(m_list->GetItem(index)) : nullptr;
}

bool CMissionScreenBase::IsLocked(const CMissionInfoPanel& panel) const
{
    // The debug setting lifts only the rank limit; an unplayable panel stays locked.
    return panel.unplayable || (panel.IsRankTooLow() && !(debugXml && debugXml->GetValue("missionsIgnoreLevel")));
}

void CMissionScreenBase::CurrentItemChanged(CDynamicScroller*, int index)
{
    CMissionInfoPanel* const panel = GetPanel(index);
    if (!panel || panel == m_titledPanel.Get()) // only its number has changed
        return;
    m_titledPanel = panel;
    m_title->SetName(panel->GetTitle());
    m_title->SetColour(c_GreenText);
    // Back to full size first, so that a title shrunk for its length does not leave the next one
    // small.
    m_title->SetUniformScale(1.0f);
    m_title->ScaleToFitWidth(GetLayoutSize().x - c_missionTitleMargins, 0.0f);
    m_title->StartLetterTransitions();
}

void CMissionScreenBase::StampOnArrival(CMissionInfoPanel& panel)
{
    panel.HideCompletedStamp();
    // The panel has to report to this screen: MissionPanelAnimationEnded is what clears
    // m_wonPanel, and ProcessInput ignores the player until then.
    panel.listener = this;
    m_wonPanel = &panel;
}

void CMissionScreenBase::MissionPanelAnimationEnded(CMissionInfoPanel*)
{
    m_wonPanel = nullptr;
}

// Only until the target is the current panel: from there the list snaps to it by itself.
void CMissionScreenBase::UpdateAutoScroll(const SGameTime& time)
{
    // Call only while m_autoScrollTarget has a value.
    const CMissionInfoPanel* const target = GetPanel(*m_autoScrollTarget);
    if (target)
    {
        // A frame of 0.02 s covers 0.1 of the way, so a panel 200 off moves the list by 20 and the
        // glide slows as it nears. A frame longer than 0.2 s is capped at the whole way, so it
        // cannot overshoot.
        const float part = std::min(1.0f, c_missionGlideRate * time.frameTime);
        m_list->SetScrollOffset(m_list->GetScrollOffset() - target->itemOffset * part);
    }
    // Snapping would pull towards the nearest panel against the glide, so it is off for this one
    // step.
    m_list->snap = false;
    m_list->ProcessTree(time);
    m_list->snap = true;
    // A target that is not in the list is dropped too, or normal processing would never resume.
    if (!target || m_list->GetCentredItem() == m_autoScrollTarget)
        m_autoScrollTarget.reset();
}

// Leaving, and popups

void CMissionScreenBase::StartMission(const CMissionInfoPanel& panel)
{
    PlayTap();
    // The packet is made now and kept by the function, so a later yes does not depend on the panel
    // still being there. Whether the panel is locked is not checked here.
    const auto start = [this, packet = panel.CreateGameScreenPacket()]
    { HandOver(m_gameSystems, "GameScreen", packet, -1.0f); };
    if (CGameProfile::HasSavedGame(*m_gameSystems, eGameType::Standard))
        Ask(c_textReplaceSaveTitle, c_textReplaceSaveBody, start);
    else
        start();
}

void CMissionScreenBase::Ask(unsigned int titleTextId, unsigned int bodyTextId, std::function<void()> onYes)
{
    m_onYes = std::move(onYes);
    SConfirmationScreenData question;
    question.listener = this;
    question.titleText = loc->GetText(titleTextId);
    question.bodyText = loc->GetText(bodyTextId);
    OpenInFront(*this, m_gameSystems, "ConfirmationScreen", &question);
}

void CMissionScreenBase::ShowUnlocks(const SMapUnlockBundleData& unlocks)
{
    // Marked and saved before the popup opens, so they already count as viewed when Process next
    // calls AnnounceUnlocks. Random missions share one mark, whatever the entry's name.
    for (const SMapUnlockEntry& entry : unlocks.entries)
        m_gameSystems->profile->MarkMapUnlockViewed(entry.kind == UNLOCK_RANDOM_MISSIONS ? c_randomMissionsUnlock
                                                                                         : entry.name);
    SaveProfile();
    OpenInFront(*this, m_gameSystems, "MapUnlockPopupScreen", &unlocks);
}

void CMissionScreenBase::SaveProfile()
{
    m_gameSystems->profile->Save(fileIO);
}

void CMissionScreenBase::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    const std::string& name = button->GetName();
    // A yes runs the function kept by Ask. It is moved out of m_onYes before the call, so a second
    // press finds nothing and the function may itself ask a new question.
    if (name == "Home")
        HandOver(m_gameSystems, "MainMenuScreen");
    else if (name == "ZoderiVerur" && storeInterface && storeInterface->standardRewards)
        ShowShopPopup(this, nullptr, true);
    else if (name == "ConfirmYes" && m_onYes)
        std::exchange(m_onYes, nullptr)();
}

void CMissionScreenBase::BackButtonPressed()
{
    // A popup in front gets the press; with none open, it is ignored while a transition is shown.
    if (!m_children.empty())
        DeliverBackPress();
    else if (!IsTransitionShown())
        HandOver(m_gameSystems, "MainMenuScreen");
}

void CMissionScreenBase::HandleEvent(const CZoderiVerurUpdated&)
{
    m_zoderiVerurButton->SetValueText(FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur));
}

// The frame

void CMissionScreenBase::Process(const SGameTime& time)
{
    // Happens once, when the opening transition is over, so the stamp is not played behind it.
    if (!m_arrived && !IsTransitionShown())
    {
        m_arrived = true;
        if (m_wonPanel)
            m_wonPanel->PlayCompletedAnimation();
    }
    // Asked in each idle frame, so a further unlock can follow once the popup before it has
    // closed.
    if (m_arrived && !m_wonPanel && m_children.empty())
        AnnounceUnlocks();
    m_title->Process(time);
    m_title->SetVisible(static_cast<bool>(m_titledPanel));
    m_backdrop->Process(time);
    if (m_autoScrollTarget)
        UpdateAutoScroll(time);
    else
        m_list->ProcessTree(time);
    // After the list has moved, so that the cogs turn with this frame's offset.
    m_backdrop->SyncCogsToList(m_list->GetScrollOffset());
}

void CMissionScreenBase::ProcessInput(const SGameTime& time)
{
    if (m_wonPanel)
        return;
    m_zoderiVerurButton->Process(time);
    PassInputToButtons(m_furniture.get(), time);
    // A button may have just sent the player to another screen; the list must not then act on the
    // same input.
    if (m_state != STATE_TO_BE_REMOVED)
        ProcessListInput(time);
}

void CMissionScreenBase::Draw()
{
    // The order is the depth: panels slide between the two layers of the backdrop, and the title
    // and buttons lie over everything.
    m_backdrop->DrawRear();
    m_list->Draw(true);
    m_backdrop->DrawFront();
    m_furniture->Draw(true);
}

void CMissionScreenBase::ScreenSizeChanged()
{
    PlaceBackButton(*m_homeButton);
    m_zoderiVerurButton->Reposition();
    CPlimbsBaseScreen::ScreenSizeChanged();
}
