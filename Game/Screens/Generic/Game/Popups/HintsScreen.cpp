/*
 * Unrolls a strip of advice, keeps it up for its display time and rolls it up again. The caller
 * sets text and time first; Init builds the strip from them and starts listening for the next
 * round. Time, touch, back key and round start just set m_closing, and Process alone acts on it,
 * so the screen goes only once the strip is fully rolled up.
 */
#include "Game/Screens/Generic/Game/Popups/HintsScreen.h"

#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Objects/Sprite.h"
#include "Framework/IO/Input.h"
#include "Framework/Utilities/GameTime.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Managers/HintsManager.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Screens/Generic/Game/GameScreen.h"
#include "Game/Screens/Tablet/Game/AbilitiesSelectionScreen_Tablet.h"
#include "Game/Screens/Tablet/Game/HudParts.h"

#include <algorithm>

namespace
{

constexpr CVec2 c_hintPlace = {222.0f, 294.0f};
constexpr float c_hintAboveAbilities = 266.0f;
constexpr float c_hintUnderPurse = 58.0f;
constexpr CVec2 c_hintTextPlace = {20.0f, 0.0f}; // beside the monkey who gives it
constexpr float c_hintTextWidth = 318.0f;
constexpr float c_unrollSeconds = 0.15f;
constexpr float c_hintDeafSeconds = 0.5f; // the touch was meant for what came before

// The cast yields null when the child is missing and when it is of another type; both count as no
// bar. A bar that isn't running yet, or has no items, doesn't move the hint either.
bool AreAbilitiesShown(CBaseScreen& hud)
{
    const auto* const bar =
        dynamic_cast<const CAbilitiesSelectionScreen_Tablet*>(hud.FindChildByName("AbilitiesSelectionScreen"));
    return bar && bar->GetState() == CBaseScreen::STATE_RUNNING && bar->GetAbilities().GetItemCount() > 0;
}

float GetHintY(CBaseScreen& hud)
{
    if (hud.FindChildByName(c_upgradePanelName)) // its texts stand over the field's lower half
        return c_hintUnderPurse;
    return AreAbilitiesShown(hud) ? c_hintAboveAbilities : c_hintPlace.y;
}

} // namespace

// An empty text means that this hint has nothing to tell, so the caller can drop the screen before
// Init.
bool CHintsScreen::SetHint(int32_t hint, eGameDifficulty difficulty)
{
    const bool clicks = m_gameSystems->profile->UsesMouseScheme();
    m_text = CHintsManager::GetInstance().GetHintText(hint, difficulty, clicks);
    return !m_text.empty();
}

void CHintsScreen::PreloadAssets()
{
    StartUsingAsset(CAssetBag::ASSET_TEXTURE, "game_popups");
    StartUsingAsset(CAssetBag::ASSET_FONT, "oetztype_24");
}

void CHintsScreen::Init(const IScreenData* data)
{
    CPlimbsBaseScreen::Init(data);
    m_strip.reset(new CSprite(textureManager->GetSpriteInfoPtr("game_popups", "hint_strip"), false, c_hintPlace.x,
                              c_hintPlace.y));
    m_strip->SetScaleY(0.0f);
    auto* const text = AddNode<CTextObject>(*m_strip, c_hintTextPlace, fontManager->GetFont("oetztype_24"), m_text);
    text->SetWrapWidth(c_hintTextWidth);
    text->SetColour(c_InkText);
    Subscribe(eventManager);
}

void CHintsScreen::Process(const SGameTime& time)
{
    if (const CGameScreen* const game = CGameScreen::GetRunning(*m_gameSystems); !game || !game->m_paused)
        m_time += time.frameTime; // what covers it meanwhile is read first
    m_closing |= m_time >= m_displayTime;
    // A full run takes 0.15 seconds, so a frame of 0.03 moves it by 0.2. A hint closed halfway
    // rolls back from where it stands.
    m_unrolled = std::clamp(m_unrolled + (m_closing ? -time.frameTime : time.frameTime) / c_unrollSeconds, 0.0f, 1.0f);
    m_strip->SetScaleY(m_unrolled);
    if (!m_closing) // a touch too early to close it may open the panel under it
        m_strip->SetY(GetHintY(*m_parent));
    // clamp returns the bound itself, so the exact comparison with 0 is met.
    if (m_closing && m_unrolled == 0.0f)
        MarkForRemoval();
}

void CHintsScreen::ProcessInput(const SGameTime&)
{
    // m_time stands still while the game is paused, so the deaf half second counts unpaused time.
    m_closing |= m_time > c_hintDeafSeconds && input->IsPointerState(0, CInput::POINTER_BEGAN);
}
