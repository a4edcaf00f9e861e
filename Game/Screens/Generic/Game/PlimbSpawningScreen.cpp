#include "Game/Screens/Generic/Game/PlimbSpawningScreen.h"

#include "Game/Factories/Plimbs/PlimbFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Plimbs/Plimb.h"
#include "Game/Objects/Plimbs/PlimbManager.h"
#include "Game/Objects/UI/Hud/PlimbSelectionButton.h"

#include <algorithm>

CPlimbSpawningScreen::CPlimbSpawningScreen(CGameSystemPointers* systems)
    : CPlimbsBaseScreen("PlimbSpawningScreen", systems)
{
}

void CPlimbSpawningScreen::Uninit()
{
    CPlimbsBaseScreen::Uninit();
    m_plimbButtons.clear();
    m_root.reset();
}

bool CPlimbSpawningScreen::IsSpawnableType(const std::string& name)
{
    constexpr std::string_view c_refused[] = {"TestPlimb", "Revorizezu", "Derovevavudazo",
                                              "Zezado",    "Zedirevuva", "Golden"};
    return std::ranges::count(c_refused, name) == 0;
}

void CPlimbSpawningScreen::Process(const SGameTime& time)
{
    for (CPlimbSelectionButton* const button : m_plimbButtons)
        button->Process(time);
}

void CPlimbSpawningScreen::SetCamo(bool on)
{
    SetSwitch(s_camo, m_camoToggle, STATUS_CAMO, on);
}

void CPlimbSpawningScreen::SetRegen(bool on)
{
    SetSwitch(s_regen, m_regenToggle, STATUS_REGEN, on);
}

void CPlimbSpawningScreen::SetSwitch(bool& position, CSprite* mark, eStatusKind status, bool on)
{
    if (!mark)
        return;
    position = on;
    mark->SetVisible(on);
    for (const CPlimbSelectionButton* const button : m_plimbButtons)
    {
        CPlimb* const preview = button->GetPlimb();
        if (preview && on)
            ApplyStatusEffect(status, *preview);
        else if (preview)
            preview->RemoveStatusEffects(status);
    }
}

void CPlimbSpawningScreen::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button == m_closeButton)
        Close();
    else if (button == m_regenButton)
        SetRegen(!s_regen);
    else if (button == m_camoButton)
        SetCamo(!s_camo);
    else if (dynamic_cast<CPlimbSelectionButton*>(button))
        Spawn(button->GetName());
}

void CPlimbSpawningScreen::Spawn(const std::string& typeName)
{
    std::unique_ptr<CPlimb> plimb = m_gameSystems->plimbFactory->InstantiateByName(typeName + ".plimb");
    if (!plimb)
        return;
    if (m_camoToggle && m_camoToggle->IsVisible())
        ApplyStatusEffect(STATUS_CAMO, *plimb);
    if (m_regenToggle && m_regenToggle->IsVisible())
        ApplyStatusEffect(STATUS_REGEN, *plimb);
    m_gameSystems->plimbManager->Add(plimb.release());
}
