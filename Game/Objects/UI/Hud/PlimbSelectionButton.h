#pragma once

#include "Framework/Graphics/Widgets/SpriteButton.h"

#include <memory>

class CPlimb;

// A button whose picture is a live Plimb. It bears the name of the Plimb's type.
class CPlimbSelectionButton : public CSpriteButton
{
public:
    // The Plimb, which may be null, is scaled to a height between the two.
    CPlimbSelectionButton(CInput* input, float x, float y, SSpriteInfo* cell, const std::string& name,
                          std::unique_ptr<CPlimb> plimb, float minimumHeight, float maximumHeight);
    ~CPlimbSelectionButton() override;

    void Draw(bool drawChildren) override;
    void Process(const SGameTime& time) override;
    void OnDeleteChildren() override;

    CPlimb* GetPlimb() const { return m_plimb.get(); }
    // Keeps it in the middle.
    void SetPlimbScale(float scale);

    char shortcutKey = 0;
    bool shortcutEnabled = false;

private:
    std::unique_ptr<CPlimb> m_plimb; // a child, but one that takes itself and its effects apart
};
