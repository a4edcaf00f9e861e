/*
 * Fills a deck with one card per agent listed in a JSON file and sells those agents for
 * ZoderiVerur from the player profile. Init subscribes to events and pauses a running game before
 * it builds the furniture, the glow and the cards; Uninit drops the glow and lets that game go on.
 * A purchase changes the profile first and then sends events, which the screen also receives
 * itself, to refresh the balance and to note that something was bought. The single glow wanders
 * between cards and is faded anew in Process.
 */
#include "Game/Screens/Generic/Menu/Store/SpecialAgentScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Networking/QZAPI/QZSKUSettings.h"
#include "Framework/Utilities/Json/Json.h"
#include "Game/Events/GameEvents.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameAnalytics.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/SpecialTimedEventHelper.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/Towers/TowerTypes.h"
#include "Game/Objects/UI/Cards/AgentItem.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Generic/Game/GameScreenData.h"
#include "Game/Screens/Generic/ItemList.h"
#include "Game/Screens/Generic/ScreenData.h"

#include <cmath>

namespace
{

constexpr unsigned int c_textAgentsTitle = 50;
constexpr int32_t c_textAgentsHelpTitle = 73;
constexpr int32_t c_textAgentsHelp = 74;

constexpr float c_proDescriptionY = 20.0f;
constexpr float c_agentPriceIconX = 65.0f;
constexpr float c_glowGoneAt = 60.0f; // from the middle of the deck
constexpr float c_lineupY = 130.0f;
constexpr float c_lineupScale = 0.8f;

// The agent whose card the shop opens on.
std::string GetStarterAgent()
{
    // This name stands when the settings are not a JSON object.
    std::string name = "PlimbberryBush";
    const std::shared_ptr<const JsonValue> settings = QZSKUSettings::GetInstance().GetValue("settings", true);
    if (settings->is_object())
        ReaderOf(settings->get_ref<const JsonObject&>()).TryGetValue(name, "starterAgent");
    return name;
}

int64_t GetPromotionSeconds()
{
    // Without an event manager the helper is handed null, so it has to accept one.
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    return SpecialTimedEventHelper::GetTimeLeftInEventSeconds(
        events ? events->GetActiveEvent("pwar_proAgent", SpecialTimedEventHelper::GetNow()) : nullptr);
}

} // namespace

CSpecialAgentScreen::CSpecialAgentScreen(CGameSystemPointers* systems) : CDeckShopScreen(systems, "SpecialAgentScreen")
{
}

CSpecialAgentScreen::~CSpecialAgentScreen() = default;

void CSpecialAgentScreen::PreloadAssets()
{
    CDeckShopScreen::PreloadAssets();
    for (const char* const sheet : {"special_agent_hut", "special_agent_hut_avatars_icons", "map_select"})
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
}

void CSpecialAgentScreen::Init(const IScreenData* data)
{
    CDeckShopScreen::Init(data);
    SubscribeAll(eventManager);
    CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems);
    // A game that is already paused leaves the flag false, and Uninit then leaves it paused.
    m_pausedGame = game && !game->IsPaused();
    if (m_pausedGame)
        game->Pause(false);
    // The cast gives null both for missing data and for data of another type, so the flag is added
    // here only when a caller asked for it.
    if (const auto* const wishes = dynamic_cast<const SSpecialAgentScreenData*>(data); wishes && wishes->flag)
        AddFlags(SCREEN_HIDES_BEHIND);

    CreateFurniture(c_textAgentsTitle, {"newshared", "newshared_vines"}, {"special_agent_hut", "front_desk"}, "Info",
                    CreateZoderiVerurButton(this, IsStoreAvailable(), "ZoderiVerur", true));
    // Must exist before CreateAgents, which picks the start card: CurrentItemChanged dereferences
    // the glow without a check.
    m_glow = std::make_unique<CCompoundSprite>(
        CVec2(),
        textureManager->LoadCompound("Assets/JSON/ScreenDefinitions/MapSelectScreen/",
                                     "unlock_rotating_glow_compoundsprite.json", false),
        nullptr);
    m_glow->SetAnimationTime(0.0f);
    CreateAgents();
}

void CSpecialAgentScreen::Uninit()
{
    m_glow.reset(); // before its card takes it along
    CDeckShopScreen::Uninit();
    // The game is looked up again rather than remembered from Init, so one that has ended
    // meanwhile is passed over.
    if (CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems); game && m_pausedGame)
        game->Unpause();
    // Sent once on closing, however many agents were bought.
    if (m_agentBought)
        eventManager->SendEvent(CTipPopupEvent(TIP_AGENTS));
}

void CSpecialAgentScreen::CreateAgents()
{
    const std::string starter = GetStarterAgent();
    // Stays 0, the first card, when the starter's name is not in the list.
    int firstCard = 0;
    const auto readAgent = [&](const JSON_PropertyReader& entry)
    {
        std::string name;
        entry.GetValue(name, "Type");
        const uint64_t type = m_gameSystems->towerFactory->GetTypeByName(name);
        // An unknown name stops here, so CreateAgent is not called with TOWER_NONE.
        if (type == TOWER_NONE)
            throw JSON_PropertyException("Type", "There is no agent " + name);
        m_deck->AddItem(CreateAgent(entry, type));
        // The card was just added at the end: if it is the third, the count is 3 and its index 2.
        if (name == starter)
            firstCard = m_deck->GetItemCount() - 1;
    };
    ReadItemList(fileIO, "Assets/JSON/ScreenDefinitions/MainMenu/AgentShop.json", readAgent, "Agents");
    StartAtCard(firstCard);
}

// Once the Pro version is earned, or is on offer for all, the card sells that one, under the same name and price.
CAgentItem* CSpecialAgentScreen::CreateAgent(const JSON_PropertyReader& entry, uint64_t plainType)
{
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    const CTowerFactory& towers = *m_gameSystems->towerFactory;
    const bool earned = profile.IsTowerAtMaxLevel(plainType);
    const bool pro = earned || CSpecialsManager::GetInstance().IsProAgentActive();
    const JSON_PropertyReader version = pro ? ReaderOf(RequireObject(entry, "Pro")) : entry;

    // The cost comes from the entry itself, while type, avatar, icon and offset come from the
    // chosen version. Offset may be left out and is then 0.
    int price = 0;
    std::string typeName, avatar, icon;
    float offset = 0.0f;
    entry.GetValue(price, "Cost");
    version.GetValue(typeName, "Type");
    version.GetValue(avatar, "Avatar");
    version.GetValue(icon, "Icon");
    version.TryGetValue(offset, "Offset");
    const uint64_t type = towers.GetTypeByName(typeName);

    // The name is looked up by the plain type, but the card carries the version's own type. Count,
    // description and purchase all follow that one.
    CAgentItem* const card = new CAgentItem(
        new CSprite(textureManager->GetSpriteInfoPtr("special_agent_hut_avatars_icons", avatar), false, offset, 0.0f),
        type, towers.GetTowerName(plainType), price, m_font24, NewLayout(*this, "wooden_card_w_hidden_parch.json"),
        m_gameSystems, this, icon, fontManager->GetFont("oetztype_24_black_stroke"));
    profile.MarkAgentViewed(plainType); // the town announces him no longer; the card still does
    card->SetCount(GetOwnedCount(type), true);
    card->SetBackDescription(towers.GetTowerDescription(type), 0.0f, pro ? c_proDescriptionY : 0.0f);
    card->AddCardButtonIcon(textureManager->GetSpriteInfoPtr("shared_sheet", "monkey_money_icon_small_shared"),
                            c_agentPriceIconX, 0.0f);
    // Here the version is the entry itself, so type equals plainType and the progress is that of
    // the plain agent.
    if (!pro)
    {
        uint32_t current = 0, needed = 0;
        profile.GetTowerXPProgress(type, current, needed);
        card->SetXP(current, needed);
    }
    card->SetMaxed(pro);
    // A promotion also shows the card as maxed, but with the time it has left. A player who earned
    // the Pro version gets no countdown, even while a promotion runs.
    if (pro && !earned)
        card->SetTimeLeft(GetPromotionSeconds());
    return card;
}

// Counts one exact type, so owned plain agents do not show on a card that sells the Pro type.
int CSpecialAgentScreen::GetOwnedCount(uint64_t agentType) const
{
    return static_cast<int>(m_gameSystems->profile->GetTowerInventoryAmount(agentType));
}

// Reaching an unseen agent moves the one glow to its card. On an agent already seen the glow stays
// where it was, and FadeGlow hides it. The cast holds because CreateAgents puts only CAgentItem
// cards in the deck.
void CSpecialAgentScreen::CurrentItemChanged(CDynamicScroller* scroller, int index)
{
    CDeckShopScreen::CurrentItemChanged(scroller, index);
    auto& card = static_cast<CAgentItem&>(*m_deck->GetCard(index));
    if (card.unseenSpecialAgent)
        card.AttachNewMarker(*m_glow);
}

void CSpecialAgentScreen::Process(const SGameTime& time)
{
    // The base class goes first, so the fade uses the card offsets as they stand after its work in
    // this frame.
    CDeckShopScreen::Process(time);
    FadeGlow();
}

void CSpecialAgentScreen::FadeGlow()
{
    // Without a parent the glow has not been given to a card yet, and there is nothing to fade.
    if (!m_glow->GetParent())
        return;
    const CCard* const card = m_deck->GetCurrentCard();
    // Full strength with the card in the middle, weaker as it slides to either side, and 0 while
    // the glow hangs on a card other than the current one.
    m_glow->SetAlpha(m_glow->IsInTreeOf(*card) ? 1.0f - Ratio(std::abs(card->pixelOffset), c_glowGoneAt, 1.0f) : 0.0f);
}

bool CSpecialAgentScreen::CanAfford(const CCard& card) const
{
    // A balance equal to the price is enough: 500 buys an agent that costs 500.
    return m_gameSystems->profile->ZoderiVerur >= static_cast<uint32_t>(static_cast<const CAgentItem&>(card).price);
}

void CSpecialAgentScreen::Buy(CCard& card)
{
    auto& agent = static_cast<CAgentItem&>(card);
    CPlayerProfileV1& profile = *m_gameSystems->profile;
    // The English name goes into the spending record and the analytics, so they read the same
    // whatever language is being played.
    const std::string englishName =
        loc->GetText(m_gameSystems->towerFactory->GetTowerNameLocKey(agent.agentType), loc->FindLanguage(false, "en"));
    // Paying comes first and may fail; then no agent is added, no event is sent and nothing is
    // saved.
    if (!profile.SpendZoderiVerur(static_cast<uint32_t>(agent.price), englishName, "in_frontend"))
        return;
    profile.AddTowerToInventory(agent.agentType);
    // The balance is announced after the profile has changed, since the handler below reads it
    // from there and not from the event.
    eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    agent.SetCount(GetOwnedCount(agent.agentType), false);
    C_GameSFXManager::GetInstance().Play(SOUND_BUY);
    eventManager->SendEvent(CTowerPurchaseAgentEvent(agent.agentType, false));
    profile.Save(fileIO); // with what it counts for a quest
    LogGameEvent(SAnalyticsEvent("Purchase Agent").AddValue("Agent", englishName));
}

void CSpecialAgentScreen::HandleEvent(const CZoderiVerurUpdated&)
{
    SetBalance(FormatZoderiVerur(m_gameSystems->profile->ZoderiVerur));
}

void CSpecialAgentScreen::DescribeHelp(SInfoBoxPopUpData& help)
{
    CCompoundSprite* const lineup = NewLayout(*this, "special_agent_lineup.json");
    lineup->SetY(c_lineupY);
    lineup->SetUniformScale(c_lineupScale);
    help.titleTextId = c_textAgentsHelpTitle;
    help.bodyTextId = c_textAgentsHelp;
    help.ExtraIcon = lineup;
}
