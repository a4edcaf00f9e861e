#include "Game/Managers/NewsFeed.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/IO/ZipArchive.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/QZAPI/QZError.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Managers/SpecialEvents/PWARSpecialEvents.h"

#include <algorithm>
#include <functional>

namespace
{

constexpr const char* c_localFeedFile = "Assets/JSON/NewsFeed/localfeed_steam.json";
constexpr const char* c_newsImageFolder = "Assets/Textures/";
constexpr const char* c_newsEventType = "pwar_news";

// A picture of any size is shown as this, less a border.
constexpr SSpriteCell c_newsImageCell = {164, 52, 1.0f, 1.0f, 162.0f, 50.0f, {1.0f, 1.0f}, {}, {}};

std::string ResolveImageURL(const std::string& image)
{
    return StringHelper::ReplaceAll(image, "{{RES}}",
                                    StringHelper::ToUpper(TextureSizeToString(GetDeviceTextureSize())));
}

std::string GetFileName(const std::string& path)
{
    return path.substr(path.rfind('/') + 1);
}

bool IsWebAddress(const std::string& image)
{
    return image.find("http://") != image.npos || image.find("https://") != image.npos;
}

void SetNewsTexture(SNewsImage& image, CTexture* texture)
{
    if (!texture)
        return;
    image.texture = texture;
    if (!image.spriteInfo)
    {
        image.spriteInfo = std::make_unique<SSpriteInfo>();
        SetupSpriteInfo(*image.spriteInfo, c_newsImageCell);
    }
    image.spriteInfo->texture = texture;
}

void SortNewestFirst(CNewsFeed::Items& items)
{
    std::ranges::stable_sort(items, std::greater(), &SNewsItem::NewsID);
}

SNewsItem ReadLocalNewsItem(const JsonValue& element)
{
    const JSON_PropertyReader reader{.baseObject = &element.get_ref<const JsonObject&>(), .missingAllowed = true};
    SNewsItem item;
    reader.GetValue(item.Title, "title");
    reader.GetValue(item.Text, "content");
    reader.GetValue(item.ImageContent, "image-content");
    reader.GetValue(item.URL, "link");
    reader.GetValue(item.Image, "image");
    reader.GetValue(item.NewsID, "id");
    reader.GetValue(item.version, "version");
    return item;
}

void LogFailedNewsDownload(const std::string& fileName, const QZError* error)
{
    if (error && (error->code != 0 || !error->type.empty() || !error->reason.empty() || !error->fix.empty()))
        QZLog("File download failed for %s with error.\nReason: %s\nType: %s\nFix: %s\nError Code: %i", fileName,
              error->reason, error->type, error->fix, error->code);
    else
        QZLog("File download failed for %s with no or invalid error (possible missing file upload)", fileName);
}

} // namespace

void CNewsFeed::LoadLocalFeed(int32_t minVersion)
{
    m_minVersion = minVersion;
    m_newestEventNewsID = 0;
    C_ZipArchive* const archive = C_ZipArchive::FindArchive(c_localFeedFile);
    std::string error;
    const std::unique_ptr<IFile> file =
        archive ? archive->OpenFileWithDefaultPassword(c_localFeedFile, error) : nullptr;
    std::string text;
    if (!file || !file->ReadString(text))
        return;
    ParseJSONIntoList(text, m_localItems);
    NoteNewestEventItem();
}

void CNewsFeed::ParseJSONIntoList(std::string_view text, Items& list)
{
    try
    {
        JsonValue feed;
        if (!ParseJson(text, feed) || !feed.contains("hash") || !feed.at("items").is_array())
            throw std::runtime_error("not a feed");
        if (feed.at("count").get<double>() <= 0.0)
            return;
        for (const JsonValue& element : feed.at("items"))
        {
            if (SNewsItem item = ReadLocalNewsItem(element); item.version >= m_minVersion)
                InsertItem(std::move(item), list);
        }
    }
    catch (const std::exception&)
    {
        QZLog("Error parsing NewsFeed JSON");
    }
}

void CNewsFeed::RefreshFromSpecialEvents()
{
    using BossEvent = CPWARSpecialEvents::BossEvent;
    m_eventItems.clear();
    const CSpecialEvents* const events = CSpecialEvents::GetInstance();
    if (!events)
        return;
    const uint64_t now = QZManager::GetInstance().GetServerTime();
    for (const CSpecialEvents::SpecialEvent* const event : events->GetActiveEvents(c_newsEventType, now))
    {
        if (event->metadata)
            AddEventDataFromJSON(*event->metadata, event->id, c_newsEventType);
        m_eventNewsArrived = true;
    }
    for (const CSpecialEvents::SpecialEvent* const event : events->GetActiveEvents(BossEvent::c_type, now))
    {
        const auto* const boss = dynamic_cast<const BossEvent*>(event);
        if (boss && AddEventDataFromJSON(boss->newsData.Get(), boss->id, BossEvent::c_type))
            m_eventNewsArrived = true;
    }
    NoteNewestEventItem();
    if (HasEventNews())
        m_listeners.Notify([](INewsReceivedEvent& listener) { listener.NewsReceived(); });
}

bool CNewsFeed::AddEventDataFromJSON(const JsonObject& data, const std::string& eventId, const std::string& eventType)
{
    SNewsItem item;
    try
    {
        const JSON_PropertyReader reader{.baseObject = &data, .missingAllowed = true};
        reader.GetValue(item.Title, "Title");
        reader.GetValue(item.Text, "Text");
        reader.GetValue(item.URL, "URL");
        reader.GetValue(item.Image, "Image");
        reader.GetValue(item.ImageContent, "ImageContent");
        reader.GetValue(item.NewsID, "NewsID");
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("The news of %s: %s", eventId, failure.what());
        return false;
    }
    if (item.Image.empty())
    {
        QZLog("No image specified for NewsFeed data");
        return false;
    }
    item.eventId = eventId;
    item.eventType = eventType;
    InsertItem(std::move(item), m_eventItems);
    return true;
}

// The item has its place before its picture is asked for: a download may be complete at once.
void CNewsFeed::InsertItem(SNewsItem item, Items& list)
{
    SNewsItem& kept = m_items.emplace_back(std::move(item));
    list.push_back(&kept);
    SortNewestFirst(list);
    DownloadImage(kept);
}

void CNewsFeed::NoteNewestEventItem()
{
    if (!m_eventItems.empty())
        m_newestEventNewsID = m_eventItems.front()->NewsID;
}

CNewsFeed::Items CNewsFeed::GetAllItems() const
{
    Items items = m_localItems;
    items.insert(items.end(), m_eventItems.begin(), m_eventItems.end());
    SortNewestFirst(items);
    return items;
}

CNewsFeed::Items CNewsFeed::GetNewItems() const
{
    Items items = m_eventItems;
    std::erase_if(items, [this](const SNewsItem* item) { return item->NewsID <= m_newestEventNewsID; });
    return items;
}

void CNewsFeed::DownloadImage(SNewsItem& item)
{
    SNewsImage& image = item.images.emplace_back();
    image.name = item.Image;
    if (!IsWebAddress(image.name))
        return SetNewsTexture(image, FindAssetImage(image.name));

    QZFileClient& files = QZFileClient::GetInstance();
    const std::string url = ResolveImageURL(image.name);
    if (const std::string path = files.GetLocalPath(url);
        files.HasCachedFile(url) && m_fileIO.FileExists(path, m_fileIO.m_cache))
        return SetNewsTexture(image, RegisterCachedImage(path));
    // Refused only when it is on its way for an earlier item, whose completion serves this one too.
    files.Download(url, std::bind_front(&CNewsFeed::ImageDownloadCallback, this), SHttpTimeoutOptions(), false);
}

void CNewsFeed::ImageDownloadCallback(bool success, const std::string& folder, const std::string& fileName,
                                      const QZError* error)
{
    if (!success || error)
        LogFailedNewsDownload(fileName, error);
    if (!success)
        return;
    CTexture* const texture = RegisterCachedImage(folder + "/" + fileName);
    for (SNewsItem& item : m_items)
        for (SNewsImage& image : item.images)
        {
            if (GetFileName(ResolveImageURL(image.name)) == fileName)
                SetNewsTexture(image, texture);
        }
}

CTexture* CNewsFeed::FindAssetImage(const std::string& name)
{
    if (name.empty() || !m_textures.FindTextureFile(c_newsImageFolder, name, eTextureType::Png, m_fileIO.m_asset))
        return nullptr;
    const STextureEntry* const known = m_textures.GetTexture(name);
    return known ? known->texture.get() : m_textures.AddTexture(c_newsImageFolder, name, name);
}

CTexture* CNewsFeed::RegisterCachedImage(const std::string& path)
{
    const std::string fileName = GetFileName(path);
    const size_t dot = fileName.rfind('.');
    const std::string extension = dot == fileName.npos ? std::string() : fileName.substr(dot + 1);
    return m_textures.CreateTexture(fileName.substr(0, dot), path, TextureFileTypeFromString(extension),
                                    GetDeviceTextureSize(), false, eTextureStorage::Cache);
}

void CNewsFeed::UnloadImages() const
{
    for (const Items* const list : {&m_eventItems, &m_localItems})
        for (const SNewsItem* const item : *list)
            for (const SNewsImage& image : item->images)
            {
                if (image.texture)
                    RenderSystem::UnloadTexture(image.texture->name);
            }
}
