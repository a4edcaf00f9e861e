#pragma once

#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Game/Objects/Paths/CubicBezierCurve.h"
#include "Game/Objects/UI/WidgetKit.h"

class CCompoundSprite;
class CTextObject;
struct CGameSystemPointers;

constexpr CRGBA c_EventText = {255, 204, 0, 255};
constexpr unsigned int c_textBossAttack = 2891;
constexpr unsigned int c_textBossRests = 2906;
constexpr unsigned int c_textPreferredMonkey = 2919;
constexpr unsigned int c_textMonkeyTeam = 2926;

// Turning rays, as the parent's last child.
CCompoundSprite* AddEventFlare(CBasePositionableObject& parent, const CGameSystemPointers& systems);
// A scale that beats twice and then rests a while. It waits for Restart.
TransitionSlot MakeHeartbeat(CTransitions* transitions);

// The tab of a running event, which looks in from the right edge of the track selection: an icon before a flare, a
// title, and a countdown on its lower edge.
class CEventButton : public CSpriteButton
{
public:
    CEventButton(const CGameSystemPointers& systems, IButtonDelegate* delegate, const std::string& name);
    ~CEventButton() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;

    void SetIcon(SSpriteInfo* cell, bool shaded = false);
    void SetTitle(const std::string& title, CRGBA colour);
    void SetTimer(const std::string& text); // an empty one hides the stopwatch too
    void ShowFlare(bool shown);             // it fades
    void Bounce() { m_bounce.Restart(); }
    CVec2 GetIconPlace() const; // on the screen

    // Icon and title shrink away. When they are gone TakeFadeEnd is true once, and they grow again.
    void FadeOut();
    bool TakeFadeEnd();

private:
    CBasePositionableObject* m_emblem; // flare and icon
    CCompoundSprite* m_flare;
    CSprite* m_icon = nullptr;
    CBasePositionableObject* m_titleHolder;
    CTextObject* m_title;
    CSprite* m_stopwatch;
    CTextObject* m_timer;
    TransitionSlot m_bounce;
    TransitionSlot m_fade;
    float m_flareAlpha = 0.0f;
    bool m_flareShown = false;
    bool m_fadingOut = false;
};

// What the last game has won for an event. It glows at the corner of the card, and then flies to a target or, without
// one, throbs and shrinks away.
class CEventFlyIn : public CBasePositionableObject
{
public:
    CEventFlyIn(const CGameSystemPointers& systems, SSpriteInfo* icon, CVec2 start, const CVec2* target);
    ~CEventFlyIn() override { DeleteChildren(); }

    // Its time stands still without this. False once it is over.
    bool Advance(const SGameTime& time);

private:
    CCompoundSprite* m_glow;
    CSprite* m_icon;
    CCubicBezierCurve m_path;
    bool m_flies;
    float m_elapsed = 0.0f;
};
