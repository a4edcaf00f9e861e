/*
 * Fetches the settings that the online service holds for this version and hands them to the event
 * managers, news, specials, advertising and cross promotion. Update keeps asking until the first
 * settings are available. Those arrive through OnSKUSettingsLoaded and then
 * OnSKUSettingsAvailable, while cached or later settings come as events and refresh only some of
 * the systems. The list of special events is also kept on disk, so that a new run starts with the
 * last known one.
 */
#include "Game/Managers/LiveContent.h"

#include "Framework/BaseApplication/App.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZModuleUtility.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Game/Events/ProfileEvents.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/NewsFeed.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/MixNMatchManager.h"
#include "Game/Managers/SpecialEvents/OdysseyManager.h"
#include "Game/Managers/SpecialEvents/PlimbvasionManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Managers/SpecialEvents/TeamEventManagers.h"
#include "Game/Managers/SpecialEvents/TheCrucibleManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Platform/system_info.h"

#include <algorithm>

namespace
{

constexpr float c_skuRefreshInterval = 10.0f; // seconds

// The names under which the service may have settings for this version, the most specific first.
std::vector<std::string> GetSKUNames(const SVersion& version)
{
    // Version 1.2.3 on platform P and store S gives "1.2.3-P-S", "1.2.3-P", "1.2.3", "1.2" and
    // "Default". The test below avoids listing a name twice when the version's text is already
    // just major and minor.
    std::string platform;
    std::string store;
    GetPlatformNames(platform, store);
    const std::string text = version.GetText();
    std::vector<std::string> names = {text + "-" + platform + "-" + store, text + "-" + platform, text};
    if (version.FormatMajorMinor() != text)
        names.push_back(version.FormatMajorMinor());
    names.push_back("Default");
    return names;
}

// Only its event says what an odyssey pays, and the service drops an event once it is over. While a path is being
// played or waits for its reward, the event stays in the list as one that has ended.
void KeepUnpaidOdyssey(JsonValue& newList, const CSpecialEvents& oldList, const CPlayerProfileV1& profile)
{
    using enum COdysseyManager::eState;
    const auto state = static_cast<COdysseyManager::eState>(profile.Odyssey.Status);
    const CSpecialEvents::SpecialEvent* const event = oldList.FindEventByName(profile.Odyssey.CurrentID);
    // Nothing can be kept if the old list does not know the event either.
    if (!event || !profile.IsOdysseyInProgress() || (state != Playing && state != Completed))
        return;
    const auto isThatEvent = [&](const JsonValue& other) { return other.contains("id") && other["id"] == event->id; };
    // The rewards and metadata are copied into the new list, because the caller replaces the old
    // one right afterwards. An event that the service still sends is not added a second time.
    if (std::none_of(newList.begin(), newList.end(), isThatEvent))
        newList.push_back({{"type", event->type},
                           {"id", event->id},
                           {"start", 0},
                           {"end", 0},
                           {"rewards", *event->rewards},
                           {"metadata", *event->metadata}});
}

} // namespace

// Offline the countdown starts at 0, so the first Update may ask at once; with a network it waits
// out a full interval.
CLiveContent::CLiveContent(CGameSystemPointers& systems)
    : m_systems(systems), m_settings(QZSKUSettings::GetInstance()),
      m_crossPromo(QZManager::GetInstance().GetAppID(), QZFileClient::GetInstance(), *systems.fileIO,
                   *systems.textureManager, GetPlatformShortName()),
      m_adManager(systems.app, systems.eventManager),
      m_skuRefreshCountdown(systems.app->GetReachability() == 0 ? 0.0f : c_skuRefreshInterval)
{
    m_adManager.SetApplicationKey(GetOnlineService().adKey);
    systems.adManager = &m_adManager;
    systems.liveContent = this;
    SubscribeAll(systems.eventManager);
    QZFileClient::GetInstance().Init(systems.fileIO);
    if (HasOnlineService())
    {
        const QZManager& online = QZManager::GetInstance();
        // The callback captures this, so the settings must be shut down before this object goes,
        // which the destructor does.
        m_settings.Init(systems, online.GetAppID(), online.GetSkuID(), GetSKUNames(systems.app->m_version),
                        [this] { OnSKUSettingsLoaded(); });
    }
    // Gives the game its events before the service answers, and gives KeepUnpaidOdyssey an old
    // list to search after a restart.
    if (CSpecialEvents::HasEventsFile(*systems.fileIO))
        m_specialEvents.LoadEventsFile(*systems.fileIO);
}

CLiveContent::~CLiveContent()
{
    QZFileClient::GetInstance().Shutdown();
    m_settings.Shutdown();
    m_systems.adManager = nullptr;
    m_systems.liveContent = nullptr;
}

void CLiveContent::Update(float frameTime)
{
    m_adManager.Update(frameTime);
    // The advertising above runs on every call; the rest is only for getting the first settings.
    if (m_skuSettingsAvailable || !HasOnlineService() || m_settings.IsBusy())
        return;
    const bool offline = m_systems.app->GetReachability() == 0;
    // Without a network there is nothing more to gain once a download or the cache has been used.
    if (offline && (m_settings.IsDownloaded() || m_settings.IsCacheProcessed()))
        return;
    m_skuRefreshCountdown -= frameTime;
    if (m_skuRefreshCountdown > 0.0f)
        return;
    constexpr uint32_t c_cacheAttempt = 3;
    // Offline the attempt number goes straight to c_cacheAttempt; online it counts up from the
    // last attempt.
    m_settings.Update(offline ? c_cacheAttempt : m_settings.GetRetryAttempt() + 1);
    m_skuRefreshCountdown = c_skuRefreshInterval;
}

// The first settings of a run come with two calls: this one and then the other.
void CLiveContent::OnSKUSettingsLoaded()
{
    // The events must be updated first, since the news below is refreshed from them.
    UpdateSpecialEvents();
    SetupEventManagers();
    m_systems.odysseyManager->SyncWithProfile();
    RefreshNews();
    ReadSwitches(false);
}

void CLiveContent::OnSKUSettingsAvailable()
{
    // Stops the asking in Update, and makes later update events take the refresh path instead of
    // the first-time one.
    m_skuSettingsAvailable = true;
    AskForMissingTime();
    ConfigureAdManager();
    CSpecialsManager::GetInstance().LoadSpecials();
    RequestCrossPromotion();
}

void CLiveContent::HandleEvent(const QZSKUSettingsCacheAvailableEvent&)
{
    // Cached settings serve the managers and switches only. The event list is left alone and
    // m_skuSettingsAvailable stays false, so Update can go on asking.
    SetupEventManagers();
    ReadSwitches(true);
}

void CLiveContent::HandleEvent(const QZSKUSettingsUpdatedEvent&)
{
    // When the first file of the run was damaged, these are the first settings.
    if (!m_skuSettingsAvailable)
    {
        OnSKUSettingsLoaded();
        OnSKUSettingsAvailable();
        return;
    }
    AskForMissingTime();
    UpdateSpecialEvents();
    CSpecialsManager::GetInstance().LoadSpecials();
    RefreshNews();
    RequestCrossPromotion();
    // Of the managers in SetupEventManagers, only these two are set up again when settings change
    // during a run.
    m_systems.preferredMonkeyManager->SetupSKUData();
    m_systems.monkeyTeamManager->SetupSKUData();
    ReadSwitches(false);
}

// While the promotion runs every agent in stock is a Pro. Afterwards only those whose level was earned stay one.
void CLiveContent::OnSpecialsLoaded()
{
    CPlayerProfileV1& profile = *m_systems.profile;
    CTowerFactory& towers = *m_systems.towerFactory;
    const bool promotion = CSpecialsManager::GetInstance().IsProAgentActive();
    // Goes through a copy, because converting towers may change the inventory during the loop.
    for (const auto& [type, count] : std::map(profile.TowerInventory))
    {
        if (promotion && towers.IsNonProTower(type))
            profile.ConvertInventoryTowers(type, towers.GetProVersion(type));
        if (promotion || !towers.IsProTower(type))
            continue;
        const uint64_t plainType = towers.GetNonProVersion(type);
        // With a first gateway at 1000 XP, a plain type with 999 loses its Pro agents and one with
        // 1000 keeps them.
        if (profile.GetTowerXP(plainType) < FirstGatewayXP(towers.GetTowerInfo(plainType)))
            profile.ConvertInventoryTowers(type, plainType);
    }
}

void CLiveContent::OnAdReward(const CAdRewardEvent& event)
{
    if (event.currency != "zoderiverur")
        return;
    CPlayerProfileV1& profile = *m_systems.profile;
    // The clamp comes before the cast: an amount of -5 would otherwise turn into 4294967291.
    profile.EarnZoderiVerur(static_cast<uint32_t>(std::max(0, event.amount)), false);
    m_systems.eventManager->SendEvent(CZoderiVerurUpdated(profile.ZoderiVerur));
    profile.Save(m_systems.fileIO);
}

// A service that came up after the game answers by now.
void CLiveContent::AskForMissingTime()
{
    if (QZManager& online = QZManager::GetInstance(); !online.IsServerTimeKnown())
        online.RefreshServerTime();
}

void CLiveContent::RefreshNews()
{
    // The feed belongs to the application and may be null.
    if (m_systems.newsFeed)
        m_systems.newsFeed->RefreshFromSpecialEvents();
}

// The odyssey manager is not among these; OnSKUSettingsLoaded syncs it with the profile instead.
void CLiveContent::SetupEventManagers()
{
    m_systems.bossManager->SetupSKUData();
    m_systems.plimbvasionManager->SetupSKUData();
    m_systems.preferredMonkeyManager->SetupSKUData();
    m_systems.monkeyTeamManager->SetupSKUData();
    m_systems.crucibleManager->SetupSKUData();
    m_systems.mixNMatchManager->SetupSKUData();
}

void CLiveContent::UpdateSpecialEvents()
{
    // A copy, since an unpaid odyssey may be appended to it and the settings' own value must not
    // change.
    JsonValue events = *m_settings.GetValue("events", false);
    // Without a proper list, the events in memory and on disk stay as they were.
    if (!events.is_array())
        return;
    // Must run before the load, which replaces the very list that is searched here. The file saved
    // below then includes the kept event.
    KeepUnpaidOdyssey(events, m_specialEvents, *m_systems.profile);
    m_specialEvents.LoadSpecialEventList(events);
    CSpecialEvents::SaveEventsFile(*m_systems.fileIO, events);
}

void CLiveContent::ReadSwitches(bool useCache)
{
    // The reader works on a pointer into this value, so the shared pointer has to be held until
    // the reading is done.
    const std::shared_ptr<const JsonValue> settings = m_settings.GetValue("settings", useCache);
    if (!settings->is_object())
        return;
    JsonObject urls;
    // Settings that lack the entry turn fast time off, while settings that are no object leave it
    // unchanged.
    bool fastTime = false;
    JSON_PropertyReader reader;
    reader.SetObjects(settings->get_ptr<const JsonObject*>());
    reader.TryGetValue(fastTime, "use_fast_time");
    reader.TryGetValue(urls, "urls");
    reader.SetObjects(&urls);
    reader.TryGetValue(m_nextGameURL, "qrtf");
    QZModuleUtility::SetFastTime(fastTime);
}

void CLiveContent::ConfigureAdManager()
{
    constexpr uint32_t c_noProviders = 0;
    m_adManager.Setup("VEDODURAZ_UVIDE", m_systems, c_noProviders);
    const std::shared_ptr<const JsonValue> settings = m_settings.GetValue("adManager", false);
    // The pointer is null when the value is no object; the manager is then set up but not
    // configured.
    if (const JsonObject* const object = settings->get_ptr<const JsonObject*>())
        m_adManager.Configure(*object, false, 0, m_systems.app->m_version.GetText());
}

void CLiveContent::RequestCrossPromotion()
{
    // Both the first settings and later updates lead here, so a download that is running or
    // finished is not started again.
    if (!m_crossPromo.IsBusy() && !m_crossPromo.IsFinished())
        m_crossPromo.Download(GetQZStaticHost(QZManager::GetInstance().GetSession().GetEnvironment()) +
                              "/appdocs/4/appdocs/xpromo");
}
