/*
 * Turns the pages of a popup. An arrow, or a derived popup calling TurnToNextPage, starts a
 * transition of the scroll offset, and Process copies its value into the scroller until it has
 * finished. m_turn holds the id of that transition, or -1 when there is none, so that only one
 * turn runs at a time. Both the pages and the arrows may be absent, and the methods check for
 * that.
 */
#include "Game/Screens/Generic/BaseUnlockPopup.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Math/Transitions/Transitions.h"

namespace
{

constexpr float c_turnSeconds = 0.3f;
constexpr uint8_t c_lastPageAlpha = 125;
constexpr float c_pageButtonInset = 35.0f; // from the edges

} // namespace

CBaseUnlockPopup::CBaseUnlockPopup(CGameSystemPointers* systems, const std::string& name)
    : CPopupScreenBase(systems, name)
{
    m_passInputToLayers = true;
    m_processLayers = true;
}

void CBaseUnlockPopup::Init(const IScreenData* data)
{
    CPopupScreenBase::Init(data);
    AddNavButton();
}

void CBaseUnlockPopup::Uninit()
{
    // The transition is a persistent one and is deleted by hand, here or when Process sees it
    // finished. Left set, m_turn would block page turns after another Init.
    transitions->DeleteTransition(m_turn);
    m_turn = -1;
    m_pages = nullptr;
    m_previous = m_next = nullptr;
    CPopupScreenBase::Uninit();
}

void CBaseUnlockPopup::CreatePageButtons()
{
    m_previous = CreatePageButton("Prev", -1.0f);
    m_next = CreatePageButton("Next", 1.0f);
    PlacePageButtons();
}

CSpriteButton* CBaseUnlockPopup::CreatePageButton(const char* name, float direction)
{
    CSpriteButton* const button = CreateNavigationSprite(this, name, "newshared_blue_arrow");
    // A direction of -1 gives a scale of 1 and leaves the arrow as drawn; a direction of 1 mirrors
    // it to point right.
    button->SetScaleX(-direction); // the arrow is drawn pointing left
    // The holder grows in with the popup, which knows no mirrored objects.
    CBasePositionableObject* const holder = new CBasePositionableObject;
    holder->AddChild(button);
    AddPopupObject(holder, m_overlay.get(), 1);
    return button;
}

void CBaseUnlockPopup::PlacePageButtons()
{
    if (!m_previous)
        return;
    // Measured from the centre: a seen width of 480 puts the holders at -205 and 205.
    const float x = GetSeenSize().x * 0.5f - c_pageButtonInset;
    m_previous->GetParent()->SetX(-x);
    m_next->GetParent()->SetX(x);
}

void CBaseUnlockPopup::ScreenSizeChanged()
{
    PlacePageButtons();
    CPopupScreenBase::ScreenSizeChanged();
}

void CBaseUnlockPopup::TurnPage(int pages)
{
    if (!m_pages || m_turn >= 0)
        return;
    const float from = m_pages->GetScrollOffset();
    // The offset runs against the item index, so item 2 lies at -2. Going one page on from there
    // ends at -3, and one page back at -1.
    const float to = static_cast<float>(-m_pages->GetCentredItem() - pages);
    m_turn = transitions->AddPersistentTransition(from, to, c_turnSeconds, TRANSITION_BOUNCE_IN_OUT);
}

bool CBaseUnlockPopup::TurnToNextPage()
{
    // During a turn the answer is true although TurnPage then starts nothing, so a caller that
    // closes the popup on false does not do so in mid-turn. At rest on the last page, or without
    // pages, it is false.
    if (m_turn < 0 && (!m_pages || m_pages->GetCentredItem() >= m_pages->GetItemCount() - 1))
        return false;
    TurnPage(1);
    return true;
}

void CBaseUnlockPopup::Process(const SGameTime& time)
{
    CPopupScreenBase::Process(time);
    if (!m_pages)
        return;
    if (m_turn >= 0)
    {
        // Copied before the check for the end, so the final value still reaches the scroller and
        // the page comes to rest in its place.
        m_pages->SetScrollOffset(transitions->GetValue(m_turn));
        if (transitions->IsTransitionFinished(m_turn))
        {
            transitions->DeleteTransition(m_turn);
            m_turn = -1;
        }
    }
    if (!m_previous)
        return;
    const auto enable = [](CSpriteButton* button, bool enabled)
    {
        button->SetAlphaByte(enabled ? 255 : c_lastPageAlpha);
        button->SetInputDisabled(!enabled);
    };
    // With three pages, item 0 leaves only the next arrow active and item 2 only the previous one.
    // With a single page both are dimmed and take no input.
    enable(m_previous, m_pages->GetCentredItem() > 0);
    enable(m_next, m_pages->GetCentredItem() < m_pages->GetItemCount() - 1);
}

void CBaseUnlockPopup::ProcessInput(const SGameTime& time)
{
    CPopupScreenBase::ProcessInput(time);
    if (m_pages && GetPopupState() == POPUP_OPEN)
        m_pages->ProcessInput(time);
}

void CBaseUnlockPopup::ButtonPressed(CBaseButton* button, SButtonCB& event)
{
    if (button == m_previous)
        TurnPage(-1);
    else if (button == m_next)
        TurnPage(1);
    else
        CPopupScreenBase::ButtonPressed(button, event);
}
