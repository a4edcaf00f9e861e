#pragma once

#include "Framework/IO/Input.h"

class CSprite;
struct SSpriteInfo;

// The desktop's input: adds a cursor that the game draws itself, in place of the system's.
class WinInput : public CInput
{
public:
    WinInput();
    ~WinInput() override;

    void CreateSoftwareCursor(CTextureManager* textures) override;
    void SetSoftwareCursor(bool software) override { m_softwareCursor = software; }
    bool HasSoftwareCursor() const override { return m_cursor != nullptr; }
    // Draws the cursor, over all that the frame has drawn before.
    void Update() override;

private:
    bool m_softwareCursor = false;
    std::unique_ptr<CSprite> m_cursor; // null until the sheets are known
    SSpriteInfo* m_cursorUp = nullptr; // the texture manager's
    SSpriteInfo* m_cursorDown = nullptr;
};
