/*
 * Draws a table of cells at fixed places on a grass background, to show that sheets load and
 * sprites appear, even for a cell that is missing. Preloading requests the sheets by name,
 * activation turns each table row into a sprite, and drawing puts down the grass before the
 * sprites. The table and the list of sheets are separate, so a row from another sheet needs that
 * sheet added in PreloadAssets too.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Tests/Scenes/Scene.h"

namespace
{

struct SPlacedCell
{
    const char* sheet;
    const char* cell;
    float x, y;
};

// Later rows are drawn over earlier ones where they overlap. The last row names a missing cell on
// purpose.
const SPlacedCell c_placedCells[] = {{"InGame", "plimb_red", 40, 60},
                                     {"InGame", "plimb_blue", 100, 60},
                                     {"InGame", "plimb_green", 160, 60},
                                     {"InGame", "plimb_yellow", 220, 60},
                                     {"InGame", "plimb_pink", 280, 60},
                                     {"InGame", "plimb_black", 340, 60},
                                     {"InGame", "plimb_white", 400, 60},
                                     {"InGame", "pop", 460, 60},
                                     {"InGame", "lead_fx", 40, 150},
                                     {"shared_sheet", "sparkle_shared", 100, 150},
                                     {"shared_sheet", "yellow_sticker_icon_small", 160, 150},
                                     {"shared_sheet", "probar_bg", 320, 140},
                                     {"shared_sheet", "probar_fill", 320, 165},
                                     {"newshared", "newshared_back", 40, 230},
                                     {"newshared", "newshared_close", 110, 230},
                                     {"newshared", "newshared_help", 180, 230},
                                     {"newshared", "newshared_blue_arrow", 250, 230},
                                     {"newshared", "newshared_button_wide", 360, 230},
                                     {"newshared", "newshared_loading_spinner", 470, 230},
                                     {"newshared", "newshared_leaves", 60, 330},
                                     {"newshared", "newshared_vines", 170, 330},
                                     {"title", "title", 330, 320},
                                     {"InGame", "nobody drew this", 480, 150}};

// The whole road of a picture: packed sheet, list of sheets, background load, batch, window.
class CSpritesScene : public CBaseScreen
{
public:
    CSpritesScene() : CBaseScreen("Sprites") {}

    void PreloadAssets() override
    {
        // No row of the table uses the error sheet; it is loaded in addition to those named there.
        for (const char* sheet : {"InGame", "shared_sheet", "newshared", "title", "error"})
            StartUsingAsset(CAssetBag::ASSET_TEXTURE, sheet);
    }

    void Activate() override
    {
        CBaseScreen::Activate();
        // Appends one sprite for each row, so it is meant to run once for a scene.
        for (const SPlacedCell& placed : c_placedCells)
            m_sprites.push_back(std::make_unique<CSprite>(textureManager->GetSpriteInfoPtr(placed.sheet, placed.cell),
                                                          false, placed.x, placed.y));
    }

    void Draw() override
    {
        m_grass.SetColour(CRGBA(126, 200, 80, 255));
        m_grass.Draw(false);
        for (const std::unique_ptr<CSprite>& sprite : m_sprites)
            sprite->Draw(true);
    }

private:
    // Centred on 256 and 700 wide, the grass reaches from -94 to 606 and so goes past both sides
    // of a view 512 wide.
    CColouredQuad m_grass{256, 192, 700, 384};
    std::vector<std::unique_ptr<CSprite>> m_sprites;
};

const CSceneEntry s_sprites("Sprites", "Cells of every sheet, and the sign for one that is missing",
                            [] { return std::make_unique<CSpritesScene>(); });

} // namespace
