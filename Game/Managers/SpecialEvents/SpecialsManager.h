#pragma once

#include "Framework/Graphics/Colour.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

class CPlayerProfileV1;

enum eSpecialType : int32_t
{
    SPECIAL_NONE = 0,
    SPECIAL_ZODERI_VERUR_MODIFY = 101,
    SPECIAL_TOKENS_MODIFY = 111,
    SPECIAL_PRO_AGENT = 112,
    SPECIAL_IAP_SALE = 113,
    SPECIAL_PREFERRED_MONKEY = 150,
    SPECIAL_MONKEY_TEAM = 151,
    SPECIAL_THE_CRUCIBLE = 152,
    SPECIAL_MIX_N_MATCH = 153,
    SPECIAL_FIRST_PROMOTION = 200,
    SPECIAL_LAST_PROMOTION = 206
};

struct SSpecial
{
    int32_t uid = 0;
    eSpecialType type = SPECIAL_NONE;
    float value = 1.0f; // a factor, or not 0 for a switch that is on
    std::string icon;
    std::string text;
    CRGBA colour{72, 185, 255, 255};
    std::string subText;
    bool timed = false;
    int64_t endTime = 0; // milliseconds since 1970
    std::vector<std::string> ids;
};

// The offers and factors that hold for a while, one of each type at most.
class CSpecialsManager
{
public:
    static CSpecialsManager& GetInstance();

    // Without such a special a switch is 0 and a factor 1.
    float GetSpecialValue(eSpecialType type) const;
    bool IsProAgentActive() const { return GetSpecialValue(SPECIAL_PRO_AGENT) > 0.5f; }
    void AddSpecial(eSpecialType type, const SSpecial& special);
    void ClearSpecials();

    // The factor of all money that is earned: the booster times the player's timed multiplier.
    static float GetBoosterFactor(CPlayerProfileV1& profile);
    // Starts the list anew with that factor.
    void AddZoderiVerurBoosterSpecial(CPlayerProfileV1& profile);

private:
    mutable std::mutex m_mutex;
    std::map<eSpecialType, SSpecial> m_specials;
};
