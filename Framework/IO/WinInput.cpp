/*
 * Draws the cursor at pointer 0 with one of two sprites, for pressed and released; nothing is
 * drawn until CreateSoftwareCursor has made the sprite and the software cursor is switched on.
 */
#include "Framework/IO/WinInput.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"

WinInput::WinInput() = default;
WinInput::~WinInput() = default;

void WinInput::CreateSoftwareCursor(CTextureManager* textures)
{
    m_cursorUp = textures->GetSpriteInfoPtr("cursor", "cursor_up");
    m_cursorDown = textures->GetSpriteInfoPtr("cursor", "cursor_down");
    if (!m_cursorUp)
        return;
    textures->LoadTexture("cursor", eTextureLoadMethod::Immediate);
    m_cursor = std::make_unique<CSprite>(m_cursorUp, false, 0.0f, 0.0f);
    m_cursor->SetAlignment(SA_LEFT, SA_TOP);
}

void WinInput::Update()
{
    if (!m_cursor || !m_softwareCursor)
        return;
    const SPointer& mouse = GetPointer(0);
    const bool down = (mouse.flags & POINTER_DOWN) != 0;
    m_cursor->SetSpriteInfo(down ? m_cursorDown : m_cursorUp);
    // On release the end position counts, since the pointer is no longer down and not yet merely
    // hovering.
    m_cursor->SetXY(down ? mouse.current : (mouse.flags & POINTER_ENDED) ? mouse.end : mouse.hover);
    m_cursor->Draw(true);
}
