#pragma once

#include "Framework/Events/Observer.h"
#include "Game/Events/PlimbEvents.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <string>

class CCompoundSprite;
struct CGameSystemPointers;

// Waits unseen beyond the screen's edge until it is shown, and then stays.
class CBossDisplay : public CBasePositionableObject
{
public:
    CBossDisplay(CGameSystemPointers* systems, CVec2 shownPlace, CVec2 hiddenPlace);
    ~CBossDisplay() override { DeleteChildren(); }

    void Show();
    void Process(const SGameTime& time) override;

protected:
    CGameSystemPointers* m_systems;

private:
    CVec2 m_shownPlace;
    CVec2 m_hiddenPlace;
    TransitionSlot m_slide;
};

// The boss's icon and what is left of its health, in a frame that cracks with the damage. Plates cover it while the
// boss has a shield.
class CBossHealthBar : public CBossDisplay, private CObserver<CPlimbPoppedEvent>
{
public:
    CBossHealthBar(CGameSystemPointers* systems, CVec2 shownPlace, CVec2 hiddenPlace, const std::string& name,
                   uint32_t bossType);

    void Process(const SGameTime& time) override;
    void UpdateHealth(float fraction);

private:
    void CreateGradient();
    void ShowIcon(uint32_t bossType);
    void ShowShield();
    void HandleEvent(const CPlimbPoppedEvent& event) override;

    CCompoundSprite* m_frame;
    CCompoundSprite* m_armour;
    CBasePositionableObject* m_clip;
};
