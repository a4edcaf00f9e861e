/*
 * Lays cells from the packed sheets out in rows on a green field, among them names that do not
 * exist, to show what appears in their place. The sheets are requested from the same table that
 * Init walks later, so a new cell needs only a new row there. Init hangs the sprites on the field,
 * and drawing the field draws them too.
 */
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Tests/Scenes/Scene.h"

#include <algorithm>

namespace
{

// Cells of the packed sheets side by side, each at the size the game draws it at.
class CSpriteSheetsScene : public CBaseScreen
{
public:
    CSpriteSheetsScene() : CBaseScreen("SpriteSheets") {}
    // The sprites are made with new and kept only as the field's children, so they are deleted
    // through it.
    ~CSpriteSheetsScene() override { m_field.DeleteChildren(); }

    void PreloadAssets() override
    {
        // A sheet without a texture is skipped. One with several cells is requested once for each
        // of them.
        for (const SCell& cell : s_cells)
            if (textureManager->GetTexturePtr(cell.sheet))
                StartUsingAsset(CAssetBag::ASSET_TEXTURE, cell.sheet);
    }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        m_field.SetAlignment(SA_LEFT, SA_TOP);
        m_field.SetColour({126, 200, 80, 255});

        constexpr float c_gap = 6.0f;
        CVec2 place(c_gap, c_gap);
        float rowHeight = 0.0f;
        for (const SCell& cell : s_cells)
        {
            auto* const sprite =
                new CSprite(textureManager->GetSpriteInfoPtr(cell.sheet, cell.name), false, 0.0f, 0.0f);
            // Wraps a sprite that would cross the right edge at 512. With x at 480, one 40 wide
            // would end at 520 and starts a new row. If the old row began at y 6 and its tallest
            // sprite is 50 high, the new one begins at 6 + 50 + 6 = 62.
            if (place.x + sprite->GetWidth() > m_field.GetWidth())
            {
                place = CVec2(c_gap, place.y + rowHeight + c_gap);
                rowHeight = 0.0f;
            }
            sprite->SetAlignment(SA_LEFT, SA_TOP);
            sprite->SetXY(place);
            m_field.AddChild(sprite);
            place.x += sprite->GetWidth() + c_gap;
            rowHeight = std::max(rowHeight, sprite->GetHeight());
        }
    }

    void Draw() override { m_field.Draw(true); }

private:
    struct SCell
    {
        const char* sheet;
        const char* name;
    };
    static constexpr SCell s_cells[] = {
        {"InGame", "plimb_red"},
        {"InGame", "plimb_blue"},
        {"InGame", "plimb_green"},
        {"InGame", "plimb_yellow"},
        {"InGame", "plimb_pink"},
        {"InGame", "plimb_black"},
        {"InGame", "plimb_white"},
        {"InGame", "pop"},
        {"InGame", "lead_fx"},
        {"InGame", "a cell that nobody drew"},
        {"a sheet that nobody packed", "pop"},
        {"cursor", "cursor_up"},
        {"cursor", "cursor_down"},
        {"shared_sheet", "sparkle_shared"},
        {"shared_sheet", "yellow_sticker_icon_small"},
        {"shared_sheet", "probar_bg"},
        {"shared_sheet", "probar_fill"},
        {"newshared", "newshared_back"},
        {"newshared", "newshared_close"},
        {"newshared", "newshared_help"},
        {"newshared", "newshared_blue_arrow"},
        {"newshared", "newshared_button_wide"},
        {"newshared", "newshared_loading_spinner"},
        {"title", "title"},
    };

    CColouredQuad m_field{0.0f, 0.0f, 512.0f, 384.0f};
};

const CSceneEntry s_spriteSheets("SpriteSheets", "Sprites of the packed sheets, and what shows for missing ones",
                                 [] { return std::make_unique<CSpriteSheetsScene>(); });

} // namespace
