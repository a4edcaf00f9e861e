#pragma once

class CTexture;

enum class eTextureLoaderEvent : int
{
    Ready = 0, // decoded pixels, or an empty texture, can be uploaded
    Failed = 1,
    Unloaded = 2,         // its OpenGL texture can be deleted
    QueueEmpty = 3,       // the loader thread ends; the texture is null
    AlreadyRequested = 4, // loading was asked for again
    PixelsChanged = 5,    // the pixels must be uploaded again
};

// Follows the texture loader. Events come on the render thread with the loader's locks held, QueueEmpty on the loader's
// own thread, AlreadyRequested on whichever thread asked. A listener must not add or remove listeners meanwhile.
class ITextureLoaderListener
{
public:
    virtual ~ITextureLoaderListener() = default;
    virtual void TextureEvent(eTextureLoaderEvent event, CTexture* texture) = 0;
};
