/*
 * Builds popups whose pages lie side by side in a horizontal scroller. Each Init casts its data to
 * the struct it expects, calls CreatePageList and then adds a page for each entry or level; that
 * order matters, because AddPage appends to the m_pages that CreatePageList makes. Track and
 * special mission pages go through AddFramedPage, which puts a thumbnail behind a scroll, while
 * the other pages hand their picture straight to AddPage.
 */
#include "Game/Screens/Generic/Menu/Selection/UnlockPopups.h"

#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/Json/JSONWrapper.h"
#include "Framework/Utilities/Json/Json.h"
#include "Framework/Utilities/Json/PropertyReader.h"
#include "Framework/Utilities/StringHelper.h"
#include "Game/Factories/Rules/ModeFileFactory.h"
#include "Game/Factories/Rules/ModeFileList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"
#include "Game/Objects/UI/ScrollerRows.h"
#include "Game/Objects/UI/Selection/MapSelectInfo.h"

#include <algorithm>

namespace
{

constexpr unsigned int c_textRandomMissionsUnlocked = 136;
constexpr unsigned int c_textUnlockedTitle = 137;
constexpr unsigned int c_textRandomMissionsAbout = 138;
constexpr unsigned int c_textNameUnlocked = 152;
constexpr unsigned int c_textMasteryTitle = 2751;
constexpr unsigned int c_textMasteryLevelUnlocked = 2752;

constexpr float c_unlockPageGap = 10.0f;
constexpr CVec2 c_unlockTitlePlace = {0.0f, -92.0f};
constexpr CVec2 c_unlockDescriptionPlace = {0.0f, 90.0f}; // its top
constexpr float c_unlockDescriptionShare = 0.8f;          // of the screen's width
constexpr float c_unlockFlareScale = 3.2f;
constexpr CVec2 c_unlockThumbnailSize = {180.0f, 130.0f}; // what the scroll leaves free

constexpr CRGBA c_unlockYellow = {255, 204, 0, 255};
constexpr CRGBA c_unlockRed = {249, 96, 80, 255};

// Indexed by a track's DIFFICULTY, so the order has to follow the track groups; AddTrackPage reads
// it only after IsTrackGroup.
constexpr const char* c_groupCapitalsKeys[c_trackGroupCount] = {"LOC_PACK_Beginner_CAPS", "LOC_PACK_Intermediate_CAPS",
                                                                "LOC_PACK_Advanced_CAPS", "LOC_PACK_Expert_CAPS",
                                                                "LOC_PACK_Extreme_CAPS"};

} // namespace

void CPagedUnlockPopup::PreloadAssets()
{
    CBaseUnlockPopup::PreloadAssets();
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "map_select");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_30_black_stroke");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_24_black_stroke");
}

void CPagedUnlockPopup::CreatePageList(unsigned int titleTextId, size_t pages)
{
    // One page has nothing to turn to, so it gets no page buttons.
    if (pages > 1)
        CreatePageButtons();
    CreateTitle(GetText(titleTextId));
    const CVec2 size = GetSeenSize();
    m_pages = new CDynamicScroller(*this, 0.0f, 0.0f, size.x, size.y);
    // With a seen width of 480 the pages are 490 apart: one fills the view and the gap lies
    // outside it.
    m_pages->itemLength = size.x + c_unlockPageGap;
    m_pages->step = {m_pages->itemLength, 0.0f};
    m_pages->limitMode = CDynamicScroller::LIMIT_ITEMS;
    m_pages->snap = m_pages->wheelByItems = true;
    AddPopupObject(m_pages, m_main.get(), 1);
}

// Children go in from back to front: the flare, then the pictures in their given order, then the
// texts. The returned description stays part of the page, for the caller to recolour and not to
// delete.
CTextObject* CPagedUnlockPopup::AddPage(std::initializer_list<CBasePositionableObject*> pictures,
                                        const std::string& title, const CRGBA& titleColour,
                                        const std::string& description)
{
    auto* const page = new CBasePositionableObject;
    CCompoundSprite* const flare = NewLayout(*this, "spinning_flare.json");
    flare->SetAnimationTime(0.0f);
    flare->SetUniformScale(c_unlockFlareScale);
    page->AddChild(flare);
    for (CBasePositionableObject* const picture : pictures)
        page->AddChild(picture);

    AddNode<CTextObject>(*page, c_unlockTitlePlace, fontManager->GetFont("oetztype_30_black_stroke"), title)
        ->SetColour(titleColour);
    auto* const text = AddNode<CTextObject>(*page, c_unlockDescriptionPlace,
                                            fontManager->GetFont("oetztype_24_black_stroke"), description);
    text->SetAlignment(SA_CENTRE, SA_TOP);
    text->SetWrapWidth(GetLayoutSize().x * c_unlockDescriptionShare);
    m_pages->AddItem(new CObjectScrollerItem(page));
    return text;
}

void CMapUnlockPopup::Init(const IScreenData* data)
{
    CBaseUnlockPopup::Init(data);
    const auto* const bundle = dynamic_cast<const SMapUnlockBundleData*>(data);
    // Null or data of another type fails the cast, which leaves the popup without the title and
    // pages made below.
    if (!bundle)
        return;
    CreatePageList(c_textUnlockedTitle, bundle->entries.size());
    for (const SMapUnlockEntry& entry : bundle->entries)
    {
        if (entry.kind == UNLOCK_TRACK)
            AddTrackPage(entry.name);
        else if (entry.kind == UNLOCK_SPECIAL_MISSION)
            AddSpecialMissionPage(entry.name);
        else
            AddRandomMissionsPage();
    }
}

CTextObject* CMapUnlockPopup::AddFramedPage(const char* sheet, const std::string& cell, const std::string& name,
                                            const CRGBA& colour, const std::string& description)
{
    // Requested here and not in PreloadAssets, because the sheet depends on the entries; it has to
    // precede the sprite lookup below.
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    auto* const thumbnail = new CSprite(textureManager->GetSpriteInfoPtr(sheet, cell), false, 0.0f, 0.0f);
    // Each axis is stretched by itself to fill the opening: a cell of 180 by 65 is scaled by 1 and
    // 2. A sprite without width keeps its scale, which avoids a division by zero.
    if (thumbnail->GetWidth() > 0.0f)
        thumbnail->SetScale(c_unlockThumbnailSize.x / thumbnail->GetWidth(),
                            c_unlockThumbnailSize.y / thumbnail->GetHeight());
    return AddPage({thumbnail, NewLayout(*this, "map_unlock_scroll_layout.json")},
                   StringHelper::Format(GetText(c_textNameUnlocked), name), colour, description);
}

void CMapUnlockPopup::AddTrackPage(const std::string& id)
{
    const std::vector<STrack> tracks = m_gameSystems->trackList.GetAllTracks();
    const auto found = std::ranges::find(tracks, id, &STrack::ID);
    const STrack track = found == tracks.end() ? STrack() : *found;
    // A negative difficulty turns into a huge unsigned number here, so the one comparison with the
    // size below rejects it along with those that are too large, and the description stays empty.
    const auto group = static_cast<size_t>(track.DIFFICULTY);
    const std::vector<std::string>& descriptions = m_gameSystems->trackList.GetDifficultyDescriptions();

    CTextObject* const description =
        AddFramedPage("random_mission_map_thumbs", "random_" + id + "_thumb", loc->GetText(track.NAME_LOC_ID),
                      c_BlueText, group < descriptions.size() ? loc->GetText(descriptions[group]) : "");
    // The whole text is made blue first and the group's name white afterwards, over it. The name
    // is looked up in capitals and in the same language, as it has to match words in the
    // description.
    description->SetColour(c_BlueText);
    description->RefreshVertices();
    if (IsTrackGroup(track.DIFFICULTY))
        description->SetSubstringColour(c_White, loc->GetText(c_groupCapitalsKeys[group]));
}

// The mission's file holds text keys rather than texts, so each property that is read goes through
// loc once more.
void CMapUnlockPopup::AddSpecialMissionPage(const std::string& name)
{
    const JsonObject mission =
        CJSONWrapper(fileIO).ReadObject(c_GameModeFolder + ModeFileList::SpecialMissionFile(name), false);
    const auto text = [&](const char* property)
    {
        std::string key;
        GetValueFromObject(&mission, key, property);
        return loc->GetText(key);
    };
    AddFramedPage("special_mission_map_thumbs", "special_" + name + "_thumb", text("qz_title"), c_unlockYellow,
                  text("qz_description"));
}

void CMapUnlockPopup::AddRandomMissionsPage()
{
    AddPage({new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", "random_icon_shared"), false, 0.0f, 0.0f)},
            GetText(c_textRandomMissionsUnlocked), c_unlockRed, GetText(c_textRandomMissionsAbout));
}

void CMasteryUnlockPopup::Init(const IScreenData* data)
{
    CBaseUnlockPopup::Init(data);
    const auto* const levels = dynamic_cast<const SMasteryUnlockData*>(data);
    if (!levels)
        return;
    // From level 2 to level 5 this is three pages, for 3, 4 and 5. Both levels are unsigned, so
    // newLevel must not be below previousLevel, or the difference wraps to a huge count.
    CreatePageList(c_textMasteryTitle, levels->newLevel - levels->previousLevel);
    for (uint32_t level = levels->previousLevel + 1; level <= levels->newLevel; ++level)
    {
        CCompoundSprite* const badge = NewLayout(*this, "mastery_unlock.json");
        if (CAnimationSystem* const animation = badge->GetAnimation())
            animation->Restart();
        // Level 3 reads LOC_MASTERY_LEVEL_3 for its name and LOC_MASTERY_LEVEL_3_UNLOCKED for its
        // description, so a new level needs both keys.
        const std::string name = loc->GetText(StringHelper::Format("LOC_MASTERY_LEVEL_%d", level));
        AddPage({badge}, StringHelper::Format(GetText(c_textMasteryLevelUnlocked), name), c_unlockRed,
                loc->GetText(StringHelper::Format("LOC_MASTERY_LEVEL_%d_UNLOCKED", level)));
    }
}
