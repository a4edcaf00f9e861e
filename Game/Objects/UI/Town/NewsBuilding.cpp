/*
 * Cycles a board through the feed's pictures with a short fade between them, and counts the items
 * that have not had their turn. The picture on display is m_nextImage; when its time is up it
 * becomes m_currentImage, PrepareNextImage adds a transparent follower, and that fades in until
 * DropCurrentImage removes the old one. One timer drives this, positive on display and negative
 * during the fade. News that arrive later wait in m_arrivedItems until no fade is running.
 */
#include "Game/Objects/UI/Town/NewsBuilding.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/Logger.h"
#include "Game/Factories/ProjectileSkinDataList.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/SpecialEvents/BossManager.h"
#include "Game/Managers/SpecialEvents/SpecialsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Town/NewSashNotification.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr float c_newsDisplaySeconds = 3.0f;
constexpr float c_newsBlendSeconds = 0.25f;
constexpr CVec2 c_newsPicturePlace = {-3.5f, -36.5f};
constexpr float c_newsPictureScale = 0.5f;
constexpr CVec2 c_newsDotPlace = {73.0f, -88.0f};

CTexture* GetPictureTexture(const CSprite* picture)
{
    return picture ? picture->GetSpriteInfo()->texture : nullptr;
}

// No picture counts as not loaded, which also holds the rotation while there is nothing to show
// next.
bool IsPictureLoaded(const CSprite* picture)
{
    return picture && GetPictureTexture(picture)->state == eTextureState::Ready;
}

// Items are compared by address, so the same text in two items makes two entries.
bool ListsItem(const CNewsFeed::Items& items, const SNewsItem* item)
{
    return std::ranges::find(items, item) != items.end();
}

bool BelongsToEvent(const SNewsItem& item)
{
    return !item.eventId.empty() && !item.eventType.empty();
}

bool IsLocalFeedKey(const std::string& text)
{
    return text.find("LOC_LOCAL_FEED_") != text.npos;
}

} // namespace

CNewsBuilding::CNewsBuilding(CInput* input, const std::string& name, SCompoundSprite* definition,
                             CGameSystemPointers* systems)
    : CCompoundSpriteButton(input, name, false, {}, definition), m_systems(systems), m_newsFeed(*systems->newsFeed),
      m_rotationTimer(c_newsDisplaySeconds)
{
    m_newsItems = SelectForThePlayer(m_newsFeed.HasEventNews() ? m_newsFeed.GetAllItems() : m_newsFeed.GetLocalItems());
    // Without event news the board starts on the local items and waits for one delivery from the
    // feed.
    if (!m_newsFeed.HasEventNews())
        m_newsFeed.AddListener(this);
    // The first picture has nothing to fade from, so it is opaque at once. The dot does not exist
    // yet, which MarkItemShown allows for.
    PrepareNextImage();
    if (m_nextImage)
        m_nextImage->SetAlpha(1.0f);

    const std::shared_ptr<CFont> font = systems->fontManager->GetFont("oetztype_30_black_stroke");
    if (!font)
    {
        QZLog("!!! oetztype_30_black_stroke used on newsbuilding notification is missing");
        return;
    }
    m_notificationDot = AddNode<CNotificationDot>(
        *this, c_newsDotPlace.x, c_newsDotPlace.y,
        systems->textureManager->GetSpriteInfoPtr("shared_sheet", "notification_icon_shared"), font);
    m_notificationDot->SetVisible(false);
}

CNewsBuilding::~CNewsBuilding()
{
    // The order matters: first no more news can reach a board that is being torn down, then the
    // sprites go, and only then the feed's images, whose sprite infos those sprites were made
    // with.
    m_newsFeed.RemoveListener(this);
    DeleteChildren();
    m_newsFeed.UnloadImages();
}

void CNewsBuilding::OnDeleteChildren()
{
    m_notificationDot = nullptr;
    m_currentImage = m_nextImage = nullptr;
    CCompoundSprite::OnDeleteChildren();
}

// A boss visits nobody below his rank.
CNewsFeed::Items CNewsBuilding::SelectForThePlayer(CNewsFeed::Items items) const
{
    if (m_systems->profile->Rank < CBossManager::c_unlockRank)
        std::erase_if(items,
                      [](const SNewsItem* item) { return item->eventType == CPWARSpecialEvents::BossEvent::c_type; });
    return items;
}

void CNewsBuilding::NewsReceived()
{
    m_arrivedItems = SelectForThePlayer(m_newsFeed.GetAllItems());
    // What is already in the rotation is taken out, or it would come round twice. The rest is not
    // added here, since a fade may be running; UpdateNewsRotation does that.
    std::erase_if(m_arrivedItems, [this](const SNewsItem* item) { return ListsItem(m_newsItems, item); });
    m_newsFeed.RemoveListener(this);
}

// News of a sale count only while a skin is on sale.
bool CNewsBuilding::IsPassedOver(const SNewsItem& item) const
{
    if (item.URL != "UpgradeShop" || !BelongsToEvent(item))
        return false;
    const std::optional<SSpecial> sale = CSpecialsManager::GetInstance().FindSpecial(SPECIAL_IAP_SALE);
    const auto isSkin = [this](const std::string& product) { return m_systems->projectileSkins->HasInfo(product); };
    // One skin among the sale's products is enough to keep the item. A sale with an empty list has
    // none, so its news are passed over.
    return !sale || std::ranges::none_of(sale->ids, isSkin);
}

// Marks the outgoing item as shown, then looks for the next one with a usable picture. Each item
// tried goes to the back: A B C becomes B C A after A. The attempts are limited to the size of the
// list, so it ends with m_nextImage still null if no item will do.
void CNewsBuilding::PrepareNextImage()
{
    MarkItemShown(m_currentItem);
    for (size_t attempt = 0; !m_nextImage && attempt < m_newsItems.size(); ++attempt)
    {
        m_currentItem = m_newsItems.front();
        std::ranges::rotate(m_newsItems, m_newsItems.begin() + 1);
        if (IsPassedOver(*m_currentItem) || m_currentItem->images.empty() || !m_currentItem->images[0].spriteInfo)
            continue;
        const SNewsImage& image = m_currentItem->images[0];
        RenderSystem::LoadTexture(image.texture->name);
        m_nextImage =
            AddNode<CSprite>(*this, image.spriteInfo.get(), false, c_newsPicturePlace.x, c_newsPicturePlace.y);
        m_nextImage->SetScale(c_newsPictureScale, c_newsPictureScale);
        // Transparent until the fade raises it; a caller that wants no fade sets the alpha to 1
        // itself.
        m_nextImage->SetAlpha(0.0f);
    }
}

// An item counts as shown when it gives way, not when it appears. With three items the dot
// therefore stays hidden during the first, and shows 2 once the second begins to fade in.
void CNewsBuilding::MarkItemShown(SNewsItem* item)
{
    if (!item)
        return;
    if (!ListsItem(m_shownItems, item))
        m_shownItems.push_back(item);
    // Counted afresh rather than lowered by one, because arrived items may have joined the list
    // since the last call.
    m_unseenCount = static_cast<int>(
        std::ranges::count_if(m_newsItems, [this](const SNewsItem* other) { return !ListsItem(m_shownItems, other); }));
    if (!m_notificationDot)
        return;
    m_notificationDot->SetVisible(m_unseenCount > 0);
    m_notificationDot->SetCount(m_unseenCount);
}

void CNewsBuilding::UpdateNewsRotation(float frameTime)
{
    // After a change of language the old town goes last, and takes the new one's picture along.
    if (const CTexture* const texture = GetPictureTexture(m_nextImage);
        texture && texture->state == eTextureState::Cancelled)
        RenderSystem::LoadTexture(texture->name);
    // The timer stands still until the next picture has loaded, so the old one is not dropped for
    // a blank. A single item has nothing to change to and stays.
    if (m_newsItems.size() > 1 && IsPictureLoaded(m_nextImage))
    {
        // Taken before the timer moves, so that the change comes first even if one long frame
        // jumps past the whole fade. The test of m_currentImage keeps a timer of exactly 0 from
        // starting a second change.
        const bool wasOnDisplay = m_rotationTimer >= 0.0f && !m_currentImage;
        m_rotationTimer -= frameTime;
        if (wasOnDisplay && m_rotationTimer <= 0.0f)
        {
            m_currentImage = std::exchange(m_nextImage, nullptr);
            PrepareNextImage();
            if (!m_nextImage) // the only picture was of a sale, which has ended: the board waits empty for news
            {
                DropCurrentImage();
                m_rotationTimer = c_newsDisplaySeconds;
            }
        }
        else if (m_rotationTimer < -c_newsBlendSeconds)
        {
            DropCurrentImage();
            m_nextImage->SetAlpha(1.0f);
            // A full display time again; what the fade ran over is not carried along.
            m_rotationTimer = c_newsDisplaySeconds;
        }
        else if (m_rotationTimer < 0.0f)
            m_nextImage->SetAlpha(-m_rotationTimer / c_newsBlendSeconds);
    }
    // News join only outside a fade, and also when the list has been empty or too short to rotate,
    // hence not inside the block above.
    if (m_rotationTimer <= 0.0f || m_arrivedItems.empty())
        return;
    // In front, so that they are next; the picture on display still has its full time.
    m_newsItems.insert(m_newsItems.begin(), m_arrivedItems.begin(), m_arrivedItems.end());
    m_arrivedItems.clear();
    if (!m_nextImage) // nothing has rotated so far
    {
        PrepareNextImage();
        if (m_nextImage)
            m_nextImage->SetAlpha(1.0f);
    }
}

// The only picture of a feed follows itself.
void CNewsBuilding::DropCurrentImage()
{
    // The texture is unloaded only if the incoming picture does not use it too, or that one would
    // go blank.
    if (const CTexture* const texture = GetPictureTexture(m_currentImage);
        texture && texture != GetPictureTexture(m_nextImage))
        RenderSystem::UnloadTexture(texture->name);
    delete std::exchange(m_currentImage, nullptr);
}

void CNewsBuilding::Process(const SGameTime& time)
{
    CCompoundSprite::Process(time);
    UpdateNewsRotation(time.frameTime);
}

void CNewsBuilding::ProcessTree(const SGameTime& time)
{
    CCompoundSprite::ProcessTree(time);
    UpdateNewsRotation(time.frameTime);
}

// The pictures are the last children, so they lie on top of the board.
void CNewsBuilding::Draw(bool drawChildren)
{
    // Decided at each draw, so a picture appears as soon as its texture is ready and hides if it
    // is lost.
    for (CSprite* const picture : {m_currentImage, m_nextImage})
    {
        if (picture)
            picture->SetVisible(IsPictureLoaded(picture));
    }
    CCompoundSprite::Draw(drawChildren);
}

std::string CNewsBuilding::Localise(const std::string& text) const
{
    return IsLocalFeedKey(text) ? m_systems->loc->GetText(text) : text;
}

std::optional<CMoreGamesData> CNewsBuilding::CreateMoreGamesData() const
{
    if (!m_currentItem)
        return std::nullopt;
    CLoc& loc = *m_systems->loc;
    std::string text = m_currentItem->Text;
    // The longer text is chosen by its key, before the lookup: in English, a key with "_long"
    // added is used if it exists, otherwise the plain one. Text that is no local key passes
    // through unchanged.
    if (IsLocalFeedKey(text) && loc.GetCurrentLanguage()->code == "en" && loc.HasText(text + "_long"))
        text += "_long";
    return CMoreGamesData(Localise(m_currentItem->Title), Localise(text), Localise(m_currentItem->URL),
                          m_currentItem->ImageContent);
}

bool CNewsBuilding::HasNewsItem() const
{
    return m_currentItem && BelongsToEvent(*m_currentItem);
}

std::string CNewsBuilding::GetNewsTitle() const
{
    return m_currentItem ? m_currentItem->eventId : "";
}

std::string CNewsBuilding::GetNewsText() const
{
    return m_currentItem ? m_currentItem->eventType : "";
}
