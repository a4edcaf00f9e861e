/*
 * Turns one cell of a texture into coloured vertices and hands them on for drawing. Positions are
 * rebuilt from the cell whenever they are out of date, and texture coordinates are copied when a
 * cell is set. Colours have no other store than the vertices, so whatever refills those must leave
 * them alone. A static sprite carries its own transform in its vertices, while another one is
 * placed by its matrix at each draw. The multipliers touch only the copies made for drawing.
 */
#include "Framework/Graphics/Objects/Sprite.h"

#include "Framework/Graphics/Management/SpriteInfo.h"
#include "Framework/Graphics/Objects/DrawVertices.h"
#include "Framework/Graphics/Render/RenderSystem.h"
#include "Framework/Utilities/LegacyFeatures.h"

namespace
{

// The first vertex of each corner. The cell's six are top left, top right, bottom right; bottom right, bottom left, top
// left.
constexpr size_t c_CornerVertices[] = {0, 1, 4, 2};

} // namespace

CSprite::CSprite(SSpriteInfo* info, bool isStatic, float x, float y)
{
    // BakeTransform reads the position, so it has to be set before.
    m_position = {x, y};
    SetSpriteInfo(info, true);
    if (isStatic)
        BakeTransform();
}

void CSprite::SetSpriteInfo(SSpriteInfo* info, bool force)
{
    if (!info || (!force && info == m_spriteInfo))
        return;
    m_spriteInfo = info;
    m_texture = info->texture;
    CBasePositionableObject::SetWH(info->spriteWidth, info->spriteHeight);
    // Vertices are replaced only when their number changes, which turns them white; with an equal
    // number the old colours survive.
    if (m_vertices.size() != info->vertices.size())
        m_vertices.assign(info->vertices.size(), {0.0f, 0.0f, c_White, 0.0f, 0.0f});
    // This reads m_spriteInfo for as many vertices as there are now, so it must follow both the
    // new cell and the resizing.
    UpdateVerts();
    for (size_t i = 0; i < m_vertices.size(); ++i)
    {
        m_vertices[i].u = info->vertexTexCoords[i].x;
        m_vertices[i].v = info->vertexTexCoords[i].y;
    }
}

void CSprite::BakeTransform()
{
    // UpdateVerts applies the matrix to static sprites only, so the flag has to be set before that
    // call. The matrix is a snapshot: later changes of position, angle or scale do not show until
    // the next bake.
    m_static = true;
    m_bakedTransform = CMatrix4::Transform2D(m_angle, m_position.x, m_position.y);
    m_bakedTransform.Scale(m_scale.x, m_scale.y);
    UpdateVerts();
}

void CSprite::UpdateVerts()
{
    // Starting from the cell's positions each time keeps a second bake from being applied on top
    // of the first.
    for (size_t i = 0; i < m_vertices.size(); ++i)
    {
        m_vertices[i].x = m_spriteInfo->vertices[i].x;
        m_vertices[i].y = m_spriteInfo->vertices[i].y;
    }
    SetVerts();
    if (!m_static)
        return;
    for (STexturedVertex& vertex : m_vertices)
    {
        const CVec2 position = m_bakedTransform.TransformPoint(vertex.x, vertex.y);
        vertex.x = position.x;
        vertex.y = position.y;
    }
}

bool CSprite::IsDrawn() const
{
    if (LegacyFeatures::LegacySpriteProcessing)
        return IsVisibleInHierarchy();
    return m_visible;
}

void CSprite::Draw(bool drawChildren)
{
    if (!IsDrawn())
        return;
    if (m_verticesDirty)
        UpdateVerts();
    if (!m_static)
        UpdateTransform(false);

    static constexpr CMatrix4 c_identity;
    // Baked vertices already hold the sprite's own transform, and its own matrix would apply it
    // twice. They need the parent's matrix, or the identity without a parent.
    const CBasePositionableObject* const mover = m_static ? GetParent() : this;
    STexturedVertex* const copies =
        DrawVertices(*this, m_vertices.data(), m_vertices.size(), mover ? mover->GetMatrix() : c_identity);
    // Multiplying the stored colours instead would change them further with every frame.
    if (copies && m_multiplies)
    {
        for (size_t i = 0; i < m_vertices.size(); ++i)
            copies[i].colour = m_effectiveMultiply.Apply(copies[i].colour);
    }
    if (drawChildren)
        DrawChildren();
}

bool CSprite::BindTexture()
{
    if (!m_spriteInfo)
        return false;
    RenderSystem::BindTexture(m_spriteInfo->texture);
    return true;
}

// Colours.

template <class Change> void CSprite::ForCorner(int corner, Change change)
{
    // The cases below reach up to index 5, so a sprite needs either no vertices or at least six.
    if (m_vertices.empty())
        return;
    switch (corner)
    {
    // Both triangles share this corner and each has its own vertex there. Changing just one would
    // leave a visible edge along the diagonal.
    case CORNER_TOP_LEFT:
        change(m_vertices[0].colour);
        change(m_vertices[5].colour);
        break;
    case CORNER_TOP_RIGHT:
        change(m_vertices[1].colour);
        break;
    case CORNER_BOTTOM_LEFT:
        change(m_vertices[4].colour);
        break;
    case CORNER_BOTTOM_RIGHT:
        change(m_vertices[2].colour);
        change(m_vertices[3].colour);
        break;
    case CORNER_ALL:
        for (STexturedVertex& vertex : m_vertices)
            change(vertex.colour);
        break;
    default:
        break;
    }
}

void CSprite::SetRGB(float r, float g, float b, int corner)
{
    SetRGBBytes(CRGBA::ByteFromFloat(r), CRGBA::ByteFromFloat(g), CRGBA::ByteFromFloat(b), corner);
}

void CSprite::SetRGBBytes(uint8_t r, uint8_t g, uint8_t b, int corner)
{
    // Each vertex keeps its own alpha, so a fade across the corners outlasts a change of colour.
    ForCorner(corner, [=](CRGBA& colour) { colour = {r, g, b, colour.a}; });
}

void CSprite::SetColour(const CRGBA& colour, int corner)
{
    ForCorner(corner, [value = colour](CRGBA& vertexColour) { vertexColour = value; });
}

void CSprite::SetAlpha(float alpha, int corner)
{
    SetAlphaByte(CRGBA::ByteFromFloat(alpha), corner);
}

void CSprite::SetAlphaByte(uint8_t alpha, int corner)
{
    ForCorner(corner, [alpha](CRGBA& colour) { colour.a = alpha; });
}

void CSprite::SetColourRecursive(const CRGBA& colour, int corner)
{
    SetColour(colour, corner);
    for (CBasePositionableObject* child : GetChildren())
    {
        // A child that is no sprite ends the descent: sprites below it are not reached.
        if (CSprite* const sprite = dynamic_cast<CSprite*>(child))
            sprite->SetColourRecursive(colour, corner);
    }
}

void CSprite::SetAlphaRecursive(float alpha, int corner)
{
    SetAlpha(alpha, corner);
    for (CBasePositionableObject* child : GetChildren())
    {
        if (CSprite* const sprite = dynamic_cast<CSprite*>(child))
            sprite->SetAlphaRecursive(alpha, corner);
    }
}

CRGBA CSprite::GetColour(int corner) const
{
    if (m_vertices.empty())
        return c_White;
    // The corner's value is the index into the table, so the order of both must agree:
    // CORNER_BOTTOM_LEFT is 2 and gives vertex 4.
    if (corner >= CORNER_TOP_LEFT && corner <= CORNER_BOTTOM_RIGHT)
        return m_vertices[c_CornerVertices[corner]].colour;
    // One vertex stands for each corner; averaging all six would count two of the corners twice.
    return AverageColour({m_vertices[0].colour, m_vertices[1].colour, m_vertices[4].colour, m_vertices[2].colour});
}

float CSprite::GetAlpha(int corner) const
{
    if (m_vertices.empty())
        return 1.0f;
    if (corner >= CORNER_TOP_LEFT && corner <= CORNER_BOTTOM_RIGHT)
        return m_vertices[c_CornerVertices[corner]].colour.a / 255.0f;
    // Alphas of 255, 255, 0 and 0 add up to 510, which gives 127.5 as the mean and 0.5 as the
    // result.
    int sum = 0;
    for (const size_t vertex : c_CornerVertices)
        sum += m_vertices[vertex].colour.a;
    return sum / 4.0f / 255.0f;
}

void CSprite::SetColourMultiply(const SColourFactors& factors)
{
    m_colourMultiply = factors;
    UpdateEffectiveMultiply();
}

void CSprite::SetSecondaryColourMultiply(const SColourFactors& factors)
{
    m_secondaryColourMultiply = factors;
    UpdateEffectiveMultiply();
}

void CSprite::SetSecondaryColourMultiplyRecursive(const SColourFactors& factors)
{
    SetSecondaryColourMultiply(factors);
    for (CBasePositionableObject* child : GetChildren())
    {
        if (CSprite* const sprite = dynamic_cast<CSprite*>(child))
            sprite->SetSecondaryColourMultiplyRecursive(factors);
    }
}

// Both setters end here, so the product and the flag stay in step with the multipliers and Draw
// can skip its colour loop when the product is one.
void CSprite::UpdateEffectiveMultiply()
{
    m_effectiveMultiply = m_colourMultiply * m_secondaryColourMultiply;
    m_multiplies = !m_effectiveMultiply.IsOne();
}
