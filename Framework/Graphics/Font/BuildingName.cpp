/*
 * Moves the letters of a text by keeping each one's scale in CTransitions and copying the current
 * values back in Process, which also hides letters that have shrunk away. SetName comes first: it
 * builds the letters and two parallel lists of transition ids, one for pops and one for the wave.
 * A paused pop means a letter at rest, and -1 in the other list means no wave.
 */
#include "Framework/Graphics/Font/BuildingName.h"

#include "Framework/Math/Transitions/Transitions.h"
#include "Framework/Utilities/Random.h"

#include <algorithm>

namespace
{

constexpr float c_popSeconds = 0.15f;
constexpr float c_popSpread = 0.1f; // seconds between the first letter and the last
constexpr float c_waveStep = 0.1f;  // seconds from letter to letter
constexpr float c_waveHalf = 0.1125f;

float RandomPopDelay()
{
    return static_cast<float>(SceneRand()) / 32767.0f * c_popSpread;
}

} // namespace

CBuildingName::CBuildingName(CTransitions* transitions, const std::shared_ptr<CFont>& font, float popInDelay_)
    : popInDelay(popInDelay_), m_transitions(transitions)
{
    SetFont(font);
}

// CTransitions must outlive this object, as the remaining ids are handed back here.
CBuildingName::~CBuildingName()
{
    ClearLetterTransitions();
}

void CBuildingName::SetName(const std::string& text)
{
    ClearLetterTransitions();
    SetText(text);
    ShowLetters();
    // Process walks both lists with one index, so they need the same length.
    m_pulseTransitions.assign(m_letters.size(), -1);
    for (size_t i = 0; i < m_letters.size(); ++i)
    {
        // A paused placeholder: Process skips it, and the letters keep the full scale from
        // ShowLetters until Pop puts a real one in its place.
        m_scaleTransitions.push_back(m_transitions->AddPersistentTransition(0.0f, 1.0f, 0.25f, TRANSITION_LINEAR));
        m_transitions->PauseTransition(m_scaleTransitions.back());
    }
}

void CBuildingName::Pop(int& transition, float from, float to, TRANSITION_TYPE type, float delay)
{
    m_transitions->DeleteTransition(transition);
    transition = m_transitions->AddPersistentTransition(from, to, c_popSeconds, type);
    m_transitions->SetDelay(transition, delay + RandomPopDelay());
}

void CBuildingName::StartLetterTransitions()
{
    // Pending text has to become letters first, or a later Draw would replace the ones shown here.
    RefreshVertices();
    for (int& transition : m_scaleTransitions)
        Pop(transition, 0.0f, 1.0f, TRANSITION_BACK_OUT, popInDelay);
    // Process hides single letters but doesn't show them again, so those gone after a pop-out are
    // brought back here.
    for (CTextObject* const letter : m_letters)
        letter->SetVisible(true);
    DeleteLetterPulses();
}

void CBuildingName::StopLetterTransitions()
{
    if (AllLettersHidden())
        return;
    for (int& transition : m_scaleTransitions)
    {
        // Letters in motion are left alone, so a second call doesn't restart a pop-out under way.
        if (m_transitions->IsTransitionPaused(transition)) // else it still pops in
            Pop(transition, 1.0f, 0.0f, TRANSITION_BACK_IN, 0.0f);
    }
    DeleteLetterPulses();
}

void CBuildingName::AnimateLettersIn()
{
    if (m_pulseTransitions.empty() || HasLetterTransitions())
        return;
    // Each loop lasts lastTurn + 0.725 seconds whatever the letter's turn, which keeps the wave in
    // order. With five letters lastTurn is 0.4: the third waits 0.2, swells and shrinks in 0.225
    // and rests 0.7, 1.125 in all. The check for an empty list also keeps size() - 1 from
    // wrapping.
    const float lastTurn = c_waveStep * static_cast<float>(m_pulseTransitions.size() - 1);
    for (size_t i = 0; i < m_pulseTransitions.size(); ++i)
    {
        const float turn = c_waveStep * static_cast<float>(i);
        const int wave = m_transitions->CreateTransition();
        m_transitions->AddSegment(wave, 1.0f, 1.0f, turn, TRANSITION_LINEAR);
        m_transitions->AddSegment(wave, 1.0f, 1.3f, c_waveHalf, TRANSITION_QUAD_IN_OUT);
        m_transitions->AddSegment(wave, 1.3f, 1.0f, c_waveHalf, TRANSITION_QUAD_IN_OUT);
        m_transitions->AddSegment(wave, 1.0f, 1.0f, lastTurn + 0.5f - turn, TRANSITION_LINEAR);
        m_transitions->SetLooping(wave);
        m_transitions->Rewind(wave);
        m_pulseTransitions[i] = wave;
    }
}

bool CBuildingName::AreLetterTransitionsPaused() const
{
    for (size_t i = 0; i < m_letters.size(); ++i)
    {
        if (!m_letters[i]->IsVisible() || i >= m_scaleTransitions.size() ||
            !m_transitions->IsTransitionPaused(m_scaleTransitions[i]))
            return false;
    }
    return true;
}

bool CBuildingName::HasLetterTransitions() const
{
    return !m_pulseTransitions.empty() && m_pulseTransitions[0] != -1;
}

void CBuildingName::ClearLetterTransitions()
{
    for (const int transition : m_scaleTransitions)
        m_transitions->DeleteTransition(transition);
    m_scaleTransitions.clear();
    DeleteLetterPulses();
    m_pulseTransitions.clear();
}

void CBuildingName::DeleteLetterPulses()
{
    for (int& transition : m_pulseTransitions)
    {
        m_transitions->DeleteTransition(transition);
        transition = -1;
    }
}

void CBuildingName::Process(const SGameTime&)
{
    // After SetText there may be more letters than transitions, or fewer.
    const size_t count = std::min(m_letters.size(), m_scaleTransitions.size());
    for (size_t i = 0; i < count; ++i)
    {
        const int pop = m_scaleTransitions[i];
        if (!m_transitions->IsTransitionPaused(pop))
        {
            const float scale = m_transitions->GetValue(pop);
            m_letters[i]->SetScale(scale, scale);
            if (m_transitions->IsTransitionFinished(pop))
            {
                // The end value tells the directions apart: a pop-out ends at 0, a pop-in at 1.
                if (scale < 0.5f)
                    m_letters[i]->SetVisible(false);
                m_transitions->PauseTransition(pop);
            }
        }
        // Comes after the pop, so that the scale of a running wave wins.
        if (m_pulseTransitions[i] != -1)
        {
            const float scale = m_transitions->GetValue(m_pulseTransitions[i]);
            m_letters[i]->SetScale(scale, scale);
        }
    }
    // Without letters AllLettersHidden is true, so an empty name hides the whole object.
    SetVisible(!AllLettersHidden());
}
