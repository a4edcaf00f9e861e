/*
 * Shows one sentence six times, in three alignments and two fonts. Init lays a pale ground, gives
 * the font manager the settings of a second font and then adds one row of texts for each font.
 * Everything hangs below a single root node, which Draw draws with its children and the destructor
 * empties. The settings must reach the font manager before the second row asks for that font by
 * name.
 */
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Loc/Loc.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// The same paragraphs in an outlined bitmap font and, 160 units below, in a font of distances: they look alike.
class CParagraphsScene : public CBaseScreen
{
public:
    CParagraphsScene() : CBaseScreen("Paragraphs") {}
    // The children are made with new and the root is a plain member, so they are deleted here.
    ~CParagraphsScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        auto* const ground = new CColouredQuad(256.0f, 192.0f, 682.0f, 384.0f);
        ground->SetColour({250, 240, 214, 255});
        m_root.AddChild(ground);

        // The title's distances, at the size of the bitmap font.
        SLocalisedFontInfo info;
        info.id = "paragraph_of_distances";
        info.file = "rounded_title";
        // Comes to 0.75.
        info.scale = 24.0f / 32.0f;
        info.outline = true;
        info.out_colour = {0, 0, 0, 255};
        info.out_thickness = 0.072f;
        fontManager->UpdateFont(info);
        AddParagraphs("oetztype_24_black_stroke", 90.0f);
        AddParagraphs(info.id, 250.0f);
    }
    void Draw() override { m_root.Draw(true); }

private:
    void AddParagraphs(const std::string& font, float y)
    {
        StartUsingAsset(CAssetBag::ASSET_FONT, font);
        // The anchors are at 40, 256 and 472, so the outer two lie equally far from the middle
        // one.
        float x = 40.0f;
        for (const SPRITE_ALIGNMENT alignment : {SA_LEFT, SA_CENTRE, SA_RIGHT})
        {
            auto* const text = new CTextObject({x, y}, fontManager->GetFont(font),
                                               "Plimbs float along their path, and the monkeys pop them.");
            text->SetHorizontalAlignment(alignment);
            text->SetWrapWidth(100.0f);
            text->SetGradientColours({255, 40, 40, 255}, {60, 60, 255, 255});
            m_root.AddChild(text);
            x += 216.0f;
        }
    }

    CBasePositionableObject m_root;
};

const CSceneEntry s_paragraphs("Paragraphs", "Wrapped text in a bitmap font and in one of distances",
                               [] { return std::make_unique<CParagraphsScene>(); });

} // namespace
