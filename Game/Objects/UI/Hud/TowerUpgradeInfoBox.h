#pragma once

#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CCompoundSprite;
class CTextObject;
struct CGameSystemPointers;

// A sheet with one text that slides out from behind an upgrade path, as far as the text needs, and back. A slide that
// is reversed half-way goes on from where the sheet is.
class CTowerUpgradeInfoBox : public CBasePositionableObject
{
public:
    enum eSlideState
    {
        HIDDEN,
        SLIDING_IN, // into sight
        SHOWN,
        SLIDING_OUT
    };
    static constexpr float c_never = -1.0f;

    // `slide` is the direction into sight. `textAtMargin` counts for a slide to the side: else the text follows the
    // sheet's far edge.
    CTowerUpgradeInfoBox(float extent, CGameSystemPointers* systems, CVec2 slide, bool textAtMargin);
    ~CTowerUpgradeInfoBox() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;

    void SetTextKey(const std::string& key);
    void SetMargins(float x, float y);
    void SetExtent(float extent);
    float GetExtent() const { return m_extent; }
    // The extent that its own text needs.
    float MeasureExtent() const;

    void SlideIn(float autoHideSeconds = c_never);
    void SlideOut();
    eSlideState GetSlideState() const { return m_slideState; }
    bool IsOpen() const { return m_slideState == SLIDING_IN || m_slideState == SHOWN; }
    CVec2 GetPanelOffset() const;

private:
    void Relayout();
    void WrapToFitHeight();
    void StartSlide(eSlideState state);

    CGameSystemPointers* m_systems;
    CCompoundSprite* m_panel;
    CTextObject* m_label;
    std::string m_textKey;
    CVec2 m_margin = {18.0f, 10.0f};
    CVec2 m_slide;
    bool m_textAtMargin;
    float m_extent;
    float m_autoHideTime = c_never;
    eSlideState m_slideState = HIDDEN;
    TransitionSlot m_slideTransition; // 0 hidden, 1 shown
};
