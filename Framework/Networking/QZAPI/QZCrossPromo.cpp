/*
 * Works through a chain of downloads, each started by the completion of the one before. The list
 * fills m_pendingApps, RequestNextAppPromo takes one application from it and fetches its file, and
 * that file starts several picture downloads side by side. m_assetsInFlight counts those pictures,
 * and when it reaches zero EndAsset either drops the remaining applications, because a picture was
 * found, or lets the next one have its turn. The chain ends in RequestNextAppPromo with an empty
 * queue, which clears m_busy and sets m_finished.
 */
#include "Framework/Networking/QZAPI/QZCrossPromo.h"

#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/IO/BaseFileIO.h"
#include "Framework/Networking/FileClient/QZFileClient.h"
#include "Framework/Networking/HTTP/HttpRequest.h"
#include "Framework/Networking/QZAPI/QZEndpoints.h"
#include "Framework/Networking/QZAPI/QZManager.h"
#include "Framework/Networking/QZAPI/QZSession.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>

namespace
{

bool HasTag(const std::vector<std::string>& tags, const std::string& tag)
{
    return std::find(tags.begin(), tags.end(), tag) != tags.end();
}

// Counts on the sizes being numbered without gaps, with None directly below the smallest, since
// RequestAsset steps down until it meets None.
eTextureSize GetSmallerSize(eTextureSize size)
{
    return static_cast<eTextureSize>(static_cast<int>(size) - 1);
}

} // namespace

QZCrossPromo::QZCrossPromo(int32_t appID, QZFileClient& files, CBaseFileIO& fileIO, CTextureManager& textures,
                           std::string platformKey)
    : m_appID(appID), m_files(files), m_fileIO(fileIO), m_textures(textures), m_platformKey(std::move(platformKey))
{
}

const SCrossPromotion* QZCrossPromo::FindPromotionByTag(const std::string& tag) const
{
    const auto promotion = std::find_if(m_promotions.begin(), m_promotions.end(),
                                        [&](const SCrossPromotion& candidate) { return HasTag(candidate.tags, tag); });
    // The first match in order of arrival. The pointer stays good while more pictures come in,
    // because push_back on a deque moves no element.
    return promotion == m_promotions.end() ? nullptr : &*promotion;
}

JsonObject QZCrossPromo::ReadCopy(const std::string& folder, const std::string& fileName) const
{
    return CJSONWrapper(&m_fileIO).ReadObject(folder + "/" + fileName, m_fileIO.m_cache);
}

// The list

void QZCrossPromo::Download(const std::string& url)
{
    // Stays true through the whole chain, not just this download.
    m_busy = true;
    const auto completion =
        [this](bool success, const std::string& folder, const std::string& fileName, const QZError* error)
    {
        // A failed list leaves m_finished false, so a caller can tell "ask again" from "nothing
        // more to find".
        m_busy = success && !error;
        if (!m_busy)
            return; // the next settings ask again
        ParsePromoDownload(ReadCopy(folder, fileName));
        RequestNextAppPromo();
    };
    if (m_files.Download(url, completion, SHttpTimeoutOptions(), false))
        return;
    m_busy = false;
    QZLog("Failed to start download for cross promotion file");
}

// The last entries count.
void QZCrossPromo::ParsePromoDownload(const JsonObject& root)
{
    constexpr size_t c_mostApps = 3;
    const uint64_t now = GetUTCTimeMilliseconds();
    m_pendingApps.clear();
    try
    {
        JsonObject promotions;
        JsonArray entries;
        JSON_PropertyReader reader;
        reader.SetObjects(&root);
        reader.GetValue(promotions, "promotions");
        reader.SetObjects(&promotions);
        reader.GetValue(entries, std::to_string(m_appID));
        // Only accepted entries count towards the limit. With applications 10, 11, 12, 13 and 14
        // in the list, where 14 has not started yet, the loop skips 14 and queues 13, 12 and 11,
        // in that order.
        for (auto entry = entries.rbegin(); entry != entries.rend() && m_pendingApps.size() < c_mostApps; ++entry)
        {
            uint64_t startTime = 0;
            int32_t appID = 0;
            reader.SetObjects(entry->get_ptr<const JsonObject*>());
            reader.GetValue(startTime, "startTime");
            if (now < startTime)
                continue;
            reader.GetValue(appID, "appid");
            if (appID != m_appID)
                m_pendingApps.push_back(appID);
        }
    }
    catch (const JSON_PropertyException& failure)
    {
        // Applications queued before the damaged entry stay in the queue and are still tried.
        QZLog("%s", failure.what());
    }
}

// An application

void QZCrossPromo::RequestNextAppPromo()
{
    // Goes round again only when a download could not even be started. Once one has started, its
    // completion carries the chain on, so no second application is asked meanwhile.
    while (!m_pendingApps.empty())
    {
        const int32_t appID = m_pendingApps.front();
        m_pendingApps.pop_front();
        const std::string url = GetQZStaticHost(QZManager::GetInstance().GetSession().GetEnvironment()) + "/appdocs/" +
                                std::to_string(appID) + "/appdocs/cross_promotion";
        const auto completion =
            [this, appID](bool success, const std::string& folder, const std::string& fileName, const QZError* error)
        {
            if (success && !error)
                ParseAppPromoDownload(ReadCopy(folder, fileName), appID);
            else
                RequestNextAppPromo();
        };
        if (m_files.Download(url, completion, SHttpTimeoutOptions(), false))
            return;
    }
    m_busy = false;
    m_finished = true;
}

void QZCrossPromo::ParseAppPromoDownload(const JsonObject& root, int32_t appID)
{
    constexpr int32_t c_mostPictures = 8; // each takes a connection, and the file is not signed
    m_assetsInFlight = 1;                 // this function, so that nothing ends before all were asked for
    try
    {
        JsonObject links;
        JsonArray assets;
        // One record serves all pictures of the application: the number and the store address
        // stay, while tags and address template are read anew for each asset. RequestAsset takes
        // it by value, so a running download keeps its own copy.
        SCrossPromoAssetRequest request = {{}, GetDeviceTextureSize(), {}};
        request.promotion.appID = appID;
        JSON_PropertyReader reader;
        reader.SetObjects(&root);
        reader.GetValue(links, "links");
        reader.SetObjects(&links);
        if (!reader.TryGetValue(request.promotion.storeUrl, m_platformKey))
            reader.TryGetValue(request.promotion.storeUrl, "default");
        reader.SetObjects(&root);
        // Without a store address the array stays empty, no picture is asked for, and EndAsset
        // below moves on to the next application.
        if (!request.promotion.storeUrl.empty())
            reader.GetValue(assets, "assets");
        int32_t asked = 0;
        for (const JsonValue& asset : assets)
        {
            reader.SetObjects(asset.get_ptr<const JsonObject*>());
            reader.GetValue(request.promotion.tags, "tags");
            // Both tags are needed: for application 9 on the platform "win", an asset must carry
            // "win" and "appid-9".
            if (!HasTag(request.promotion.tags, m_platformKey) ||
                !HasTag(request.promotion.tags, "appid-" + std::to_string(m_appID)))
                continue;
            reader.GetValue(request.urlTemplate, "url");
            ++m_assetsInFlight;
            RequestAsset(request);
            if (++asked == c_mostPictures)
                break;
        }
    }
    catch (const JSON_PropertyException& failure)
    {
        QZLog("%s", failure.what());
    }
    // Gives back the function's own count, after an exception too; otherwise the counter would
    // never reach zero and the chain would stop with m_busy still set. With two pictures asked for
    // and none ended yet, it goes from 3 to 2 here.
    EndAsset();
}

// A picture

// Tries the size and all below it.
void QZCrossPromo::RequestAsset(SCrossPromoAssetRequest request)
{
    // The loop steps down when a download does not start; the completion does so when one fails
    // later, by calling this function again with the next smaller size. Either way a picture ends
    // in exactly one EndAsset, here after the last size or in AssetDownloaded.
    for (; request.size != eTextureSize::None; request.size = GetSmallerSize(request.size))
    {
        const std::string url = StringHelper::ReplaceAll(request.urlTemplate, "{{RES}}",
                                                         StringHelper::ToUpper(TextureSizeToString(request.size)));
        const auto completion =
            [this, request](bool success, const std::string& folder, const std::string& fileName, const QZError* error)
        {
            if (success && !error)
                return AssetDownloaded(request, folder, fileName);
            SCrossPromoAssetRequest smaller = request;
            smaller.size = GetSmallerSize(request.size);
            RequestAsset(std::move(smaller));
        };
        if (m_files.Download(url, completion, SHttpTimeoutOptions(), false))
            return;
    }
    EndAsset();
}

void QZCrossPromo::AssetDownloaded(SCrossPromoAssetRequest request, const std::string& folder,
                                   const std::string& fileName)
{
    // "promo.png" gives the texture name "promo" and the extension "png". Without a dot the whole
    // file name becomes the texture name and the extension is empty.
    const size_t dot = fileName.rfind('.');
    const std::string extension = dot == fileName.npos ? std::string() : fileName.substr(dot + 1);
    request.promotion.textureName = fileName.substr(0, dot);
    m_textures.CreateTexture(request.promotion.textureName, folder + "/" + fileName,
                             TextureFileTypeFromString(extension), request.size, false, eTextureStorage::Cache);
    // Comes after CreateTexture, so FindPromotionByTag can't return a picture whose texture has
    // not been created. It must also precede EndAsset, which looks at m_promotions to decide
    // whether to go on.
    m_promotions.push_back(std::move(request.promotion));
    EndAsset();
}

void QZCrossPromo::EndAsset()
{
    if (--m_assetsInFlight > 0)
        return;
    // The first application with a picture wins: with the queue emptied, RequestNextAppPromo
    // finishes at once instead of asking the next.
    if (!m_promotions.empty())
        m_pendingApps.clear();
    RequestNextAppPromo();
}
