/*
 * Shows a specialty building on one kind of card, with its price or its on/off state, and a single
 * tier of it on the other. Both take what they show from the profile: Refresh reads whether the
 * land is owned and how far the building has come, then sets visibility, prices and input
 * together. It must therefore be called after each change of the profile. Lights that Refresh
 * turns on are queued in m_reveal, and their effect starts when the card has flipped in or when
 * StartLightReveals is called.
 */
#include "Game/Objects/UI/Cards/SpecialtyCards.h"

#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/Towers/SpecialtyFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/CardKit.h"

namespace
{

constexpr unsigned int c_textFirstTier = 275; // the other three follow

constexpr float c_specialtyRowAboveEdge = 27.0f;
constexpr float c_buildingNameFoot = 20.0f;
constexpr float c_buildingNameMargins = 48.0f;
constexpr CRGBA c_buildingNameColour = {65, 175, 248, 255};
constexpr float c_levelBarY = 50.0f;
constexpr float c_levelBarRim = 2.0f;
constexpr float c_stateLabelX = -7.0f;
constexpr float c_stateLightOverhang = 10.0f;
constexpr int c_levelLightSparkles = 10;
constexpr float c_collapsedLevelLight = 0.001f;

constexpr float c_tierTextMargins = 53.0f;
constexpr float c_tierTitleY = -18.0f; // these two from the middle of the upper half
constexpr float c_tierEffectY = 10.0f;
constexpr float c_tierPadlockY = 20.0f;

} // namespace

CSpecialtyBuildingItem::CSpecialtyBuildingItem(CBasePositionableObject* icon, const std::string& buildingFile,
                                               const CSpecialtyInfo* info, const std::shared_ptr<CFont>& font,
                                               CBasePositionableObject* content, CGameSystemPointers* systems,
                                               IButtonDelegate* delegate)
    : CPlainCard(content, systems, delegate), buildingFile(buildingFile), specialtyInfo(info),
      m_reveal(*systems, c_levelLightSparkles, true)
{
    // Children are drawn in the order in which they are added, so the icon lies beneath the name
    // and the buttons.
    AddChild(icon);
    CTextObject* const name = AddText(font, SA_BOTTOM, c_buildingNameMargins, c_buildingNameFoot);
    name->SetText(systems->loc->GetText(info->name));
    name->SetColour(c_buildingNameColour);

    AddStateButton(font);
    m_buyButton = AddWideButton("BuyFront", c_specialtyRowAboveEdge);
    m_priceText = AddPrice(*m_buyButton, font);
    // Without a price the text stays empty, and Refresh keeps the buy button hidden.
    if (info->prices.empty())
        QZLog("%s has no price", buildingFile);
    else
        m_priceText->SetText(FormatPrice(info->prices.front()));
    // The land gets no info button and no lights, so Refresh has to return before it touches
    // m_levelLights.
    if (!IsLand())
    {
        AddCornerButton("Info", systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_info"));
        AddLevelLights();
    }
    // Comes last because it needs the buttons and lights made above. The class is named since a
    // virtual call in a constructor would not reach a derived class anyway.
    CSpecialtyBuildingItem::Refresh();
}

CSpecialtyBuildingItem::~CSpecialtyBuildingItem()
{
    // The children go while the members of this class, m_reveal among them, still exist.
    DeleteChildren();
}

bool CSpecialtyBuildingItem::IsLand() const
{
    return buildingFile == c_specialtyLand;
}

void CSpecialtyBuildingItem::AddLevelLights()
{
    const CCompoundSprite& bar = *AddUpgradeBar(c_levelBarY);
    // Four lights leave five equal gaps, one at each end and three between. A bar 250 wide less
    // two rims of 2 and four lights of 49 leaves 50, so each gap is 10, and the first light begins
    // 12 from the bar's end.
    const float gap = (bar.GetScaledWidth() - 2.0f * c_levelBarRim - c_lights * GetLightWidth()) / (c_lights + 1);
    m_levelLights = AddLights(bar, c_levelBarRim + gap, gap);
}

void CSpecialtyBuildingItem::AddStateButton(const std::shared_ptr<CFont>& font)
{
    // Lies in the same place as the buy button. Refresh shows at most one of them, as one needs
    // level 0 and the other a level above 0.
    m_stateButton = AddWideButton("State", c_specialtyRowAboveEdge);
    m_stateLabel = AddNode<CTextObject>(*m_stateButton, CVec2(c_stateLabelX, 0.0f), font, "");
    m_stateLabel->SetColour(c_GreenText);

    CTextureManager& textures = *m_systems->textureManager;
    CSprite* const off = AddNode<CSprite>(*m_stateButton, textures.GetSpriteInfoPtr("newshared", "newshared_lightOFF"),
                                          false, 0.0f, 0.0f);
    const float x = m_stateButton->GetHalfWidth() - off->GetScaledWidth() + c_stateLightOverhang;
    off->SetX(x);
    // Lies exactly over the unlit one and is added after it, so showing or hiding this sprite
    // alone switches the light.
    m_stateLightOn =
        AddNode<CSprite>(*m_stateButton, textures.GetSpriteInfoPtr("newshared", "newshared_lightON"), false, x, 0.0f);
}

void CSpecialtyBuildingItem::Refresh()
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    const bool withinReach = IsLand() || profile.HasSpecialtyBuilding(c_specialtyLand);
    // Without the land a building counts as level 0, whatever the profile says of it: it shows a
    // dimmed price, no state button and no lights.
    const uint32_t level = withinReach ? profile.GetSpecialtyBuildingLevel(buildingFile) : 0;

    ShowPriceWithinReach(*m_buyButton, *m_priceText, withinReach);
    m_buyButton->SetVisible(level == 0 && !specialtyInfo->prices.empty());
    // The visibility has to be set first, since this reads it. A hidden button could still take
    // clicks, so it is disabled as well.
    m_buyButton->SetInputDisabled(m_inputLocked || !withinReach || !m_buyButton->IsVisible());
    m_stateButton->SetVisible(level > 0 && !IsLand());
    m_stateButton->SetInputDisabled(m_inputLocked || !m_stateButton->IsVisible());
    if (IsLand())
        return;

    for (uint32_t light = 0; light < c_lights; ++light)
    {
        // Asks for the old visibility, so it must stand before SetVisible. Going from level 1 to 3
        // leaves light 0 alone, queues lights 1 and 2 and keeps light 3 hidden. As all lights
        // start hidden, the first Refresh queues every light that is already earned.
        if (light < level && !m_levelLights[light]->IsVisible())
            m_reveal.Add(*m_levelLights[light], c_collapsedLevelLight);
        m_levelLights[light]->SetVisible(light < level);
    }
    const bool on = profile.IsSpecialtyActive(buildingFile);
    m_stateLightOn->SetVisible(on);
    m_stateLabel->SetText(m_systems->loc->GetText(on ? c_textToggleOn : c_textToggleOff));
}

void CSpecialtyBuildingItem::SetInputLocked(bool locked)
{
    // Kept in a member, so that a later Refresh does not unlock the buttons again.
    m_inputLocked = locked;
    Refresh();
}

void CSpecialtyBuildingItem::OnTransitionEnded(int transition)
{
    if (transition == m_flipInTransition.GetIndex())
        StartLightReveals();
}

void CSpecialtyBuildingItem::StartLightReveals()
{
    // Nothing starts for a card without a deck or in a hidden one, where the effect would go
    // unseen.
    if (owner && owner->IsVisible())
        m_reveal.Start();
}

void CSpecialtyBuildingItem::Process(const SGameTime& time)
{
    CCard::Process(time);
    m_reveal.Process(time);
}

// Members are initialised in the order of their declaration and not of this list, so m_buyButton
// has to be declared before m_priceText and m_statusText, which use it. The two texts are placed
// from the middle of the upper half: with a half height of 150 the title lies at -18 - 75 = -93.
CSpecialtyBuildingUpgradeItem::CSpecialtyBuildingUpgradeItem(
    CBasePositionableObject* content, CGameSystemPointers* systems, const std::shared_ptr<CFont>& titleFont,
    const std::shared_ptr<CFont>& descriptionFont, const std::shared_ptr<CFont>& priceFont, IButtonDelegate* delegate)
    : CPlainCard(content, systems, delegate),
      m_titleText(AddText(titleFont, SA_TOP, c_tierTextMargins, c_tierTitleY - 0.5f * m_halfHeight)),
      m_descriptionText(AddText(descriptionFont, SA_TOP, c_tierTextMargins, c_tierEffectY - 0.5f * m_halfHeight)),
      m_buyButton(AddWideButton("BuyBack", c_specialtyRowAboveEdge)), m_priceText(AddPrice(*m_buyButton, priceFont)),
      m_padlock(AddPadlock(c_tierPadlockY)),
      m_opening(AddNode<CPadlockOpening>(*this, *systems, CVec2(0.0f, c_tierPadlockY), 0.8f, 30.0f)),
      m_statusText(AddNode<CTextObject>(*this, m_buyButton->GetXY(), titleFont, systems->loc->GetText(c_textBought)))
{
    m_titleText->SetColour(c_Black);
    m_descriptionText->SetColour(c_Black);
    m_priceText->SetText("$10000");
    m_statusText->SetColour(c_GreenText);
    m_statusText->SetVisible(false);
    AddCornerButton("Info", systems->textureManager->GetSpriteInfoPtr("newshared", "newshared_close"));
}

void CSpecialtyBuildingUpgradeItem::SetTier(const std::string& buildingFile, const CSpecialtyInfo* info, int tier)
{
    m_buildingFile = buildingFile;
    m_tier = tier;
    CLoc& loc = *m_systems->loc;
    // A negative tier turns into a huge index, so the bounds checks below turn it away just like
    // one that is too high.
    const auto index = static_cast<unsigned int>(tier);
    m_titleText->SetText(index < c_topSpecialtyLevel ? loc.GetText(c_textFirstTier + index) : "Level ?");
    m_descriptionText->SetText(index < info->tiers.size() ? loc.GetText(info->tiers[index].text) : "");
    // When there is no price, the text of the tier before stays in place, but Refresh hides the
    // button that carries it.
    m_hasPrice = index < info->prices.size();
    if (m_hasPrice)
        m_priceText->SetText(FormatPrice(info->prices[index]));
    else
        QZLog("%s has no price for tier %d", buildingFile, tier);
    Refresh();
}

void CSpecialtyBuildingUpgradeItem::Refresh()
{
    const CPlayerProfileV1& profile = *m_systems->profile;
    const bool land = profile.HasSpecialtyBuilding(c_specialtyLand);
    const auto level = static_cast<int>(profile.GetSpecialtyBuildingLevel(m_buildingFile));
    // Tiers count from 0 and the level is the number bought. At level 2, tiers 0 and 1 are bought,
    // tier 2 is for sale, and tier 3 shows a dimmed price.
    const bool bought = m_tier < level;

    // Without the land even a bought tier stays under the padlock, with its texts at half
    // strength.
    m_padlock->SetVisible(!bought || !land);
    for (CTextObject* const text : {m_titleText, m_descriptionText})
        text->SetAlpha(bought && land ? 1.0f : 0.5f);
    ShowPriceWithinReach(*m_buyButton, *m_priceText, m_tier <= level && land);
    m_buyButton->SetVisible(!bought && m_hasPrice);
    // Only the tier equal to the level can be bought, which keeps the purchases in order. Bought
    // tiers lie below the level, so their hidden button is disabled by the same test.
    m_buyButton->SetInputDisabled(m_inputLocked || m_tier != level || !land || !m_hasPrice);
    // The bought text has the place of the buy button, which is hidden whenever this is shown.
    m_statusText->SetVisible(bought);
}

void CSpecialtyBuildingUpgradeItem::SetInputLocked(bool locked)
{
    m_inputLocked = locked;
    Refresh();
}
