#pragma once

// What a player has won or can win, as icons with their amounts.

#include "Game/Objects/UI/SparkleBurst.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CCompoundSprite;
class CFont;
class CSprite;
class CTextObject;
struct CGameSystemPointers;

// A small icon with its amount below, before a turning glow if wanted.
class CRewardItem : public CBasePositionableObject
{
public:
    // It takes the icon. The format has one place for an integer.
    CRewardItem(const CGameSystemPointers& systems, CSprite* icon, int32_t amount, const std::string& format,
                SPRITE_ALIGNMENT textAlignment, bool glows, const std::shared_ptr<CFont>& font, const CRGBA& colour);
    ~CRewardItem() override { DeleteChildren(); }

    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override { Process(time); }
    void OnDeleteChildren() override { m_glow = nullptr; }

private:
    CCompoundSprite* m_glow = nullptr;
};

// A tile of the win screens. It is unseen until it is started; then it pops in, sparkles, and pulses from there on.
class CWinRewardItem : public CBasePositionableObject
{
public:
    // It takes the icon. A second text that differs stands under the first, which is struck through.
    // The fade is a transition of the caller's, none unless above 0. It gives the alpha while it runs, or always.
    CWinRewardItem(const CGameSystemPointers& systems, CSprite* icon, const std::shared_ptr<CFont>& font,
                   const std::string& firstText, const std::string& secondText, SSpriteInfo* sparkle,
                   int fadeTransition, bool alwaysFollowFade, float pulseLow, float pulseHigh);
    ~CWinRewardItem() override { DeleteChildren(); }

    void Start();
    bool HasStarted() const { return m_started; }

    void Process(const SGameTime& time) override;
    void Draw(bool drawChildren) override;
    void OnDeleteChildren() override { m_icon = nullptr; }

private:
    void StrikeFirstText(SSpriteInfo* stroke);
    void FollowFade();
    void Arrive();

    CTransitions* m_transitions;
    CSprite* m_icon; // null once the children are gone
    CBasePositionableObject* m_textHolder;
    CTextObject* m_firstText;
    CTextObject* m_secondText;
    TransitionSlot m_popIn;
    TransitionSlot m_pulse;
    CSparkleBurst m_sparkles;
    int m_fadeTransition;
    bool m_alwaysFollowFade;
    bool m_started = false;
    bool m_arrived = false;
};
