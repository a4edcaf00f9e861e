/*
 * Turns an upgrade card into an achievement card: the constructor puts the progress on the XP bar
 * and in its label, and Draw tints the icon while the achievement is incomplete. Dimming is
 * decided once, from the percentage given to the constructor, and does not follow later changes to
 * the bar.
 */
#include "Game/Objects/UI/Cards/AchievementScrollerItem.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Managers/GameSystemPointers.h"

#include <cmath>

namespace
{

constexpr unsigned int c_textShareAchievement = 181;

constexpr CVec2 c_achievementIconFoot = {0.0f, -6.0f};
constexpr CVec2 c_shareIconPlace = {-35.0f, -5.0f};
// Zero colour factors leave only the silhouette, and 70 / 255 keeps about 27% of its opacity.
constexpr SColourFactors c_unachievedTint = {0.0f, 0.0f, 0.0f, 70.0f / 255.0f};

} // namespace

CAchievementScrollerItem::CAchievementScrollerItem(CSprite* icon, SAchievementInfo achievement,
                                                   const std::string& title, float percent,
                                                   const std::shared_ptr<CFont>& font,
                                                   CBasePositionableObject* background, CGameSystemPointers* systems,
                                                   IButtonDelegate* delegate, const std::shared_ptr<CFont>& barFont)
    : CCardUpgrades(icon, font, background, systems, delegate, title, systems->loc->GetText(c_textShareAchievement),
                    systems->textureManager->GetSpriteInfoPtr("shared_sheet", "green_xp_bar"), barFont, 0.0f, 0.0f),
      m_achievementInfo(std::move(achievement)), m_iconDimmed(percent < c_completePercent)
{
    AddCardButtonIcon(systems->textureManager->GetSpriteInfoPtr("achievements", "share_buttono"), c_shareIconPlace.x,
                      c_shareIconPlace.y);
    if (icon)
        icon->SetXY(c_achievementIconFoot);
    m_titleText->SetAlignment(SA_CENTRE, SA_CENTRE); // a second line would reach the icon
    SetBarFill(Ratio(percent, c_completePercent, 0.0f));
    // Drops the fraction of the scale that SetBarFill has just set, so it must come after that
    // call.
    m_xpFill->SetScaleX(std::trunc(m_xpFill->GetScale().x));
    // Truncated first because %.0f rounds: 99.6 would otherwise read 100% beside an icon that is
    // still dimmed.
    SetBarText(StringHelper::Format("%.0f%%", std::trunc(percent)), c_GreenText);
}

void CAchievementScrollerItem::Draw(bool drawChildren)
{
    // The tint must be set before the base class draws the icon. The cast relies on the
    // constructor taking a CSprite as the icon.
    if (m_iconDimmed && m_icon && inView)
        static_cast<CSprite*>(m_icon)->SetSecondaryColourMultiplyRecursive(c_unachievedTint);
    CCardUpgrades::Draw(drawChildren);
}

void CAchievementScrollerItem::AddCornerDelegate(IButtonDelegate* delegate)
{
    // Both corner buttons get the delegate, so a click on either one reaches it. Both must exist
    // by now.
    for (CSpriteButton* const button : {m_infoButton, m_backButton})
        button->AddDelegate({1, BE_CLICK, delegate});
}

const std::string& CAchievementScrollerItem::GetProgressText() const
{
    return m_xpText->GetText();
}
