/*
 * Turns the active special events into specials that can be shown, and into the factors by which
 * earnings are multiplied. AddZoderiVerurBoosterSpecial clears the table, enters the player's
 * booster and calls LoadSpecials, which has ParseSpecial match each event with a row of
 * c_specialKinds and enter it by type. The table holds one special for each type, so a money event
 * replaces the booster's entry and has to carry the booster's factor within its own. m_mutex
 * guards the table. SetGameSystems has to come first, since LoadSpecials does nothing without the
 * systems.
 */
#include "Game/Managers/SpecialEvents/SpecialsManager.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Events/EventManager.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr const char* c_moneyFactorIcon = "mm_multiplier_icon.json";
constexpr float c_everydayBooster = 1.5f;
constexpr CRGBA c_teamBannerColour = {255, 204, 0, 255};

struct SSpecialKind
{
    const char* name;
    eSpecialType type;
    const char* icon = ""; // those with an icon have a banner
    const char* text = "";
    // A kind without one leaves the special its default colour.
    std::optional<CRGBA> colour = {};
};

// The names have to equal the "type" in an event's metadata; ParseSpecial drops an event whose
// name is not here. Rows may stand in any order, as they are found by name or by type.
constexpr SSpecialKind c_specialKinds[] = {
    {"ZoderiVerurModify", SPECIAL_ZODERI_VERUR_MODIFY, c_moneyFactorIcon},
    {"TokensModify", SPECIAL_TOKENS_MODIFY, "token_multiplier_icon.json"},
    {"ProAgent", SPECIAL_PRO_AGENT, "pro_agents_icon_large"},
    {"IAPSale", SPECIAL_IAP_SALE, "sale_icon"},
    {"PreferredMonkey", SPECIAL_PREFERRED_MONKEY, "preferred_monkey_icon", "LOC_PREFERREDMONKEY", c_teamBannerColour},
    {"MonkeyTeam", SPECIAL_MONKEY_TEAM, "challenge_monkey_icon", "LOC_MONKEYTEAM", c_teamBannerColour},
    {"TheCrucible", SPECIAL_THE_CRUCIBLE, "the_crucible_icon.json", "LOC_NULL", c_White},
    {"MixNMatch", SPECIAL_MIX_N_MATCH, "mix_n_match_icon.json", "LOC_NULL"},
    {"PromoQRTB4", SPECIAL_PROMO_QRTB4},
    {"PromoQRTA", SPECIAL_PROMO_QRTA},
    {"PromoQRTC", SPECIAL_PROMO_QRTC},
    {"PromoQRTCMenu", SPECIAL_PROMO_QRTC_MENU, "qrtc_icon.json", "LOC_GUI_Free1"},
    {"PromoQRTE", SPECIAL_PROMO_QRTE},
    {"PromoQRTD", SPECIAL_PROMO_QRTD},
    {"PromoQRTF", SPECIAL_PROMO_QRTF, "qrtf_icon_ipad.json", "", CRGBA{0, 0, 0, 0}},
};

void DressForTheSeason(SSpecial& special)
{
    // Halloween wins when both modes are set, and with neither the usual icon stays.
    const auto* const event = CPWARSpecialEvents::FindActive<MixNMatchEvent>(SpecialTimedEventHelper::GetNow());
    if (event && event->halloweenMode)
        special.icon = "trick_or_treat_icon.json";
    else if (event && event->christmasMode)
        special.icon = "stocking_fillers_icon.json";
}

uint32_t MultiplyMoney(uint32_t money, float factor)
{
    // A negative product is raised to 0, because as an unsigned number it would become a huge sum.
    // The fraction is dropped: 7 * 1.5 = 10.5 pays 10.
    return static_cast<uint32_t>(std::max(0, Truncate<int32_t>(static_cast<float>(money) * factor)));
}

} // namespace

bool IsSpecialDisplayable(const SSpecial& special)
{
    constexpr float c_leastShownFactor = 2.0f;
    // Money is judged by its factor although it has an icon: the everyday 1.5 stays hidden, while
    // a doubled booster of 3 is shown.
    if (special.type == SPECIAL_ZODERI_VERUR_MODIFY)
        return special.value >= c_leastShownFactor;
    const auto* const kind = std::ranges::find(c_specialKinds, special.type, &SSpecialKind::type);
    return kind != std::end(c_specialKinds) && *kind->icon != '\0';
}

CSpecialsManager& CSpecialsManager::GetInstance()
{
    static CSpecialsManager instance;
    return instance;
}

void CSpecialsManager::SetGameSystems(CGameSystemPointers* systems)
{
    // The specials and the booster factor belong to the former systems' player, so both are reset.
    m_systems = systems;
    ClearSpecials();
}

// Adds to the table without emptying it, so a special whose event has ended stays until
// ClearSpecials is called.
void CSpecialsManager::LoadSpecials()
{
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    if (!m_systems || !events)
        return;
    const uint64_t now = SpecialTimedEventHelper::GetNow();
    // One of the two types is read, and the skin event goes first when both are active.
    const char* const preferred = events->IsEventActive(PreferredMonkeyEvent::c_skinType, now)
                                      ? PreferredMonkeyEvent::c_skinType
                                      : PreferredMonkeyEvent::c_type;
    // Passed from event to event so that money factors multiply: a booster of 1.5 and two events
    // of 2 give 3 and then 6. It starts from the member and not from the table, so loading twice
    // does not multiply twice.
    float moneyFactor = m_boosterFactor;
    for (const char* const type :
         {"pwar_promo", "pwar_multiplyMM", "pwar_multiplyTokens", "pwar_proAgent", "pwar_IAPSale", preferred,
          MonkeyTeamEvent::c_type, TheCrucibleEvent::c_type, MixNMatchEvent::c_type})
    {
        const CSpecialEvents::SpecialEvent* const event = events->GetActiveEvent(type, now);
        // Null for events without reward cycles, which then pass the check below.
        const auto* const games = dynamic_cast<const RewardCycleEvent*>(event);
        if (event && (!games || games->HasWholeCycle())) // else it has no game to play
            ParseSpecial(*event, moneyFactor);
    }
    // Queued after the loop, when the table is complete, and also when no event was active.
    m_systems->eventManager->QueueEvent(std::make_unique<CSpecialsLoadedEvent>());
}

void CSpecialsManager::ParseSpecial(const CSpecialEvents::SpecialEvent& event, float& moneyFactor)
{
    const JSON_PropertyReader reader{.baseObject = event.metadata.get()};
    std::string name;
    reader.TryGetValue(name, "type");
    // Without a "type" the name stays empty and matches no row, so the event is ignored.
    const auto* const kind = std::ranges::find(c_specialKinds, name, &SSpecialKind::name);
    if (kind == std::end(c_specialKinds))
        return;

    SSpecial special;
    special.type = kind->type;
    special.icon = kind->icon;
    special.text = kind->text;
    special.colour = kind->colour.value_or(special.colour);
    special.ids = SpecialTimedEventHelper::ReadTrueMembers(*event.metadata, "ids");
    reader.TryGetValue(special.uid, "UID");
    reader.TryGetValue(special.value, "Modifier");
    const bool isFactor = special.type == SPECIAL_ZODERI_VERUR_MODIFY || special.type == SPECIAL_TOKENS_MODIFY;
    // NaN fails the comparison and infinity fails isfinite, so both are refused like 0 and
    // negative values. Other kinds do not multiply earnings and may have any value.
    if (isFactor && !(special.value > 0.0f && std::isfinite(special.value)))
    {
        QZLog("Event '%s' has no usable Modifier, ignoring it.", event.id); // it would take all that is earned
        return;
    }
    // Needs type and value to be set already, because money is judged by its value.
    if (!IsSpecialDisplayable(special))
        reader.TryGetValue(special.text, "Text");

    // Stores the product in the special and hands it on to the next money event: Modifier 2 on a
    // booster of 1.5 makes both 3. A factor below 1 from an earlier event counts as 1 here, so it
    // does not lessen this one.
    if (special.type == SPECIAL_ZODERI_VERUR_MODIFY)
        moneyFactor = special.value *= std::max(moneyFactor, 1.0f);
    // Relies on the banner types standing together in the enum; a type put between these two
    // becomes a timed banner as well.
    const bool isEventBanner = special.type >= SPECIAL_PREFERRED_MONKEY && special.type <= SPECIAL_MIX_N_MATCH;
    special.timed = isEventBanner || special.type == SPECIAL_PROMO_QRTF;
    if (isEventBanner)
        special.endTime = static_cast<int64_t>(event.end);
    if (special.type == SPECIAL_MIX_N_MATCH)
        DressForTheSeason(special);
    AddSpecial(special.type, special);
}

std::optional<SSpecial> CSpecialsManager::FindSpecial(eSpecialType type) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_specials.find(type);
    // Hands out a copy, because the entry may be replaced as soon as the lock is released.
    return found == m_specials.end() ? std::nullopt : std::optional(found->second);
}

std::vector<SSpecial> CSpecialsManager::GetDisplayableSpecials() const
{
    const std::lock_guard lock(m_mutex);
    std::vector<SSpecial> shown;
    for (const auto& [type, special] : m_specials)
        if (IsSpecialDisplayable(special))
            shown.push_back(special);
    return shown;
}

float CSpecialsManager::GetSpecialValue(eSpecialType type) const
{
    const std::lock_guard lock(m_mutex);
    if (const auto found = m_specials.find(type); found != m_specials.end())
        return found->second.value;
    // For a missing special, 0 means that a switch is off, while a factor has to be 1 so that
    // multiplying by it changes nothing. The two ranges depend on the order of the enum.
    const bool isSwitch = type == SPECIAL_PRO_AGENT || type == SPECIAL_IAP_SALE ||
                          (type >= SPECIAL_PREFERRED_MONKEY && type <= SPECIAL_MIX_N_MATCH) ||
                          (type >= SPECIAL_PROMO_QRTB4 && type <= SPECIAL_PROMO_QRTF);
    return isSwitch ? 0.0f : 1.0f;
}

void CSpecialsManager::AddSpecial(eSpecialType type, const SSpecial& special)
{
    const std::lock_guard lock(m_mutex);
    // Replaces an earlier special of the same type; factors are not combined here.
    m_specials[type] = special;
}

void CSpecialsManager::ClearSpecials()
{
    const std::lock_guard lock(m_mutex);
    m_specials.clear();
    m_boosterFactor = 1.0f;
}

float CSpecialsManager::GetBoosterFactor(CPlayerProfileV1& profile)
{
    // With an active multiplier of 2 the factor is 2 * 1.5 = 3, without one 1.5.
    const uint32_t multiplier = profile.IsZoderiVerurMultiplierActive() ? profile.RewardZoderiVerurMultiplier : 1;
    return static_cast<float>(multiplier) * c_everydayBooster;
}

float CSpecialsManager::GetEverydayBooster() const
{
    // Leaves out the player's multiplier and the events: a booster of 3 still gives 1.5. Before a
    // booster is entered the factor is 1, and so is the result.
    return m_boosterFactor >= c_everydayBooster ? c_everydayBooster : 1.0f;
}

void CSpecialsManager::AddZoderiVerurBoosterSpecial(CPlayerProfileV1& profile)
{
    SSpecial booster;
    booster.type = SPECIAL_ZODERI_VERUR_MODIFY;
    booster.icon = c_moneyFactorIcon;
    booster.value = GetBoosterFactor(profile);
    // Has to come before the factor is set, since clearing puts it back to 1. LoadSpecials has to
    // follow the booster's entry, or that entry would overwrite the product of a money event.
    ClearSpecials();
    m_boosterFactor = booster.value;
    AddSpecial(booster.type, booster);
    LoadSpecials();
    // Asked for last, so the specials above are built from what is at hand and do not wait for the
    // network.
    if (m_systems && m_systems->app && m_systems->app->GetReachability() != 0)
        QZSKUSettings::GetInstance().Update(0);
}

uint32_t GetPaidZoderiVerur(uint32_t earned)
{
    // Includes booster and events: 100 earned with a booster of 1.5 and an event of 2 pay 300.
    // Without a money special the factor is 1.
    return MultiplyMoney(earned, CSpecialsManager::GetInstance().GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY));
}

uint32_t GetEverydayZoderiVerur(uint32_t earned)
{
    // For the same 100 this gives 150, whatever events run.
    return MultiplyMoney(earned, CSpecialsManager::GetInstance().GetEverydayBooster());
}
