#pragma once

#include "Framework/Graphics/Management/TextureLoaderListener.h"

// Makes OpenGL textures of what the texture loader decoded, and deletes them again. Render thread only.
class GLTextureLoader : public ITextureLoaderListener
{
public:
    void TextureEvent(eTextureLoaderEvent event, CTexture* texture) override;

private:
    void Upload(CTexture& texture);
    void Load_PNG(CTexture& texture);
};
