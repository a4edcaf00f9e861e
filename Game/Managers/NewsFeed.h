#pragma once

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Utilities/DelegateList.h"
#include "Framework/Utilities/Json/JsonFwd.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

class CBaseFileIO;
class CTexture;
class CTextureManager;
struct QZError;

struct SNewsImage
{
    std::string name;
    // Both are null while the picture is on its way, and when there is none. Whoever shows it loads the texture.
    CTexture* texture = nullptr;
    std::unique_ptr<SSpriteInfo> spriteInfo;
};

struct SNewsItem
{
    std::string Title;
    std::string Text;
    std::string ImageContent; // shown with the picture
    std::string URL;
    std::string Image;     // a picture among the assets, or an address, in which "{{RES}}" stands for the quality
    int32_t NewsID = 0;    // higher is newer
    int32_t version = 0;   // of the game that a local item is meant for
    std::string eventId;   // these two are empty for a local item
    std::string eventType; // "pwar_news" or "pwar_boss"
    std::vector<SNewsImage> images;
};

class INewsReceivedEvent
{
public:
    virtual ~INewsReceivedEvent() = default;
    // After a refresh that has left the feed with news of events. A listener may remove itself in this call.
    virtual void NewsReceived() = 0;
};

// The news of the main menu: those that come with the game, and those of the timed events that are running. Lists are
// newest first. An item lives as long as the feed, also when a refresh has taken it out of the lists, because screens
// keep their copies of them. Main thread only.
class CNewsFeed
{
public:
    using Items = std::vector<SNewsItem*>;

    // It must outlive the file client's downloads.
    CNewsFeed(CBaseFileIO& fileIO, CTextureManager& textures) : m_fileIO(fileIO), m_textures(textures) {}

    // Items that were written for an earlier version are left out.
    void LoadLocalFeed(int32_t minVersion);
    // Adds the items of a local feed's text, up to its first fault.
    void ParseJSONIntoList(std::string_view text, Items& list);
    void RefreshFromSpecialEvents();

    Items GetLocalItems() const { return m_localItems; }
    Items GetAllItems() const;
    // Those that were added since the last refresh and are newer than all of it.
    Items GetNewItems() const;
    bool HasEventNews() const { return m_eventNewsArrived && !m_eventItems.empty(); }
    // False for an item that can't be read or has no picture.
    bool AddEventDataFromJSON(const JsonObject& data, const std::string& eventId, const std::string& eventType);

    void AddListener(INewsReceivedEvent* listener) { m_listeners.Add(listener); }
    void RemoveListener(INewsReceivedEvent* listener) { m_listeners.Remove(listener); }
    void UnloadImages() const;

private:
    void InsertItem(SNewsItem item, Items& list);
    void NoteNewestEventItem();
    void DownloadImage(SNewsItem& item);
    void ImageDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                               const QZError* error);
    CTexture* FindAssetImage(const std::string& name);
    CTexture* RegisterCachedImage(const std::string& path);

    CBaseFileIO& m_fileIO;
    CTextureManager& m_textures;
    std::deque<SNewsItem> m_items; // all that ever were
    Items m_localItems;
    Items m_eventItems;
    CDelegateList<INewsReceivedEvent> m_listeners;
    bool m_eventNewsArrived = false;
    int32_t m_minVersion = 0;
    int32_t m_newestEventNewsID = 0;
};
