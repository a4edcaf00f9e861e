#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/UI/Selection/TrackProgress.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <functional>

class CColouredButton;
class CCompoundSprite;
class CFont;
class CSprite;
class CSpriteButton;
class CTextObject;

// Slides out from the left edge at a press on its tab, and sums up the medals of each group of tracks: on one page as
// percentages, on the other medal by medal. A button in each row leads to that group.
class CStatsPanel : public IButtonDelegate
{
public:
    CStatsPanel(CGameSystemPointers* systems, const CTrackList& list, std::function<void(int32_t)> jumpToDifficulty);

    void Refresh(const CardCounts& counts, bool mastery);
    void HandleInput(const SGameTime& time);
    void Process(const SGameTime& time);
    void Draw() { m_root->Draw(true); }
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void SetOpen(bool open);
    bool IsOpen() const { return m_open; }
    void TogglePage();
    bool Contains(CVec2 screenPoint) const;
    const CBasePositionableObject& GetRoot() const { return *m_root; }

private:
    static constexpr size_t c_medalColumns = 4;

    struct SRow
    {
        CTextObject* title = nullptr;
        CSpriteButton* jumpButton = nullptr;
        std::array<CSprite*, c_medalColumns> icons = {};
        std::array<CTextObject*, c_medalColumns> counts = {};
    };

    CSpriteButton* AddArrow(CBasePositionableObject& parent, const char* name, CVec2 place);
    CTextObject* AddText(CBasePositionableObject& parent, const char* font, CVec2 place, const CRGBA& colour,
                         SPRITE_ALIGNMENT alignment);
    SRow CreateRow(float y, const CRGBA& colour);

    CGameSystemPointers* m_systems;
    std::function<void(int32_t)> m_jumpToDifficulty;
    OwnedTree<> m_root;
    CCompoundSprite* m_background;
    CColouredButton* m_statsButton;
    CBasePositionableObject* m_content; // fades in as the panel opens
    CBasePositionableObject* m_percentPage;
    CBasePositionableObject* m_medalsPage;
    CSpriteButton* m_leftButton;
    CSpriteButton* m_rightButton;
    std::array<SRow, c_trackGroupCount> m_rows;
    bool m_open = false;
    float m_openAmount = 0.0f;
    float m_lastAlpha = -1.0f;
};
