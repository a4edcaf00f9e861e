#pragma once

#include "Framework/Graphics/Font/TextObject.h"

#include <vector>

// A text whose letters are small texts of their own, each around its own middle, so that they can be animated one by
// one. It looks like the plain text.
class CExplodedTextObject : public CTextObject
{
public:
    CExplodedTextObject() = default;
    ~CExplodedTextObject() override;

    void OnDeleteChildren() override;
    void Draw(bool drawChildren) override;
    void SetAlpha(float alpha) override;
    void SetSubstringColour(const CRGBA&, const std::string&) override {}
    void SetGradientColours(const CRGBA& colour1, const CRGBA& colour2, unsigned int firstChar = 0) override;
    void RefreshVertices() override;

    // Hides all letters, at scale 0.
    void ResetLetters();
    void ShowLetters();
    bool AllLettersHidden() const;
    const std::vector<CTextObject*>& GetLetters() const { return m_letters; }

protected:
    CBasePositionableObject* m_container = nullptr; // the letters' parent; owned
    std::vector<CTextObject*> m_letters;            // one for each visible character
};
