#pragma once

#include "Framework/Graphics/Widgets/ButtonDelegate.h"
#include "Game/Objects/UI/MainButton.h"
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class CBuildingName;
class CColouredQuad;

// Where a popup puts its texts and its rows of buttons, from the middle of the screen.
struct SPopupLayout
{
    CVec2 title = {0.0f, -142.0f};
    CVec2 body = {0.0f, -14.0f};
    float bodyWrapWidth = 300.0f;
    float bodyScale = 1.0f;
    SPRITE_ALIGNMENT bodyAlignment = SA_CENTRE;
    float x = 0.0f; // the middle of all rows
    float y = 0.0f;
    float cellWidth = 150.0f;
    float cellHeight = 70.0f;
    int perRow = 3;
};

// The base of every popup. It dims what lies behind, and shows three layers, each centred on the screen: a background,
// the content, and an overlay for what stands at the edges.
//
// What is put into one of its animation groups grows in group by group when the popup opens, and shrinks when it closes
// or when its buttons hide to make room for another popup. It takes input only while it is open and at rest.
//
//     opening -> open -> closing -> closed       ClosePopup: the parent hears ScreenClosed(name, false)
//                   \-> hiding -> closed         HidePopup: the parent hears ScreenClosed(name, true)
//                   \-> hiding buttons -> open   HideAllButtons, until ShowAllButtons
class CPopupScreenBase : public CPlimbsBaseScreen, public IButtonDelegate
{
public:
    enum ePopupState
    {
        POPUP_CLOSED = 0,
        POPUP_OPENING = 1,
        POPUP_OPEN = 2,
        POPUP_HIDING = 3,
        POPUP_CLOSING = 4,
        POPUP_HIDING_BUTTONS = 5,
        POPUP_HIDDEN = 6
    };

    enum eCorner
    {
        POPUP_TOP_LEFT = 0,
        POPUP_TOP_RIGHT = 1,
        POPUP_BOTTOM_LEFT = 2,
        POPUP_BOTTOM_RIGHT = 3
    };

    enum eFlip
    {
        FLIP_HORIZONTAL = 1,
        FLIP_VERTICAL = 2
    };

    static constexpr int c_animationGroups = 5;

    CPopupScreenBase(CGameSystemPointers* systems, const std::string& name);
    ~CPopupScreenBase() override;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Activate() override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ProcessInput(const SGameTime& time) override;
    void Draw() override;
    void ScreenSizeChanged() override;
    void BackButtonPressed() override;
    // Shows the buttons again after a child has closed; one that hid itself will say what comes next.
    void ScreenClosed(SScreenClosed closed) override;
    // The navigation button closes the popup.
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    virtual void SetPopupState(ePopupState state);
    ePopupState GetPopupState() const { return m_popupState; }
    // These three work only while the popup is open; otherwise they log and do nothing.
    void ClosePopup();
    void HidePopup();
    void HideAllButtons(std::function<void(int)> done);
    void ShowAllButtons();

    // In the overlay it stays in front of all content.
    void CreateTitle(const std::string& text, bool inOverlay = false);
    // A wooden board behind title, text and buttons, which are laid out on it; the navigation button sits on its
    // corner. It may lie higher than the middle.
    void CreateBoard(float y = 0.0f, const std::string& cell = "newshared_board");
    // A board of 380 x 280 in the middle, with the title on a banner across its upper edge.
    void CreateLargeBoard(const std::string& title, const std::string& bannerCell = "newshared_banner_blue",
                          CVec2 scale = {1.0f, 1.0f});
    CTextObject* CreateBodyText(const std::string& text, const CRGBA& colour = c_White);
    // A sticker that says by how much the running special multiplies the money earned. The caller owns the tree.
    CSprite* CreateMultiplierBadge(float x, float y);
    // The button that the back key presses; "" is "Close".
    CSpriteButton* AddNavButton(const std::string& name = "", bool back = false);
    // A question mark beside the navigation button.
    CSpriteButton* CreateOverlaySpriteButton(IButtonDelegate* delegate, const std::string& name);
    using IButtonDelegate::AddButton;
    // Each comes with a hidden padlock: ShowOverlay(OVERLAY_LOCK, true).
    virtual CMainButton* AddButton(const std::string& name, const std::string& buttonCell, const std::string& iconCell,
                                   const std::string& label, CVec2 position);
    virtual CMainButton* AddButtonAlt(CBasePositionableObject* parent, const std::string& name,
                                      const std::string& buttonCell, const std::string& iconCell,
                                      const std::string& label, CVec2 position);
    // Puts the buttons that hang under the parent into rows around (x, y). The main root stands for its button parent
    // too.
    void LayoutButtons(CBasePositionableObject* parent, float x, float y, float cellWidth, float cellHeight,
                       int perRow);
    void LayoutButtons();

    void AddPopupObject(CBasePositionableObject* object, CBasePositionableObject* parent, int group);
    void RemovePopupObject(CBasePositionableObject* object); // gives it back
    void AddToAnimationGroup(CBasePositionableObject* object, int group);
    void SetBackgroundCornerSprite(const std::string& sheet, const std::string& cell, eCorner corner, float scaleX,
                                   float scaleY, int flips);
    void SetOverlayCornerSprite(const std::string& sheet, const std::string& cell, eCorner corner, float scaleX,
                                float scaleY, int flips);

    // It stands on the dimmed screen behind, not on a board.
    bool HasBareTitle() const { return m_title && !m_standsOnBoard && m_dimming == 1.0f; }
    CBasePositionableObject* GetMainRoot() const { return m_main.get(); }

    static int s_openPopups; // whoever starts a game sets it to 0

protected:
    struct SAnimationGroup
    {
        float delay = -1.0f; // seconds before it grows; negative: none
        bool grows = true;
        bool shrinks = true;
    };

    // The popup has closed and is about to go; its buttons are still there.
    virtual void OnClosed() {}
    std::string GetText(unsigned int id) const;
    CBuildingName* GetTitle() const { return m_title; } // null without one
    // For popups that clear m_drawOverlay to draw something of their own below it.
    void DrawOverlay() { m_overlay->Draw(true); }
    // Instead of Draw, for a popup that steps back behind another.
    void DrawDimming();

    std::unique_ptr<CBasePositionableObject> m_background;
    std::unique_ptr<CBasePositionableObject> m_main;
    std::unique_ptr<CBasePositionableObject> m_overlay;
    CBasePositionableObject* m_buttonParent = nullptr;                     // below the main root
    std::vector<CTrackedPointer<CBasePositionableObject>> m_layoutObjects; // what LayoutButtons places
    CBaseButton* m_backButton = nullptr;                                   // what the back key presses
    std::shared_ptr<CFont> m_font24;
    std::shared_ptr<CFont> m_font30;
    std::shared_ptr<CFont> m_textFont; // of the body text
    CRGBA m_titleColour = c_White;
    SPopupLayout m_layout;
    SMainButtonDef m_buttonDef;
    std::array<SAnimationGroup, c_animationGroups> m_groups;
    bool m_passInputToLayers = false; // else the navigation button alone gets input
    bool m_processLayers = false;
    bool m_startHidden = false;
    bool m_buttonsHidden = false;
    bool m_dismissable = false; // any touch closes it
    bool m_drawOverlay = true;
    bool m_standsOnBoard = false; // without one, what lies behind is dimmed more

private:
    struct SMember
    {
        CTrackedPointer<CBasePositionableObject> object;
        int group;
        float scale;                  // at rest
        bool hiddenByScaling = false; // some objects hide themselves when they get small
    };
    struct SCorner
    {
        CSprite* sprite; // a child of a root
        eCorner corner;
    };

    bool IsLeaving() const;
    bool WantsDimming() const;
    bool IsUnderDimmingPopup() const;
    void Close(ePopupState state, const char* refusal);
    void AddCornerSprite(CBasePositionableObject& root, const std::string& sheet, const std::string& cell,
                         eCorner corner, float scaleX, float scaleY, int flips);
    void PlaceEdges();
    void Animate(float frameTime);
    static void ScaleMember(SMember& member, float scale, bool grows);
    bool GrowMembers();
    void ShrinkMembers();
    void FinishState();

    ePopupState m_popupState = POPUP_CLOSED;
    float m_stateTime = 0.0f;
    float m_dimming = 0.0f; // 0 to 1
    bool m_counted = false;
    std::vector<SMember> m_members;
    std::vector<SCorner> m_corners;
    CColouredQuad* m_dimmer = nullptr; // these hang in the roots
    CBuildingName* m_title = nullptr;
    CSpriteButton* m_navButton = nullptr;
    CSprite* m_board = nullptr;
    std::function<void(int)> m_buttonsHiddenCallback;
};
