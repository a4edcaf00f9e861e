/*
 * Runs three actors of a compound sprite, and a burst sprite for each, as one button. A slide
 * changes only the y of the whole stage, through a single slot that Process reads. Each pop is a
 * small state machine that Animate starts and Process advances, after the stage has had its own
 * Process. Once the children are gone m_plimbs is null and Process returns at once, so unfinished
 * pops stay in the stage they had reached.
 */
#include "Game/Objects/UI/Rewards/QuickPlayPlimbs.h"

#include "Framework/Graphics/Animation/CompoundSprite.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSFXManager.h"

#include <algorithm>

namespace
{

constexpr float c_plimbSlideSeconds = 0.2f;
constexpr float c_longestPopDelay = 0.2f;
constexpr float c_swellSeconds = 0.1f;
constexpr float c_swollenScale = 1.25f;
constexpr float c_burstSeconds = 0.05f;
constexpr float c_largestSceneRand = 32767.0f;

float GetLayoutHeight()
{
    return static_cast<float>(CScreenSettings::GetInstance().height);
}

} // namespace

CQuickPlayPlimbs::CQuickPlayPlimbs(CInput* input, const std::string& name, CTransitions* transitions,
                                   SCompoundSprite* plimbs, SSpriteInfo* burst)
    : CBaseButton(input, name, false), m_transitions(transitions), m_slide(transitions)
{
    m_plimbs = AddNode<CCompoundSprite>(*this, CVec2(), plimbs, nullptr);
    m_plimbs->SetAnimationTime(0.0f);
    for (SPop& pop : m_pops)
    {
        pop.burst = AddNode<CSprite>(*this, burst, false, 0.0f, 0.0f);
        pop.burst->SetVisible(false);
        pop.burst->SetAngle(static_cast<float>(SceneRand() % 360));
    }
}

// The slide is played and finished at once so that the slot rests at 0, because Process copies the
// slot to y from now on. Setting y here as well covers the time until the next Process.
void CQuickPlayPlimbs::ShowAtRest()
{
    m_slide.Play(GetLayoutHeight() / 2.0f, 0.0f, c_plimbSlideSeconds, TRANSITION_QUAD_OUT);
    m_slide.Finish();
    m_lastSlide = eSlide::In;
    if (m_plimbs)
        m_plimbs->SetY(0.0f);
}

void CQuickPlayPlimbs::SlideIn()
{
    Slide(eSlide::In, GetLayoutHeight() / 4.0f, 0.0f, TRANSITION_QUAD_OUT);
}

void CQuickPlayPlimbs::SlideOut()
{
    Slide(eSlide::Out, 0.0f, GetLayoutHeight() / 2.0f, TRANSITION_LINEAR);
}

// A request that repeats the last direction or comes during a slide is dropped, not queued, so the
// caller has to ask again.
void CQuickPlayPlimbs::Slide(eSlide slide, float from, float to, TRANSITION_TYPE easing)
{
    if (slide == m_lastSlide || !m_slide.IsFinished())
        return;
    m_lastSlide = slide;
    m_slide.Play(from, to, c_plimbSlideSeconds, easing);
}

void CQuickPlayPlimbs::Animate()
{
    // The first call passes because nothing has started yet. Later calls pass only once all pops
    // are Gone, and then the whole run begins again.
    if (m_popsStarted && !AreTransitionsDone())
        return;
    m_popsStarted = true;
    for (SPop& pop : m_pops)
    {
        // A SceneRand of 16384 gives a delay of about 0.1 seconds.
        const float delay = static_cast<float>(SceneRand()) / c_largestSceneRand * c_longestPopDelay;
        pop.swell = TransitionSlot(m_transitions);
        // The flat segment at 1.0 is the delay itself. With the 0.1 second swell after it, a Plimb
        // bursts 0.1 to 0.3 seconds after Animate.
        pop.swell.AddSegment(1.0f, 1.0f, delay, TRANSITION_LINEAR);
        pop.swell.AddSegment(1.0f, c_swollenScale, c_swellSeconds, TRANSITION_LINEAR);
        pop.burstTimer = TransitionSlot(m_transitions);
        pop.stage = ePopStage::Swelling;
    }
}

// Also false before the first Animate, when the stages are still Whole.
bool CQuickPlayPlimbs::AreTransitionsDone() const
{
    return std::ranges::all_of(m_pops, [](const SPop& pop) { return pop.stage == ePopStage::Gone; });
}

void CQuickPlayPlimbs::AttachToActorThree(CBasePositionableObject* object)
{
    object->RemoveFromParent();
    if (CSprite* const actor = m_plimbs ? m_plimbs->GetObjectById(3) : nullptr)
        actor->AddChild(object);
}

void CQuickPlayPlimbs::Process(const SGameTime& time)
{
    if (!m_plimbs)
        return;
    m_plimbs->Process(time);
    if (m_lastSlide != eSlide::None)
        m_plimbs->SetY(m_slide.GetValue());
    // Actor ids start at 1 and the array at 0, so actor 3 uses m_pops[2].
    for (int32_t id = 1; m_popsStarted && id <= std::ssize(m_pops); ++id)
        AdvancePop(m_pops[static_cast<size_t>(id - 1)], m_plimbs->GetObjectById(id));
}

// The stage's timeline has just set the actor's scale and may have shown it: both are set again in every frame.
void CQuickPlayPlimbs::AdvancePop(SPop& pop, CSprite* actor)
{
    if (pop.stage == ePopStage::Swelling && pop.swell.IsFinished())
    {
        pop.stage = ePopStage::Bursting;
        // Only the end of this slot matters; its value is not read.
        pop.burstTimer.Play(1.0f, 0.0f, c_burstSeconds, TRANSITION_LINEAR);
        // The burst is a child of the button and the actor belongs to the stage, so the stage's
        // own position is added.
        if (actor)
            pop.burst->SetXY(actor->GetXY() + m_plimbs->GetXY() - CVec2(0.0f, 5.0f));
    }
    else if (pop.stage == ePopStage::Bursting && pop.burstTimer.IsFinished())
    {
        pop.stage = ePopStage::Gone;
        C_GameSFXManager::GetInstance().Play(SOUND_POPS);
    }
    // The stages above advance even without an actor, so AreTransitionsDone still becomes true.
    if (!actor)
        return;
    pop.burst->SetVisible(pop.stage == ePopStage::Bursting);
    actor->SetUniformScale(pop.swell.GetValue());
    actor->SetVisible(pop.stage == ePopStage::Swelling);
}

void CQuickPlayPlimbs::UpdateInputMatrix()
{
    // The matrix has to be current before it is handed on as the input area.
    UpdateTransform();
    if (m_plimbs)
        SetInputTransform(GetMatrix(),
                          {m_plimbs->GetLeft(), m_plimbs->GetRight(), m_plimbs->GetTop(), m_plimbs->GetBottom()});
}
