#pragma once

#include "Game/Objects/Profile/GameRewardData.h"

#include <vector>

class CRewardItem;

// The prizes of a timed event, on its card. Whoever shows them keeps "prize_sheet" and the avatars' sheets loaded.
namespace SpecialTimedEventHelper
{

// A title and one icon for each kind of thing in the rewards, laid out for a card of that size.
void SetupRewardsHelper(CBasePositionableObject& parent, float width, float height, const CGameSystemPointers& systems,
                        const std::vector<CGameRewardData>& rewards);
// All in one place: meant for a reward of one kind.
void AddRewardIcons(const CGameRewardData& reward, CBasePositionableObject& parent, const CGameSystemPointers& systems);
// The caller owns it.
CRewardItem* CreateRewardItem(float scale, uint32_t amount, const std::string& sheet, const std::string& sprite,
                              const std::string& format, const CRGBA& colour, const CGameSystemPointers& systems);

} // namespace SpecialTimedEventHelper
