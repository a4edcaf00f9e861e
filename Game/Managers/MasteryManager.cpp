#include "Game/Managers/MasteryManager.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/DefinitionReading.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"

namespace
{

constexpr int c_medalledTracksForMastery = 56;
constexpr int c_masteredTracksByGroup[CMasteryManager::c_topLevel] = {17, 13, 14, 9, 3};
constexpr int32_t c_masteryMedals = MEDAL_BRONZE | MEDAL_SILVER | MEDAL_GOLD | MEDAL_DOROVEDIDI | MEDAL_REVERSE;

} // namespace

bool CMasteryManager::CanReachMasteryLevel(uint32_t level) const
{
    const CPlayerProfileV1& profile = *m_systems.profile;
    if (level == 0 || level > c_topLevel || level - 1 > profile.Mastery.UnlockedLevel)
        return false;
    const auto group = static_cast<int32_t>(level - 1);
    int medalled = 0;
    int mastered = 0;
    for (const STrack& track : m_systems.trackList.GetAllTracks())
    {
        const int32_t medals = profile.GetMapMedalMask(track.ID);
        medalled += medals != 0;
        mastered += track.DIFFICULTY == group && (medals & c_masteryMedals) == c_masteryMedals;
    }
    return medalled >= c_medalledTracksForMastery && mastered >= c_masteredTracksByGroup[group];
}

bool CMasteryManager::CheckMasteryLevelUp()
{
    uint32_t& level = m_systems.profile->Mastery.UnlockedLevel;
    const uint32_t before = level;
    while (CanReachMasteryLevel(level + 1))
        ++level;
    if (level == before)
        return false;
    ResetLabItemActivity();
    m_systems.profile->Save(m_systems.fileIO);
    return true;
}

void CMasteryManager::ResetLabItemActivity()
{
    constexpr const char* c_labShopFile = "Assets/JSON/ScreenDefinitions/MainMenu/LabShop.json";
    CPlayerProfileV1& profile = *m_systems.profile;
    try
    {
        const JsonObject file = CJSONWrapper(m_systems.fileIO).ReadObject(c_labShopFile, false);
        for (const JsonValue& item : RequireArray(ReaderOf(file), "LabItems"))
        {
            std::string type;
            JSON_PropertyReader{.baseObject = item.get_ptr<const JsonObject*>()}.GetValue(type, "Type");
            if (profile.GetLabEntry(type) <= 0.0f || profile.HasLabItem(type))
                continue;
            profile.SetLabItem(type, true);
            m_systems.towerFactory->needsRefresh = true;
        }
    }
    catch (const std::exception& failure)
    {
        QZLog("%s: %s", c_labShopFile, failure.what());
    }
}

SSpriteInfo* CMasteryManager::GetMasteryBadgeSprite(uint32_t level) const
{
    if (level == 0 || level > c_topLevel)
        return nullptr;
    return m_systems.textureManager->GetSpriteInfoPtr("shared_sheet", "mastery_badge");
}
