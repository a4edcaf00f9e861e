#pragma once

#include "Framework/Graphics/Widgets/CompoundSpriteButton.h"
#include "Game/Managers/NewsFeed.h"
#include "Game/Objects/UI/Town/MoreGamesData.h"

#include <optional>

class CNotificationDot;
struct CGameSystemPointers;

// The town's notice board. It shows the pictures of the news in turn, and counts those that it has not shown yet.
class CNewsBuilding : public CCompoundSpriteButton, public INewsReceivedEvent
{
public:
    CNewsBuilding(CInput* input, const std::string& name, SCompoundSprite* definition, CGameSystemPointers* systems);
    ~CNewsBuilding() override;

    // All of the item on display.
    std::optional<CMoreGamesData> CreateMoreGamesData() const;
    bool HasNewsItem() const;         // it belongs to an event
    std::string GetNewsTitle() const; // the event's id
    std::string GetNewsText() const;  // its type
    int GetUnseenCount() const { return m_unseenCount; }

    void NewsReceived() override;
    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override;
    void OnDeleteChildren() override;

private:
    CNewsFeed::Items SelectForThePlayer(CNewsFeed::Items items) const;
    bool IsPassedOver(const SNewsItem& item) const;
    void PrepareNextImage();
    void MarkItemShown(SNewsItem* item);
    void UpdateNewsRotation(float frameTime);
    void DropCurrentImage();
    std::string Localise(const std::string& text) const;

    CGameSystemPointers* m_systems;
    CNewsFeed& m_newsFeed;
    CNotificationDot* m_notificationDot = nullptr; // these are children
    CSprite* m_currentImage = nullptr;             // on its way out
    CSprite* m_nextImage = nullptr;                // on display, or on its way in
    float m_rotationTimer;                         // seconds; negative during a blend
    SNewsItem* m_currentItem = nullptr;
    CNewsFeed::Items m_newsItems; // the front one is next
    CNewsFeed::Items m_arrivedItems;
    CNewsFeed::Items m_shownItems;
    int m_unseenCount = 0;
};
