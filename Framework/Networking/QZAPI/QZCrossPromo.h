#pragma once

#include "Framework/Utilities/Json/JsonFwd.h"

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

class CBaseFileIO;
class CTextureManager;
class QZFileClient;
enum class eTextureSize : int;

// A picture that advertises another application, and where it leads.
struct SCrossPromotion
{
    int32_t appID = 0;
    std::string textureName;
    std::string storeUrl;
    std::vector<std::string> tags;
};

// Finds out which other application to advertise, and fetches its pictures. One thing at a time: a list names up to
// three applications, each has a file with links and pictures, and the first that has a picture for us wins:
//
//     {"promotions": {"9": [{"startTime": 0, "appid": 10}]}}
//     {"links": {"default": "https://host/10"},
//      "assets": [{"tags": ["win", "appid-9", "landscape"], "url": "https://host/images/promo_{{RES}}.png"}]}
//
// Main thread only.
class QZCrossPromo
{
public:
    // `platformKey`: our platform in links and tags.
    QZCrossPromo(int32_t appID, QZFileClient& files, CBaseFileIO& fileIO, CTextureManager& textures,
                 std::string platformKey);

    // The address of the list.
    void Download(const std::string& url);
    bool IsBusy() const { return m_busy; }
    bool IsFinished() const { return m_finished; } // there is nothing more to find

    // Null when there is none (yet).
    const SCrossPromotion* FindPromotionByTag(const std::string& tag) const;

private:
    struct SCrossPromoAssetRequest
    {
        std::string urlTemplate; // {{RES}} stands for the size
        eTextureSize size;
        SCrossPromotion promotion;
    };

    JsonObject ReadCopy(const std::string& folder, const std::string& fileName) const;
    void ParsePromoDownload(const JsonObject& root);
    void RequestNextAppPromo();
    void ParseAppPromoDownload(const JsonObject& root, int32_t appID);
    void RequestAsset(SCrossPromoAssetRequest request);
    void AssetDownloaded(SCrossPromoAssetRequest request, const std::string& folder, const std::string& fileName);
    void EndAsset();

    const int32_t m_appID;
    QZFileClient& m_files;
    CBaseFileIO& m_fileIO;
    CTextureManager& m_textures;
    const std::string m_platformKey;
    bool m_busy = false;
    bool m_finished = false;
    std::deque<int32_t> m_pendingApps;
    int32_t m_assetsInFlight = 0;
    std::deque<SCrossPromotion> m_promotions; // its records stay where they are
};
