/*
 * Lets the plain text do its layout, then cuts the result into one small text per glyph, all under
 * a container. Draw shows these letters instead of the text's own quads. A new layout throws the
 * old letters away, so pointers from GetLetters and any scale or visibility set on them last only
 * until then.
 */
#include "Framework/Graphics/Font/ExplodedTextObject.h"

#include <utf8.h>

#include <algorithm>
#include <iterator>

CExplodedTextObject::~CExplodedTextObject()
{
    // Null after OnDeleteChildren, so nothing is freed twice.
    if (m_container)
        m_container->DeleteChildren();
    delete m_container;
}

void CExplodedTextObject::OnDeleteChildren()
{
    m_container = nullptr; // a child, deleted with the others
    m_letters.clear();
}

void CExplodedTextObject::Draw(bool drawChildren)
{
    UpdateTransform(false);
    if (!IsVisible() || IsHidden())
        return;
    RefreshVertices();
    if (drawChildren)
        DrawChildren();
    else if (m_container)
        m_container->Draw(false);
}

void CExplodedTextObject::RefreshVertices()
{
    if (!NeedsLayout())
        return;
    if (m_container)
        m_container->DeleteChildren();
    else
        m_container = new CBasePositionableObject;
    m_container->SetParent(this);
    m_letters.clear();

    CTextObject::RefreshVertices();
    for (const SCharRenderInfo& glyph : m_glyphs)
    {
        // A glyph has six vertices, of which 0 and 3 are opposite corners. With these at (10, 20)
        // and (30, 60) the centre is (20, 40) and vertex 0 becomes (-10, -20): the letter sits at
        // the centre and scales around it.
        const auto first = m_vertices.begin() + glyph.firstVertex;
        std::vector<STexturedVertex> vertices(first, first + 6);
        const CVec2 centre = {(vertices[0].x + vertices[3].x) * 0.5f, (vertices[0].y + vertices[3].y) * 0.5f};
        for (STexturedVertex& vertex : vertices)
        {
            vertex.x -= centre.x;
            vertex.y -= centre.y;
        }
        std::string character;
        utf8::append(glyph.code, std::back_inserter(character));

        auto* const letter = new CTextObject(centre, m_font, character);
        // The letter's own layout comes first; the quad cut from the whole text then takes the
        // place of its result.
        letter->RefreshVertices();
        letter->AdoptVertices(std::move(vertices));
        letter->SetOutline(m_outlineColour, m_outlineWidth);
        letter->SetOutline(m_outline);
        letter->SetGradientColours(m_colour1, m_colour2);
        m_container->AddChild(letter);
        m_letters.push_back(letter);
    }
}

void CExplodedTextObject::SetAlpha(float alpha)
{
    CTextObject::SetAlpha(alpha);
    for (CTextObject* const letter : m_letters)
        letter->SetAlpha(alpha);
}

void CExplodedTextObject::SetGradientColours(const CRGBA& colour1, const CRGBA& colour2, unsigned int firstChar)
{
    CTextObject::SetGradientColours(colour1, colour2, firstChar);
    // Each letter holds a single character, so it takes the colours from its own start.
    for (size_t i = firstChar; i < m_letters.size(); ++i)
        m_letters[i]->SetGradientColours(colour1, colour2);
}

void CExplodedTextObject::ResetLetters()
{
    RefreshVertices(); // else the next Draw could bring new letters, all shown
    for (CTextObject* const letter : m_letters)
    {
        letter->SetScale(0.0f, 0.0f);
        letter->SetVisible(false);
    }
}

void CExplodedTextObject::ShowLetters()
{
    // Turns newly set text into letters at once; SetName counts them right after this call.
    RefreshVertices();
    for (CTextObject* const letter : m_letters)
    {
        letter->SetScale(1.0f, 1.0f);
        letter->SetVisible(true);
    }
}

bool CExplodedTextObject::AllLettersHidden() const
{
    // Also true when there are no letters.
    return std::ranges::none_of(m_letters, &CTextObject::IsVisible);
}
