// The upgrade panel's one control that depends on the tower: its target mode, its aircraft's way of flying, its target
// point or its bank.

#include "Framework/Analytics/AnalyticsManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/AircraftManager.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Objects/Weapons/Weapon.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/Game/Overlays/AircraftPathScreen.h"
#include "Game/Screens/Tablet/Game/HudParts.h"
#include "Game/Screens/Tablet/Game/TowerUpgradeScreen_Tablet.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textCollect = 238;
constexpr unsigned int c_textAimAtTouch = 491;
constexpr unsigned int c_textAimAtMouse = 3043;
constexpr unsigned int c_textSetTarget = 492;

constexpr struct
{
    int32_t mode;
    unsigned int text;
    unsigned int textWithMouse;
} c_flightModeLabels[] = {{FLIGHT_FOLLOW_PATH, 485, 485},
                          {FLIGHT_PATROL, 487, 487},
                          {FLIGHT_FOLLOW_PLAYER, 486, 3042},
                          {FLIGHT_LOCK_IN_PLACE, 488, 488},
                          {FLIGHT_PURSUIT, 489, 489}};

constexpr const char* c_flightShapeCells[FLIGHT_SHAPE_COUNT] = {
    "monkey_ace_path_shape_eight", "monkey_ace_path_shape_infinity", "monkey_ace_path_shape_circular"};

constexpr const char* c_contextFont = "oetztype_22_black_stroke";
constexpr CRGBA c_contextLabelColour = {96, 159, 212, 255};
constexpr CVec2 c_contextTopMiddle = {128.0f, 43.0f};
constexpr float c_contextLabelScale = 0.85f;
constexpr float c_contextLabelInset = 6.0f;
constexpr float c_shapeIconRoom = 18.0f;
constexpr CVec2 c_bankButtonPlace = {87.0f, 42.5f}; // it has the room of the pops too
constexpr float c_bankLineOffset = 7.0f;

// The one `direction` places further round the list; nothing when `current` is not in it.
std::optional<int32_t> StepThroughModes(const std::vector<int32_t>& modes, int32_t current, int direction)
{
    const auto found = std::ranges::find(modes, current);
    if (found == modes.end())
        return std::nullopt;
    return modes[static_cast<size_t>((found - modes.begin() + direction + std::ssize(modes)) % std::ssize(modes))];
}

} // namespace

void CTowerUpgradeScreen_Tablet::RebuildContextControl()
{
    m_contextHolder->DeleteChildren();
    m_contextButton = m_previousArrow = m_nextArrow = nullptr;
    m_contextLabel = m_bankBalance = nullptr;
    m_shapeIcon = nullptr;

    const int32_t mode = m_selectedTower->TargetMode;
    const bool flies = m_selectedTower->Type & (TOWER_ZEVIVU_ZEV | TOWER_HELI_PILOT);
    const bool hasChoice = m_selectedTowerInfo->selectableTargetModes.size() > 1;
    m_popsIcon->SetVisible(!IsBank() && (flies || mode != TARGET_NONE));
    if (IsBank())
        CreateBankControl();
    else if (flies)
        CreateFlightControl();
    else if (mode == TARGET_MANUAL_ACTIVE && !hasChoice)
        CreateContextButton("SetManualTarget", loc->GetText(c_textSetTarget));
    else if (!(mode & (TARGET_NONE | TARGET_ANY_IN_RANGE | TARGET_ANY)) && (mode != TARGET_MANUAL_PASSIVE || hasChoice))
        CreateTargetModeControl();
    UpdateMortarReticule();
}

void CTowerUpgradeScreen_Tablet::CreateContextButton(const std::string& name, const std::string& label)
{
    m_contextButton = AddHudButton(*this, *m_contextHolder, name, "target_box", this, c_contextTopMiddle);
    m_contextButton->MoveY(m_contextButton->GetHalfHeight());
    m_contextButton->SetInputDisabled(name.empty()); // it only shows the mode
    m_contextLabel = CreateText(*m_contextButton, c_contextFont, {});
    m_contextLabel->SetColour(c_contextLabelColour);
    SetContextLabel(label);
}

void CTowerUpgradeScreen_Tablet::SetContextLabel(const std::string& text)
{
    const float taken = m_shapeIcon && m_shapeIcon->IsVisible() ? c_shapeIconRoom : 0.0f;
    m_contextLabel->SetX(taken * 0.5f);
    FitLabel(*m_contextLabel, text, c_contextLabelScale,
             m_contextButton->GetWidth() - 2.0f * c_contextLabelInset - taken);
}

void CTowerUpgradeScreen_Tablet::CreateArrows(const std::string& previous, const std::string& next)
{
    m_previousArrow =
        AddHudButton(*this, *m_contextHolder, previous, "scroll_arrow_left_small", this, m_contextButton->GetXY());
    m_nextArrow =
        AddHudButton(*this, *m_contextHolder, next, "scroll_arrow_right_small", this, m_contextButton->GetXY());
    const float aside = m_contextButton->GetHalfWidth() + m_nextArrow->GetHalfWidth();
    m_previousArrow->MoveX(-aside);
    m_nextArrow->MoveX(aside);
}

void CTowerUpgradeScreen_Tablet::PassInputToPathButtons(const SGameTime& time)
{
    if (!m_nextArrow)
        return;
    m_previousArrow->ProcessInput(time);
    m_nextArrow->ProcessInput(time);
}

// The bank

bool CTowerUpgradeScreen_Tablet::IsBank() const
{
    return std::ranges::any_of(m_selectedTower->WeaponSlots, [](const auto& slot)
                               { return slot->GetWeapon() && slot->GetWeapon()->Type == WEAPON_MONKEY_BANK; });
}

void CTowerUpgradeScreen_Tablet::CreateBankControl()
{
    m_contextButton =
        AddHudButton(*this, *m_contextHolder, "CollectBalance", "monkey_bank_collect_button", this, c_bankButtonPlace);
    m_contextLabel = CreateText(*m_contextButton, c_contextFont, {0.0f, -c_bankLineOffset});
    SetContextLabel(loc->GetText(c_textCollect));
    m_bankBalance = CreateText(*m_contextButton, c_contextFont, {0.0f, c_bankLineOffset - 1.0f});
    m_shownBalance.reset();
    UpdateBankBalance();
}

// What collecting would pay.
void CTowerUpgradeScreen_Tablet::UpdateBankBalance()
{
    if (!m_bankBalance)
        return;
    double held = 0.0;
    for (const auto& slot : m_selectedTower->WeaponSlots)
    {
        if (const CWeapon* const weapon = slot->GetWeapon())
            held += weapon->HeldMoney;
    }
    const uint32_t balance = ClampToUnsigned(static_cast<float>(held * c_cashFactor));
    if (std::exchange(m_shownBalance, balance) != balance)
        FitLabel(*m_bankBalance, "$" + GroupDigits(*loc, balance), c_smallPrint,
                 m_contextButton->GetWidth() - 2.0f * c_contextLabelInset);
}

// Target modes

const std::vector<int32_t>& CTowerUpgradeScreen_Tablet::GetTargetModes() const
{
    const std::vector<int32_t>& own = m_selectedTower->AvailableTargetModes;
    return own.empty() ? m_selectedTowerInfo->selectableTargetModes : own;
}

void CTowerUpgradeScreen_Tablet::CreateTargetModeControl()
{
    CreateContextButton("", GetTargetModeLabel(m_selectedTower->TargetMode));
    if (m_selectedTower->AvailableTargetModes.size() != 1 && !GetTargetModes().empty())
        CreateArrows("PrevTargetMode", "NextTargetMode");
}

std::string CTowerUpgradeScreen_Tablet::GetTargetModeLabel(int32_t mode) const
{
    if (mode == TARGET_MANUAL_PASSIVE)
        return loc->GetText(input->GetPointer(0).kind == CInput::c_mouse ? c_textAimAtMouse : c_textAimAtTouch);
    if (mode == TARGET_MANUAL_ACTIVE)
        return loc->GetText(c_textSetTarget);
    const std::string name =
        m_gameSystems->towerFactory->FlagsToString(CTowerFactory::CATEGORY_TARGET_MODE, static_cast<uint64_t>(mode));
    const std::string key = "LOC_TARGET_MODE_" + name;
    return loc->HasText(key) ? loc->GetText(key) : name;
}

void CTowerUpgradeScreen_Tablet::CycleTargetMode(int direction)
{
    CBaseTower& tower = *m_selectedTower;
    const std::optional<int32_t> mode = StepThroughModes(GetTargetModes(), tower.TargetMode, direction);
    if (!mode)
        return;
    tower.TargetMode = *mode;
    tower.FireWeaponsNow();
    SetContextLabel(GetTargetModeLabel(*mode));
    if (*mode == TARGET_MANUAL_ACTIVE)
        OpenManualTargetScreen();
    UpdateMortarReticule();

    SOpponentTowerTargetModeChanged changed;
    changed.TowerID = tower.UniqueId;
    changed.TargetMode = *mode;
    SendNetworkEvent(changed, networkQueue);
}

void CTowerUpgradeScreen_Tablet::OpenManualTargetScreen()
{
    SManualTargetData target;
    target.tower = m_selectedTower.Get();
    m_gameScreen->OpenOverlay("ManualTargetScreen", &target);
}

// Flight modes

CAircraft* CTowerUpgradeScreen_Tablet::GetAircraft() const
{
    return m_selectedTower->ChildTowers.empty() ? nullptr : m_selectedTower->ChildTowers.front()->AsAircraft();
}

void CTowerUpgradeScreen_Tablet::CreateFlightControl()
{
    const CAircraft* const aircraft = GetAircraft();
    if (!aircraft)
        return;
    CreateContextButton("NextFlightMode", "");
    const float iconX = c_contextLabelInset + c_shapeIconRoom * 0.5f - m_contextButton->GetHalfWidth();
    m_shapeIcon = AddHudSprite(*this, *m_contextButton, c_flightShapeCells[0], {iconX, 0.0f});
    CreateArrows("PrevFlightMode", "NextFlightMode");
    ShowFlightMode(*aircraft);
}

void CTowerUpgradeScreen_Tablet::ShowFlightMode(const CAircraft& aircraft)
{
    m_shapeIcon->SetVisible(aircraft.FlightMode == FLIGHT_FOLLOW_PATH);
    m_shapeIcon->SetSpriteInfo(
        GetHudCell(*this, c_flightShapeCells[std::clamp(aircraft.FlightPathIndex, 0, FLIGHT_SHAPE_COUNT - 1)]));
    std::string label;
    for (const auto& row : c_flightModeLabels)
    {
        if (row.mode == aircraft.FlightMode)
            label = loc->GetText(input->GetPointer(0).kind == CInput::c_mouse ? row.textWithMouse : row.text);
    }
    SetContextLabel(label);
}

// A plane steps through the shapes of its route, a helicopter through its modes.
void CTowerUpgradeScreen_Tablet::CycleFlightMode(int direction)
{
    CAircraft* const aircraft = GetAircraft();
    if (!aircraft)
        return CAnalyticsManager::GetInstance().LogFormatted("Tower has no aircraft! %X", m_selectedTower->Type);

    SOpponentFlightPathChanged changed;
    changed.AircraftID = aircraft->UniqueId;
    if (aircraft->FlightMode == FLIGHT_FOLLOW_PATH)
    {
        changed.FlightPath = (aircraft->FlightPathIndex + direction + FLIGHT_SHAPE_COUNT) % FLIGHT_SHAPE_COUNT;
        aircraft->SetFlightPath(changed.FlightPath, false);
    }
    else if (const auto mode = StepThroughModes(aircraft->AvailableFlightModes, aircraft->FlightMode, direction))
    {
        changed.FlightPath = *mode;
        SwitchFlightMode(*aircraft, *mode);
    }
    else
        return;
    ShowFlightMode(*aircraft);
    SendNetworkEvent(changed, networkQueue);
}

void CTowerUpgradeScreen_Tablet::SwitchFlightMode(CAircraft& aircraft, int32_t mode)
{
    for (const auto& overlay : m_gameScreen->GetChildren())
    {
        if (overlay->GetName() == "AircraftPathScreen")
            overlay->MarkForRemoval();
    }
    if (mode == FLIGHT_PATROL || mode == FLIGHT_LOCK_IN_PLACE)
    {
        SAircraftPathData path;
        path.aircraft = &aircraft;
        path.startStep =
            mode == FLIGHT_PATROL ? CAircraftPathScreen::STEP_PATROL_START : CAircraftPathScreen::STEP_SINGLE_POINT;
        m_gameScreen->OpenOverlay("AircraftPathScreen", &path);
    }
    aircraft.SetPatrol({aircraft.GetXY(), aircraft.GetXY()}); // it waits where it is until it is told
    aircraft.SetPathMode(mode);
}
