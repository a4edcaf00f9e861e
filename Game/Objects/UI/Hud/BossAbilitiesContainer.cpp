/*
 * Builds and runs the drop-down bar of boss abilities. CreateAbility loads a weapon, gives it to
 * the dummy tower and hangs a button, a price tag and a grey cover on the bar. Process carries the
 * two slides and the pulse over to the nodes and reads each weapon's state into its button. A
 * click comes in through HandleInput and ends in ButtonPressed, which fires the weapon or turns
 * the information on and off. SetExpanded and ShowInfo work through m_infoShown and
 * m_collapsePending, because the bar may go up only after the information has slid away.
 */
#include "Game/Objects/UI/Hud/BossAbilitiesContainer.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Weapons/WeaponFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Objects/UI/PoppingObject.h"
#include "Game/Objects/UI/ScissorObject.h"
#include "Game/Objects/Weapons/FireAbilityWeapon.h"
#include "Game/Objects/Weapons/Weapon.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr const char* c_greyShaderName = "saturation_default_alpha";
constexpr uint32_t c_greyShader = StringHelper::HashFNV1a(c_greyShaderName);
constexpr float c_coverWidth = 50.0f;
constexpr float c_coverMargin = 2.0f;
constexpr CVec2 c_priceTagPlace = {-10.0f, -10.0f};

constexpr struct
{
    // The name makes four keys: Chill loads GameDummy/BossChill.weapon, takes the cell boss_chill,
    // names the button AbilitiesChill and reads the text LOC_BOSS_ABILITY_Chill.
    const char* name;
    float y; // from the bar's end
} c_bossAbilities[] = {{"Chill", -45.0f}, {"Bane", -80.0f}, {"Blast", -115.0f}, {"Weaken", -150.0f}};
constexpr float c_abilityInfoY = -15.0f;
constexpr float c_abilityBarLength = 250.0f;
constexpr float c_abilityBarIn = -135.0f; // all of it above the clip
constexpr float c_abilityBarOut = 60.0f;
// The 116 wide panel has its middle here while hidden, so it starts at 62, beyond the clip's right
// edge at 60.
constexpr float c_abilityInfoOut = 120.0f;
constexpr CVec2 c_infoPanelSize = {116.0f, 140.0f};
constexpr float c_infoPanelY = -98.0f;
constexpr float c_infoTextWidth = 106.0f;
constexpr float c_abilitySlideSeconds = 0.3f;
constexpr float c_abilityPopSeconds = 0.5f;

// It hangs down from the parent.
CBasePositionableObject* AddHangingClip(CBasePositionableObject& parent, float x, float width)
{
    auto* const clip = AddNode<PWAR::CScissorObject>(parent);
    clip->SetXY(x, c_abilityBarLength * 0.5f);
    clip->SetWH(width, c_abilityBarLength);
    return clip;
}

} // namespace

// The clip hangs by its top edge, and the grey icon is moved down by as much as the clip was moved
// up, so the copy lies on the button's icon whatever the clip's height. SetCovered then changes
// that height alone.
CBossAbilityCooldown::CBossAbilityCooldown(const CGameSystemPointers& systems, SSpriteInfo* icon, int32_t cost)
    : m_clip(AddNode<PWAR::CScissorObject>(*this))
{
    RenderSystem::AddShader(c_greyShaderName);
    auto* const grey = AddNode<CSprite>(*m_clip, icon, false, 0.0f, 0.0f);
    grey->SetShader(c_greyShader);
    // The reach from the icon's middle to the highest edge. With half-heights of 20 for the icon
    // and 12 for the currency, the currency's 12 + 10 = 22 wins, the margin makes it 24, and the
    // full height is 24 + 20 = 44.
    float above = grey->GetHalfHeight();
    if (cost > 0)
    {
        auto* const currency =
            AddNode<CSprite>(*grey, systems.textureManager->GetSpriteInfoPtr("in_game_hud", "boss_currency_icon"),
                             false, c_priceTagPlace.x, c_priceTagPlace.y);
        currency->SetShader(c_greyShader);
        above = std::max(above, currency->GetHalfHeight() - c_priceTagPlace.y);
    }
    above += c_coverMargin;
    m_fullHeight = above + grey->GetHalfHeight();
    m_clip->SetWH(c_coverWidth, 0.0f);
    m_clip->SetVerticalAlignment(SA_TOP);
    m_clip->SetY(-above);
    grey->SetY(above);
}

void CBossAbilityCooldown::Draw(bool drawChildren)
{
    constexpr float c_noColour = 0.0f;
    RenderSystem::SetShaderParameter(c_greyShader, "saturation", &c_noColour, sizeof(c_noColour));
    CBasePositionableObject::Draw(drawChildren);
}

CBossAbilitiesContainer::CBossAbilitiesContainer(CGameSystemPointers* systems, IButtonDelegate* hud,
                                                 CBaseTower& dummyTower, CVec2 shownPlace, CVec2 hiddenPlace)
    : CBossDisplay(systems, shownPlace, hiddenPlace), m_hud(hud), m_expansion(systems->transitions),
      m_infoSlide(systems->transitions), m_pulse(systems->transitions)
{
    m_infoHolder = AddNode<CBasePositionableObject>(*AddHangingClip(*this, -73.0f, c_abilityInfoOut));
    // The same y as the open bar's end, so each line of text, at its ability's y, stands level
    // with the button.
    m_infoHolder->SetXY(c_abilityInfoOut, c_abilityBarOut);
    auto* const infoPanel = AddNode<CSprite>(*m_infoHolder, GetCell("black_panel_mid"), false, 0.0f, c_infoPanelY);
    infoPanel->SetScale(c_infoPanelSize.x / infoPanel->GetWidth(), c_infoPanelSize.y / infoPanel->GetHeight());
    CreateBar();
    for (const auto& [name, y] : c_bossAbilities)
        CreateAbility(name, y, dummyTower);
    m_infoButton = AddButton(*m_abilityPop, "InfoButton", "info_button", c_abilityInfoY);
    m_infoButton->AddDelegate({c_anyPointer, BE_CLICK, this});
    m_abilityPop->AddPiece(m_infoButton);

    m_mainHolder = AddNode<CBasePositionableObject>(*this);
    m_mainButton = AddButton(*m_mainHolder, "AbilitiesMain", "plain_button", 0.0f);
    m_mainButton->AddDelegate({c_anyPointer, BE_CLICK, hud});
    AddNode<CSprite>(*m_mainButton, GetCell("plimb_beacon"), false, 0.0f, 0.0f);
    // One beat lasts 3.9 seconds: still for 3.5, up to 1.3 times the size in 0.1, and back in 0.3.
    // Process starts the next.
    m_pulse.AddSegment(1.0f, 1.0f, 3.5f, TRANSITION_LINEAR);
    m_pulse.AddSegment(1.0f, 1.3f, 0.1f, TRANSITION_QUAD_IN);
    m_pulse.AddSegment(1.3f, 1.0f, 0.3f, TRANSITION_BOUNCE_OUT);
}

SSpriteInfo* CBossAbilitiesContainer::GetCell(const std::string& name) const
{
    return m_systems->textureManager->GetSpriteInfoPtr("in_game_hud", name);
}

CSpriteButton* CBossAbilitiesContainer::AddButton(CBasePositionableObject& parent, const std::string& name,
                                                  const std::string& cell, float y)
{
    return AddNode<CSpriteButton>(parent, m_systems->input, name, GetCell(cell), true, 0.0f, y);
}

void CBossAbilitiesContainer::CreateBar()
{
    CBasePositionableObject* const clip = AddHangingClip(*this, 0.0f, 40.0f);
    m_panelEnd = AddNode<CSprite>(*clip, GetCell("black_panel_end"), false, 0.0f, c_abilityBarIn);
    m_panelEnd->SetVerticalAlignment(SA_TOP);
    auto* const middle = AddNode<CSprite>(*m_panelEnd, GetCell("black_panel_mid"), false, 0.0f, 0.0f);
    middle->SetVerticalAlignment(SA_BOTTOM);
    middle->SetScaleY(35.0f);
    m_abilityPop = AddNode<CExplodedPoppingObject>(*clip, m_systems, CPoppingObject::Hidden, c_abilityPopSeconds, 1.0f);
    // Both start and end on the hidden place, since Process reads these values every frame, also
    // before the first SetExpanded or ShowInfo.
    m_expansion.Prepare(c_abilityBarIn, c_abilityBarIn, c_abilitySlideSeconds, TRANSITION_LINEAR);
    m_infoSlide.Prepare(c_abilityInfoOut, c_abilityInfoOut, c_abilitySlideSeconds, TRANSITION_LINEAR);
}

// One without a definition is left out.
void CBossAbilitiesContainer::CreateAbility(const std::string& name, float y, CBaseTower& dummyTower)
{
    std::unique_ptr<CWeapon> made =
        m_systems->GetWeaponFactory(0)->InstantiateByName("GameDummy/Boss" + name + ".weapon");
    CWeapon* const weapon = made.get();
    if (!weapon)
        return;
    CWeaponSlot& slot = dummyTower.GetOrAddWeaponSlot(static_cast<uint32_t>(dummyTower.WeaponSlots.size()));
    slot.SetWeapon(std::move(made));
    slot.IsEnabled = true;
    weapon->SetTower(&dummyTower, true);
    dummyTower.RefreshWeaponEnables();

    const std::string cell = "boss_" + StringHelper::ToLower(name);
    CSpriteButton* const button = AddButton(*m_abilityPop, "Abilities" + name, cell, y);
    button->AddDelegate({c_anyPointer, BE_CLICK, m_hud});
    button->AddDelegate({c_anyPointer, BE_CLICK, this});
    CExplodedPoppingObject* const tag = CreateAbilityTag(*button, weapon->CostToFire);
    m_abilities.push_back({CTrackedPointer<CWeapon>(weapon), button, tag,
                           AddNode<CBossAbilityCooldown>(*button, *m_systems, GetCell(cell), weapon->CostToFire)});
    m_abilityPop->AddPiece(button);

    auto* const info =
        AddNode<CTextObject>(*m_infoHolder, CVec2(0.0f, y), m_systems->fontManager->GetFont("oetztype_16_black_stroke"),
                             m_systems->loc->GetText("LOC_BOSS_ABILITY_" + name));
    info->SetWrapWidth(c_infoTextWidth);
}

CExplodedPoppingObject* CBossAbilitiesContainer::CreateAbilityTag(CSpriteButton& button, int32_t cost)
{
    auto* const tag =
        AddNode<CExplodedPoppingObject>(button, m_systems, CPoppingObject::Shown, c_abilityPopSeconds, 1.0f);
    // An ability without a price still gets its tag, though with no piece in it, because
    // ShowCooldown and ButtonPressed work with the tag of every ability.
    if (cost <= 0)
        return tag;
    auto* const currency =
        AddNode<CSprite>(button, GetCell("boss_currency_icon"), false, c_priceTagPlace.x, c_priceTagPlace.y);
    auto* const price = AddNode<CTextObject>(
        *currency, CVec2(), m_systems->fontManager->GetFont("oetztype_24_black_stroke"), std::to_string(cost));
    price->SetUniformScale(0.8f);
    // Just the number is a piece; the currency icon stays when the tag pops out.
    tag->AddPiece(price);
    return tag;
}

void CBossAbilitiesContainer::Process(const SGameTime& time)
{
    CBossDisplay::Process(time);
    if (m_collapsePending)
        SetExpanded(false);
    m_mainHolder->ProcessTree(time);
    m_abilityPop->ProcessTree(time);
    m_infoHolder->SetX(m_infoSlide.GetValue());
    m_panelEnd->SetY(m_expansion.GetValue());
    m_abilityPop->SetXY(m_panelEnd->GetXY());
    if (!m_pulse.IsRunning() && !m_expanded)
        m_pulse.Restart();
    m_mainHolder->SetUniformScale(m_pulse.GetValue());
    for (const SAbility& ability : m_abilities)
        ShowCooldown(ability);
}

// A weapon that is gone counts as not cooling, which leaves its button enabled and uncovered;
// ButtonPressed then ignores the click. With a quarter of the cooldown left, the cover keeps the
// upper quarter of its height.
void CBossAbilitiesContainer::ShowCooldown(const SAbility& ability)
{
    const CWeapon* const weapon = ability.weapon.Get();
    const bool cools = weapon && weapon->State == WEAPON_STATE_COOLDOWN;
    ability.button->SetInputDisabled(cools);
    ability.cover->SetCovered(cools ? Ratio(weapon->GetRemainingCooldown(), weapon->GetCooldownDuration(), 0.0f)
                                    : 0.0f);
    // A pop-out still under way has to end first, as the state must be Hidden.
    if (!cools && ability.tag->GetState() == CPoppingObject::Hidden)
        ability.tag->PopIn();
}

// Opens or closes the bar, unless it is there already or still sliding. Closing with the
// information out takes two stages: the first call sends the information away and sets
// m_collapsePending, while m_expanded stays true; Process repeats the call until m_infoSlide has
// stopped, and then the bar goes up. Information opened again in between is sent away once more by
// the next repeat.
void CBossAbilitiesContainer::SetExpanded(bool expand)
{
    if (expand == m_expanded || m_expansion.IsRunning())
        return;
    if (!expand && m_infoShown)
    {
        ShowInfo(false);
        m_collapsePending = true;
    }
    if (!expand && m_infoSlide.IsRunning())
        return;
    m_expanded = expand;
    m_collapsePending = false;
    m_expansion.Play(m_panelEnd->GetY(), expand ? c_abilityBarOut : c_abilityBarIn, c_abilitySlideSeconds,
                     TRANSITION_ELASTIC_OUT);
    m_abilityPop->spread = expand ? 1.0f : 0.0f;
    if (!expand)
        return m_abilityPop->PopOut();
    if (!m_abilities.empty())
        m_abilityPop->origin = m_abilities.back().button->GetAbsolutePosition();
    // A slide takes 0.3 seconds and a pop 0.5, so a quick reopening can meet a pop-out that has
    // not ended. Setting the state lets the pop-in start from hidden all the same.
    m_abilityPop->SetState(CPoppingObject::Hidden);
    m_abilityPop->PopIn();
}

// Starts from where the panel is now, so a click in the middle of a slide turns it round without a
// jump.
void CBossAbilitiesContainer::ShowInfo(bool show)
{
    m_infoShown = show;
    m_infoSlide.Play(m_infoHolder->GetX(), show ? 0.0f : c_abilityInfoOut, c_abilitySlideSeconds,
                     TRANSITION_ELASTIC_OUT);
}

// The bar has no upper limit in the test, as its middle part reaches up from the end. Once the bar
// has begun to close, m_expanded is false and nothing is covered, even while it is still moving
// up.
bool CBossAbilitiesContainer::Covers(CVec2 point) const
{
    const CVec2 onBar = point - m_panelEnd->GetAbsolutePosition();
    const CVec2 onInfo = point - m_infoHolder->GetAbsolutePosition() - CVec2(0.0f, c_infoPanelY);
    return m_expanded && ((std::abs(onBar.x) < m_panelEnd->GetHalfWidth() && onBar.y < m_panelEnd->GetHeight()) ||
                          (m_infoShown && std::abs(onInfo.x) < c_infoPanelSize.x * 0.5f &&
                           std::abs(onInfo.y) < c_infoPanelSize.y * 0.5f));
}

void CBossAbilitiesContainer::HandleInput(const SGameTime& time)
{
    m_mainButton->ProcessInput(time);
    if (m_abilityPop->GetState() != CPoppingObject::Shown)
        return;
    for (const SAbility& ability : m_abilities)
        ability.button->ProcessInput(time);
    m_infoButton->ProcessInput(time);
}

void CBossAbilitiesContainer::ButtonPressed(CBaseButton* button, SButtonCB&)
{
    if (button == m_infoButton)
        return ShowInfo(!m_infoShown);
    const auto used = std::ranges::find(m_abilities, button, &SAbility::button);
    CWeapon* const weapon = used == m_abilities.end() ? nullptr : used->weapon.Get();
    // The order counts: FireAbilityWeapon runs last, after the weapon is known to exist and to be
    // ready, and when it fails nothing here changes.
    if (!weapon || weapon->State != WEAPON_STATE_READY || !FireAbilityWeapon(weapon, *m_systems))
        return;
    used->tag->PopOut();
    for (const SAbility& ability : m_abilities)
    {
        // The used weapon is passed over, its own cooldown being left to the firing. The others
        // get the call whatever state they are in.
        if (CWeapon* const other = ability.weapon.Get(); other && other != weapon)
            other->StartCooldown();
    }
}
