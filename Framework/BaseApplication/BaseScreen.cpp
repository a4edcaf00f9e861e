/*
 * Runs the tree of screens: the passes descend from a screen to its children, while UpdateState
 * moves each screen through its life. Init starts the loading, UpdateLoading waits for assets and
 * children before it activates, MarkForRemoval leads to Exit at the next update, and CleanupPass
 * takes closed children out and destroys them. The passes go over m_snapshot, not m_children, so a
 * callback may add or remove children; AddChildScreen and RemoveChild keep the two in step. Back
 * presses take one of two routes, chosen by LegacyFeatures::BackButtonByDepth.
 */
#include "Framework/BaseApplication/BaseScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Utilities/GameTime.h"
#include "Framework/Utilities/LegacyFeatures.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <ostream>
#include <utility>

namespace
{

// STATE_CLOSING_WAITS is left out on purpose: such a screen stays in the tree until its assets
// have settled.
bool IsClosed(const CBaseScreen& screen)
{
    return screen.GetState() == CBaseScreen::STATE_CLOSING || screen.GetState() == CBaseScreen::STATE_UNINITIALISED;
}

} // namespace

CBaseScreen::CBaseScreen(std::string name) : m_name(std::move(name)) {}

CBaseScreen::~CBaseScreen() = default;

void CBaseScreen::Init(const IScreenData*)
{
    // The bag must exist before PreloadAssets, since StartUsingAsset does nothing but log without
    // one. A second Init keeps the bag it finds.
    if (!m_assetBag)
        m_assetBag = std::make_shared<CAssetBag>(*this, m_name);
    PreloadAssets();
    m_state = STATE_LOADING;
}

void CBaseScreen::Uninit()
{
    // The bag is emptied but kept, so AreAssetsLoaded is true from here on and a later Init can
    // fill it again.
    if (m_assetBag)
        m_assetBag->StopUsingAll();
    m_state = STATE_UNINITIALISED;
}

void CBaseScreen::Activate()
{
    m_state = STATE_RUNNING;
}

void CBaseScreen::Exit()
{
    m_state = STATE_CLOSING;
}

void CBaseScreen::Suspend()
{
    // An index with the size read anew stays usable when a callback adds a child and the vector
    // moves its storage; an iterator would not.
    for (size_t i = 0; i < m_children.size(); ++i)
        m_children[i]->Suspend();
}

void CBaseScreen::WillResume()
{
    for (size_t i = 0; i < m_children.size(); ++i)
        m_children[i]->WillResume();
}

void CBaseScreen::Resume()
{
    for (size_t i = 0; i < m_children.size(); ++i)
        m_children[i]->Resume();
}

void CBaseScreen::ScreenSizeChanged()
{
    for (size_t i = 0; i < m_children.size(); ++i)
    {
        // A child that is not running yet only gets a note; UpdateState passes the change on
        // before its first Process.
        if (m_children[i]->m_state == STATE_RUNNING)
            m_children[i]->ScreenSizeChanged();
        else
            m_children[i]->m_missedSizeChange = true;
    }
}

bool CBaseScreen::AreAssetsLoaded() const
{
    // Without a bag the answer is no, so a screen whose Init has not run does not pass for loaded.
    return m_assetBag && m_assetBag->AllLoaded();
}

void CBaseScreen::StartUsingAsset(CAssetBag::eAssetType type, const std::string& name)
{
    if (m_assetBag)
        m_assetBag->StartUsing(type, name);
    else
        QZLog("Asset Bag doesn't exist! Maybe you've not called BaseScreen::Init() yet. You should probably do that.");
}

// The tree

void CBaseScreen::AttachChild(CBaseScreen& child)
{
    child.m_parent = this;
    child.CopyFrom(*this);
}

void CBaseScreen::AddChildScreen(std::unique_ptr<CBaseScreen> child, const IScreenData* data, uint32_t options,
                                 float depth)
{
    // This runs before the new child joins m_children, so the child does not mark itself.
    if (options & ADD_CLOSE_OTHERS)
        for (const auto& other : m_children)
            other->MarkForRemoval();
    if (options & ADD_EXCLUSIVE)
        child->m_flags |= SCREEN_EXCLUSIVE;
    // Attaching comes before Init, because Init builds the asset bag from the pointers of the
    // child itself.
    AttachChild(*child);
    child->m_depth = depth;
    // A screen that was taken out of another parent keeps its state and is not initialised twice.
    if (child->m_state == STATE_CREATED)
        child->Init(data);
    if (!(options & ADD_WITHOUT_ACTIVATE))
        child->m_activateWhenLoaded = true;
    // The pointer must be taken before the move below empties the owner. At the end of the
    // snapshot, a running pass still reaches the child.
    if (!(options & ADD_NEXT_FRAME))
        m_snapshot.push_back(child.get());
    m_children.push_back(std::move(child));
}

std::unique_ptr<CBaseScreen> CBaseScreen::RemoveChild(CBaseScreen* child)
{
    // The slot is set to null, not erased, so that the indices of a running pass still fit.
    // Ownership goes to the caller.
    std::ranges::replace(m_snapshot, child, nullptr);
    const auto found = std::ranges::find(m_children, child, &std::unique_ptr<CBaseScreen>::get);
    if (found == m_children.end())
        return nullptr;
    std::unique_ptr<CBaseScreen> removed = std::move(*found);
    m_children.erase(found);
    return removed;
}

void CBaseScreen::MarkForRemoval()
{
    m_state = STATE_TO_BE_REMOVED;
    for (const auto& child : m_children)
        child->MarkForRemoval();
}

CBaseScreen* CBaseScreen::FindScreenByName(const std::string& name)
{
    return m_name == name ? this : FindChildByName(name);
}

CBaseScreen* CBaseScreen::FindChildByName(const std::string& name)
{
    for (const auto& child : m_children)
        if (CBaseScreen* found = child->FindScreenByName(name))
            return found;
    return nullptr;
}

// With RecursiveScreenFlags a flag anywhere below counts for this screen too, so a popup inside a
// child also blocks what lies behind that child.
bool CBaseScreen::HasFlag(uint32_t flag) const
{
    if (m_flags & flag)
        return true;
    return LegacyFeatures::RecursiveScreenFlags &&
           std::ranges::any_of(m_children, [flag](const auto& child) { return child->HasFlag(flag); });
}

void CBaseScreen::DumpTree(int indent, std::ostream& out) const
{
    out << std::string(static_cast<size_t>(indent), '\t') << m_name << "  ";
    if (m_flags & SCREEN_BLOCKS_INPUT)
        out << 'I';
    if (m_flags & SCREEN_BLOCKS_UPDATE)
        out << 'P';
    if (m_flags & SCREEN_HIDES_BEHIND)
        out << 'D';
    out << '\n';
    for (const auto& child : m_children)
        child->DumpTree(indent + 1, out);
}

// The passes

void CBaseScreen::SortChildren()
{
    const auto depthOf = [](const auto& child) { return child->m_depth; };
    // The stable sort keeps children of equal depth in the order they were added, so the later one
    // is drawn on top.
    if (!std::ranges::is_sorted(m_children, std::greater(), depthOf))
        std::ranges::stable_sort(m_children, std::greater(), depthOf);
}

void CBaseScreen::TakeSnapshot()
{
    SortChildren();
    m_snapshot.clear();
    for (const auto& child : m_children)
        m_snapshot.push_back(child.get());
}

// Visits the children front to back, and the screen itself just before its first child of positive depth or after them
// all. Whoever has the flag ends the walk, so that nothing behind it gets a turn. A child that a visit opens comes
// last.
template <typename TakeTurn, typename VisitChild>
void CBaseScreen::WalkFrontToBack(uint32_t blockingFlag, TakeTurn takeTurn, VisitChild visitChild)
{
    TakeSnapshot();
    std::ranges::reverse(m_snapshot);
    bool turnTaken = false;
    for (size_t i = 0; i < m_snapshot.size(); ++i)
    {
        // With depths -1, 0 and 2 the visits run -1, 0, the screen itself, 2. A slot emptied by a
        // removal is passed over.
        if (!turnTaken && m_snapshot[i] && m_snapshot[i]->m_depth > 0.0f)
        {
            turnTaken = true;
            if (!takeTurn() || HasFlag(blockingFlag))
                return;
        }
        if (CBaseScreen* const child = m_snapshot[i])
        {
            visitChild(*child);
            // The slot is read again because the visit may have removed and deleted the child; the
            // local pointer would then dangle.
            if (m_snapshot[i] && child->HasFlag(blockingFlag))
                return;
        }
    }
    if (!turnTaken)
        takeTurn();
}

void CBaseScreen::InputPass(const SGameTime& time)
{
    const auto takeTurn = [&]
    {
        if (m_state == STATE_RUNNING && !(m_flags & SCREEN_NO_INPUT))
            ProcessInput(time);
        // True even when no input was taken: SCREEN_NO_INPUT silences this screen but does not end
        // the walk.
        return true;
    };
    WalkFrontToBack(SCREEN_BLOCKS_INPUT, takeTurn, [&](CBaseScreen& child) { child.InputPass(time); });
}

void CBaseScreen::UpdatePass(const SGameTime& time)
{
    const auto takeTurn = [&]
    {
        if (m_flags & SCREEN_NO_UPDATE)
            return true;
        // Kept to compare after the update. If "Menu" becomes "Shop", the walk ends unless the
        // parent still finds a screen called "Menu".
        m_nameBefore = m_name;
        UpdateState(time);
        // A screen that took another name has turned into another one: what lies behind waits for the next frame.
        return !m_parent || m_name == m_nameBefore || m_parent->FindScreenByName(m_nameBefore);
    };
    WalkFrontToBack(SCREEN_BLOCKS_UPDATE, takeTurn, [&](CBaseScreen& child) { child.UpdatePass(time); });
}

void CBaseScreen::UpdateState(const SGameTime& time)
{
    // Exit comes before the switch, so a marked screen can go through UpdateClosing in this same
    // update.
    if (m_state == STATE_TO_BE_REMOVED)
        Exit();
    switch (m_state)
    {
    case STATE_LOADING:
        UpdateLoading(time);
        break;
    case STATE_RUNNING:
        if (std::exchange(m_missedSizeChange, false))
            ScreenSizeChanged();
        Process(time);
        break;
    case STATE_CLOSING:
    case STATE_UNINITIALISED:
        UpdateClosing(time);
        break;
    case STATE_CLOSING_WAITS:
        if (AreAssetsLoaded())
            m_state = STATE_CLOSING;
        break;
    default:
        break;
    }
}

void CBaseScreen::UpdateLoading(const SGameTime&)
{
    // A child added with ADD_WITHOUT_ACTIVATE holds its parent in loading until somebody activates
    // it. Having no children counts as ready.
    const auto isRunning = [](const auto& child) { return child->m_state == STATE_RUNNING; };
    if (!AreAssetsLoaded() || !std::ranges::all_of(m_children, isRunning))
        return;
    if (m_activateWhenLoaded)
        Activate();
    // The other screens are closed only now, so they stay open while this one loads.
    if (m_flags & SCREEN_EXCLUSIVE)
        screenManager->CloseOtherScreens(this);
}

bool CBaseScreen::UpdateClosing(const SGameTime&)
{
    const bool loaded = !m_assetBag || AreAssetsLoaded(); // a screen that never got a bag has nothing to wait for
    // This state hides the screen from CleanupPass; UpdateState sets it back to closing when
    // nothing is loading any more.
    if (!loaded)
        m_state = STATE_CLOSING_WAITS;
    return loaded;
}

void CBaseScreen::DrawPass()
{
    TakeSnapshot();
    // Becomes the front-most child that hides what is behind. With depths 5, 2, -1 and the flag on
    // 2 it is 1, so the child of depth 5 is skipped. A closed child hides nothing.
    size_t first = 0;
    for (size_t i = 0; i < m_snapshot.size(); ++i)
        if (m_snapshot[i]->HasFlag(SCREEN_HIDES_BEHIND) && !IsClosed(*m_snapshot[i]))
            first = i;

    const auto drawSelf = [this]
    {
        if (m_state == STATE_RUNNING && !(m_flags & SCREEN_NO_DRAW))
            Draw();
    };
    bool drawn = false;
    for (size_t i = 0; i < m_snapshot.size(); ++i)
    {
        // With depths 2, 0 and -1 the screen draws itself after 0 and before -1.
        if (!drawn && m_snapshot[i] && m_snapshot[i]->m_depth < 0.0f)
        {
            drawn = true;
            drawSelf();
        }
        if (i >= first && m_snapshot[i])
            m_snapshot[i]->DrawPass();
    }
    if (!drawn)
        drawSelf();
    DrawAfterChildren();
}

void CBaseScreen::CleanupPass()
{
    TakeSnapshot();
    for (size_t i = 0; i < m_snapshot.size(); ++i)
    {
        CBaseScreen* const child = m_snapshot[i];
        if (!child)
            continue;
        if (IsClosed(*child))
            Destroy(RemoveChild(child));
        else
            child->CleanupPass();
    }
}

void CBaseScreen::Destroy(std::unique_ptr<CBaseScreen> screen)
{
    // Descendants are uninitialised before their parent, and the screen itself is deleted when
    // this function returns.
    screen->DestroyChildren();
    screen->Uninit();
}

void CBaseScreen::DestroyChildren()
{
    // RemoveChild shortens the list each time, which is what ends the loop; an override has to do
    // so as well.
    while (!m_children.empty())
        Destroy(RemoveChild(m_children.front().get()));
}

// Back presses

void CBaseScreen::DeliverBackPress()
{
    if (LegacyFeatures::BackButtonByDepth)
    {
        const auto takeTurn = [this]
        {
            if (!(m_flags & SCREEN_NO_INPUT))
                BackButtonPressed();
            return true;
        };
        WalkFrontToBack(SCREEN_BLOCKS_INPUT, takeTurn, [](CBaseScreen& child) { child.DeliverBackPress(); });
        return;
    }
    SortChildren();
    // Runs from the last child, the front-most, to the first. The index is cut back if a handler
    // removed children: from index 4 with three left it becomes 3, and child 2 is next.
    for (size_t i = m_children.size(); i-- > 0; i = std::min(i, m_children.size()))
    {
        CBaseScreen& child = *m_children[i];
        // Read before the press, because the handler may remove the child and leave the reference
        // dangling.
        const bool blocks = child.HasFlag(SCREEN_BLOCKS_INPUT);
        if (!(child.m_flags & SCREEN_NO_INPUT))
            child.BackButtonPressed();
        if (blocks)
            return;
    }
}

void CBaseScreen::BackButtonPressed()
{
    if (LegacyFeatures::BackButtonByDepth)
        return; // the walk reaches every screen by itself
    for (size_t i = 0; i < m_children.size(); ++i)
        m_children[i]->BackButtonPressed();
}
