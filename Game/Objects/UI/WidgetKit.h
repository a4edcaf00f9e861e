#pragma once

// What the game's widgets share.
//
// A widget holds plain pointers to its children, and its destructor calls DeleteChildren: so it may be deleted by
// itself (as a scroller does) or with the tree it hangs in. What is no child has an owning pointer, a transition a
// TransitionSlot.

#include "Framework/Graphics/Colour.h"
#include "Framework/Graphics/Objects/BasePositionableObject.h"
#include "Framework/Math/Transitions/Easing.h"

#include <cstdint>
#include <memory>
#include <string>

class CInput;
class CLoc;
class CSpriteButton;
class CTextObject;
class CTransitions;

constexpr CRGBA c_GoldText = {255, 234, 0, 255};
constexpr CRGBA c_OrangeText = {255, 180, 0, 255};
constexpr CRGBA c_GreenText = {94, 214, 0, 255};
constexpr CRGBA c_BlueText = {72, 185, 255, 255};
constexpr CRGBA c_InkText = {58, 36, 20, 255}; // on parchment

// part / whole within 0 to 1; `ifZero` where that is no number.
float Ratio(double part, double whole, float ifZero);

// 1,234,567 as the player's language writes it.
std::string GroupDigits(CLoc& loc, int64_t number);
// 1.5%, likewise: a text with one number in it.
std::string LocaliseDecimals(CLoc& loc, std::string text);
// x1.5, likewise.
std::string FormatFactor(CLoc& loc, float factor);

CVec2 GetLayoutSize();
constexpr float c_wideLayoutAspect = 1.34f; // from here on there is room beside the track

// Where the mouse hovers, or the first pointer was last down.
CVec2 GetPointerPlace(const CInput& input);

// One line, smaller than `scale` where it would be too wide.
void FitLabel(CTextObject& label, const std::string& text, float scale, float width);

// An arrow that leads nowhere is pale.
void ShowPageArrow(CSpriteButton& arrow, bool leadsOn);

// When an arrow, or an arrow key, steps while it is held: at once, after 0.4 s, since an unhurried click lasts longer
// than a step, and then each 0.15 s. It is asked in each frame of a press; one without a question ends that.
class CArrowRepeat
{
public:
    // A release can be a press's only step, but never a further one: the frame before it may have been a long one.
    bool IsDue(const CInput& input, int direction, bool released = false);

private:
    uint32_t m_frame = UINT32_MAX; // of the last question
    int m_direction = 0;           // none after a release
    double m_nextStep = 0.0;       // total time, seconds
};

// Owns a node that has no parent, and all that hangs below it.
struct STreeDeleter
{
    void operator()(CBasePositionableObject* root) const
    {
        root->DeleteChildren();
        delete root;
    }
};
template <class Node = CBasePositionableObject> using OwnedTree = std::unique_ptr<Node, STreeDeleter>;

// Makes a node as the parent's last child.
template <class Node, class... Arguments> Node* AddNode(CBasePositionableObject& parent, Arguments&&... arguments)
{
    Node* const node = new Node(std::forward<Arguments>(arguments)...);
    parent.AddChild(node);
    return node;
}

// One transition, for as long as its owner lives. It begins without segments, which counts as finished. Without a
// CTransitions it stays so.
//
//     m_fade.Play(0.0f, 1.0f, 0.1f, TRANSITION_LINEAR);
//     sprite->SetAlpha(m_fade.GetValue()); // every frame
class TransitionSlot
{
public:
    explicit TransitionSlot(CTransitions* transitions = nullptr);
    TransitionSlot(TransitionSlot&& other) noexcept;
    TransitionSlot& operator=(TransitionSlot&& other) noexcept;
    ~TransitionSlot();

    // One segment in place of all others, running.
    void Play(float from, float to, float seconds, TRANSITION_TYPE easing, float delay = 0.0f);
    // The same, but it rests at its start until Restart.
    void Prepare(float from, float to, float seconds, TRANSITION_TYPE easing);
    // Back to its start, paused.
    void Rest();
    // True once for each end, however long ago that was; it then rests.
    bool TakeEnd();
    // The first segment starts it.
    void AddSegment(float from, float to, float seconds, TRANSITION_TYPE easing);
    // From the first segment on.
    void Restart(float delay = 0.0f);
    // As if that much time had passed.
    void Advance(float seconds);
    void Pause();
    void Resume();
    void Finish();
    void SetLooping();

    float GetValue() const;
    bool IsRunning() const; // also while it waits for its delay
    bool IsPaused() const;
    // Stays true, so that a screen that was not updated for a while still sees it.
    bool IsFinished() const;
    int GetIndex() const { return m_index; }

private:
    CTransitions* m_transitions;
    int m_index;
};
