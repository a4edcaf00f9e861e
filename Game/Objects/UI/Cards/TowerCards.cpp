/*
 * Builds two kinds of card from the player's profile and the tower factory: one for a tower, one
 * for the pair of upgrades at one level. The tower card's constructor adds the children and ends
 * with Refresh, which decides what shows and notes which lights are still unseen.
 * PlayUnlockAnimations then reveals those and writes the new seen counts back to the profile, so a
 * later Refresh finds nothing new. Cards with a glow draw on one shared pulse budget. The upgrade
 * card is built blank, and SetUpgrade fills both halves, undoing what an earlier call changed.
 */
#include "Game/Objects/UI/Cards/TowerCards.h"

#include "Framework/Graphics/Font/Font.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IAP/StoreInterface.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"

namespace
{

constexpr unsigned int c_textAllUnlocked = 179;

constexpr float c_towerNameMargins = 8.0f;
constexpr float c_firstPathBarY = 22.0f;
constexpr float c_towerLightInset = 6.0f;
constexpr float c_towerLightGap = 2.0f;
constexpr float c_towerPadlockY = -38.0f;
constexpr float c_towerInfoButtonY = -93.0f;
constexpr float c_unlockRowAboveEdge = 28.0f;
constexpr CVec2 c_premiumIconPlace = {-96.0f, -66.0f};
constexpr float c_premiumIconScale = 1.25f;
constexpr int c_towerLightSparkles = 8;
constexpr float c_collapsedTowerLight = 0.1f;
constexpr float c_lockedTowerAlpha = 0.5f;
// Added to the card's scale, not multiplied: a large card swells from 1.0 to 1.2.
constexpr float c_pulseGrowth = 0.2f;

// Of all cards together, in one run of the program.
int s_offerPulseBudget = 5;

constexpr float c_upgradeTextMargins = 53.0f;
// Indexed by path. The tops lie 105 units apart, so texts of up to 99 units
// (c_tallestUpgradeTexts) end before the lower half begins.
constexpr float c_upgradeTextTops[] = {-103.0f, 2.0f};
constexpr float c_tallScriptShift = 8.0f;
constexpr float c_nameToDescription = 2.0f;
constexpr float c_tallestUpgradeTexts = 99.0f; // units
constexpr float c_longDescriptionScale = 0.85f;
constexpr int c_linesOverPadlock = 2;
constexpr int c_smallLinesOverPadlock = 3;
constexpr float c_lockedDescriptionScales[] = {0.78f, 0.7f, 0.62f}; // of longer ones
constexpr float c_marginsBesideCross = 66.0f;
constexpr float c_upgradePadlockScale = 0.75f;
constexpr float c_upgradeIconInset = 24.0f;
constexpr float c_upperUpgradeIconY = -20.0f;
constexpr float c_lowerIconAboveEdge = 28.0f;
constexpr float c_padlockAboveIcon = 20.0f;
constexpr float c_upgradeIconScale = 1.4f; // the drawings are those of the upgrade panel
constexpr float c_upgradeIconAlpha = 0.7f;
constexpr float c_lockedUpgradeIconAlpha = 0.4f;

} // namespace

// The lock state is read from the profile here, in the initialisers, because Refresh at the end of
// the body already depends on it.
CTowerInfoItem::CTowerInfoItem(CSprite* icon, CCompoundSprite* offerGlow, uint64_t towerType,
                               const STowerInfo* towerInfo, const std::shared_ptr<CFont>& font,
                               CBasePositionableObject* content, CGameSystemPointers* systems,
                               IButtonDelegate* delegate, CTransitions* transitions)
    : CPlainCard(content, systems, delegate), towerType(towerType), towerInfo(towerInfo), m_icon(icon),
      m_reveal(*systems, c_towerLightSparkles, false), m_glowTransition(transitions),
      m_locked(!systems->profile->IsTowerUnlocked(towerType))
{
    if (offerGlow)
        AddChild(offerGlow);
    AddChild(icon);
    AddPremiumIcon();
    m_nameText = AddText(font, SA_BOTTOM, c_towerNameMargins, 0.0f);
    m_nameText->SetText(systems->towerFactory->GetTowerName(towerType));
    m_nameText->SetColour(c_CardText);

    // The second bar sits one scaled bar height below the first: with bars 20 high they lie at 22
    // and 42. The lights are placed from these bars further down, path 0 on barA and path 1 on
    // barB.
    const CCompoundSprite* const barA = AddUpgradeBar(c_firstPathBarY);
    const CCompoundSprite* const barB = AddUpgradeBar(c_firstPathBarY + barA->GetScaledHeight());
    CSpriteButton* const info =
        AddCornerButton("InfoButton", systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_info"));
    info->SetY(c_towerInfoButtonY);
    info->AddDelegate({1, BE_CLICK, delegate});
    AddUnlockRow(font);
    m_lights = {AddLights(*barA, c_towerLightInset, c_towerLightGap),
                AddLights(*barB, c_towerLightInset, c_towerLightGap)};
    m_padlock = AddPadlock(c_towerPadlockY);
    // Takes the same place as the padlock but is a separate node: a card that has an opening to
    // play was built unlocked, so its own m_padlock is not the one to show.
    m_opening = AddNode<CPadlockOpening>(*this, *systems, CVec2(0.0f, c_towerPadlockY), 1.0f, 15.0f);

    // A card built after the budget is spent keeps its glow but does not pulse.
    if (offerGlow && s_offerPulseBudget > 0)
        StartPulse();
    // Has to come last, since it touches the lights, the padlock, the button and the text made
    // above. The class is named because a constructor does not dispatch to overrides in derived
    // classes.
    CTowerInfoItem::Refresh();
}

CTowerInfoItem::~CTowerInfoItem()
{
    DeleteChildren();
}

// Skins are looked up by the tower's type name, not its number. A tower without a skin gets no
// icon.
void CTowerInfoItem::AddPremiumIcon()
{
    const SProjectileSkinInfo* const skin =
        m_systems->towerSkins->GetSkinForTower(m_systems->towerFactory->GetTypeName(towerType));
    if (!skin)
        return;
    CSprite* const icon =
        AddNode<CSprite>(*this, m_systems->textureManager->GetSpriteInfoPtr("premium_store_building", skin->smallIcon),
                         false, c_premiumIconPlace.x, c_premiumIconPlace.y);
    icon->SetAlignment(SA_LEFT, SA_TOP);
    icon->SetUniformScale(c_premiumIconScale);
}

// The text for a finished tower takes the button's place, shifted by 2 units. Refresh shows at
// most one of the two. The label wraps at 90% of the button's width: a half width of 50 gives 90
// of 100.
void CTowerInfoItem::AddUnlockRow(const std::shared_ptr<CFont>& font)
{
    m_unlockButton = AddWideButton("UnlockTower", c_unlockRowAboveEdge);
    AddNode<CTextObject>(*m_unlockButton, CVec2(), m_systems->fontManager->GetFont("oetztype_20"),
                         m_systems->loc->GetText(c_textUnlock))
        ->SetWrapWidth(1.8f * m_unlockButton->GetHalfWidth());
    m_maxedText = AddNode<CTextObject>(*this, m_unlockButton->GetXY() - CVec2(2.0f, 2.0f), font,
                                       m_systems->loc->GetText(c_textAllUnlocked));
    m_maxedText->SetColour(c_BlueText);
    m_maxedText->SetVisible(false);
}

// A locked card shows neither the button nor the text and leaves its lights alone. Nothing here
// hides the padlock again, as m_locked cannot change during the card's life.
void CTowerInfoItem::Refresh()
{
    bool maxed = false;
    if (m_locked)
    {
        m_padlock->SetVisible(true);
        m_icon->SetAlpha(c_lockedTowerAlpha);
        m_nameText->SetAlpha(c_lockedTowerAlpha);
    }
    else
    {
        // Both paths must be gone through, since the call also sets lights and the pending flag.
        // Path 1 therefore stands to the left of the &&; on the right it would be skipped while
        // path 0 is unfinished.
        const bool pathADone = ShowSeenLights(0);
        maxed = ShowSeenLights(1) && pathADone;
    }
    m_maxedText->SetVisible(maxed);
    const CStoreInterface* const store = m_systems->storeInterface;
    const bool sells = !m_locked && !maxed && store && store->standardRewards;
    m_unlockButton->SetVisible(sells);
    m_unlockButton->SetInputDisabled(!sells);
}

// The seen value is a count, so it covers the levels below it. With 2 seen and levels 0 to 3
// unlocked, lights 0 and 1 show, while 2 and 3 stay dark and mark the card as pending. The result
// is that of the loop's last pass.
bool CTowerInfoItem::ShowSeenLights(uint32_t path)
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    const int32_t seen = profile.GetTowerLevelSeen(towerType, path);
    bool unlocked = false;
    for (uint32_t level = 0; level < c_lights; ++level)
    {
        unlocked = profile.IsTowerLevelUpUnlocked(towerType, path, level);
        const bool wasSeen = static_cast<int32_t>(level) < seen;
        m_lights[path][level]->SetVisible(unlocked && wasSeen);
        // Accumulates over levels and paths, so a path with nothing new cannot erase what the
        // other one found. PlayUnlockAnimations clears it.
        m_newLevelUpsPending |= unlocked && !wasSeen;
    }
    return unlocked;
}

// Unlocking goes through Refresh instead of simply enabling the button, which must stay disabled
// on a card that has nothing to sell.
void CTowerInfoItem::SetInputLocked(bool locked)
{
    if (locked)
        m_unlockButton->SetInputDisabled(true);
    else
        Refresh();
}

// Each flag is cleared as it is read, so a repeated call plays nothing until something new is
// noted. The padlock and the lights are independent: either may play alone. Both paths hand in
// their lights before the one Start.
void CTowerInfoItem::PlayUnlockAnimations()
{
    if (std::exchange(m_unlockPending, false))
        m_opening->Play();
    if (!std::exchange(m_newLevelUpsPending, false))
        return;
    RevealNewLights(0);
    RevealNewLights(1);
    m_reveal.Start();
}

// With 1 seen and levels 0 to 2 unlocked, light 0 is just shown, lights 1 and 2 join the reveal,
// and 3 is stored as seen. The old count is read before the loop and must stay unchanged until the
// end, as it separates old lights from new.
void CTowerInfoItem::RevealNewLights(uint32_t path)
{
    CPlayerProfileV1& profile = *m_systems->profile;
    const int32_t seen = profile.GetTowerLevelSeen(towerType, path);
    int32_t reached = 0;
    for (uint32_t level = 0; level < c_lights; ++level)
    {
        if (!profile.IsTowerLevelUpUnlocked(towerType, path, level))
            continue;
        reached = static_cast<int32_t>(level) + 1;
        m_lights[path][level]->SetVisible(true);
        if (reached > seen)
            m_reveal.Add(*m_lights[path][level], c_collapsedTowerLight);
    }
    profile.SetTowerLevelSeen(towerType, path, reached);
}

void CTowerInfoItem::Process(const SGameTime& time)
{
    CCard::Process(time);
    m_reveal.Process(time);
    // Pulse sets the scale outright and would override any other scaling, so it waits while the
    // card is busy.
    if (m_pulses && !IsBusy())
        Pulse();
}

// One cycle rises to 1, falls back to 0 and then rests at 0. Because of that last segment, a
// finished cycle leaves the card at its normal scale.
void CTowerInfoItem::StartPulse()
{
    m_pulses = true;
    m_glowTransition.Prepare(0.0f, 1.0f, 0.2f, TRANSITION_QUAD_IN_OUT);
    m_glowTransition.AddSegment(1.0f, 0.0f, 0.5f, TRANSITION_BOUNCE_IN);
    m_glowTransition.AddSegment(0.0f, 0.0f, 1.0f, TRANSITION_LINEAR);
    m_glowTransition.Restart(1.0f);
}

// The budget may drop below 0: with 1 left and two cards in mid-pulse, the first to finish leaves
// 0 and the second -1. Both stop, because the test is for more than 0.
void CTowerInfoItem::Pulse()
{
    SetUniformScale((IsLarge() ? 1.0f : c_smallScale) + c_pulseGrowth * m_glowTransition.GetValue());
    if (!m_glowTransition.IsFinished())
        return;
    // Only here, at rest, may a card stop: another card can use up the budget while this one is swollen.
    m_pulses = --s_offerPulseBudget > 0;
    m_glowTransition.Restart();
}

void CTowerInfoItem::Draw(bool drawChildren)
{
    SinkWhileBorrowed();
    CPlainCard::Draw(drawChildren);
}

CTowerUpgradeItem::CTowerUpgradeItem(CBasePositionableObject* background, CGameSystemPointers* systems,
                                     const std::shared_ptr<CFont>& nameFont,
                                     const std::shared_ptr<CFont>& descriptionFont, IButtonDelegate* delegate)
    : CPlainCard(background, systems, delegate)
{
    SSpriteInfo* const cross = systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_close");
    AddCornerButton("InfoButton", cross)->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    float iconY = c_upperUpgradeIconY;
    for (SHalf& half : m_halves)
    {
        // The sprite needs some cell to be built with; it stays hidden until ShowIcon gives it the
        // real one.
        half.icon = AddNode<CSprite>(*this, cross, false, m_halfWidth - c_upgradeIconInset, iconY); // any cell, for now
        half.icon->SetHorizontalAlignment(SA_RIGHT);
        half.icon->SetUniformScale(c_upgradeIconScale);
        half.icon->SetVisible(false);
        half.name = AddText(nameFont, SA_TOP, c_upgradeTextMargins, 0.0f);
        half.description = AddText(descriptionFont, SA_TOP, c_upgradeTextMargins, 0.0f);
        half.padlock = AddPadlock(iconY - c_padlockAboveIcon);
        half.padlock->SetUniformScale(c_upgradePadlockScale);
        // Meant for the second pass, the lower half, whose icon is measured from the card's bottom
        // edge. A half height of 110 puts the icon at 82 and its padlock at 62.
        iconY = m_halfHeight - c_lowerIconAboveEdge;
    }
}

void CTowerUpgradeItem::SetUpgrade(uint64_t towerType, const STowerInfo* info, int level)
{
    const CTowerFactory& towers = *m_systems->towerFactory;
    const SLanguage* const language = m_systems->loc->GetCurrentLanguage();
    const bool tallScript = language && (language->code == "ja" || language->code == "ko");
    for (uint32_t path = 0; path < m_halves.size(); ++path)
    {
        SHalf& half = m_halves[path];
        const SUpgradeReference upgrade = {path, static_cast<uint32_t>(level)};
        ShowIcon(half, *info, path, upgrade.level);
        ShowTexts(half, towers.GetUpgradeName(towerType, upgrade), towers.GetUpgradeDescription(towerType, upgrade),
                  c_upgradeTextTops[path] + (tallScript ? c_tallScriptShift : 0.0f));

        const bool unlocked = m_systems->profile->IsTowerLevelUpUnlocked(towerType, path, upgrade.level);
        half.padlock->SetVisible(!unlocked);
        half.icon->SetAlpha(unlocked ? c_upgradeIconAlpha : c_lockedUpgradeIconAlpha);
        // Must follow ShowTexts, which resets scale and wrap width and lays out the lines that are
        // counted here.
        if (!unlocked)
            KeepAbovePadlock(*half.description);
        for (CTextObject* const text : {half.name, half.description})
            text->SetAlpha(unlocked ? 1.0f : c_lockedTowerAlpha);
    }
}

// Up to two lines stay as they are. Longer texts try 0.78, 0.7 and 0.62 in turn and stop at the
// first that gives three lines or fewer; if none does, the smallest remains.
void CTowerUpgradeItem::KeepAbovePadlock(CTextObject& description)
{
    if (description.GetLineCount() <= c_linesOverPadlock)
        return;
    for (const float scale : c_lockedDescriptionScales)
    {
        // Dividing by the scale keeps the drawn width constant: at a card width of 266, text
        // wrapped at 200 / 0.78, about 256, is drawn 200 wide.
        description.SetWrapWidth((m_width - c_marginsBesideCross) / scale);
        description.SetUniformScale(scale);
        description.RefreshVertices();
        if (description.GetLineCount() <= c_smallLinesOverPadlock)
            return;
    }
}

// A level past the end of the list and an empty entry are treated alike: the icon is hidden and
// the gap logged. The larger drawing is found under the small icon's name.
void CTowerUpgradeItem::ShowIcon(SHalf& half, const STowerInfo& info, uint32_t path, uint32_t level)
{
    const SSpriteInfo* const small = level < info.upgradeIcons[path].size() ? info.upgradeIcons[path][level] : nullptr;
    half.icon->SetVisible(small != nullptr);
    if (small)
        half.icon->SetSpriteInfo(m_systems->textureManager->GetSpriteInfoPtr("towers_almanac_upgrades", small->name),
                                 true);
    else
        QZLog("%s has no icon for level %u of path %u", info.icon, level, path);
}

void CTowerUpgradeItem::ShowTexts(SHalf& half, const std::string& name, const std::string& description, float top)
{
    const auto write = [](CTextObject& object, const std::string& text, float wrapWidth, float y)
    {
        // The card is reused, so a scale left by the previous tower, such as 0.62, has to go
        // before the text is measured.
        object.SetUniformScale(1.0f);
        object.SetWrapWidth(wrapWidth);
        object.SetText(text);
        object.SetColour(c_Black);
        object.SetY(y);
        object.RefreshVertices();
        return object.GetFont() ? static_cast<float>(object.GetLineCount()) * object.GetFont()->GetLineHeight() : 0.0f;
    };
    // Measured before the name is scaled to fit, so a shrunken name still reserves its full line
    // height.
    const float nameHeight = write(*half.name, name, 0.0f, top);
    half.name->ScaleToFitWidth(m_width - c_marginsBesideCross, 0.0f);
    const float descriptionHeight =
        write(*half.description, description, m_width - c_upgradeTextMargins, top + nameHeight + c_nameToDescription);
    // With a name line of 20 and description lines of 16, four lines make 84 and stay at full
    // size; five make 100, over 99, and are drawn at 0.85.
    half.description->SetUniformScale(nameHeight + descriptionHeight > c_tallestUpgradeTexts ? c_longDescriptionScale
                                                                                             : 1.0f);
}

void CTowerUpgradeItem::Draw(bool drawChildren)
{
    SinkWhileBorrowed();
    CPlainCard::Draw(drawChildren);
}
