/*
 * Holds what the aiming overlays share: the dimmer, the prompt, the search for a tower near a
 * point, and the ways of giving up. Those all lead to Cancel, which closes the screen and then
 * calls OnCancelled, where a derived class undoes what it had begun. Close on its own skips
 * OnCancelled and so suits a choice that was made. Init has to run before the dimmer or the game
 * screen is used.
 */
#include "Game/Screens/Generic/Game/Overlays/AimingOverlay.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Objects/ColouredQuad.h"
#include "Framework/IO/Input.h"
#include "Framework/Loc/Loc.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Maps/Map.h"
#include "Game/Objects/Profile/GameProfile.h"
#include "Game/Objects/Towers/BaseTower.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Screens.h"

namespace
{

constexpr CRGBA c_dimmerColour = {0, 0, 0, 38};
constexpr float c_promptTop = 0.05f; // of the screen's height
constexpr const char* c_promptFont = "oetztype_30_black_stroke";

} // namespace

CAimingOverlay::CAimingOverlay(const std::string& name, CGameSystemPointers* systems) : CPlimbsBaseScreen(name, systems)
{
    AddFlags(SCREEN_BLOCKS_INPUT);
}

CAimingOverlay::~CAimingOverlay() = default;

void CAimingOverlay::Init(const IScreenData* data)
{
    CBaseScreen::Init(data);
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "InGame");
    SubscribeAll(m_gameSystems->eventManager);
    m_gameScreen = CGameScreen::GetRunning(*m_gameSystems);

    const CScreenSettings& screen = CScreenSettings::GetInstance();
    const CVec2 size = {static_cast<float>(screen.width), static_cast<float>(screen.height)};
    m_dimmer = std::make_unique<CColouredQuad>(size.x * 0.5f, size.y * 0.5f, size.x, size.y);
    m_dimmer->SetColour(c_dimmerColour);
}

void CAimingOverlay::Suspend()
{
    CPlimbsBaseScreen::Suspend();
    Cancel();
}

void CAimingOverlay::Close()
{
    MarkForRemoval();
    input->Reset();
}

void CAimingOverlay::Cancel()
{
    // Without this, a second event in the same frame would run OnCancelled again, or run it after
    // a completed choice; the redeploy overlay would then refund an ability that was used.
    if (GetState() > STATE_RUNNING) // the choice was made, or given up, earlier in this frame
        return;
    Close();
    OnCancelled();
}

bool CAimingOverlay::OutlastsRounds() const
{
    return m_gameSystems->currentGame->Mode == eGameMode::Zerezividi;
}

void CAimingOverlay::HandleEvent(const CRoundEndedEvent&)
{
    if (!OutlastsRounds())
        Cancel();
}

float CAimingOverlay::GetPromptX() const
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // The phone layout centres the prompt on the screen, the others on the map's play area, for
    // which m_gameScreen must be set.
    if (screen.desktopLayout == PARADIGM_PHONE)
        return static_cast<float>(screen.width / 2);
    return m_gameScreen->m_map->GetPlayArea().GetCentre().x;
}

void CAimingOverlay::SetPrompt(unsigned int textId, const CRGBA& colour)
{
    // The first call makes the text and fixes its place; later calls change just words and colour.
    // An overlay that sets no prompt draws none.
    if (!m_promptText)
    {
        StartUsingAsset(CAssetBag::ASSET_FONT, c_promptFont);
        const CVec2 position = {GetPromptX(), c_promptTop * static_cast<float>(CScreenSettings::GetInstance().height)};
        m_promptText = std::make_unique<CTextObject>(position, fontManager->GetFont(c_promptFont), "");
        m_promptText->SetAlignment(SA_CENTRE, SA_TOP);
    }
    m_promptText->SetText(loc->GetText(textId));
    m_promptText->SetColour(colour);
}

void CAimingOverlay::HideHudIfNarrow()
{
    if (IsNarrowScreen())
        AddFlags(SCREEN_HIDES_BEHIND);
}

void CAimingOverlay::DrawDimmer() const
{
    m_dimmer->Draw(false);
}

void CAimingOverlay::DrawPrompt() const
{
    if (m_promptText)
        m_promptText->Draw(false);
}

CBaseTower* CAimingOverlay::FindNearestTower(const std::vector<CBaseTower*>& towers, CVec2 point)
{
    CBaseTower* nearest = nullptr;
    // Squares are compared, which saves the root: the limit is 65 * 65 = 4225. As the test is
    // strict, a tower exactly 65 away is not found, and of two at the same distance the earlier
    // one stays.
    float least = c_pickRadius * c_pickRadius;
    for (CBaseTower* const tower : towers)
    {
        if (const float distance = (tower->GetXY() - point).LengthSquared(); distance < least)
        {
            least = distance;
            nearest = tower;
        }
    }
    return nearest;
}
