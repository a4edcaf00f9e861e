/*
 * Turns a reward record into a small tree of icons with amount texts. The constructor makes a
 * child for each thing in the record, building each through the static CreateRewardIcon, and then
 * ArrangeIcons scales and places the children according to how many there are. The arrangement has
 * to come last, because it counts the children. The two free functions ask whether a sheet has a
 * cell before they add a sprite, so a missing picture costs a log line and the rest of the icon
 * still appears.
 */
#include "Game/Objects/UI/Rewards/DailyRewardItem.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/GameRewardData.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <vector>

namespace
{

constexpr float c_tileIconScale = 0.8f;
constexpr CVec2 c_tileAmountPlace = {-24.0f, 24.0f};
constexpr float c_tileAmountAfterPrefix = -14.0f;
constexpr CVec2 c_rewardPrefixPlace = {16.0f, 2.0f};
constexpr CRGBA c_multiplierText = {233, 0, 0, 255};

// A row applies only when its icon count matches exactly. A single icon has no row and keeps the
// scale and place it was built with.
constexpr struct
{
    size_t icons;
    float scale;
    CVec2 places[3];
} c_tileArrangements[] = {{2, 0.7f, {{-10.0f, -10.0f}, {10.0f, 10.0f}}},
                          {3, 0.6f, {{0.0f, -10.0f}, {-15.0f, 15.0f}, {15.0f, 15.0f}}}};

// A null result means that nothing was added to the parent, so callers can use it to decide on
// their layout.
CSprite* AddCellIfDrawn(CBasePositionableObject& parent, CTextureManager& textures, const std::string& sheet,
                        const std::string& cell, CVec2 place)
{
    if (!textures.SpriteInfoExists(sheet, cell))
        return nullptr;
    return AddNode<CSprite>(parent, textures.GetSpriteInfoPtr(sheet, cell), false, place.x, place.y);
}

} // namespace

CBasePositionableObject* AddRewardPicture(CBasePositionableObject& parent, const CGameSystemPointers& systems,
                                          const std::string& sheet, const std::string& cell)
{
    CSprite* const picture = AddCellIfDrawn(parent, *systems.textureManager, sheet, cell, {});
    if (!picture)
        QZLog("Couldnt find the icon for the daily quest reward (%s)!!", cell);
    return picture;
}

CBasePositionableObject* AddRewardPrefix(CBasePositionableObject& parent, const CGameSystemPointers& systems,
                                         const std::string& cell)
{
    CSprite* const prefix = AddCellIfDrawn(parent, *systems.textureManager, "quest_icons", cell, c_rewardPrefixPlace);
    if (!prefix)
        QZLog("Couldnt find the icon prefix for the daily quest reward (%s)!!", cell);
    return prefix;
}

CDailyRewardItem::CDailyRewardItem(const CGameSystemPointers& systems, const std::shared_ptr<CFont>& font,
                                   const CGameRewardData& reward)
{
    // The prefix is empty for everything built here, so these amounts start at c_tileAmountPlace.
    const auto add = [&](const char* sheet, const std::string& sprite, const std::string& amount, const CRGBA& colour)
    { AddChild(CreateRewardIcon(systems, font, sheet, sprite, amount, "", colour)); };
    const auto times = [](uint32_t count) { return StringHelper::Format("x%d", count); };
    CTowerFactory& towers = *systems.towerFactory;

    if (reward.ZoderiVerur > 0)
        add("shared_sheet", "monkey_money_icon_shared", StringHelper::Format("$%u", reward.ZoderiVerur), c_GreenText);
    if (reward.Tokens > 0)
        add("shared_sheet", "tokens_icon_shared", std::to_string(reward.Tokens), c_OrangeText);
    for (const auto& [type, count] : reward.Agents)
    {
        // The avatar belongs to the type this call returns, which can differ from the one in the
        // reward. The count stays the reward's own.
        const STowerInfo* const agent = towers.GetTowerInfo(CGameRewardData::GetProAgentIfUnlocked(type, systems));
        // The assertion's result is also the condition: an unknown agent gets no icon, and its
        // null record is not read.
        if (QZAssert(agent, "agent not found for daily reward display! "))
            add("special_agent_hut_avatars_icons", agent->frontEndAvatar, times(count), c_White);
    }
    for (const auto& [type, count] : reward.Towers)
    {
        // The record is needed only as proof that the type exists, since the cell's name is built
        // from the type's name.
        if (QZAssert(towers.GetTowerInfo(type), "tower not found for daily reward display! "))
            add("basic_avatars", towers.GetTypeName(type) + "_avatar", times(count), c_White);
    }
    // A multiplier of 0 or 1 changes nothing and gets no icon. A 2 shows as a red "x2" on the same
    // picture that the plain amount uses.
    if (reward.MultiplyZoderiVerur_Multiplier > 1)
        add("shared_sheet", "monkey_money_icon_shared", times(reward.MultiplyZoderiVerur_Multiplier), c_multiplierText);
    ArrangeIcons();
}

CBasePositionableObject* CDailyRewardItem::CreateRewardIcon(const CGameSystemPointers& systems,
                                                            const std::shared_ptr<CFont>& font,
                                                            const std::string& sheet, const std::string& sprite,
                                                            const std::string& amount, const std::string& prefixIcon,
                                                            const CRGBA& colour)
{
    auto* const icon = new CBasePositionableObject;
    if (CBasePositionableObject* const picture = AddRewardPicture(*icon, systems, sheet, sprite))
        picture->SetUniformScale(c_tileIconScale);
    // Without an amount there is no prefix either, as the prefix only stands before the text.
    if (amount.empty())
        return icon;
    CVec2 place = c_tileAmountPlace;
    // The text moves from x -24 to -14 only if the prefix was really added. A missing prefix cell
    // leaves the normal place.
    if (!prefixIcon.empty() && AddRewardPrefix(*icon, systems, prefixIcon))
        place.x = c_tileAmountAfterPrefix;
    CTextObject* const text = AddNode<CTextObject>(*icon, place, font, amount);
    text->SetHorizontalAlignment(SA_LEFT);
    text->SetColour(colour);
    return icon;
}

void CDailyRewardItem::ArrangeIcons()
{
    std::vector<CBasePositionableObject*> icons;
    for (CBasePositionableObject* const icon : GetChildren())
        icons.push_back(icon);
    for (const auto& arrangement : c_tileArrangements)
    {
        // The count test sits in the loop condition, so a row that does not match runs zero times.
        for (size_t i = 0; arrangement.icons == icons.size() && i < icons.size(); ++i)
        {
            // The scale acts on the icon's root, so picture and text shrink together. With three
            // icons the picture ends at 0.6 * 0.8 = 0.48 of its size.
            icons[i]->SetUniformScale(arrangement.scale);
            icons[i]->SetXY(arrangement.places[i]);
        }
    }
}
