/*
 * Checks the placing of nodes by drawing sprites through the scene graph and marks at positions
 * worked out by hand. Init builds a turned and stretched parent with three sprites, then a thick
 * line and a clipping window; Draw only draws the root. The marks hang below the root and not
 * below the parent, so they don't pass through the transform they are there to check.
 */
#include "Tests/Scenes/Scene.h"
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Graphics/Objects/ScissorObject.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/Graphics/Objects/ThickLines.h"

#include <cmath>
#include <numbers>

namespace
{

// Sprites below a parent that is turned by 30 degrees and stretched to twice its width. Each is aligned differently,
// and red marks stand where its corners must be. Below them a thick line with a bend and a picture that is cut off.
class CSceneNodesScene : public CBaseScreen
{
public:
    CSceneNodesScene() : CBaseScreen("SceneNodes") {}
    ~CSceneNodesScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        // Asked for here, as the sprites made further down look up their cells in this sheet.
        StartUsingAsset(CAssetBag::ASSET_TEXTURE, "shared_sheet");
        m_parent = new CBasePositionableObject;
        m_parent->SetXY(c_parent);
        m_parent->SetAngle(30.0f);
        m_parent->SetScale(2.0f, 1.0f);
        // From here on the root owns the parent, and m_parent is only a shortcut to it.
        m_root.AddChild(m_parent);

        AddAlignedSprite({0.0f, -40.0f}, SA_LEFT, SA_CENTRE, {});
        AddAlignedSprite({0.0f, 0.0f}, SA_CENTRE, SA_CENTRE, {});
        AddAlignedSprite({0.0f, 40.0f}, SA_CUSTOM, SA_CUSTOM, {-20.0f, 10.0f});
        AddLine();
        AddClippedSprite();
    }

    void Draw() override { m_root.Draw(true); }

private:
    static constexpr CVec2 c_parent = {256.0f, 150.0f};

    CSprite* MakeSprite(const char* cell, CVec2 position)
    {
        return new CSprite(textureManager->GetSpriteInfoPtr("shared_sheet", cell), false, position.x, position.y);
    }

    void AddMark(CVec2 position)
    {
        auto* const mark = new CColouredQuad(position.x, position.y, 3.0f, 3.0f);
        mark->SetColour(CRGBA(230, 40, 40, 255));
        m_root.AddChild(mark);
    }

    // `centre` is where the middle of the sprite lies from its position.
    void AddAlignedSprite(CVec2 position, SPRITE_ALIGNMENT horizontal, SPRITE_ALIGNMENT vertical, CVec2 centre)
    {
        CSprite* const sprite = MakeSprite("probar_bg", position);
        sprite->SetCustomAlignment(centre);
        sprite->SetAlignment(horizontal, vertical);
        m_parent->AddChild(sprite);

        // The size comes from the sprite itself, so the marks follow if the picture changes.
        const float width = sprite->GetWidth();
        const float height = sprite->GetHeight();
        // A left-aligned sprite begins at its position, so its middle lies half a width to the
        // right. For the other sprites the centre passed in already holds: zero when centred, the
        // custom offset otherwise.
        if (horizontal == SA_LEFT)
            centre.x = width * 0.5f;
        // Must stay equal to the 30 degrees given to the parent in Init.
        const float angle = std::numbers::pi_v<float> / 6.0f;
        for (const CVec2& corner : {CVec2(-0.5f, -0.5f), CVec2(0.5f, -0.5f), CVec2(0.5f, 0.5f), CVec2(-0.5f, 0.5f)})
        {
            const CVec2 point = position + centre + CVec2(corner.x * width, corner.y * height);
            // Stretch first, then turn, then move, as the parent does. The point (10, 0) becomes
            // (20, 0), then about (17.3, 10), and its mark stands at (273.3, 160).
            AddMark(c_parent + CVec2(2.0f * point.x * std::cos(angle) - point.y * std::sin(angle),
                                     2.0f * point.x * std::sin(angle) + point.y * std::cos(angle)));
        }
    }

    void AddLine()
    {
        auto* const line = new CThickLines({40.0f, 350.0f}, CRGBA(255, 220, 120, 255));
        line->spriteInfo = textureManager->GetSpriteInfoPtr("shared_sheet", "probar_fill");
        line->SetTexture(line->spriteInfo->texture);
        line->AddPoint({0.0f, 0.0f}, 6.0f);
        line->AddPoint({80.0f, -60.0f}, 10.0f);
        line->AddPoint({180.0f, 0.0f}, 3.0f);
        // Comes after the last point, since the mesh is built from the points added so far.
        line->BuildMesh();
        m_root.AddChild(line);
    }

    void AddClippedSprite()
    {
        // The second sprite is set off from the first by (50, 25), half the window's size, so the
        // two are cut differently.
        auto* const window = new CScissorObject({350.0f, 300.0f}, {100.0f, 50.0f});
        window->AddChild(MakeSprite("yellow_sticker_icon_small", {350.0f, 300.0f}));
        window->AddChild(MakeSprite("yellow_sticker_icon_small", {400.0f, 325.0f}));
        m_root.AddChild(window);
    }

    CBasePositionableObject m_root;
    CBasePositionableObject* m_parent = nullptr;
};

const CSceneEntry s_sceneNodes("SceneNodes",
                               "Aligned sprites below a turned parent, a thick line and a clipped picture",
                               [] { return std::make_unique<CSceneNodesScene>(); });

} // namespace
