#include "Game/Objects/UI/PoppingObject.h"

#include "Framework/Utilities/BasePointers.h"
#include "Framework/Utilities/Random.h"
#include "Framework/Utilities/ScreenSettings.h"

CPoppingObject::CPoppingObject(const IBasePointers* systems, ePopState state, TRANSITION_TYPE inEasing,
                               TRANSITION_TYPE outEasing, float duration)
    : popDuration(duration), popInEasing(inEasing), popOutEasing(outEasing),
      applyPop([](CPoppingObject& object, float value) { object.SetScale(value, value); }), m_systems(systems),
      m_pop(systems ? systems->transitions : nullptr)
{
    CPoppingObject::SetState(state);
}

CPoppingObject::~CPoppingObject()
{
    DeleteChildren();
}

void CPoppingObject::Apply(float value)
{
    m_appliedValue = value;
    applyPop(*this, value);
}

void CPoppingObject::PopIn()
{
    if (m_popState == Shown || m_popState == PoppingIn)
        return;
    m_pop.Play(m_appliedValue, 1.0f, popDuration, popInEasing, popDelay);
    m_popState = PoppingIn;
}

void CPoppingObject::PopOut()
{
    if (m_popState == Hidden || m_popState == PoppingOut)
        return;
    m_pop.Play(m_appliedValue, 0.0f, popDuration, popOutEasing, popDelay);
    m_popState = PoppingOut;
}

void CPoppingObject::AddSegment(float from, float to, float duration, TRANSITION_TYPE easing)
{
    m_pop.AddSegment(from, to, duration, easing);
}

void CPoppingObject::SetState(ePopState state)
{
    m_pop.Pause();
    m_popState = state == Shown || state == PoppingOut ? Shown : Hidden;
    Apply(m_popState == Shown ? 1.0f : 0.0f);
    if (state == PoppingIn)
        PopIn();
    else if (state == PoppingOut)
        PopOut();
}

void CPoppingObject::Process(const SGameTime&)
{
    if (!active || !IsPopping())
        return;
    if (m_pop.IsFinished())
        SetState(m_popState == PoppingIn ? Shown : Hidden);
    else
        Apply(m_pop.GetValue());
}

CExplodedPoppingObject::CExplodedPoppingObject(const IBasePointers* systems, ePopState state, float duration,
                                               float spread)
    : CPoppingObject(systems, Shown, TRANSITION_BACK_OUT, TRANSITION_LINEAR, duration), spread(spread)
{
    CExplodedPoppingObject::SetState(state);
}

void CExplodedPoppingObject::AddPiece(CBasePositionableObject* object)
{
    if (!object)
        return;
    auto* const piece = new CPoppingObject(m_systems, m_popState, popInEasing, popOutEasing, popDuration);
    piece->SetXY(object->GetXY());
    if (CBasePositionableObject* const parent = object->GetParent())
        parent->InsertChildBefore(piece, object);
    else
        AddChild(piece); // somebody must own it
    object->SetXY(0.0f, 0.0f);
    piece->AddChild(object);
    m_pieces.emplace_back(piece);
}

void CExplodedPoppingObject::ForgetDeletedPieces()
{
    std::erase_if(m_pieces, [](const auto& piece) { return !piece; });
}

void CExplodedPoppingObject::SetState(ePopState state)
{
    ForgetDeletedPieces();
    m_popState = state == Shown || state == PoppingOut ? Shown : Hidden;
    for (const auto& piece : m_pieces)
        piece->SetState(m_popState);
    if (state == PoppingIn)
        PopIn();
    else if (state == PoppingOut)
        PopOut();
}

void CExplodedPoppingObject::PopInPieces(float baseDelay)
{
    StartWave(PoppingIn, baseDelay);
}

void CExplodedPoppingObject::PopOutPieces(float baseDelay)
{
    StartWave(PoppingOut, baseDelay);
}

void CExplodedPoppingObject::StartWave(ePopState state, float baseDelay)
{
    ForgetDeletedPieces();
    m_popState = state;
    auto order = m_pieces;
    for (size_t left = order.size(); orderMode == ORDER_RANDOM && left > 1; --left)
        std::swap(order[left - 1], order[static_cast<size_t>(SceneRand()) % left]);

    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const float diagonal = CVec2(static_cast<float>(screen.width), static_cast<float>(screen.height)).Length();
    for (size_t index = 0; index < order.size(); ++index)
    {
        CPoppingObject& piece = *order[index];
        float place = static_cast<float>(index) / static_cast<float>(order.size());
        if (orderMode == ORDER_BY_DISTANCE)
        {
            const float distance = (piece.GetAbsolutePosition() - origin).Length();
            place = Ratio(state == PoppingIn ? distance : diagonal - distance, diagonal, 0.0f);
        }
        piece.popDelay = baseDelay + place * spread;
        if (state == PoppingIn)
            piece.PopIn();
        else
            piece.PopOut();
    }
}

void CExplodedPoppingObject::Process(const SGameTime&)
{
    if (!IsPopping())
        return;
    ForgetDeletedPieces();
    m_popState = m_popState == PoppingIn ? Shown : Hidden;
    for (const auto& piece : m_pieces)
    {
        m_popState = piece->GetState();
        if (IsPopping())
            break;
    }
}

void CTransitionGroup::SetUniformScale(float scale, bool allowNegative)
{
    for (CBasePositionableObject* const child : GetChildren())
        child->SetUniformScale(scale, allowNegative);
    SetScale(1.0f, 1.0f);
}
