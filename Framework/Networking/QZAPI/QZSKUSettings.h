#pragma once

#include "Framework/Events/Event.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class QZSKUSettingsImpl;
struct IBasePointers;
struct QZError;

// The first settings of this run were read.
class QZSKUSettingsAvailableEvent : public IEvent
{
};

// Later ones were.
class QZSKUSettingsUpdatedEvent : public IEvent
{
};

// The service cannot be reached; the settings of an earlier run were read.
class QZSKUSettingsCacheAvailableEvent : public IEvent
{
};

// The live settings that the online service publishes for this product: events, prices, switches.
class QZSKUSettings
{
public:
    using FirstReady = std::function<void(const QZError*)>;

    static QZSKUSettings& GetInstance();

    // `skuNames`: the names to look for, the most specific first. False, and nothing done, while a request runs or after
    // the first success.
    bool Init(const IBasePointers& services, int32_t appID, int32_t productID, const std::vector<std::string>& skuNames,
              const std::string& folder, FirstReady firstReady);

    // Asks the service again. From the third attempt on a failure falls back to the cached settings.
    void Update(uint32_t attempt);

    // The live value of a key, with `useCache` else the cached one; null when there is neither. The value is shared and
    // replaced as a whole with each download.
    std::shared_ptr<const JsonValue> GetValue(const std::string& key, bool useCache) const;

    bool IsBusy() const;
    bool IsDownloaded() const;
    bool IsCacheProcessed() const;
    uint32_t GetRetryAttempt() const;

private:
    QZSKUSettings();

    std::shared_ptr<QZSKUSettingsImpl> m_impl;
};
