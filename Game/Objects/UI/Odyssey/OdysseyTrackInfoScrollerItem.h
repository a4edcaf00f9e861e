#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"

#include <array>
#include <memory>
#include <string>

class CBuildingName;
class CCompoundSprite;
class CFont;
class CSprite;
struct IBasePointers;

// An island of a trek's path. It lies above or below the middle of its row, and the wake leads on to the next.
class COdysseyTrackInfoScrollerItem : public CBaseScrollerItem
{
public:
    // Of a track; it takes the thumbnail.
    COdysseyTrackInfoScrollerItem(const IBasePointers& services, CSprite* thumbnail, CVec2 contentOffset);
    // Of the medal.
    COdysseyTrackInfoScrollerItem(const IBasePointers& services, const std::string& layoutFile, CVec2 contentOffset);
    ~COdysseyTrackInfoScrollerItem() override { DeleteChildren(); }

    // All but the labels, which no neighbour may cover.
    void Draw(bool drawChildren) override;
    void DrawLabels();
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override { m_mainSprite = nullptr; }

    // Once, when all islands are in their scroller and before anything else.
    void BuildVisuals(int islandCount);
    // They show with the arrival.
    void SetUpperLabel(const std::shared_ptr<CFont>& font, const std::string& text);
    void SetLowerLabel(const std::shared_ptr<CFont>& font, const std::string& text);
    void PlayArrival(bool animateShipArrival);
    // Only the medal has such an animation.
    void FinishIslandAnimation(bool immediate);
    // The ship sails, or the medal has not risen half way.
    bool IsAnimating() const;
    // Not on the open sea across the row; y counts from the row's middle.
    bool IsOnItsSide(float y) const { return y * m_content->GetY() > 0.0f; }

    bool isCurrent = false;
    bool isCompleted = false;
    bool clipToScroller = true;

private:
    void SetLabel(CBuildingName*& label, float y, const std::shared_ptr<CFont>& font, const std::string& text);
    void BuildIsland(bool isLastMap);
    void BuildShip(float sideY);
    bool IsDrawn() const { return inView && m_mainSprite && m_ship; }
    bool Glows() const { return isCurrent && !IsAnimating(); }

    const IBasePointers& m_services;
    CBasePositionableObject* const m_content; // all the others hang below it
    CSprite* m_mainSprite = nullptr;          // the thumbnail or the medal; null once the children are gone
    CCompoundSprite* m_medalCompound = nullptr;
    CSprite* m_islandBase = nullptr;
    CCompoundSprite* m_trail = nullptr;
    CCompoundSprite* m_ship = nullptr;
    CCompoundSprite* m_glow = nullptr;
    CSprite* m_tick = nullptr;
    std::array<CBuildingName*, 2> m_labels = {}; // the upper one first
    bool m_arrivalStarted = false;
};
