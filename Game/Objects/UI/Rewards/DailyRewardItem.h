#pragma once

#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include <memory>
#include <string>

class CFont;
class CGameRewardData;
struct CGameSystemPointers;
struct CRGBA;

// What the chest holds on one day: an icon for each thing with its amount below, up to three arranged to fill a box.
// Its Amber is what that day pays. Whoever shows it keeps the avatars' sheets loaded.
class CDailyRewardItem : public CBasePositionableObject
{
public:
    CDailyRewardItem(const CGameSystemPointers& systems, const std::shared_ptr<CFont>& font,
                     const CGameRewardData& reward);
    ~CDailyRewardItem() override { DeleteChildren(); }

    // The caller owns the tree. The prefix is a cell of "quest_icons", or empty.
    static CBasePositionableObject* CreateRewardIcon(const CGameSystemPointers& systems,
                                                     const std::shared_ptr<CFont>& font, const std::string& sheet,
                                                     const std::string& sprite, const std::string& amount,
                                                     const std::string& prefixIcon, const CRGBA& colour);

private:
    void ArrangeIcons();
};

// Both log a cell that is missing, and give null for it.
CBasePositionableObject* AddRewardPicture(CBasePositionableObject& parent, const CGameSystemPointers& systems,
                                          const std::string& sheet, const std::string& cell);
CBasePositionableObject* AddRewardPrefix(CBasePositionableObject& parent, const CGameSystemPointers& systems,
                                         const std::string& cell);
