#include "Game/Managers/SpecialEvents/SpecialsManager.h"

#include "Game/Objects/Profile/PlayerProfileV1.h"

CSpecialsManager& CSpecialsManager::GetInstance()
{
    static CSpecialsManager instance;
    return instance;
}

float CSpecialsManager::GetSpecialValue(eSpecialType type) const
{
    const std::lock_guard lock(m_mutex);
    if (const auto found = m_specials.find(type); found != m_specials.end())
        return found->second.value;
    const bool isSwitch = type == SPECIAL_PRO_AGENT || type == SPECIAL_IAP_SALE ||
                          (type >= SPECIAL_PREFERRED_MONKEY && type <= SPECIAL_MIX_N_MATCH) ||
                          (type >= SPECIAL_FIRST_PROMOTION && type <= SPECIAL_LAST_PROMOTION);
    return isSwitch ? 0.0f : 1.0f;
}

void CSpecialsManager::AddSpecial(eSpecialType type, const SSpecial& special)
{
    const std::lock_guard lock(m_mutex);
    m_specials[type] = special;
}

void CSpecialsManager::ClearSpecials()
{
    const std::lock_guard lock(m_mutex);
    m_specials.clear();
}

float CSpecialsManager::GetBoosterFactor(CPlayerProfileV1& profile)
{
    constexpr float c_booster = 1.5f;
    const uint32_t multiplier = profile.IsZoderiVerurMultiplierActive() ? profile.RewardZoderiVerurMultiplier : 1;
    return static_cast<float>(multiplier) * c_booster;
}

void CSpecialsManager::AddZoderiVerurBoosterSpecial(CPlayerProfileV1& profile)
{
    SSpecial booster;
    booster.type = SPECIAL_ZODERI_VERUR_MODIFY;
    booster.icon = "mm_multiplier_icon.json";
    booster.value = GetBoosterFactor(profile);
    ClearSpecials();
    AddSpecial(booster.type, booster);
}
