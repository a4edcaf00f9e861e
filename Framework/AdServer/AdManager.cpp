/*
 * Stores the advertisement settings and keeps manager and listeners linked both ways. Either side
 * may be destroyed first, because each destructor undoes the link on the other.
 */
#include "Framework/AdServer/AdManager.h"

#include "Framework/AdServer/AdListener.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"

#include <algorithm>

C_AdManager::C_AdManager(CApp* app, CEventManager* eventManager) : m_app(app), m_eventManager(eventManager) {}

C_AdManager::~C_AdManager()
{
    for (IAdListener* const listener : m_listeners)
        listener->m_adManager = nullptr;
}

void C_AdManager::Setup(const std::string& skuName, const IBasePointers&, uint32_t providers)
{
    m_skuName = skuName;
    m_providers = providers;
}

void C_AdManager::Configure(const JsonObject& settings, bool force, uint32_t loadMode, const std::string&)
{
    // Force wins over the mode passed in: with force, a loadMode of 3 is stored as 1.
    m_loadMode = force ? 1 : loadMode;
    // Reset first, so that settings without the key don't keep an earlier value.
    m_fetchOnLoad = false;
    JSON_PropertyReader reader;
    reader.SetObjects(&settings);
    reader.TryGetValue(m_fetchOnLoad, "fetchOnLoad");
}

void C_AdManager::AddListener(IAdListener* listener)
{
    // A listener has one manager at most, and adding it twice leaves one entry.
    if (listener->m_adManager)
        listener->m_adManager->RemoveListener(listener);
    listener->m_adManager = this;
    m_listeners.push_back(listener);
}

void C_AdManager::RemoveListener(IAdListener* listener)
{
    std::erase(m_listeners, listener);
    listener->m_adManager = nullptr;
}

IAdListener::~IAdListener()
{
    if (m_adManager)
        m_adManager->RemoveListener(this);
}
