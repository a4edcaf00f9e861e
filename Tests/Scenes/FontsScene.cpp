/*
 * Draws a sample line in each listed font, one below the other, to compare sizes, strokes and
 * accented letters. Init builds the whole tree once and Draw only renders it. The nodes are made
 * with new and belong to the root, so the destructor deletes them through it.
 */
#include "Framework/BaseApplication/BaseScreen.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Tests/Scenes/Scene.h"

namespace
{

// Every font that the game has, at the size that its screens use.
class CFontsScene : public CBaseScreen
{
public:
    CFontsScene() : CBaseScreen("Fonts") {}
    ~CFontsScene() override { m_root.DeleteChildren(); }

    void Init(const IScreenData* data) override
    {
        CBaseScreen::Init(data);
        auto* const ground = new CColouredQuad(256.0f, 192.0f, 682.0f, 384.0f);
        ground->SetColour({124, 192, 74, 255});
        m_root.AddChild(ground);
        float y = 14.0f;
        for (const char* const name :
             {"oetztype_16", "oetztype_20", "oetztype_24", "oetztype_30", "oetztype_36", "oetztype_44",
              "oetztype_16_black_stroke", "oetztype_20_black_stroke", "oetztype_22_black_stroke",
              "oetztype_24_black_stroke", "oetztype_30_black_stroke", "oetztype_22_grey_stroke", "map_name_font",
              "main_menu_font"})
        {
            StartUsingAsset(CAssetBag::ASSET_FONT, name);
            const std::shared_ptr<CFont> font = fontManager->GetFont(name);
            // Half a line goes before the text and half after it, so that rows of unequal height
            // stay apart: from 14, a line height of 20 puts the text at 24 and starts the next row
            // at 36.
            y += font->GetLineHeight() * 0.5f;
            auto* const text = new CTextObject({0.0f, y}, font, "Wave 25: 1280 Monkeys AWAY! Ação, coração");
            text->SetHorizontalAlignment(SA_LEFT);
            // Tells the plain fonts by length: only "oetztype_" and two digits make eleven
            // characters.
            if (std::string_view(name).size() == std::string_view("oetztype_16").size())
                text->SetColour({58, 36, 20, 255});
            m_root.AddChild(text);
            y += font->GetLineHeight() * 0.5f + 2.0f;
        }
    }
    void Draw() override { m_root.Draw(true); }

private:
    CBasePositionableObject m_root;
};

const CSceneEntry s_fonts("Fonts", "Every font at its size", [] { return std::make_unique<CFontsScene>(); });

} // namespace
