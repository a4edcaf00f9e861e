/*
 * Shows a timed event as a button with icon, title and countdown, and brings in its icon with a
 * short flight or a throb. The button's parts hang in two holders, so that Process can scale
 * emblem and title together for a fade while the heartbeat acts on the emblem alone. To change
 * events, a caller starts FadeOut and asks TakeFadeEnd until it returns true. The fly-in stands
 * apart: its owner calls Advance each frame until that returns false.
 */
#include "Game/Objects/UI/Selection/EventButton.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Math/Angles.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/UI/Cards/CardKit.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr float c_eventFlareScale = 0.65f;
constexpr float c_buttonFlareScale = 0.45f;
constexpr float c_eventFlareFadeSeconds = 0.2f;
constexpr float c_eventFadeSeconds = 0.3f;
constexpr CVec2 c_eventIconPlace = {-48.0f, -3.0f};
constexpr float c_eventIconSize = 27.0f;
constexpr CVec2 c_eventTitlePlace = {-8.0f, -3.0f};
constexpr CVec2 c_eventTitleRoom = {50.0f, 27.0f};
constexpr CVec2 c_eventStopwatchPlace = {-46.0f, 16.0f};
constexpr CRGBA c_eventIconShade = {70, 64, 90, 255};

constexpr float c_flyInRestSeconds = 1.0f;
constexpr float c_flyInFlightSeconds = 1.0f;
constexpr float c_flyInThrobSeconds = 2.7f;

} // namespace

CCompoundSprite* AddEventFlare(CBasePositionableObject& parent, const CGameSystemPointers& systems)
{
    CCompoundSprite* const flare = NewLayout(systems, "spinning_flare.json");
    flare->SetAnimationTime(0.0f);
    flare->SetUniformScale(c_eventFlareScale);
    parent.AddChild(flare);
    return flare;
}

// Two beats and a rest: up to 1.4 and back, a short hold, up to 1.2 and back, then 1.5 seconds
// still, 1.85 in all. The exchange hands out the old scale and stores the new one, so each segment
// starts where the last ended.
TransitionSlot MakeHeartbeat(CTransitions* transitions)
{
    constexpr std::pair<float, float> c_scalesAndSeconds[] = {{1.4f, 0.1f},  {1.0f, 0.1f},  {1.0f, 0.05f},
                                                              {1.2f, 0.05f}, {1.0f, 0.05f}, {1.0f, 1.5f}};
    TransitionSlot beat(transitions);
    float from = 1.0f;
    for (const auto& [scale, seconds] : c_scalesAndSeconds)
        beat.AddSegment(std::exchange(from, scale), scale, seconds, TRANSITION_QUAD_IN_OUT);
    beat.Rest();
    return beat;
}

CEventButton::CEventButton(const CGameSystemPointers& systems, IButtonDelegate* delegate, const std::string& name)
    : CSpriteButton(systems.input, name, systems.textureManager->GetSpriteInfoPtr("newshared", "newshared_button_wide"),
                    true, 0.0f, 0.0f),
      m_emblem(AddNode<CBasePositionableObject>(*this)), m_flare(AddEventFlare(*m_emblem, systems)),
      m_titleHolder(AddNode<CBasePositionableObject>(*this)), m_bounce(MakeHeartbeat(systems.transitions)),
      m_fade(systems.transitions)
{
    AddDelegate({1, BE_CLICK, delegate});
    m_emblem->SetXY(c_eventIconPlace);
    m_flare->SetUniformScale(c_buttonFlareScale);
    m_flare->SetVisible(false);
    m_titleHolder->SetXY(c_eventTitlePlace);
    const std::shared_ptr<CFont> font = systems.fontManager->GetFont("oetztype_20_black_stroke");
    m_title = AddNode<CTextObject>(*m_titleHolder, CVec2(), font, "");
    m_stopwatch = AddNode<CSprite>(*this, systems.textureManager->GetSpriteInfoPtr("shared_sheet", "stopwatch_icon"),
                                   false, c_eventStopwatchPlace.x, c_eventStopwatchPlace.y);
    m_stopwatch->SetUniformScale(0.75f);
    m_timer = AddNode<CTextObject>(*m_stopwatch, CVec2(m_stopwatch->GetHalfWidth() + 2.0f, 1.0f), font, "");
    m_timer->SetAlignment(SA_LEFT, SA_CENTRE);
    SetTimer("");
}

// The longer side is brought to 27 units: a cell of 54 by 36 gets a scale of 0.5. A null cell
// leaves the present icon as it is.
void CEventButton::SetIcon(SSpriteInfo* cell, bool shaded)
{
    if (!cell)
        return;
    if (!m_icon)
        m_icon = AddNode<CSprite>(*m_emblem, cell, false, 0.0f, 0.0f);
    m_icon->SetSpriteInfo(cell);
    m_icon->SetUniformScale(c_eventIconSize / std::max(cell->spriteWidth, cell->spriteHeight));
    m_icon->SetColour(shaded ? c_eventIconShade : c_White);
}

void CEventButton::SetTitle(const std::string& title, CRGBA colour)
{
    constexpr float c_wrapWidth = 64.0f;
    m_title->SetWrapWidth(c_wrapWidth);
    m_title->SetText(title);
    m_title->SetColour(colour);
    // The size must be that of the new text before the scale is taken from it. At 80 by 30 the
    // limits are 0.9, 50 / 80 = 0.625 and 27 / 30 = 0.9, so 0.625 wins. The floor of 1 avoids
    // dividing by zero for a text without size.
    m_title->RefreshVertices();
    m_title->SetUniformScale(std::min({0.9f, c_eventTitleRoom.x / std::max(m_title->GetWidth(), 1.0f),
                                       c_eventTitleRoom.y / std::max(m_title->GetHeight(), 1.0f)}));
}

// The timer hangs in the stopwatch, so an empty text hides both.
void CEventButton::SetTimer(const std::string& text)
{
    m_timer->SetText(text);
    m_stopwatch->SetVisible(!text.empty());
}

void CEventButton::ShowFlare(bool shown)
{
    m_flareShown = shown;
}

CVec2 CEventButton::GetIconPlace() const
{
    return GetXY() + c_eventIconPlace;
}

// The parts shrink for 0.3 seconds and stay at zero for another 0.3, so the end can be taken after
// 0.6.
void CEventButton::FadeOut()
{
    m_fadingOut = true;
    m_fade.Play(1.0f, 0.0f, c_eventFadeSeconds, TRANSITION_QUAD_IN_OUT);
    m_fade.AddSegment(0.0f, 0.0f, c_eventFadeSeconds, TRANSITION_LINEAR);
}

// True once for a fade, while the parts are still at size zero: the moment to change what they
// show. The same call starts them growing again.
bool CEventButton::TakeFadeEnd()
{
    if (!m_fadingOut || !m_fade.IsFinished())
        return false;
    m_fadingOut = false;
    m_fade.Play(0.0f, 1.0f, c_eventFadeSeconds, TRANSITION_QUAD_IN_OUT);
    return true;
}

void CEventButton::Process(const SGameTime& time)
{
    CSpriteButton::Process(time);
    // m_fadingOut keeps the size at the fade's last value, zero, until the end is taken; without
    // it the parts would jump back to full size.
    const float size = m_fadingOut || m_fade.IsRunning() ? m_fade.GetValue() : 1.0f;
    m_titleHolder->SetUniformScale(size);
    m_emblem->SetUniformScale(size * (m_bounce.IsRunning() ? m_bounce.GetValue() : 1.0f));
    // A frame of 0.02 seconds moves the alpha by a tenth. If the wish changes halfway, it turns
    // round from where it is.
    m_flareAlpha = std::clamp(
        m_flareAlpha + (m_flareShown ? time.frameTime : -time.frameTime) / c_eventFlareFadeSeconds, 0.0f, 1.0f);
    m_flare->SetVisible(m_flareAlpha > 0.0f);
    m_flare->SetAlpha(m_flareAlpha);
}

// The target is read here and not kept. Null means no flight: the icon throbs at the start
// instead.
CEventFlyIn::CEventFlyIn(const CGameSystemPointers& systems, SSpriteInfo* icon, CVec2 start, const CVec2* target)
    : m_glow(AddEventFlare(*this, systems)), m_icon(AddNode<CSprite>(*this, icon, false, 0.0f, 0.0f)), m_flies(target)
{
    m_path.start = start;
    m_path.firstControl = start + CVec2(10.0f, -30.0f);
    m_path.secondControl = start + CVec2(30.0f, -10.0f);
    m_path.end = target ? *target : start;
    SetXY(start);
    SetVisible(false);
}

// Part counts from the end of the first second, and the flight then takes 1 second, the throb 2.7.
bool CEventFlyIn::Advance(const SGameTime& time)
{
    m_elapsed += time.frameTime;
    const float part =
        Ratio(m_elapsed - c_flyInRestSeconds, m_flies ? c_flyInFlightSeconds : c_flyInThrobSeconds, 1.0f);
    // Rises from 0 to 1 at half time and falls back. The throb doubles it and cuts it at 1, so it
    // has its full size from a sixth to five sixths of the time, swinging between 0.8 and 1.0 of
    // that seven times over.
    const float swell = std::sin(part * c_Pi);
    SetVisible(true);
    if (m_flies)
    {
        // Squared for a slow start: at half time the path is evaluated at a quarter.
        SetXY(m_path.Evaluate(part * part));
        m_glow->SetAlpha(1.0f - Ratio(m_elapsed, c_flyInRestSeconds, 1.0f));
        // The icon swells to 1 + 0.8 - 0.25 = 1.55 at half time and lands at 0.5.
        m_icon->SetUniformScale(1.0f + 0.8f * swell - 0.5f * part);
    }
    else
        SetUniformScale(std::min(1.0f, 2.0f * swell) * (0.9f + 0.1f * std::cos(part * 14.0f * c_Pi)));
    return part < 1.0f;
}
