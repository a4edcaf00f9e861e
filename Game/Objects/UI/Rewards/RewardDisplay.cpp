/*
 * Lays out a title and a row of reward icons, with all places taken from the width and height it
 * is given. SetupRewardsHelper adds the rewards into one total, splits that into parts of a single
 * kind, and gives each part a node that AddRewardIcons fills. AddRewardIcons also takes an unsplit
 * reward, but it sets no positions, so spacing the items is up to its caller. CreateRewardItem
 * builds the item itself, a sprite with a formatted amount.
 */
#include "Game/Objects/UI/Rewards/RewardDisplay.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/UI/Rewards/RewardItems.h"

namespace
{

constexpr unsigned int c_textRewardsTitle = 3112;
constexpr float c_largestTitleScale = 1.5f;
constexpr float c_prizeScale = 1.67f;

std::shared_ptr<CFont> GetRewardsTitleFont(CFontManager& fonts)
{
    std::shared_ptr<CFont> font = fonts.GetFont("oetztype_16_black_stroke");
    // The assertion reports the missing font, and its result picks the fallback.
    return QZAssert(font != nullptr, "oetztype_16_black_stroke font not found in mix n match QZ")
               ? font
               : fonts.GetFont("oetztype_20_black_stroke");
}

// The order here is the order of the slots in the row: money, tokens, agents, towers. Money with
// two types of agent gives three parts, while three of the same agent in one entry stay one part
// with its count. A multiplier makes no part.
std::vector<CGameRewardData> SplitIntoKinds(const CGameRewardData& reward)
{
    std::vector<CGameRewardData> parts;
    if (reward.ZoderiVerur)
        parts.emplace_back().ZoderiVerur = reward.ZoderiVerur;
    if (reward.Tokens)
        parts.emplace_back().Tokens = reward.Tokens;
    for (const auto& agent : reward.Agents)
        parts.emplace_back().Agents = {agent};
    for (const auto& tower : reward.Towers)
        parts.emplace_back().Towers = {tower};
    return parts;
}

} // namespace

namespace SpecialTimedEventHelper
{

void SetupRewardsHelper(CBasePositionableObject& parent, float width, float height, const CGameSystemPointers& systems,
                        const std::vector<CGameRewardData>& rewards)
{
    // For a width of 400 the title is placed at x -300 and may be 150 wide, and the row starts at
    // -137.5.
    const float y = height * 0.625f;
    CBasePositionableObject* const row = AddNode<CBasePositionableObject>(parent);
    row->SetXY(width * -0.34375f, y);
    auto* const title =
        AddNode<CTextObject>(parent, CVec2(width * -0.75f, y), GetRewardsTitleFont(*systems.fontManager),
                             systems.loc->GetText(c_textRewardsTitle));
    title->SetVerticalAlignment(SA_TOP); // level with the icons
    // The scale is set before the fit, so that it does not overwrite what the fit has chosen for a
    // long translation.
    title->SetUniformScale(c_largestTitleScale);
    title->ScaleToFitWidth(width * 0.375f, 0.0f);

    // Because the split works on the total, the number of slots follows from what the total holds
    // and not from the length of the list.
    CGameRewardData all;
    for (const CGameRewardData& reward : rewards)
        all.Add(reward);
    float x = 0.0f;
    for (const CGameRewardData& part : SplitIntoKinds(all))
    {
        CBasePositionableObject* const place = AddNode<CBasePositionableObject>(*row);
        place->SetXY(x, 6.0f);
        AddRewardIcons(part, *place, systems);
        // Slots are half the width apart, so at 400 they lie at 0, 200 and 400 within the row. The
        // step is taken even if no icon was found for the part, which leaves a gap.
        x += width * 0.5f;
    }
}

void AddRewardIcons(const CGameRewardData& reward, CBasePositionableObject& parent, const CGameSystemPointers& systems)
{
    // The raw amount decides whether there is an item, but the number shown is the one
    // GetPaidZoderiVerur returns. Tokens are shown as they are.
    if (reward.ZoderiVerur)
        parent.AddChild(CreateRewardItem(c_prizeScale, GetPaidZoderiVerur(reward.ZoderiVerur), "prize_sheet",
                                         "prize_money", "$%d", c_GreenText, systems));
    if (reward.Tokens)
        parent.AddChild(
            CreateRewardItem(c_prizeScale, reward.Tokens, "prize_sheet", "prize_token", "%d", c_OrangeText, systems));

    CTowerFactory& towers = *systems.towerFactory;
    for (const auto& [agent, count] : reward.Agents)
    {
        const uint64_t type = CGameRewardData::GetProAgentIfUnlocked(agent, systems);
        const STowerInfo* const info = towers.GetTowerInfo(type);
        // Both a record and a named avatar are needed. Otherwise the agent is logged and left out,
        // and the others still get their items.
        if (info && !info->frontEndAvatar.empty())
            parent.AddChild(CreateRewardItem(1.0f, count, "special_agent_hut_avatars_icons", info->frontEndAvatar,
                                             "x%d", c_White, systems));
        else
            QZLog("NO ICON FOUND FOR AGENT %s", towers.GetTypeName(type));
    }
    for (const auto& [type, count] : reward.Towers)
    {
        // An unknown tower is skipped without a log line.
        if (towers.GetTowerInfo(type))
            parent.AddChild(CreateRewardItem(1.0f, count, "basic_avatars", towers.GetTypeName(type) + "_avatar", "x%d",
                                             c_White, systems));
    }
}

// The caller gets a new item that has no parent yet; AddRewardIcons hands it straight to AddChild.
CRewardItem* CreateRewardItem(float scale, uint32_t amount, const std::string& sheet, const std::string& sprite,
                              const std::string& format, const CRGBA& colour, const CGameSystemPointers& systems)
{
    CSprite* const icon = new CSprite(systems.textureManager->GetSpriteInfoPtr(sheet, sprite), false, 0.0f, 0.0f);
    // The size is changed through width and height, not through the sprite's scale: a 60 x 48 cell
    // at 1.67 becomes about 100 x 80.
    icon->SetWH(icon->GetWidth() * scale, icon->GetHeight() * scale);
    return new CRewardItem(systems, icon, static_cast<int32_t>(amount), format, SA_CENTRE, false,
                           systems.fontManager->GetFont("oetztype_22_black_stroke"), colour);
}

} // namespace SpecialTimedEventHelper
