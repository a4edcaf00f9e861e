/*
 * Builds the sticker, fills it with one special at a time and acts on a click. ProcessOffer counts
 * down the turn and calls RefreshPromotion, which has ShowPromotion pick and fill the next special
 * and then pops the sticker in. m_offerType ties the parts together: it is the place in the
 * rotation, the special on show and what FollowOffer branches on. CreateOffer has to run before
 * any of the others, as they use its nodes unchecked.
 */
#include "Game/Screens/Generic/Menu/MainMenuScreen.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/LiveContent.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Screens/Generic/Menu/PromoScreen.h"
#include "Game/Screens/Generic/Menu/Selection/SelectionData.h"
#include "Game/Screens/Screens.h"
#include "Platform/dialogs.h"

#include <algorithm>

// The sticker over the town's trees, on which the running specials take turns.

namespace
{

constexpr float c_offerTurnSeconds = 6.0f;
constexpr float c_offerIconSide = 32.0f;
constexpr float c_offerTextWidth = 84.0f; // as far as the temple's wall
constexpr float c_offerTextTop = 8.0f;    // below the tip of its upper roof
constexpr float c_offerLineHeight = 13.0f;

// The tracks show a guest or a troop only to a player of its rank.
bool IsOpenToPlayer(const SSpecial& special, const CGameSystemPointers& systems)
{
    if (special.type == SPECIAL_PREFERRED_MONKEY)
        return systems.preferredMonkeyManager->GetCurrentEvent() != nullptr;
    return special.type != SPECIAL_MONKEY_TEAM || systems.monkeyTeamManager->GetCurrentEvent();
}

} // namespace

void CMainMenuScreen::CreateOffer()
{
    m_offerRoot.reset(new CBasePositionableObject);
    m_offerRoot->SetVisible(false);
    m_offerGlow =
        AddNode<CCompoundSprite>(*m_offerRoot, CVec2(),
                                 textureManager->LoadCompound("Assets/JSON/ScreenDefinitions/MainMenu/",
                                                              "offer_rotating_glow_compoundsprite.json", false),
                                 nullptr);
    m_offerGlow->SetAnimationTime(0.0f);
    m_offerButton = AddNode<CSpriteButton>(
        *m_offerRoot, input, "OfferButton",
        textureManager->GetSpriteInfoPtr("shared_sheet", "yellow_sticker_icon_small"), true, 0.0f, 0.0f);
    m_offerButton->AddDelegate({c_anyPointer, BE_CLICK, this});
    // A click means nothing before there is a special; ShowPromotion turns the input on when it
    // has one.
    m_offerButton->SetInputDisabled(true);
    m_offerTextHolder = AddNode<CBasePositionableObject>(*m_offerRoot);
    m_offerPop = TransitionSlot(transitions);
    // RefreshPromotion bursts the front emitter, so this one has to be the first in the list.
    m_emitters.push_back(
        std::make_unique<CSparkleBurst>(textureManager->GetSpriteInfoPtr("shared_sheet", "sparkle_shared"), 10,
                                        SSpread{0.6f, 0.2f}, SSpread{60.0f, 20.0f}));
}

std::optional<SSpecial> CMainMenuScreen::FindNextPromotion() const
{
    std::vector<SSpecial> specials = CSpecialsManager::GetInstance().GetDisplayableSpecials();
    std::erase_if(specials, [this](const SSpecial& special) { return !IsOpenToPlayer(special, *m_gameSystems); });
    if (specials.empty())
        return std::nullopt;
    // The search needs the specials in ascending order of type, which the filter above preserves.
    // With types 2, 5 and 9, a current 5 gives 9, and a current 9 finds the end and wraps to 2. A
    // lone special follows itself, and of several with the same type only the first is found.
    const auto next = std::ranges::upper_bound(specials, m_offerType, {}, &SSpecial::type);
    return next != specials.end() ? *next : specials.front();
}

bool CMainMenuScreen::ShowPromotion(const SSpecial* special)
{
    const std::optional<SSpecial> shown = special ? *special : FindNextPromotion();
    // SPECIAL_NONE makes ProcessOffer skip the scaling and the drawing tree, but its countdown
    // goes on.
    m_offerType = shown ? shown->type : SPECIAL_NONE;
    m_offerScaleFactor = 1.0f;
    m_offerRoot->SetVisible(false);
    m_offerButton->SetInputDisabled(!shown);
    m_offerButton->DeleteChildren();
    m_offerTextHolder->DeleteChildren();
    if (!shown)
        return false;
    AddOfferIcon(shown->icon);
    AddOfferTexts(*shown);
    return true;
}

// An icon is a stage file or a cell of the common sheets.
void CMainMenuScreen::AddOfferIcon(const std::string& icon)
{
    // The first hit wins: a stage in either folder, then a cell of either sheet. A name that ends
    // in .json but has no file is still looked up in the sheets.
    CSprite* picture = nullptr;
    for (const std::string folder : {"Assets/JSON/", "Assets/JSON/UILayout/"})
    {
        if (picture || !icon.ends_with(".json") || !fileIO->FileExists(folder + icon, fileIO->m_asset))
            continue;
        auto* const stage = AddNode<CCompoundSprite>(*m_offerButton, CVec2(),
                                                     textureManager->LoadCompound(folder, icon, false), nullptr);
        stage->SetAnimationTime(0.0f);
        if (const std::string sheet = stage->GetTextureName(); !sheet.empty())
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
        picture = stage;
    }
    for (const char* const sheet : {"shared_sheet", "newshared"})
    {
        if (!picture && textureManager->SpriteInfoExists(sheet, icon))
            picture =
                AddNode<CSprite>(*m_offerButton, textureManager->GetSpriteInfoPtr(sheet, icon), false, 0.0f, 0.0f);
    }
    if (!picture)
        return;
    // The longer side becomes 32: a picture of 128 by 64 gets 0.25 and ends as 32 by 16, while a
    // smaller one is enlarged. The 1.0 keeps an empty picture from dividing by zero.
    const float scale = c_offerIconSide / std::max({picture->GetWidth(), picture->GetHeight(), 1.0f});
    picture->SetScale(scale, scale);
}

void CMainMenuScreen::AddOfferTexts(const SSpecial& special)
{
    std::vector<std::string> lines;
    if (special.type == SPECIAL_ZODERI_VERUR_MODIFY)
        lines.push_back(FormatFactor(*loc, CSpecialsManager::GetInstance().GetMoneyBonus()));
    else if (special.type == SPECIAL_TOKENS_MODIFY)
        lines.push_back(FormatFactor(*loc, special.value));
    else
        lines.push_back(special.text.starts_with("LOC_") ? loc->GetText(special.text) : special.text);
    // Times are in milliseconds: 90500 left is passed on as 90 seconds. The text stands still
    // until the next RefreshPromotion fills the offer again.
    if (const int64_t left = special.endTime - static_cast<int64_t>(SpecialTimedEventHelper::GetNow());
        special.timed && left > 0)
        lines.push_back(loc->FormatTimeSpan(left / 1000));
    // An empty line would still take its 13 units of height; without it the next line moves up,
    // from 21 to 8.
    std::erase(lines, "");

    float y = c_offerTextTop;
    for (const std::string& line : lines)
    {
        auto* const text = AddNode<CTextObject>(*m_offerTextHolder, CVec2(0.0f, y),
                                                fontManager->GetFont("oetztype_22_grey_stroke"), line);
        text->SetColour(special.colour);
        text->ScaleToFitWidth(c_offerTextWidth, 0.0f);
        y += c_offerLineHeight;
    }
}

void CMainMenuScreen::RefreshPromotion()
{
    // Read before ShowPromotion overwrites it. The turn restarts even when nothing is found, so a
    // special that begins later is picked up.
    const eSpecialType before = m_offerType;
    m_offerSeconds = c_offerTurnSeconds;
    if (!ShowPromotion(nullptr))
        return;
    m_offerRoot->SetVisible(true);
    // The same special again only gets its texts renewed, without a pop or sparkles.
    if (m_offerType == before)
        return;
    m_offerPop.Play(0.0f, 1.0f, 0.3f, TRANSITION_BACK_OUT);
    m_offerRoot->SetScale(0.0f, 0.0f);
    // The root has just been scaled to 0, so the button's place is worked out with the scale it
    // will have after the pop.
    m_emitters.front()->BurstAt(m_offerRoot->GetXY() + m_offerButton->GetXY() * m_offerScaleFactor);
}

void CMainMenuScreen::ProcessOffer(const SGameTime& time)
{
    // Without a value there is no countdown: the rotation starts with the first RefreshPromotion,
    // or when OnNewSettings sets it to 0.
    if (m_offerSeconds && (*m_offerSeconds -= time.frameTime) <= 0.0f)
        RefreshPromotion();
    if (m_offerType == SPECIAL_NONE)
        return;
    const float scale = m_offerPop.GetValue() * m_offerScaleFactor;
    m_offerRoot->SetScale(scale, scale);
    m_offerRoot->ProcessTree(time);
}

void CMainMenuScreen::FollowOffer()
{
    if (m_offerType == SPECIAL_IAP_SALE || m_offerType == SPECIAL_TOKENS_MODIFY) // which only packs double
        return OpenChild("UpgradeShop");
    if (m_offerType == SPECIAL_PRO_AGENT)
        return OpenChild("SpecialAgentScreen");
    // This leans on the order of the enum: a type below this one that was not handled above leads
    // to the tracks. At most one of the flags is set, and a special that has none opens the plain
    // selection.
    if (m_offerType < SPECIAL_PROMO_QRTB4) // an event, or more Amber: both are had on the tracks
    {
        const auto selection = std::make_shared<CTrackSelectData>();
        selection->preferredMonkey = m_offerType == SPECIAL_PREFERRED_MONKEY;
        selection->monkeyTeam = m_offerType == SPECIAL_MONKEY_TEAM;
        selection->theCrucible = m_offerType == SPECIAL_THE_CRUCIBLE;
        selection->mixNMatch = m_offerType == SPECIAL_MIX_N_MATCH;
        HandOver(m_gameSystems, "TrackSelectionScreen", selection);
        return;
    }
    // What remains is promotion: the picture screen if there is a promotion with its tag, or else
    // a web page, with the general address standing in when the next game has none.
    const CLiveContent& live = *m_gameSystems->liveContent;
    if (live.GetCrossPromo().FindPromotionByTag(CPromoScreen::c_pictureTag))
        OpenChild("PromoScreen");
    else
        OpenURL(live.GetNextGameURL().empty() ? CLiveContent::GetCrossPromoGameURL() : live.GetNextGameURL());
}
