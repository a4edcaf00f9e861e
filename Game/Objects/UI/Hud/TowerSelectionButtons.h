#pragma once

#include "Framework/Graphics/Widgets/BaseScrollerItem.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CCompoundSprite;
class CFont;
class CSprite;
class CTextObject;
struct CGameSystemPointers;
struct SSpriteInfo;

enum class eTowerButtonState : int32_t
{
    Available = 0,
    CannotAfford = 1,
    NotAllowed = 2,
    Locked = 3,
    Unset = 4
};

// One tower or agent in a bar: its icon on a box, with a cross or a padlock, and how many free ones the player has. The
// bar decides the state; the button counts for itself.
class CTowerSelectionButtons : public CBaseScrollerItem
{
public:
    // An empty place in a list.
    CTowerSelectionButtons() = default;
    // Cells, badge and font may be null. The badge becomes a child.
    CTowerSelectionButtons(uint64_t towerType, SSpriteInfo* iconCell, SSpriteInfo* boxCell, std::string towerName,
                           std::string iconName, CBasePositionableObject* badge, CGameSystemPointers* systems,
                           const std::shared_ptr<CFont>& font);
    ~CTowerSelectionButtons() override;

    void Draw(bool drawChildren) override;
    // The counts alone. Their letters lie on another sheet, so a bar draws them after all its buttons.
    void DrawOverlay();
    void Process(const SGameTime& time) override;
    void UpdateTouch(const SGameTime& time, const CVec2& point) override;

    void SetState(eTowerButtonState state);
    eTowerButtonState GetState() const { return m_state; }

    // The icon is away while the player carries its tower.
    void HideIcon();
    void RevealIcon(bool popIn);
    bool IsIconShown() const;
    const CSprite* GetIcon() const { return m_icon; }

    // Both are 0 in a daily challenge.
    uint32_t GetProfileInventoryCount() const;
    uint32_t GetGameInventoryCount() const;

    // The mark of a tower that the running event asks for. Show puts it there at once.
    void PlayPreferredIn();
    void PlayPreferredOut();
    void ShowPreferredIn();
    bool IsPreferredShown() const;

    const uint64_t towerType = 0;
    const std::string towerName;
    const std::string iconName;
    bool showBox = true;
    bool autoPlace = false; // an agent that needs no place: a tap uses it

private:
    struct SCount
    {
        void Show(uint32_t count);

        CTextObject* text = nullptr;
        uint32_t shown = 0;
    };

    CSprite* AddMark(const char* cell);
    CCompoundSprite* AddPreferredMarker(const char* file);
    void CreateCounts(const std::shared_ptr<CFont>& font);
    bool HasInventories() const;
    SSpriteInfo* GetGreyedIcon();

    CGameSystemPointers* m_systems = nullptr;
    eTowerButtonState m_state = eTowerButtonState::Locked;
    CSprite* m_box = nullptr;
    CSprite* m_icon = nullptr;
    CSprite* m_unavailableCross = nullptr;
    CSprite* m_lockedMark = nullptr;
    CBasePositionableObject* m_badge = nullptr;
    CCompoundSprite* m_preferredIn = nullptr;
    CCompoundSprite* m_preferredOut = nullptr;
    SCount m_profileCount;
    SCount m_gameCount;
    SSpriteInfo* m_normalIcon = nullptr;
    SSpriteInfo* m_greyedIcon = nullptr; // looked up when it is first needed: agents have none
    TransitionSlot m_pop;
};
