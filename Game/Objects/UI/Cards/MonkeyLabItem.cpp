/*
 * Shows the level of a lab item as text and as the fill of a bar, with sparkles and a flare for a
 * level gained. SetLevel limits the level to what the profile's mastery allows, and at that limit
 * it switches the card to its toggle. The mastery preview is built once, in the constructor, from
 * the mastery of that moment; SetLevel only shows or hides it.
 */
#include "Game/Objects/UI/Cards/MonkeyLabItem.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Towers/LabFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/MasteryManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/SparkleBurst.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textLabLevel = 268;
constexpr unsigned int c_textMoreWithMastery = 2744;

constexpr uint32_t c_levelsWithoutMastery = 8;
constexpr float c_labPictureY = -50.0f;
constexpr CRGBA c_labSparkles = {255, 200, 25, 255};
constexpr float c_previewTextX = -40.0f;
constexpr float c_previewTextScale = 0.7f;
constexpr float c_previewBadgeX = -60.0f;
constexpr float c_previewBadgeScale = 0.5f;

} // namespace

// Mastery 0 gives a cap of 8, and mastery 5 gives 13, which is all of c_levels.
uint32_t CMonkeyLabItem::GetLevelCap(const CPlayerProfileV1& profile)
{
    return profile.Mastery.UnlockedLevel + c_levelsWithoutMastery;
}

CMonkeyLabItem::CMonkeyLabItem(CBasePositionableObject* picture, std::string labName, const SLabInfo* labInfo,
                               const std::shared_ptr<CFont>& font, CBasePositionableObject* background,
                               CGameSystemPointers* systems, IButtonDelegate* delegate,
                               const std::shared_ptr<CFont>& barFont)
    : CCardUpgrades(picture, font, background, systems, delegate, systems->loc->GetText(labInfo->name), "",
                    systems->textureManager->GetSpriteInfoPtr("shared_sheet", "orange_xp_bar"), barFont, 0.0f,
                    c_labPictureY),
      labName(std::move(labName)), labInfo(labInfo), m_sparkles(MakeCardSparkles(*systems)),
      m_unlockFlare(AddUnlockFlare()), m_masteryPreview(AddNode<CBasePositionableObject>(*m_xpBar))
{
    // The sparkles are no child of the card, so Draw, Process and OnDeleteChildren must each pass
    // the call on to them by hand. Being attached to the bar, they take their places from its
    // middle.
    m_sparkles->attachParent = m_xpBar;
    m_sparkles->particleColour = c_labSparkles;
    CreateMasteryPreview(barFont);
}

CMonkeyLabItem::~CMonkeyLabItem() = default;

void CMonkeyLabItem::OnDeleteChildren()
{
    m_sparkles->RemoveAllParticles();
    CCardUpgrades::OnDeleteChildren();
}

// Says which mastery level opens the next level. After the last it stays empty.
void CMonkeyLabItem::CreateMasteryPreview(const std::shared_ptr<CFont>& font)
{
    m_masteryPreview->SetVisible(false);
    // With mastery 3 unlocked this is 4, and the text is looked up as LOC_MASTERY_LEVEL_4. Past
    // the top level the node gets no children, and the test at the end of SetLevel keeps it hidden
    // in the same case.
    const uint32_t next = m_systems->profile->Mastery.UnlockedLevel + 1;
    if (next > CMasteryManager::c_topLevel)
        return;
    const CSprite* const plank = AddNode<CSprite>(
        *m_masteryPreview, m_systems->textureManager->GetSpriteInfoPtr("shared_sheet", "plank"), false, 0.0f, 0.0f);

    CLoc& loc = *m_systems->loc;
    const std::string level = loc.GetText(StringHelper::Format("LOC_MASTERY_LEVEL_%d", next));
    CTextObject* const text = AddNode<CTextObject>(*m_masteryPreview, CVec2(c_previewTextX, 0.0f), font,
                                                   StringHelper::Format(loc.GetText(c_textMoreWithMastery), level));
    text->SetWrapWidth(plank->GetWidth() + 5.0f);
    text->SetColour(c_OrangeText);
    text->SetUniformScale(c_previewTextScale);
    text->SetHorizontalAlignment(SA_LEFT);

    // A level without a badge gets the plank and the text alone.
    if (SSpriteInfo* const badge = m_systems->masteryManager->GetMasteryBadgeSprite(next))
        AddNode<CSprite>(*m_masteryPreview, badge, false, c_previewBadgeX, 0.0f)->SetUniformScale(c_previewBadgeScale);
}

void CMonkeyLabItem::Draw(bool)
{
    // The argument is ignored: the children are always drawn, and the sparkles after them, so that
    // they lie on top.
    CCardUpgrades::Draw(true);
    m_sparkles->Draw();
}

void CMonkeyLabItem::Process(const SGameTime& time)
{
    CCardUpgrades::Process(time);
    m_sparkles->Process(time.frameTime);
}

void CMonkeyLabItem::SetLevel(uint32_t level)
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    const uint32_t cap = GetLevelCap(profile);
    // Limited before anything is shown, so text and bar agree: with mastery 2 the cap is 10, and a
    // level of 12 appears as 10 of 13.
    level = std::min(level, cap);
    SetBarText(StringHelper::Format(m_systems->loc->GetText(c_textLabLevel), level, c_levels), c_OrangeText);
    SetBarFill(Ratio(level, c_levels, 0.0f));
    if (level < cap)
        return;
    useToggle = true;
    SetSelected(profile.HasLabItem(labName));
    m_masteryPreview->SetVisible(profile.Mastery.UnlockedLevel < CMasteryManager::c_topLevel);
}

void CMonkeyLabItem::SetPrice(int price)
{
    SetPriceLabel("", price, c_OrangeText);
}

void CMonkeyLabItem::PlayLevelUpEffect()
{
    // The fill grows from the bar's left end, but the burst is placed from its middle. A fill of
    // 60 in a bar 200 wide gives 60 - 100 = -40, the point where the fill ends at the time of the
    // call.
    m_sparkles->BurstAt({m_xpFill->GetScaledWidth() - m_xpBar->GetHalfWidth(), 0.0f});
    m_unlockFlare->Play();
}
