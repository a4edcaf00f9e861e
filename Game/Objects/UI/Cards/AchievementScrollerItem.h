#pragma once

#include "Framework/Steam/AchievementScoreInterface.h"
#include "Game/Objects/UI/Cards/CardUpgrades.h"

// An achievement with its progress. Until it is complete its icon is only a shadow.
class CAchievementScrollerItem : public CCardUpgrades
{
public:
    static constexpr float c_completePercent = 100.0f;

    // The icon, which may be null, stands on its position. Only with a delegate is there a button to share it.
    CAchievementScrollerItem(CSprite* icon, SAchievementInfo achievement, const std::string& title, float percent,
                             const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                             CGameSystemPointers* systems, IButtonDelegate* delegate,
                             const std::shared_ptr<CFont>& barFont);

    void Draw(bool drawChildren) override;

    // For a card that was built without a delegate.
    void AddCornerDelegate(IButtonDelegate* delegate);
    const SAchievementInfo& GetAchievementInfo() const { return m_achievementInfo; }
    bool IsIconDimmed() const { return m_iconDimmed; }
    const std::string& GetProgressText() const;

private:
    const SAchievementInfo m_achievementInfo;
    const bool m_iconDimmed;
};
