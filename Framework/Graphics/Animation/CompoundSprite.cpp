/*
 * Builds a sprite out of actors taken from a stage definition and keeps them under m_root, an
 * inner node that alignment can shift without touching the actors. They sit in m_objects in the
 * definition's order, because timelines address them by index; nested compounds are listed a
 * second time in m_subCompounds. Process runs the animation, which writes to the actors, and Draw
 * brings alignment and transform up to date before the children are drawn. The compound has no
 * picture of its own, so colour, shader and texture requests are passed to the actors.
 */
#include "Framework/Graphics/Animation/CompoundSprite.h"

#include "Framework/Events/EventManager.h"
#include "Framework/Graphics/Animation/AnimationEvents.h"
#include "Framework/Graphics/Animation/AnimationSystem.h"
#include "Framework/Graphics/Animation/StageDefinition.h"
#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Management/Texture.h"
#include "Framework/Utilities/GameTime.h"

#include <algorithm>

CCompoundSprite::CCompoundSprite(CVec2 position, SCompoundSprite* definition, CEventManager* eventManager)
    : CSprite(nullptr, false, position.x, position.y), m_eventManager(eventManager)
{
    m_spriteKind = SPRITE_COMPOUND;
    AddChild(&m_root); // first, so that children lie on top of the actors even when those come later
    CreateFromCompound(definition);
}

CCompoundSprite::~CCompoundSprite()
{
    ForgetPointers();
    ClearObjects();
}

// Building.

void CCompoundSprite::CreateFromCompound(SCompoundSprite* definition, bool bounds, bool bake)
{
    if (!definition)
        return;
    ClearObjects();
    m_definition = definition;
    // Made before the actors, as CreateActor asks it which of them move.
    if (definition->animation)
        m_animation = std::make_unique<CAnimationSystem>(*definition->animation, this);
    m_texture = definition->texture;
    m_objects.reserve(definition->actors.size());
    for (const std::unique_ptr<CStageObject>& actor : definition->actors)
        m_objects.push_back(CreateActor(*actor, bake));

    SetAlignment(definition->horizontalAlignment, definition->verticalAlignment);
    if (m_horizontalAlignment == SA_CUSTOM || m_verticalAlignment == SA_CUSTOM)
        m_customAlignment = definition->alignmentPoint;
    // Left to the next Draw, since aligning to an edge needs the bounds.
    m_alignmentDirty = true;
    if (bounds)
        CalculateBounds(false);
}

CSprite* CCompoundSprite::CreateActor(const CStageObject& actor, bool bake)
{
    CSprite* object;
    if (actor.type == STAGE_COMPOUND)
    {
        SCompoundSprite* const nested = static_cast<const CCompoundObject&>(actor).definition;
        // Without an event manager a nested sprite plays but tells nobody. Its constructor builds
        // its own actors in turn, so a definition must not contain itself.
        m_subCompounds.push_back(new CCompoundSprite(actor.position, nested, nullptr));
        object = m_subCompounds.back();
    }
    else
    {
        SSpriteInfo* const info = static_cast<const CSpriteObject&>(actor).spriteInfo;
        object = new CSprite(info, false, actor.position.x, actor.position.y);
    }
    if (actor.horizontalAlignment == SA_CUSTOM || actor.verticalAlignment == SA_CUSTOM)
        object->SetCustomAlignment(actor.alignmentPoint);
    object->SetAlignment(actor.horizontalAlignment, actor.verticalAlignment);
    object->SetAngle(actor.angle);
    object->SetScale(actor.scale);
    object->SetVisible(actor.shown);
    object->SetColour(actor.colour);
    object->SetId(actor.uid);
    AttachChild(object);

    // Baking is for plain sprites with a timeline that leaves their place alone: colour and
    // visibility give 0x30, and 0x30 & 0x0F is 0. c_noTimeline has all bits set, so an actor
    // without a timeline is not baked. The actor's index is m_objects.size(), because it is
    // appended only after this method returns.
    constexpr uint32_t c_moves = KEYFRAME_POSITION | KEYFRAME_SCALE | KEYFRAME_ANGLE | KEYFRAME_ALIGNMENT;
    if (bake && actor.type == STAGE_SPRITE && m_animation &&
        !(m_animation->GetTimelineChangeFlags(uint32_t(m_objects.size())) & c_moves))
        object->BakeTransform();
    else
        object->UpdateVerts(); // the bounds need its edges
    return object;
}

void CCompoundSprite::ClearObjects()
{
    m_animation.reset();
    m_subCompounds.clear();
    // m_subCompounds only repeats pointers from this list, so each actor is deleted once. The
    // member is emptied before the deletes, so nothing reached from a destructor finds a dying
    // actor in it.
    for (CSprite* const object : std::exchange(m_objects, {}))
        delete object;
}

void CCompoundSprite::AttachChild(CBasePositionableObject* child)
{
    // OnDeleteChildren takes m_root off, so a sprite that is filled again has to get it back.
    if (!m_root.GetParent())
        AddChild(&m_root);
    m_root.AddChild(child);
}

void CCompoundSprite::OnDeleteChildren()
{
    for (CSprite* const object : m_objects)
        object->DeleteChildren();
    // The actors are children of m_root too; deleting its children first would leave dangling
    // pointers in m_objects.
    ClearObjects();
    m_root.DeleteChildren();
    m_root.RemoveFromParent(); // else it would be deleted like any other child
}

CSprite* CCompoundSprite::GetObjectById(int32_t id) const
{
    const auto found = std::ranges::find(m_objects, id, &CSprite::GetId);
    return found != m_objects.end() ? *found : nullptr;
}

// Geometry.

void CCompoundSprite::CalculateBounds(bool onlyShown)
{
    constexpr float c_far = 100000.0f;
    // Starts as an inside-out box that the first actor replaces: actors from -10 to 20 and from 5
    // to 40 give -10 to 40, width 50. Without actors the box is zero.
    m_boundsMinimum = m_objects.empty() ? CVec2() : CVec2(c_far, c_far);
    m_boundsMaximum = -m_boundsMinimum;
    for (const CSprite* const object : m_objects)
    {
        if (onlyShown && !object->IsVisible())
            continue;
        m_boundsMinimum.x = std::min(m_boundsMinimum.x, object->GetLeft());
        m_boundsMinimum.y = std::min(m_boundsMinimum.y, object->GetTop());
        m_boundsMaximum.x = std::max(m_boundsMaximum.x, object->GetRight());
        m_boundsMaximum.y = std::max(m_boundsMaximum.y, object->GetBottom());
    }
    SetWH(m_boundsMaximum.x - m_boundsMinimum.x, m_boundsMaximum.y - m_boundsMinimum.y);
}

void CCompoundSprite::CopyBounds(const CCompoundSprite& model)
{
    m_boundsMinimum = model.m_boundsMinimum;
    m_boundsMaximum = model.m_boundsMaximum;
    SetWH(model.m_width, model.m_height);
}

float CCompoundSprite::GetLeft() const
{
    // A negative scale mirrors the box, so the other edge becomes the left one: position 100,
    // scale -2 and bounds from -10 to 30 give 100 - 60 = 40 here and 120 in GetRight. The angle is
    // not counted.
    return m_position.x + m_scale.x * (m_scale.x > 0.0f ? m_boundsMinimum.x : m_boundsMaximum.x);
}

float CCompoundSprite::GetTop() const
{
    return m_position.y + m_scale.y * (m_scale.y > 0.0f ? m_boundsMinimum.y : m_boundsMaximum.y);
}

float CCompoundSprite::GetRight() const
{
    return m_position.x + m_scale.x * (m_scale.x > 0.0f ? m_boundsMaximum.x : m_boundsMinimum.x);
}

float CCompoundSprite::GetBottom() const
{
    return m_position.y + m_scale.y * (m_scale.y > 0.0f ? m_boundsMaximum.y : m_boundsMinimum.y);
}

// There are two ways of shifting: a custom point goes into m_alignmentOffset, which
// UpdateLocalTransform adds to the matrix, while an edge moves m_root by the bounds. With the left
// bound at -30, m_root goes to 30, which puts that edge on the position. Other alignments keep the
// stage's own origin.
void CCompoundSprite::ApplyAlignment()
{
    m_alignmentOffset.x = m_horizontalAlignment == SA_CUSTOM ? -m_customAlignment.x : 0.0f;
    m_alignmentOffset.y = m_verticalAlignment == SA_CUSTOM ? -m_customAlignment.y : 0.0f;
    switch (m_horizontalAlignment)
    {
    case SA_LEFT:
        m_root.SetX(-m_boundsMinimum.x);
        break;
    case SA_RIGHT:
        m_root.SetX(-m_boundsMaximum.x);
        break;
    default:
        m_root.SetX(0.0f);
        break;
    }
    switch (m_verticalAlignment)
    {
    case SA_TOP:
        m_root.SetY(-m_boundsMinimum.y);
        break;
    case SA_BOTTOM:
        m_root.SetY(-m_boundsMaximum.y);
        break;
    default:
        m_root.SetY(0.0f);
        break;
    }
    SetTransformDirty();
    UpdateTransform(false);
    m_alignmentDirty = false;
}

void CCompoundSprite::UpdateLocalTransform()
{
    // The offset belongs on a freshly built matrix only; added to a standing one it would pile up.
    if (!m_transformDirty)
        return;
    CSprite::UpdateLocalTransform();
    m_matrix.Translate(m_alignmentOffset.x, m_alignmentOffset.y);
}

// Frames.

void CCompoundSprite::Draw(bool drawChildren)
{
    if (!IsDrawn())
        return;
    if (m_alignmentDirty)
        ApplyAlignment();
    else
        UpdateTransform(false);
    if (drawChildren)
        DrawChildren();
}

void CCompoundSprite::Process(const SGameTime& time)
{
    const CTrackedPointer<CCompoundSprite> self(this);
    if (m_animation)
        m_animation->Process(time.frameTime);
    if (!self)
        return;
    for (CCompoundSprite* const nested : m_subCompounds)
        nested->Process(time);
}

void CCompoundSprite::ProcessTree(const SGameTime& time)
{
    const CTrackedPointer<CCompoundSprite> self(this);
    if (m_animation)
        m_animation->Process(time.frameTime);
    if (!self)
        return;
    // Unlike Process this follows the children, so things attached to the sprite are reached as
    // well as its nested compounds.
    CChildWalk walk(*this);
    while (CBasePositionableObject* const child = walk.Next())
        child->ProcessTree(time);
}

// The animation.

void CCompoundSprite::SetTime(float time)
{
    if (m_animation)
        m_animation->SetTime(time, false);
}

// Unlike SetTime this also sets looping and takes the nested compounds along, each wrapping the
// time into its own length.
void CCompoundSprite::SetAnimationTime(float time)
{
    if (!m_animation)
        return;
    m_animation->SetTime(time, false);
    m_animation->playState = CAnimationSystem::LOOP;
    SetSubCompoundsAnimationTime(time);
}

void CCompoundSprite::SetSubCompoundsAnimationTime(float time)
{
    if (!m_animation)
        return;
    for (CCompoundSprite* const nested : m_subCompounds)
        nested->SetAnimationTime(time);
}

template <class Event, class... Details> void CCompoundSprite::Tell(const Details&... details)
{
    // Asking first saves the allocation when nobody listens. A receiver may delete this sprite, so
    // nothing here touches a member after the send.
    if (m_eventManager && m_eventManager->HasObservers(typeid(Event)))
        m_eventManager->SendEvent(std::make_unique<Event>(this, details...));
}

void CCompoundSprite::SendEndedEvent()
{
    Tell<CAnimationEndedEvent>();
}

void CCompoundSprite::SendLoopedEvent()
{
    Tell<CAnimationLoopedEvent>();
}

void CCompoundSprite::SendTimedEvent(const SStageEvent& event)
{
    if (event.key == "TimedEvent")
        Tell<CAnimationTimedEvent>(event.string);
}

// What the actors look like.

void CCompoundSprite::TintActors()
{
    // A factor, so the colour that keyframes give an actor is kept and multiplied.
    for (CSprite* const object : m_objects)
        object->SetColourMultiply(SColourFactors(m_colour));
}

void CCompoundSprite::SetRGBBytes(uint8_t r, uint8_t g, uint8_t b, int)
{
    m_colour = {r, g, b, m_colour.a};
    TintActors();
}

void CCompoundSprite::SetColour(const CRGBA& colour, int)
{
    m_colour = colour;
    TintActors();
}

void CCompoundSprite::SetAlphaByte(uint8_t alpha, int)
{
    m_colour.a = alpha;
    TintActors();
}

void CCompoundSprite::SetAlpha(float alpha, int corner)
{
    SetAlphaByte(CRGBA::ByteFromFloat(alpha), corner);
    for (CCompoundSprite* const nested : m_subCompounds)
    {
        // The nested sprites keep their own red, green and blue. This reaches one level;
        // SetAlphaRecursive goes on down.
        const CRGBA& colour = nested->m_colour;
        nested->SetColour({colour.r, colour.g, colour.b, m_colour.a});
    }
}

void CCompoundSprite::SetAlphaRecursive(float alpha, int corner)
{
    CSprite::SetAlphaRecursive(alpha, corner);
    for (CSprite* const object : m_objects)
        object->SetAlphaRecursive(alpha, corner);
}

CRGBA CCompoundSprite::GetColour(int) const
{
    return m_colour;
}

float CCompoundSprite::GetAlpha(int) const
{
    return m_colour.a / 255.0f;
}

void CCompoundSprite::SetSecondaryColourMultiplyRecursive(const SColourFactors& factors)
{
    CSprite::SetSecondaryColourMultiplyRecursive(factors);
    for (CSprite* const object : m_objects)
        object->SetSecondaryColourMultiplyRecursive(factors);
}

void CCompoundSprite::SetShader(uint32_t id)
{
    for (CSprite* const object : m_objects)
        object->SetShader(id);
}

bool CCompoundSprite::BindTexture()
{
    // Stops at the first actor that succeeds, so later ones are not tried.
    return std::ranges::any_of(m_objects, &CSprite::BindTexture);
}

std::string CCompoundSprite::GetTextureName() const
{
    for (const CSprite* const object : m_objects)
    {
        const SSpriteInfo* const info = object->GetSpriteInfo();
        if (info && info->texture)
            return info->texture->name;
    }
    return "";
}
