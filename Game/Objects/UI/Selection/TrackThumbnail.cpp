/*
 * Finds the cell of a track's picture in the texture manager, or makes one that spans the whole
 * texture and registers it there for the next call.
 */
#include "Game/Objects/UI/Selection/TrackThumbnail.h"

#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Utilities/Assert.h"

SSpriteInfo* GetTrackThumbnailCell(CTextureManager& textures, const std::string& thumbName, CVec2 size)
{
    const std::string name = "track_thumbs/" + thumbName;
    // Only the width is compared. A known cell of another width isn't returned, and a new one is
    // made from the same texture.
    if (textures.SpriteInfoExists(name, thumbName))
        if (SSpriteInfo* const known = textures.GetSpriteInfoPtr(name, thumbName); known->spriteWidth == size.x)
            return known;
    CTexture* texture = textures.GetTexturePtr(name);
    if (!texture)
        texture = textures.AddTexture("Assets/Textures/", name, name, eTextureType::Jpg);
    if (!QZAssert(texture, "No thumb texture?"))
        return nullptr;

    // Texture and cell get the same size, the asked one, so the cell covers the whole picture
    // whatever its pixels are.
    SSpriteCell whole;
    whole.textureWidth = static_cast<int>(size.x);
    whole.textureHeight = static_cast<int>(size.y);
    whole.width = size.x;
    whole.height = size.y;
    auto cell = std::make_unique<SSpriteInfo>();
    SetupSpriteInfo(*cell, whole);
    cell->name = thumbName;
    cell->texture = texture;
    return textures.AddSpriteInfoStruct(name, thumbName, std::move(cell));
}
