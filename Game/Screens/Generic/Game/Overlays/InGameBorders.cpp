/*
 * Covers the strips on both sides of the layout with a coloured bar and an edge sprite each. This
 * happens in the tablet layout alone; in others m_root stays empty and draws nothing.
 */
#include "Game/Screens/Generic/Game/Overlays/InGameBorders.h"

#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr float c_borderWidth = 100.0f;
constexpr CRGBA c_borderColour = {135, 90, 31, 255};

} // namespace

void CInGameBorders::Init(const IScreenData* data)
{
    CBaseScreen::Init(data);
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    if (screen.desktopLayout != PARADIGM_TABLET)
        return;
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "in_game_edges");

    const auto right = static_cast<float>(screen.width);
    // Each bar is aligned to reach outwards: the left one covers -100 to 0, the right one begins
    // at the screen's width.
    for (const auto& [x, alignment] : {std::pair(0.0f, SA_RIGHT), std::pair(right, SA_LEFT)})
    {
        CColouredQuad* const bar = new CColouredQuad(x, 0.0f, c_borderWidth, static_cast<float>(screen.height));
        bar->SetAlignment(alignment, SA_TOP);
        bar->SetColour(c_borderColour);
        m_root.AddChild(bar);
    }
    CSprite* edge = nullptr;
    SetupSpriteObject(&edge, &m_root, "in_game_edges", "in_game_edge_left", SA_RIGHT, SA_TOP, 0.0f, 0.0f);
    SetupSpriteObject(&edge, &m_root, "in_game_edges", "in_game_edge_right", SA_LEFT, SA_TOP, right, 0.0f);
}

void CInGameBorders::Uninit()
{
    // The bars were made with new and handed to m_root, so they are deleted through it.
    m_root.DeleteChildren();
    CPlimbsBaseScreen::Uninit();
}
