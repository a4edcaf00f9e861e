/*
 * Turns reward definitions into values, merges them, pays them into a profile and presents them as
 * text or icons. ReadFromJSON applies the store-dependent doubling once, so all later steps work
 * from the same amounts. Rewards can be summed with Add before Grant credits the profile and then
 * sends the balance events. Agents keep the type named in the file; the swap to a pro version is
 * decided when the reward is granted or described, so the same reward can give a different type
 * later.
 */
#include "Game/Objects/Profile/GameRewardData.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

using TowerCounts = std::map<uint64_t, uint32_t>;

constexpr unsigned int c_textZoderiVerur = 406;
constexpr unsigned int c_textMultiplierHours = 2859;

constexpr const char* c_rewardIconSheet = "quest_icons";
constexpr int c_rewardIconSpacing = 50;
constexpr CVec2 c_rewardTextPlace = {0.0f, 15.0f};
constexpr CRGBA c_rewardMoneyColour = {94, 214, 0, 255};
constexpr CRGBA c_rewardTokenColour = {255, 180, 0, 255};

// Each repeat of a name raises its count, so three entries "A", "B", "A" give A 2 and B 1. Type 0
// stands for an unknown name, which is logged and skipped while the rest are still read.
void ReadTowerCounts(const JSON_PropertyReader& reader, const char* key, const CTowerFactory& towers, TowerCounts& out)
{
    std::vector<std::string> names;
    reader.GetValue(names, key);
    for (const std::string& name : names)
    {
        if (const uint64_t type = towers.GetTypeByName(name))
            ++out[type];
        else
            QZLog("Couldnt find the tower specified when adding reward data: %s", name);
    }
}

uint32_t SumOfCounts(const TowerCounts& counts)
{
    uint32_t sum = 0;
    for (const auto& [type, count] : counts)
        sum += count;
    return sum;
}

// False when the sheet has no such cell.
bool AddRewardSprite(CBasePositionableObject& parent, CTextureManager& textures, const std::string& name)
{
    if (!textures.SpriteInfoExists(c_rewardIconSheet, name))
        return false;
    parent.AddChild(new CSprite(textures.GetSpriteInfoPtr(c_rewardIconSheet, name), false, 0.0f, 0.0f));
    return true;
}

} // namespace

// Keys may be missing and then leave the defaults. If a read throws, the failure is logged and the
// reward is returned with what was read up to that point, so the order of the reads decides what
// survives.
CGameRewardData CGameRewardData::ReadFromJSON(const JsonObject& object, const CGameSystemPointers& systems)
{
    CGameRewardData reward;
    const JSON_PropertyReader reader{.baseObject = &object, .missingAllowed = true};
    try
    {
        reader.GetValue(reward.ZoderiVerur, "ZoderiVerur");
        // Without a store interface, or with its standardRewards off, the amount is doubled: 50
        // becomes 100.
        if (!systems.storeInterface || !systems.storeInterface->standardRewards)
            reward.ZoderiVerur = Truncate<uint32_t>(static_cast<float>(reward.ZoderiVerur) * 2.0f);
        reader.GetValue(reward.Tokens, "Tokens");
        reader.GetValue(reward.MultiplyZoderiVerur_Hours, "MultiplyZoderiVerur_Hours");
        // With less than one hour the multiplier stays 1 whatever the file says, and
        // GetRewardText, which tests for more than 1, leaves it out.
        reward.MultiplyZoderiVerur_Multiplier = 1;
        if (reward.MultiplyZoderiVerur_Hours >= 1)
            reader.GetValue(reward.MultiplyZoderiVerur_Multiplier, "MultiplyZoderiVerur_Multiplier");
        std::string item;
        reader.GetValue(item, "SpecialItem");
        reward.SpecialItem = item == "PlimbScrambler" ? SPECIAL_ITEM_PLIMB_SCRAMBLER : SPECIAL_ITEM_NONE;
        ReadTowerCounts(reader, "Agents", *systems.towerFactory, reward.Agents);
        ReadTowerCounts(reader, "Towers", *systems.towerFactory, reward.Towers);
    }
    catch (const std::exception& failure)
    {
        QZLog("CGameRewardData : %s", failure.what());
    }
    return reward;
}

void CGameRewardData::Grant(CPlayerProfileV1& profile, const CGameSystemPointers& systems) const
{
    // This sends only the "earned" event. The "updated" events wait until the end of the method,
    // so their listeners find a profile that already holds the whole reward.
    profile.EarnZoderiVerur(ZoderiVerur, true);
    profile.EarnTokens(Tokens);
    // The range test keeps the shift defined: -1 (no item) or 64 and above must not reach it. Item
    // 3 would set bit 3, the value 8, and granting an owned item again changes nothing.
    if (SpecialItem >= 0 && SpecialItem < std::numeric_limits<uint64_t>::digits)
        profile.SpecialItems |= 1ull << SpecialItem;
    for (const auto& [type, count] : Agents)
        profile.AddTowerToInventory(GetProAgentIfUnlocked(type, systems), count);
    for (const auto& [type, count] : Towers)
        profile.AddTowerToInventory(type, count);
    // A new multiplier replaces a running one, and its time counts from now instead of being added
    // to what was left. 48 hours give an end 172800 seconds ahead; the 64-bit constant keeps the
    // product from overflowing.
    if (MultiplyZoderiVerur_Hours != 0)
    {
        constexpr int64_t c_secondsPerHour = 3600;
        profile.RewardZoderiVerurMultiplier = MultiplyZoderiVerur_Multiplier;
        profile.RewardZoderiVerurMultiplierEndTime =
            g_GameTime.GetServerSeconds() + MultiplyZoderiVerur_Hours * c_secondsPerHour;
        CSpecialsManager::GetInstance().AddZoderiVerurBoosterSpecial(profile);
    }
    if (ZoderiVerur != 0)
        systems.eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    if (Tokens != 0)
        systems.eventManager->SendEvent(CTokensUpdated(profile.Tokens));
}

// Agents pass through here, plain towers do not. The level is looked up in systems.profile, not in
// the profile that Grant is given. An unknown type trips the assert and comes back unchanged, as
// does a type that is already pro.
uint64_t CGameRewardData::GetProAgentIfUnlocked(uint64_t towerType, const CGameSystemPointers& systems)
{
    CTowerFactory& towers = *systems.towerFactory;
    if (!QZAssert(towers.GetTowerInfo(towerType),
                  StringHelper::Format("Couldnt find the tower info for this agent!!! (%d)",
                                       static_cast<int32_t>(towerType))))
        return towerType;
    const bool pro =
        systems.profile->IsTowerAtMaxLevel(towerType) || CSpecialsManager::GetInstance().IsProAgentActive();
    return pro && towers.IsNonProTower(towerType) ? towers.GetProVersion(towerType) : towerType;
}

void CGameRewardData::Add(const CGameRewardData& other)
{
    ZoderiVerur += other.ZoderiVerur;
    Tokens += other.Tokens;
    // Multipliers take the larger value while hours add up: x2 for 48 hours with x3 for 24 hours
    // becomes x3 for 72 hours.
    MultiplyZoderiVerur_Multiplier = std::max(MultiplyZoderiVerur_Multiplier, other.MultiplyZoderiVerur_Multiplier);
    MultiplyZoderiVerur_Hours += other.MultiplyZoderiVerur_Hours;
    // Only one special item fits, so the one already held wins over the other's.
    if (SpecialItem == SPECIAL_ITEM_NONE)
        SpecialItem = other.SpecialItem;
    for (const auto& [type, count] : other.Agents)
        Agents[type] += count;
    for (const auto& [type, count] : other.Towers)
        Towers[type] += count;
}

uint32_t CGameRewardData::CountAgents() const
{
    return SumOfCounts(Agents);
}

uint32_t CGameRewardData::CountTowers() const
{
    return SumOfCounts(Towers);
}

std::string CGameRewardData::GetRewardText(const CGameSystemPointers& systems) const
{
    CLoc& loc = *systems.loc;
    std::string text;
    const auto add = [&](const std::string& part) { text += text.empty() ? part : ", " + part; };
    const auto addTowers = [&](uint64_t type, uint32_t count)
    {
        // Only a count of exactly 1 uses the plain name key; others look up the same key with
        // "_PLURAL" appended.
        const std::string key = systems.towerFactory->GetTowerNameLocKey(type) + (count == 1 ? "" : "_PLURAL");
        add(StringHelper::Format("%dx %s", count, loc.GetText(key)));
    };
    if (ZoderiVerur != 0)
        add(StringHelper::Format("%d %s", ZoderiVerur, loc.GetText(c_textZoderiVerur)));
    if (Tokens != 0)
        add(StringHelper::Format("%d %s", Tokens, loc.GetText(Tokens == 1 ? c_textOneToken : c_textTokens)));
    // Names the version Grant would hand out at this moment. Two map entries that resolve to the
    // same pro type are still listed separately.
    for (const auto& [type, count] : Agents)
        addTowers(GetProAgentIfUnlocked(type, systems), count);
    for (const auto& [type, count] : Towers)
        addTowers(type, count);
    if (MultiplyZoderiVerur_Multiplier > 1)
        add(StringHelper::Format(loc.GetText(c_textMultiplierHours), MultiplyZoderiVerur_Multiplier,
                                 MultiplyZoderiVerur_Hours));
    return text;
}

std::unique_ptr<CBasePositionableObject> CGameRewardData::CreateRewardIcons(const CGameSystemPointers& systems,
                                                                            const std::shared_ptr<CFont>& font,
                                                                            float scale) const
{
    std::vector<std::unique_ptr<CBasePositionableObject>> icons;
    const auto add = [&](const std::string& name, const std::string& text, const CRGBA& colour)
    { icons.push_back(CreateRewardIcon(systems, font, "daily_quests_" + name, text, "", colour, scale)); };
    // Shows the amount after GetPaidZoderiVerur, the same conversion EarnZoderiVerur applies when
    // crediting.
    if (ZoderiVerur != 0)
        add("money", StringHelper::Format("$%u", GetPaidZoderiVerur(ZoderiVerur)), c_rewardMoneyColour);
    if (Tokens != 0)
        add("tokens", std::to_string(Tokens), c_rewardTokenColour);
    for (const TowerCounts* counts : {&Agents, &Towers})
        for (const auto& [type, count] : *counts)
            add(StringHelper::ToLower(systems.towerFactory->GetTypeName(type)), StringHelper::Format("x%d", count),
                c_White);

    auto row = std::make_unique<CBasePositionableObject>();
    // Centres the row: three icons start at -50 and land on -50, 0 and 50, two on -25 and 25. The
    // size is cast to int first, since an unsigned value could not go negative.
    int x = -(static_cast<int>(icons.size()) - 1) * c_rewardIconSpacing / 2;
    for (auto& icon : icons)
    {
        icon->SetX(static_cast<float>(x));
        row->AddChild(icon.release());
        x += c_rewardIconSpacing;
    }
    return row;
}

std::unique_ptr<CBasePositionableObject>
CGameRewardData::CreateRewardIcon(const CGameSystemPointers& systems, const std::shared_ptr<CFont>& font,
                                  const std::string& iconName, const std::string& text,
                                  const std::string& prefixIconName, const CRGBA& colour, float scale)
{
    CTextureManager& textures = *systems.textureManager;
    auto icon = std::make_unique<CBasePositionableObject>();
    auto* const plate = new CSprite(textures.GetSpriteInfoPtr("daily_quests", "daily_quests_prize"), false, 0.0f, 0.0f);
    icon->AddChild(plate);
    // The scale is set on the plate alone. The reward sprites hang from the plate, the label from
    // the unscaled icon.
    plate->SetScale(scale, scale);
    if (!AddRewardSprite(*plate, textures, iconName))
        QZLog("Couldnt find the icon for the daily quest reward (%s)!!", iconName);
    // Without text the icon is finished here, so a prefix icon is never added to it.
    if (text.empty())
        return icon;
    if (!prefixIconName.empty() && !AddRewardSprite(*plate, textures, prefixIconName))
        QZLog("Couldnt find the icon prefix for the daily quest reward (%s)!!", prefixIconName);
    auto* const label = new CTextObject(c_rewardTextPlace, font, text);
    icon->AddChild(label);
    label->SetColour(colour);
    return icon;
}
