#pragma once

#include "Framework/Graphics/Font/ExplodedTextObject.h"
#include "Framework/Math/Transitions/Easing.h"

#include <vector>

class CTransitions;

// The titles and names of the menus: letters that pop in and out one by one and pulse in a wave.
class CBuildingName : public CExplodedTextObject
{
public:
    CBuildingName(CTransitions* transitions, const std::shared_ptr<CFont>& font, float popInDelay_);
    ~CBuildingName() override;

    void Process(const SGameTime& time) override;

    // Builds the letters. They show at once; ResetLetters hides them for a pop-in.
    void SetName(const std::string& text);
    void StartLetterTransitions(); // pop in
    void StopLetterTransitions();  // pop out
    void AnimateLettersIn();       // the wave, until a pop-out
    // All letters are shown and at rest; also true without letters.
    bool AreLetterTransitionsPaused() const;
    // The wave is running.
    bool HasLetterTransitions() const;
    void ClearLetterTransitions();
    void DeleteLetterPulses();

    float popInDelay; // the least that each letter waits before it pops in, seconds

private:
    // Replaces a letter's transition by a pop that starts a little later, each by its own chance.
    void Pop(int& transition, float from, float to, TRANSITION_TYPE type, float delay);

    CTransitions* m_transitions;
    std::vector<int> m_scaleTransitions; // one a letter
    std::vector<int> m_pulseTransitions; // one a letter, -1 for none
};
