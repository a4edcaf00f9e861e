#include "Game/Screens/Generic/Menu/Selection/ModeChoicePopup.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Math/Conversions.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Rules/GameRuleFactory.h"
#include "Game/Managers/CommonTexts.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"
#include "Game/Objects/Profile/GameScreenPacket.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/ScreenData.h"
#include "Game/Screens/Screens.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textChooseMode = 474;
constexpr unsigned int c_textExtremeTrack = 482;
constexpr unsigned int c_textExtremeFee = 483;
constexpr unsigned int c_textExtremePay = 484;

constexpr CRGBA c_rewardCaptionColour = {255, 204, 0, 255};
constexpr float c_modeBoardY = 10.0f;
constexpr float c_rewardBelowCaption = 14.0f;
constexpr float c_collectiblesBelowCaption = 30.0f;
constexpr float c_lockLabelY = 20.0f;
constexpr float c_iconToAmount = 2.0f;

constexpr float c_moneyForHeldMedal = 0.4f;
constexpr float c_experienceForHeldMedal = 0.2f;
constexpr eMedal c_difficultyMedals[c_difficultyCount] = {MEDAL_BRONZE, MEDAL_SILVER, MEDAL_GOLD, MEDAL_DOROVEDIDI};

constexpr SModeChoice c_modeChoices[] = {
    {"Easy", "LOC_GM_Easy", "easy_icon", "LOC_1385", eGameDifficulty::Easy, eGameMode::Standard, 0, nullptr},
    {"Medium", "LOC_GM_Medium", "medium_icon", "LOC_1386", eGameDifficulty::Medium, eGameMode::Standard, 0, nullptr},
    {"Hard", "LOC_GM_Hard", "hard_icon", "LOC_1387", eGameDifficulty::Hard, eGameMode::Standard, 0, nullptr},
    {"Dorovedidi", "LOC_GM_Dorovedidi", "dorovedidi_icon", "LOC_1388", eGameDifficulty::Dorovedidi, eGameMode::Standard,
     35, "ShownDorovedidiUnlock"},
    {"Zerididade", "LOC_GM_Zerezividi", "zerididade_icon", "LOC_1389", eGameDifficulty::Medium, eGameMode::Zerezividi,
     32, "ShownZerididadeUnlock"},
    {"Deflation", "LOC_GM_Deflation", "deflation_icon", "LOC_1390", eGameDifficulty::Medium, eGameMode::Deflation, 42,
     "ShownDeflationUnlock"},
    {"Sandbox", "LOC_GM_Sandbox", "sandbox_icon", "LOC_1391", eGameDifficulty::Medium, eGameMode::Sandbox, 0, nullptr}};

uint32_t GetExperienceReward(CGameSystemPointers* systems, const SGameScreenPacket& packet)
{
    CGameRuleFactory factory(systems);
    const std::unique_ptr<CGameRules> rules = factory.Instantiate(factory.LoadModeFiles(packet.modeFiles), 0);
    return ClampToUnsigned(static_cast<float>(rules->xp) * rules->xpMultiplier * rules->modeXPMultiplier);
}

// An icon, if any, and an amount to its right, together centred below the parent's middle.
CBasePositionableObject* AddAmountRow(CBasePositionableObject& parent, float y, CSprite* icon,
                                      const std::shared_ptr<CFont>& font, const std::string& amount,
                                      const CRGBA& colour)
{
    auto* const row = AddNode<CBasePositionableObject>(parent);
    row->SetY(y);
    auto* const text = AddNode<CTextObject>(*row, font, amount);
    text->SetColour(colour);
    if (!icon)
        return row;
    text->RefreshVertices();
    text->SetX(icon->GetHalfWidth() + c_iconToAmount * 0.5f);
    icon->SetX(-text->GetHalfWidth() - c_iconToAmount * 0.5f);
    row->AddChild(icon);
    return row;
}

} // namespace

std::span<const SModeChoice> GetModeChoices()
{
    return c_modeChoices;
}

const SModeChoice& FindModeChoice(eGameMode mode, eGameDifficulty difficulty)
{
    const auto isIt = [&](const SModeChoice& each)
    { return each.mode == mode && (mode != eGameMode::Standard || each.difficulty == difficulty); };
    const auto choice = std::ranges::find_if(c_modeChoices, isIt);
    return choice != std::end(c_modeChoices) ? *choice : FindModeChoice(eGameMode::Standard, eGameDifficulty::Medium);
}

uint32_t GetWinReward(CGameSystemPointers* systems, const SGameScreenPacket& packet, bool extremeTrack, bool coop)
{
    const auto difficulty = static_cast<size_t>(packet.difficulty);
    const int32_t medals = systems->profile->GetMapMedalMask(GetCardName(packet.mapName, coop, packet.mastery));
    const bool held = difficulty < c_difficultyCount && (medals & c_difficultyMedals[difficulty]);
    if (!extremeTrack)
        return CGameRuleFactory::GetZoderiVerurReward(systems, packet, held ? c_moneyForHeldMedal : 1.0f);
    const uint32_t xp = GetExperienceReward(systems, packet);
    return held ? ClampToUnsigned(static_cast<float>(xp) * c_experienceForHeldMedal) : xp;
}

void CModeChoicePopup::PreloadAssets()
{
    CPopupScreenBase::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "map_select");
    for (const char* const font : {"oetztype_30_black_stroke", "oetztype_24_black_stroke", "oetztype_22_black_stroke"})
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
}

void CModeChoicePopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    m_passInputToLayers = true;
    m_processLayers = true;
    m_buttonDef.iconSheet = "map_select";
    m_buttonDef.labelColour = c_BlueText;
    AddPopupObject(new CSprite(textureManager->GetSpriteInfoPtr("map_select", "mode_board"), false, 0.0f, c_modeBoardY),
                   m_background.get(), 0);
    AddPopupObject(new CSprite(textureManager->GetSpriteInfoPtr("newshared", "newshared_banner_blue"), false, 0.0f,
                               m_layout.title.y + 5.0f),
                   m_background.get(), 0);
    CreateTitle(GetText(c_textChooseMode));
}

CMainButton* CModeChoicePopup::AddButtonAlt(CBasePositionableObject* parent, const std::string& name,
                                            const std::string& buttonCell, const std::string& iconCell,
                                            const std::string& label, CVec2 position)
{
    return CPopupScreenBase::AddButtonAlt(parent, name, buttonCell, iconCell,
                                          loc->HasText(label) ? loc->GetText(label) : label, position);
}

SSpriteInfo* CModeChoicePopup::GetMoneyIcon() const
{
    return textureManager->GetSpriteInfoPtr("map_select", "money_icon");
}

void CModeChoicePopup::AddReward(CMainButton& button, float y, const SGameScreenPacket& packet)
{
    const std::shared_ptr<CFont> font = fontManager->GetFont("oetztype_22_black_stroke");
    button.AddLabel(font, GetText(c_textRewardCaption), 0.0f, y, c_rewardCaptionColour);
    const uint32_t reward = GetWinReward(m_gameSystems, packet, m_isExtremeTrack, m_isCoop);
    if (m_isExtremeTrack)
        AddAmountRow(button, y + c_rewardBelowCaption, nullptr, font,
                     GroupDigits(*loc, reward) + " " + GetText(c_textXP), c_BlueText);
    else
        AddAmountRow(button, y + c_rewardBelowCaption, new CSprite(GetMoneyIcon(), false, 0.0f, 0.0f), font,
                     FormatZoderiVerur(reward), c_GreenText);
    if (packet.collectibleReward != 0)
        AddCollectibleReward(button, y + c_collectiblesBelowCaption, packet.collectibleReward);
}

void CModeChoicePopup::AddCollectibleReward(CMainButton& button, float y, int32_t count)
{
    const auto* const event = CPWARSpecialEvents::Find<CPWARSpecialEvents::CollectibleEvent>(
        m_gameSystems->profile->GetLastCollectibleEventPopup());
    if (!QZAssert(event, "Collectible event not found!!!"))
        return;
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, event->texture);
    const std::string file = "map_reward_1_icon.json";
    SCompoundSprite* const icon = textureManager->LoadCompound(event->uiLayoutLocation, file, false);
    if (!icon)
        QZLog("Couldnt find a sprite image for this reward amount (%s)", event->uiLayoutLocation + file);
    AddAmountRow(button, y, icon ? new CCompoundSprite({}, icon, eventManager) : nullptr,
                 fontManager->GetFont("oetztype_22_black_stroke"), StringHelper::Format("x%d", count), c_GreenText);
}

void CModeChoicePopup::LockByRank(CMainButton& button, unsigned int textId, uint32_t rank)
{
    button.SetEnabled(false);
    button.SetColour(c_lockedTint);
    button.ShowOverlay(CMainButton::OVERLAY_LOCK, true);
    button.AddLabel(m_buttonDef.font, StringHelper::Format(GetText(textId), rank), 0.0f, c_lockLabelY, c_White);
}

CBasePositionableObject* CModeChoicePopup::AddPriceTag(CMainButton& button, uint32_t price)
{
    return AddAmountRow(button, c_lockLabelY, new CSprite(GetMoneyIcon(), false, 0.0f, 0.0f), m_buttonDef.font,
                        FormatZoderiVerur(price), c_GreenText);
}

CBasePositionableObject* CModeChoicePopup::CreateExtremeInformation()
{
    auto* const block = new CBasePositionableObject;
    AddAmountRow(*block, -10.0f, nullptr, fontManager->GetFont("oetztype_30_black_stroke"), GetText(c_textExtremeTrack),
                 c_White);
    AddAmountRow(*block, 9.0f, new CSprite(GetMoneyIcon(), false, 0.0f, 0.0f), m_buttonDef.font,
                 GetText(c_textExtremeFee), c_GreenText);
    AddAmountRow(*block, 25.0f, nullptr, m_buttonDef.font, GetText(c_textExtremePay), c_BlueText);
    return block;
}

// Buying

void CModeChoicePopup::Offer(int32_t titleTextId, unsigned int bodyTextId, uint32_t price)
{
    HideAllButtons(
        [=, this](int)
        {
            const SBuyPopupData offer(this, false, titleTextId, CURRENCY_ZODERI_VERUR, FormatZoderiVerur(price),
                                      nullptr, GetText(bodyTextId), false);
            OpenInFront(*this, m_gameSystems, "BuyPopup", &offer);
        });
}

CPopupScreenBase* CModeChoicePopup::FindOffer()
{
    return dynamic_cast<CPopupScreenBase*>(FindChildByName("BuyPopup"));
}

bool CModeChoicePopup::AcceptOffer(uint32_t price, const std::string& description, bool& unlocked)
{
    CPlayerProfileV1& player = *m_gameSystems->profile;
    if (!player.SpendZoderiVerur(price, description, "in_frontend"))
    {
        if (CPopupScreenBase* const offer = FindOffer())
            offer->HideAllButtons([this, offer](int) { ShowShopPopup(offer, nullptr, true); });
        return false;
    }
    unlocked = true;
    player.Save(fileIO);
    eventManager->SendEvent(CZoderiVerurUpdated(player.ZoderiVerur));
    CloseOffer();
    return true;
}

void CModeChoicePopup::CloseOffer()
{
    if (CPopupScreenBase* const offer = FindOffer(); offer && offer->GetPopupState() == POPUP_OPEN)
        offer->ClosePopup();
}
