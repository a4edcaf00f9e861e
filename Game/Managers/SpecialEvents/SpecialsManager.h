#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Graphics/Colour.h"
#include "Framework/Networking/QZAPI/SpecialEvents.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

class CPlayerProfileV1;
struct CGameSystemPointers;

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
    SPECIAL_PROMO_QRTB4 = 200, // other games
    SPECIAL_PROMO_QRTA = 201,
    SPECIAL_PROMO_QRTC = 202,
    SPECIAL_PROMO_QRTC_MENU = 203,
    SPECIAL_PROMO_QRTE = 204,
    SPECIAL_PROMO_QRTD = 205,
    SPECIAL_PROMO_QRTF = 206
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

bool IsSpecialDisplayable(const SSpecial& special); // as a banner in the menu

// Queued after every load.
struct CSpecialsLoadedEvent : IEvent
{
};

// The offers and factors that hold for a while, one of each type at most.
class CSpecialsManager
{
public:
    static CSpecialsManager& GetInstance();

    // Starts the list anew for an application. Without one, null, nothing is loaded.
    void SetGameSystems(CGameSystemPointers* systems);
    // Adds the specials of the running events. Those of events that have ended stay until the list is cleared.
    void LoadSpecials();

    std::optional<SSpecial> FindSpecial(eSpecialType type) const;
    std::vector<SSpecial> GetDisplayableSpecials() const; // by rising type
    // Without such a special a switch is 0 and a factor 1.
    float GetSpecialValue(eSpecialType type) const;
    // The part of the factor of money that everybody has every day, and 1 before it was added.
    float GetEverydayBooster() const;
    // The rest, which is what players are told.
    float GetMoneyBonus() const { return GetSpecialValue(SPECIAL_ZODERI_VERUR_MODIFY) / GetEverydayBooster(); }
    bool IsProAgentActive() const { return GetSpecialValue(SPECIAL_PRO_AGENT) > 0.5f; }
    void AddSpecial(eSpecialType type, const SSpecial& special);
    void ClearSpecials();

    // The factor of all money that is earned: the booster times the player's timed multiplier.
    static float GetBoosterFactor(CPlayerProfileV1& profile);
    // Starts the list anew with that factor, and asks the service what has changed.
    void AddZoderiVerurBoosterSpecial(CPlayerProfileV1& profile);

private:
    void ParseSpecial(const CSpecialEvents::SpecialEvent& event, float& moneyFactor);

    CGameSystemPointers* m_systems = nullptr;
    float m_boosterFactor = 1.0f; // what an event's factor of money is multiplied by
    mutable std::mutex m_mutex;
    std::map<eSpecialType, SSpecial> m_specials;
};

// What the player really gets when he earns so much Amber: the special's factor, without a fraction. Whoever promises
// an amount shows this one.
uint32_t GetPaidZoderiVerur(uint32_t earned);
// The same without today's bonus, for what is promised for a later day.
uint32_t GetEverydayZoderiVerur(uint32_t earned);
