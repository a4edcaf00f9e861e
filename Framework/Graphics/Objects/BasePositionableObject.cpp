/*
 * Implements a node of the scene tree: a position, angle, scale and size, linked to parent and
 * siblings by pointers in the objects themselves. Setters store values and raise dirty flags;
 * UpdateTransform later builds the matrix from the object's own values and the parent's matrix.
 * The child list changes through LinkChild and UnlinkChild, and the latter tells running walks, so
 * that ProcessTree survives children that leave or are deleted. A parent does not free its
 * children unless DeleteChildren is called.
 */
#include "Framework/Graphics/Objects/BasePositionableObject.h"

#include "Framework/Math/Angles.h"
#include "Framework/Utilities/Assert.h"
#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cmath>

CBasePositionableObject::~CBasePositionableObject()
{
    ForgetPointers();
    // A child's ProcessTree may delete its parent while walks over the parent's children are still
    // on the stack. Without a parent and a next child they end, and their destructors leave the
    // freed object alone.
    for (CChildWalk* walk = m_walks; walk; walk = walk->m_outer)
    {
        walk->m_parent = nullptr;
        walk->m_next = nullptr;
    }
    m_walks = nullptr;
    RemoveAllChildren();
    RemoveFromParent();
}

void CBasePositionableObject::Draw(bool drawChildren)
{
    if (!m_visible)
        return;
    UpdateTransform(false);
    if (drawChildren)
        DrawChildren();
}

void CBasePositionableObject::DrawChildren()
{
    for (CBasePositionableObject* child : GetChildren())
        child->Draw(true);
}

void CBasePositionableObject::ProcessTree(const SGameTime& time)
{
    // Process may delete this object; self is null then, and no member may be touched any more.
    const CTrackedPointer<CBasePositionableObject> self(this);
    Process(time);
    if (!self || !m_firstChild)
        return;
    // A walk and not a plain loop, since a child may remove or delete siblings. Children appended
    // meanwhile wait for the next round.
    CChildWalk walk(*this);
    while (CBasePositionableObject* child = walk.Next())
        child->ProcessTree(time);
}

bool CBasePositionableObject::HitTest(CVec2, float)
{
    CLogger::GetInstance().Print(__FILE__, "bool __thiscall CBasePositionableObject::HitTest(class CVec2,float)",
                                 __LINE__, "Fallen into blank base HitTest(CVec2, float)");
    return false;
}

// The tree.

bool CBasePositionableObject::Adopt(CBasePositionableObject* child)
{
    // IsInTreeOf counts the object itself, so this refuses both the object as its own child and
    // any of its ancestors. Either would close a ring, on which the loops up the parents never
    // end.
    if (!child || !QZAssert(!IsInTreeOf(*child), "An object can't hang below itself."))
        return false;
    if (m_keepDirty)
        child->SetTransformAlwaysDirty(true);
    if (child->m_parent)
        child->RemoveFromParent();
    return true;
}

// Expects an unlinked child; null for before means the end. With children A and C, linking B
// before C reads A from C's back link, then points A and C at B. That back link is overwritten
// last, because it is what leads to A.
void CBasePositionableObject::LinkChild(CBasePositionableObject* child, CBasePositionableObject* before)
{
    child->m_parent = this;
    child->m_nextSibling = before;
    child->m_previousSibling = before ? before->m_previousSibling : m_lastChild;
    (child->m_previousSibling ? child->m_previousSibling->m_nextSibling : m_firstChild) = child;
    (before ? before->m_previousSibling : m_lastChild) = child;
    child->SetTransformDirty();
}

void CBasePositionableObject::UnlinkChild(CBasePositionableObject* child)
{
    // Has to come before the links change, as ChildLeaves reads the child's siblings.
    for (CChildWalk* walk = m_walks; walk; walk = walk->m_outer)
        walk->ChildLeaves(*child);
    (child->m_previousSibling ? child->m_previousSibling->m_nextSibling : m_firstChild) = child->m_nextSibling;
    (child->m_nextSibling ? child->m_nextSibling->m_previousSibling : m_lastChild) = child->m_previousSibling;
    child->m_previousSibling = child->m_nextSibling = nullptr;
    child->m_parent = nullptr;
}

void CBasePositionableObject::AddChild(CBasePositionableObject* child, bool atFront)
{
    // m_firstChild is read after Adopt: a child that was first here has left by then, and its old
    // neighbour is first.
    if (Adopt(child))
        LinkChild(child, atFront ? m_firstChild : nullptr);
}

void CBasePositionableObject::AttachChild(CBasePositionableObject* child)
{
    AddChild(child, true);
}

void CBasePositionableObject::InsertChildBefore(CBasePositionableObject* child, CBasePositionableObject* reference)
{
    if (child == reference || !Adopt(child))
        return;
    // A reference that is null or hangs elsewhere puts the child at the end.
    LinkChild(child, reference && reference->m_parent == this ? reference : nullptr);
}

void CBasePositionableObject::InsertChildAfter(CBasePositionableObject* child, CBasePositionableObject* reference)
{
    if (child == reference || !Adopt(child))
        return;
    // The next sibling is read after Adopt, which may just have unlinked the child from that very
    // place.
    LinkChild(child, reference && reference->m_parent == this ? reference->m_nextSibling : nullptr);
}

void CBasePositionableObject::SetParent(CBasePositionableObject* parent, bool useAttach)
{
    if (parent == m_parent)
        return;
    RemoveFromParent();
    if (!parent)
        return;
    if (useAttach)
        parent->AttachChild(this);
    else
        parent->AddChild(this);
}

void CBasePositionableObject::RemoveFromParent()
{
    // The matrix still contains the old parent's part and must be built anew.
    SetTransformDirty();
    if (m_parent)
        m_parent->UnlinkChild(this);
}

void CBasePositionableObject::RemoveAllChildren()
{
    while (m_firstChild)
        m_firstChild->RemoveFromParent();
}

void CBasePositionableObject::DeleteChildren()
{
    OnDeleteChildren();
    while (CBasePositionableObject* const child = m_firstChild)
    {
        // Unlinking moves the loop on to the next child. The grandchildren are deleted explicitly,
        // since the destructor would merely unlink them. Everything below this object must
        // therefore come from new and have no other owner.
        child->RemoveFromParent();
        child->DeleteChildren();
        delete child;
    }
}

bool CBasePositionableObject::IsInTreeOf(const CBasePositionableObject& root) const
{
    const CBasePositionableObject* node = this;
    while (node && node != &root)
        node = node->m_parent;
    return node != nullptr;
}

bool CBasePositionableObject::IsVisibleInHierarchy() const
{
    const CBasePositionableObject* node = this;
    while (node && node->m_visible)
        node = node->m_parent;
    return node == nullptr;
}

CBasePositionableObject::CChildWalk::CChildWalk(CBasePositionableObject& parent)
    : m_parent(&parent), m_next(parent.m_firstChild), m_last(parent.m_lastChild), m_outer(parent.m_walks)
{
    parent.m_walks = this;
}

// Restoring m_outer is right only if walks end in the reverse order of their start, as local
// variables do.
CBasePositionableObject::CChildWalk::~CChildWalk()
{
    if (m_parent)
        m_parent->m_walks = m_outer;
}

// Steps on before handing the child out, since the caller may delete it. With A, B and C, the
// first call returns A and holds B; if A then removes B, ChildLeaves moves on to C, and if A
// removes C, the end moves back to B.
CBasePositionableObject* CBasePositionableObject::CChildWalk::Next()
{
    CBasePositionableObject* const child = m_next;
    if (child)
        m_next = child == m_last ? nullptr : child->m_nextSibling;
    return child;
}

void CBasePositionableObject::CChildWalk::ChildLeaves(const CBasePositionableObject& child)
{
    if (m_next == &child)
        m_next = &child == m_last ? nullptr : child.m_nextSibling;
    if (m_last == &child)
        m_last = child.m_previousSibling;
}

// Position, angle and scale.

void CBasePositionableObject::SetXYZ(float x, float y, float z)
{
    m_position = {x, y};
    m_z = z;
    SetTransformDirty();
}

void CBasePositionableObject::SetXY(float x, float y)
{
    m_position = {x, y};
    SetTransformDirty();
}

void CBasePositionableObject::SetXY(CVec2 position)
{
    SetXY(position.x, position.y);
}

void CBasePositionableObject::SetX(float x)
{
    SetXY(x, m_position.y);
}

void CBasePositionableObject::SetY(float y)
{
    SetXY(m_position.x, y);
}

void CBasePositionableObject::SetZ(float z)
{
    SetXYZ(m_position.x, m_position.y, z);
}

void CBasePositionableObject::MoveXYZ(float dx, float dy, float dz)
{
    SetXYZ(m_position.x + dx, m_position.y + dy, m_z + dz);
}

void CBasePositionableObject::MoveXY(float dx, float dy)
{
    SetXY(m_position.x + dx, m_position.y + dy);
}

void CBasePositionableObject::MoveX(float dx)
{
    MoveXY(dx, 0.0f);
}

void CBasePositionableObject::MoveY(float dy)
{
    MoveXY(0.0f, dy);
}

void CBasePositionableObject::MoveZ(float dz)
{
    SetZ(m_z + dz);
}

void CBasePositionableObject::SetScale(float x, float y)
{
    m_scale = {x, y};
    SetTransformDirty();
}

void CBasePositionableObject::SetScale(CVec2 scale)
{
    SetScale(scale.x, scale.y);
}

void CBasePositionableObject::SetScaleX(float x)
{
    SetScale(x, m_scale.y);
}

void CBasePositionableObject::SetScaleY(float y)
{
    SetScale(m_scale.x, y);
}

// Unless negative scales are allowed, -2 becomes 0 rather than mirroring the object.
void CBasePositionableObject::SetUniformScale(float scale, bool allowNegative)
{
    if (!allowNegative)
        scale = std::max(0.0f, scale);
    SetScale(scale, scale);
}

void CBasePositionableObject::SetAngle(float degrees)
{
    m_angle = degrees;
    SetTransformDirty();
}

// Size and alignment.

void CBasePositionableObject::SetWH(float width, float height)
{
    // Size is no part of the matrix, so only the vertices go stale. The halves must follow, as
    // edges and alignment use them.
    m_width = width;
    m_height = height;
    m_halfWidth = width * 0.5f;
    m_halfHeight = height * 0.5f;
    m_verticesDirty = true;
}

void CBasePositionableObject::SetWidth(float width)
{
    m_width = width;
    m_halfWidth = width * 0.5f;
    m_verticesDirty = true;
}

void CBasePositionableObject::SetHeight(float height)
{
    m_height = height;
    m_halfHeight = height * 0.5f;
    m_verticesDirty = true;
}

void CBasePositionableObject::SetHorizontalAlignment(SPRITE_ALIGNMENT alignment)
{
    m_horizontalAlignment = alignment;
    m_verticesDirty = true;
}

void CBasePositionableObject::SetVerticalAlignment(SPRITE_ALIGNMENT alignment)
{
    m_verticalAlignment = alignment;
    m_verticesDirty = true;
}

void CBasePositionableObject::SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical)
{
    m_horizontalAlignment = horizontal;
    m_verticalAlignment = vertical;
    m_verticesDirty = true;
}

// Finds the centre relative to the position. With width 100, SA_LEFT gives 50: at x = 10 and scale
// 1 the edges lie at 10 + 50 - 50 = 10 and 110. Y grows downwards, so SA_TOP is positive. An
// unhandled value is logged and keeps the old offset.
void CBasePositionableObject::UpdateAlignmentOffset(const char* function)
{
    switch (m_horizontalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.x = 0.0f;
        break;
    case SA_LEFT:
        m_alignmentOffset.x = m_halfWidth;
        break;
    case SA_RIGHT:
        m_alignmentOffset.x = -m_halfWidth;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.x = m_customAlignment.x;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__, "Unhandled case in horizontal sprite alignment.");
    }
    switch (m_verticalAlignment)
    {
    case SA_CENTRE:
        m_alignmentOffset.y = 0.0f;
        break;
    case SA_TOP:
        m_alignmentOffset.y = m_halfHeight;
        break;
    case SA_BOTTOM:
        m_alignmentOffset.y = -m_halfHeight;
        break;
    case SA_CUSTOM:
        m_alignmentOffset.y = m_customAlignment.y;
        break;
    default:
        CLogger::GetInstance().Print(__FILE__, function, __LINE__, "Unhandled case in vertical sprite alignment.");
    }
}

// The half width takes the scale without its sign, so a mirrored object still has left below
// right: width 100, SA_LEFT, x = 10 and scale -1 span -90 to 10. Angle and parents do not count.
float CBasePositionableObject::GetLeft() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x - m_halfWidth * std::abs(m_scale.x);
}

float CBasePositionableObject::GetTop() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y - m_halfHeight * std::abs(m_scale.y);
}

float CBasePositionableObject::GetRight() const
{
    return m_position.x + m_alignmentOffset.x * m_scale.x + m_halfWidth * std::abs(m_scale.x);
}

float CBasePositionableObject::GetBottom() const
{
    return m_position.y + m_alignmentOffset.y * m_scale.y + m_halfHeight * std::abs(m_scale.y);
}

// The matrix. Nodes only ever use its two-dimensional part: the rest stays that of the identity.

void CBasePositionableObject::MarkSubtreeDirty()
{
    m_transformDirty = true;
    for (CBasePositionableObject* child : GetChildren())
        child->SetTransformDirty();
}

void CBasePositionableObject::SetTransformAlwaysDirty(bool always)
{
    m_keepDirty = always;
    m_transformDirty |= always;
    for (CBasePositionableObject* child : GetChildren())
        child->SetTransformAlwaysDirty(always);
}

void CBasePositionableObject::UpdateLocalTransform()
{
    if (!m_transformDirty)
        return;
    float cosine = 1.0f;
    float sine = 0.0f;
    if (m_angle != 0.0f)
    {
        const float radians = ToRadians(m_angle);
        cosine = std::cos(radians);
        sine = std::sin(radians);
    }
    float(&m)[4][4] = m_matrix.m;
    // Points are row vectors, scaled first and then turned, with the move in row 3. At 90 degrees
    // and scale (2, 1) the point (1, 0) lands on (0, 2), give or take rounding.
    m[0][0] = cosine * m_scale.x;
    m[0][1] = sine * m_scale.x;
    m[1][0] = -sine * m_scale.y;
    m[1][1] = cosine * m_scale.y;
    m[3][0] = m_position.x;
    m[3][1] = m_position.y;
    m_transformDirty = m_keepDirty;
}

void CBasePositionableObject::UpdateTransform(bool force)
{
    if (!m_transformDirty)
        return;
    // Starts again from the object's own values; the matrix still holds the parent's part from
    // last time, which would otherwise be multiplied in twice.
    UpdateLocalTransform();
    if (!m_parent)
        return;
    if (force || m_parent->m_transformDirty)
        m_parent->UpdateTransform(force);

    const float(&p)[4][4] = m_parent->m_matrix.m;
    float(&m)[4][4] = m_matrix.m;
    // x and y are copied because the first assignment overwrites what the second needs. Under a
    // parent at (100, 50) with scale 2, a child at (10, 5) gets (20, 10) here and (120, 60) once
    // the parent's move is added.
    for (const int row : {0, 1, 3})
    {
        const float x = m[row][0];
        const float y = m[row][1];
        m[row][0] = x * p[0][0] + y * p[1][0];
        m[row][1] = x * p[0][1] + y * p[1][1];
    }
    m[3][0] += p[3][0];
    m[3][1] += p[3][1];
}

void CBasePositionableObject::UpdateTransformTree()
{
    // Goes from the top down, so that each child finds its parent's matrix finished.
    UpdateTransform(false);
    for (CBasePositionableObject* child : GetChildren())
        child->UpdateTransformTree();
}

CVec2 CBasePositionableObject::GetAbsolutePosition() const
{
    return GetAbsolutePositionXYZ().XY();
}

// Adds up positions and ignores the scales and angles of the ancestors: a child at (10, 5) under a
// parent at (100, 50) with scale 2 gives (110, 55), where GetWorldPosition gives (120, 60).
CVec3 CBasePositionableObject::GetAbsolutePositionXYZ() const
{
    CVec3 sum;
    for (const CBasePositionableObject* node = this; node; node = node->m_parent)
        sum += node->GetXYZ();
    return sum;
}

CVec3 CBasePositionableObject::GetWorldPosition()
{
    UpdateTransform(false);
    return {m_matrix.m[3][0], m_matrix.m[3][1], m_matrix.m[3][2]};
}
