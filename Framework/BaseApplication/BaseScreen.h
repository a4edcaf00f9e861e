#pragma once

#include "Framework/BaseApplication/AssetBag.h"
#include "Framework/Utilities/BasePointers.h"

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct SGameTime;

// What a screen is given when it opens: each screen derives its own record. The caller owns it, and the screen reads it
// during Init only.
class IScreenData
{
public:
    virtual ~IScreenData() = default;
};

// Tells a screen which of its children has closed.
struct SScreenClosed
{
    std::string name;
    bool flag = false; // what the popup that closed wants to say with it
};

// A screen, popup or overlay: a node of the one tree of screens, whose root is the CScreenManager.
//
// Four passes walk the tree each frame. Drawing goes from the highest depth to the lowest, so that a low depth lies in
// front; a screen draws itself just before its first child of negative depth. Input and updates go the other way, front
// to back, so that a popup can keep both from what lies under it (SCREEN_BLOCKS_INPUT, SCREEN_BLOCKS_UPDATE), its
// parent included; a screen takes its turn just before its first child of positive depth. Example: a HUD with a popup
// of depth -1 and a background of depth 2 takes input as popup, HUD, background and is drawn as background, HUD, popup.
//
// A screen is created, loads (until its asset bag and its children are ready), runs, is marked for removal, closes, and
// is deleted in the clean-up pass of that frame.
class CBaseScreen : public IBasePointers
{
public:
    enum eFlags : uint32_t
    {
        SCREEN_BLOCKS_UPDATE = 2, // what lies behind is not updated
        SCREEN_HIDES_BEHIND = 4,  // what lies behind is not drawn
        SCREEN_BLOCKS_INPUT = 8,  // what lies behind gets neither input nor back presses
        SCREEN_EXCLUSIVE = 0x10,  // closes all other top-level screens once it has loaded
        SCREEN_NO_INPUT = 0x20,   // takes no input and no back presses itself; its children do
        SCREEN_NO_UPDATE = 0x40,
        SCREEN_NO_DRAW = 0x80
    };

    enum eState : int32_t
    {
        STATE_CREATED = 0,
        STATE_LOADING = 1,
        STATE_RUNNING = 2,
        STATE_TO_BE_REMOVED = 3,
        STATE_CLOSING = 4,
        STATE_CLOSING_WAITS = 5, // for assets that are still loading
        STATE_UNINITIALISED = 6
    };

    enum eAddOptions : uint32_t
    {
        ADD_CLOSE_OTHERS = 1,     // marks all present children for removal
        ADD_NEXT_FRAME = 2,       // a pass already running over the parent does not reach the new child
        ADD_WITHOUT_ACTIVATE = 4, // the owner calls Activate itself
        ADD_EXCLUSIVE = 0x10      // gives the child SCREEN_EXCLUSIVE
    };

    explicit CBaseScreen(std::string name);
    CBaseScreen(const CBaseScreen&) = delete;
    CBaseScreen& operator=(const CBaseScreen&) = delete;
    virtual ~CBaseScreen();

    virtual void PreloadAssets() {}
    virtual void Init(const IScreenData* data);
    virtual void Uninit();
    virtual void Activate();
    virtual void Exit();
    virtual void Suspend();
    virtual void WillResume();
    virtual void Resume();
    virtual void BackButtonPressed();
    virtual void ScreenSizeChanged();
    virtual void ScreenClosed(SScreenClosed) {}
    virtual void UpdateLoading(const SGameTime& time);
    virtual bool UpdateClosing(const SGameTime& time);
    virtual void Process(const SGameTime&) {}
    virtual void ProcessInput(const SGameTime&) {}
    virtual void Draw() {}
    virtual void DrawAfterChildren() {}
    virtual bool AreAssetsLoaded() const;
    virtual void AttachChild(CBaseScreen& child);
    // Hands the child back to the caller; null when it is not one.
    [[nodiscard]] virtual std::unique_ptr<CBaseScreen> RemoveChild(CBaseScreen* child);
    virtual void DumpTree(int indent, std::ostream& out) const;

    // Opens a screen over or under this one, which owns it from here on. The returned pointer is good until the
    // clean-up pass after the screen has closed.
    template <class T>
    T* AddChild(std::unique_ptr<T> child, const IScreenData* data = nullptr, uint32_t options = 0, float depth = 0.0f)
    {
        T* const added = child.get();
        AddChildScreen(std::move(child), data, options, depth);
        return added;
    }

    void StartUsingAsset(CAssetBag::eAssetType type, const std::string& name);

    CBaseScreen* FindScreenByName(const std::string& name);
    CBaseScreen* FindChildByName(const std::string& name);
    CBaseScreen* GetChildByName(const std::string& name) { return FindChildByName(name); }

    // This screen and all below it exit with their next update.
    void MarkForRemoval();

    void InputPass(const SGameTime& time);
    void UpdatePass(const SGameTime& time);
    void DrawPass();
    void CleanupPass();

    // Hands a back press to the children, front-most first, as far as the first that blocks input.
    void DeliverBackPress();

    const std::string& GetName() const { return m_name; }
    void SetName(const std::string& name) { m_name = name; }
    CBaseScreen* GetParent() const { return m_parent; }
    const std::vector<std::unique_ptr<CBaseScreen>>& GetChildren() const { return m_children; }
    eState GetState() const { return m_state; }
    void SetState(eState state) { m_state = state; }
    uint32_t GetFlags() const { return m_flags; }
    void AddFlags(uint32_t flags) { m_flags |= flags; }
    void ClearFlags(uint32_t flags) { m_flags &= ~flags; }
    bool HasFlag(uint32_t flag) const;

protected:
    void DestroyChildren();

    std::string m_name;
    CBaseScreen* m_parent = nullptr;
    std::vector<std::unique_ptr<CBaseScreen>> m_children; // highest depth first
    uint32_t m_flags = 0;
    eState m_state = STATE_CREATED;
    float m_depth = 0.0f;
    bool m_activateWhenLoaded = false;
    std::shared_ptr<CAssetBag> m_assetBag;

private:
    void AddChildScreen(std::unique_ptr<CBaseScreen> child, const IScreenData* data, uint32_t options, float depth);
    void SortChildren();
    void TakeSnapshot();
    template <typename TakeTurn, typename VisitChild>
    void WalkFrontToBack(uint32_t blockingFlag, TakeTurn takeTurn, VisitChild visitChild);
    void UpdateState(const SGameTime& time);
    static void Destroy(std::unique_ptr<CBaseScreen> screen);

    // The children as the running pass visits them, so that screens may open and go meanwhile: a new child joins at the
    // end, a removed one leaves null.
    std::vector<CBaseScreen*> m_snapshot;
    std::string m_nameBefore;        // its own step of the running update pass
    bool m_missedSizeChange = false; // the window changed while the screen was loading: it is told once it runs
};
