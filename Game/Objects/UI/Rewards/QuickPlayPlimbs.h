#pragma once

#include "Framework/Graphics/Widgets/BaseButton.h"
#include "Game/Objects/UI/WidgetKit.h"

#include <array>

class CCompoundSprite;
class CSprite;
struct SCompoundSprite;
struct SSpriteInfo;

// Three Plimbs, the actors 1 to 3 of a stage file, that are a button together. They slide in and out, and pop one after
// another when their owner says so.
class CQuickPlayPlimbs : public CBasePositionableObject, public CBaseButton
{
public:
    CQuickPlayPlimbs(CInput* input, const std::string& name, CTransitions* transitions, SCompoundSprite* plimbs,
                     SSpriteInfo* burst);
    ~CQuickPlayPlimbs() override { DeleteChildren(); }

    void ShowAtRest();
    // Neither interrupts a slide, nor repeats the last one.
    void SlideIn();
    void SlideOut();

    // Pops them. Nothing while they are popping.
    void Animate();
    bool HavePopsStarted() const { return m_popsStarted; }
    bool AreTransitionsDone() const; // all three have popped

    // Without that actor the object only leaves its parent.
    void AttachToActorThree(CBasePositionableObject* object);

    void Process(const SGameTime& time) override;
    void ProcessTree(const SGameTime& time) override { Process(time); }
    void OnDeleteChildren() override { m_plimbs = nullptr; }
    void UpdateInputMatrix() override;
    CBasePositionableObject* GetDrawnObject() override { return this; }

private:
    enum class eSlide
    {
        None,
        In,
        Out
    };
    enum class ePopStage
    {
        Whole,
        Swelling,
        Bursting,
        Gone
    };
    struct SPop
    {
        CSprite* burst = nullptr; // a child
        TransitionSlot swell;
        TransitionSlot burstTimer;
        ePopStage stage = ePopStage::Whole;
    };

    void Slide(eSlide slide, float from, float to, TRANSITION_TYPE easing);
    void AdvancePop(SPop& pop, CSprite* actor);

    CTransitions* m_transitions;
    CCompoundSprite* m_plimbs; // null once the children are gone
    std::array<SPop, 3> m_pops;
    TransitionSlot m_slide;
    eSlide m_lastSlide = eSlide::None;
    bool m_popsStarted = false;
};
