#pragma once

#include "Framework/Graphics/Render/RenderTypes.h"
#include "Framework/Math/Matrix4.h"
#include "Framework/Math/Vec2.h"
#include "Framework/Utilities/TrackedPointer.h"

#include <cstdint>

struct SGameTime;

// Where an object's quad lies relative to its position, one value an axis: SA_LEFT puts the left edge at the position.
enum SPRITE_ALIGNMENT : int32_t
{
    SA_CENTRE = 0,
    SA_LEFT = 1,
    SA_RIGHT = 2,
    SA_TOP = 3,
    SA_BOTTOM = 4,
    SA_CUSTOM = 5 // moved by the custom alignment offset
};

// A node of the scene tree. Everything that is seen derives from it: sprites, texts, buttons, lists, widgets.
//
// A node has a position, an angle (degrees, clockwise), a scale and a size, and an ordered list of children that move
// with it. Screens process and draw the trees they own once a frame; children follow their parent in list order, so the
// last child lies on top.
//
// A tree does not own its nodes. Deleting a node only sets its children free; DeleteChildren deletes them. Whoever
// built a subtree calls it, or deletes the nodes that it kept pointers to.
//
// The world matrix is built when it is next needed. A node that is out of date has only such nodes below it, so marking
// a subtree again costs one test.
//
// Main thread only, except for trees that nobody else knows yet.
class CBasePositionableObject : public IRenderable, public CTracked
{
public:
    CBasePositionableObject() = default;
    CBasePositionableObject(const CBasePositionableObject&) = delete;
    CBasePositionableObject& operator=(const CBasePositionableObject&) = delete;
    virtual ~CBasePositionableObject();

    // Draws nothing when invisible, the children included.
    virtual void Draw(bool drawChildren);
    virtual void Process(const SGameTime&) {}
    // Process of the whole subtree, the invisible part too. Any node may be destroyed or moved meanwhile.
    virtual void ProcessTree(const SGameTime& time);
    virtual bool HitTest(CVec2 point, float scale);

    // Puts the child in front of the list, so that it lies under the others. Compound sprites take it in among their
    // actors instead.
    virtual void AttachChild(CBasePositionableObject* child);
    // An unknown reference puts the child at the end.
    virtual void InsertChildBefore(CBasePositionableObject* child, CBasePositionableObject* reference);
    virtual void InsertChildAfter(CBasePositionableObject* child, CBasePositionableObject* reference);
    virtual void DeleteChildren();

    virtual void SetXYZ(float x, float y, float z);
    virtual void SetXY(float x, float y);
    virtual void SetXY(CVec2 position);
    virtual void SetX(float x);
    virtual void SetY(float y);
    virtual void SetZ(float z);
    virtual void MoveXYZ(float dx, float dy, float dz);
    virtual void MoveXY(float dx, float dy);
    virtual void MoveX(float dx);
    virtual void MoveY(float dy);
    virtual void MoveZ(float dz);
    virtual void SetScale(CVec2 scale);
    virtual void SetScale(float x, float y);
    virtual void SetScaleX(float x);
    virtual void SetScaleY(float y);
    virtual void SetAngle(float degrees);

    // Vertices follow with the next draw.
    virtual void SetWH(float width, float height);
    virtual void SetWidth(float width);
    virtual void SetHeight(float height);
    virtual void SetHorizontalAlignment(SPRITE_ALIGNMENT alignment);
    virtual void SetVerticalAlignment(SPRITE_ALIGNMENT alignment);
    virtual void SetAlignment(SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical);

    // Rebuilds the matrix from the node's own values, when it is out of date.
    virtual void UpdateLocalTransform();
    // Brings the world matrix up to date.
    virtual void UpdateTransform(bool force = false);
    virtual void UpdateTransformTree();
    // Rebuilds the vertices of a node that has any.
    virtual void UpdateVerts() {}
    virtual void SetUniformScale(float scale, bool allowNegative = false);
    // For nodes whose matrix depends on more than their own values: rebuilt with every update, as is all below them.
    virtual void SetTransformAlwaysDirty(bool always);
    // Comes before DeleteChildren deletes: forget or delete what the subtree holds beside its children.
    virtual void OnDeleteChildren() {}
    virtual void DrawChildren();

    SObjectDrawState GetDrawState() const override { return {nullptr, 0, m_objectType}; }

    // Puts the child at the end of the list, on top of the others, whatever class this is.
    void AddChild(CBasePositionableObject* child) { AddChild(child, false); }
    void AddChild(CBasePositionableObject* child, bool atFront);
    // useAttach goes through the parent's AttachChild.
    void SetParent(CBasePositionableObject* parent, bool useAttach = false);
    void RemoveFromParent();
    void RemoveAllChildren();

    void SetTransformDirty()
    {
        if (!m_transformDirty)
            MarkSubtreeDirty();
    }
    bool IsTransformDirty() const { return m_transformDirty; }

    bool IsVisible() const { return m_visible; }
    void SetVisible(bool visible) { m_visible = visible; }
    // True when the node and all its ancestors are visible.
    bool IsVisibleInHierarchy() const;

    CVec3 GetXYZ() const { return {m_position.x, m_position.y, m_z}; }
    const CVec2& GetXY() const { return m_position; }
    const float& GetX() const { return m_position.x; }
    const float& GetY() const { return m_position.y; }
    const float& GetZ() const { return m_z; }
    const CVec2& GetScale() const { return m_scale; }
    float GetAngle() const { return m_angle; }

    float GetWidth() const { return m_width; }
    float GetHeight() const { return m_height; }
    float GetHalfWidth() const { return m_halfWidth; }
    float GetHalfHeight() const { return m_halfHeight; }
    CVec2 GetScaledWH() const { return {GetScaledWidth(), GetScaledHeight()}; }
    float GetScaledWidth() const { return m_width * m_scale.x; }
    float GetScaledHeight() const { return m_height * m_scale.y; }

    SPRITE_ALIGNMENT GetHorizontalAlignment() const { return m_horizontalAlignment; }
    SPRITE_ALIGNMENT GetVerticalAlignment() const { return m_verticalAlignment; }
    const CVec2& GetCustomAlignment() const { return m_customAlignment; }
    // Takes effect with the next change of size or alignment.
    void SetCustomAlignment(CVec2 offset) { m_customAlignment = offset; }

    // The edges as last drawn, in the parent's coordinates, without the angle.
    virtual float GetLeft() const;
    virtual float GetTop() const;
    virtual float GetRight() const;
    virtual float GetBottom() const;
    CVec2 GetTopLeft() const { return {GetLeft(), GetTop()}; }
    CVec2 GetBottomRight() const { return {GetRight(), GetBottom()}; }

    // The sum of the positions up the tree, without angles and scales.
    CVec2 GetAbsolutePosition() const;
    CVec3 GetAbsolutePositionXYZ() const;
    // Where the node's origin is on the screen.
    CVec3 GetWorldPosition();
    // The world matrix as last brought up to date.
    const CMatrix4& GetMatrix() const { return m_matrix; }

    CBasePositionableObject* GetParent() const { return m_parent; }
    // True for the root itself too.
    bool IsInTreeOf(const CBasePositionableObject& root) const;
    bool HasChildren() const { return m_firstChild != nullptr; }

    // The number that a compound sprite gave its actor.
    int32_t GetId() const { return m_id; }
    void SetId(int32_t id) { m_id = id; }
    eBaseObjectType GetObjectType() const { return m_objectType; }

    // The children for a range-based loop that neither adds nor removes any.
    class CChildren
    {
    public:
        class CIterator
        {
        public:
            explicit CIterator(CBasePositionableObject* node) : m_node(node) {}
            CBasePositionableObject* operator*() const { return m_node; }
            CIterator& operator++()
            {
                m_node = m_node->m_nextSibling;
                return *this;
            }
            bool operator!=(const CIterator& other) const { return m_node != other.m_node; }

        private:
            CBasePositionableObject* m_node;
        };

        explicit CChildren(CBasePositionableObject* first) : m_first(first) {}
        CIterator begin() const { return CIterator(m_first); }
        CIterator end() const { return CIterator(nullptr); }

    private:
        CBasePositionableObject* m_first;
    };
    CChildren GetChildren() const { return CChildren(m_firstChild); }

    // Walks the children while anything may happen to them and to their parent. Who joins meanwhile waits for the next
    // walk.
    //
    //     CChildWalk walk(*this);
    //     while (CBasePositionableObject* child = walk.Next())
    //         child->Process(time);
    class CChildWalk
    {
    public:
        explicit CChildWalk(CBasePositionableObject& parent);
        CChildWalk(const CChildWalk&) = delete;
        CChildWalk& operator=(const CChildWalk&) = delete;
        ~CChildWalk();
        // Null at the end, and once the parent is gone.
        CBasePositionableObject* Next();

    private:
        friend class CBasePositionableObject;
        void ChildLeaves(const CBasePositionableObject& child);

        CBasePositionableObject* m_parent;
        CBasePositionableObject* m_next;
        CBasePositionableObject* m_last;
        CChildWalk* m_outer; // an earlier walk over the same children
    };

protected:
    void SetObjectType(eBaseObjectType type) { m_objectType = type; }
    // Moves the middle of the quad as the alignments say. The function is named in the log when one of them makes no
    // sense; that axis then stays as it was.
    void UpdateAlignmentOffset(const char* function);

    CMatrix4 m_matrix;
    CVec2 m_position; // relative to the parent
    float m_z = 0.0f;
    float m_angle = 0.0f;
    CVec2 m_scale = {1.0f, 1.0f};
    bool m_visible = true;
    bool m_transformDirty = true;
    bool m_keepDirty = false;
    bool m_verticesDirty = false; // of a node that has any
    float m_width = 0.0f;         // unscaled
    float m_height = 0.0f;
    float m_halfWidth = 0.0f;
    float m_halfHeight = 0.0f;
    CVec2 m_customAlignment;
    CVec2 m_alignmentOffset; // from the position to the middle of the quad
    SPRITE_ALIGNMENT m_horizontalAlignment = SA_CENTRE;
    SPRITE_ALIGNMENT m_verticalAlignment = SA_CENTRE;

private:
    void MarkSubtreeDirty();
    // Takes the child from its parent; false when it cannot hang here.
    bool Adopt(CBasePositionableObject* child);
    // Before null is the end of the list.
    void LinkChild(CBasePositionableObject* child, CBasePositionableObject* before);
    void UnlinkChild(CBasePositionableObject* child);

    eBaseObjectType m_objectType = eBaseObjectType::None;
    int32_t m_id = 0;
    CBasePositionableObject* m_parent = nullptr;
    CBasePositionableObject* m_nextSibling = nullptr;
    CBasePositionableObject* m_previousSibling = nullptr;
    CBasePositionableObject* m_firstChild = nullptr;
    CBasePositionableObject* m_lastChild = nullptr;
    CChildWalk* m_walks = nullptr;
};
