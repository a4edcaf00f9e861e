/*
 * Gives screens their shared helpers: passing input down a tree of objects, making and placing
 * navigation buttons, counting new tracks, and creating sprites and text. Init fetches the main
 * font, and the helpers rely on the input, texture and profile objects the screen holds. Buttons
 * are returned without being added to a parent, which is left to the caller.
 */
#include "Game/Screens/Generic/PlimbsBaseScreen.h"

#include "Framework/BaseApplication/ScreenManager.h"
#include "Framework/Graphics/Font/FontManager.h"
#include "Framework/Graphics/Font/TextObject.h"
#include "Framework/Graphics/Management/TextureManager.h"
#include "Framework/Graphics/Widgets/SpriteButton.h"
#include "Framework/Utilities/Logger.h"
#include "Framework/Utilities/ScreenSettings.h"
#include "Game/Factories/Towers/TowerFactory.h"
#include "Game/Managers/GameSFXManager.h"
#include "Game/Managers/GameSystemPointers.h"
#include "Game/Objects/Profile/PlayerProfileV1.h"
#include "Game/Objects/UI/Cards/Deck.h"
#include "Game/Screens/Generic/Game/GameAssets.h"

#include <algorithm>
#include <exception>

CPlimbsBaseScreen::CPlimbsBaseScreen(const std::string& name, CGameSystemPointers* systems)
    : CBaseScreen(name), m_gameSystems(systems)
{
}

void CPlimbsBaseScreen::Init(const IScreenData* data)
{
    CBaseScreen::Init(data);
    if (fontManager) // a game without a window has none
        m_mainFont = fontManager->GetFont("main_menu_font");
    StartUsingAsset(CAssetBag::ASSET_FONT, "main_menu_font");
}

CVec2 CPlimbsBaseScreen::GetSeenSize()
{
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    return {screen.GetViewWidth(), static_cast<float>(screen.height)};
}

bool CPlimbsBaseScreen::IsTransitionShown() const
{
    return screenManager->FindScreenByName("LoadingScreen") != nullptr;
}

void CPlimbsBaseScreen::PlayTap() const
{
    // Sounds when the first pointer is lifted, not while it is held down.
    if (input->IsPointerState(0, CInput::POINTER_ENDED))
        C_GameSFXManager::GetInstance().Play(SOUND_TAP);
}

void CPlimbsBaseScreen::LoadGameAhead()
{
    // A repeated call replaces the earlier bag, which is destroyed before the new one asks for the
    // game's assets.
    m_gameAhead = std::make_unique<CAssetBag>(*this, m_name);
    StartUsingGameAssets(*m_gameAhead);
}

void CPlimbsBaseScreen::PassInputToButtons(CBasePositionableObject* root, const SGameTime& time)
{
    if (!root)
        return;
    // Handling input below may delete this very object, for instance when a button closes its own
    // panel. The tracked pointer tells whether it still exists.
    const CTrackedPointer<CBasePositionableObject> self(root);
    CBasePositionableObject::CChildWalk children(*root);
    // Children come before their parent, so a button lying on a deck gets the input before the
    // deck does.
    while (CBasePositionableObject* const child = children.Next())
        PassInputToButtons(child, time);
    if (!self)
        return;
    if (CBaseButton* const button = dynamic_cast<CBaseButton*>(root))
        button->ProcessInput(time);
    else if (CDeck* const deck = dynamic_cast<CDeck*>(root))
        deck->ProcessInput(time);
}

CSpriteButton* CPlimbsBaseScreen::CreateNavigationSprite(IButtonDelegate* delegate, const std::string& name,
                                                         const std::string& cell)
{
    CSpriteButton* const button =
        new CSpriteButton(input, name, textureManager->GetSpriteInfoPtr("newshared", cell), true, 0.0f, 0.0f);
    // A click by any pointer reaches the delegate. The button still sits at 0, 0 and the caller
    // has to place it.
    button->AddDelegate({c_anyPointer, BE_CLICK, delegate});
    return button;
}

CSpriteButton* CPlimbsBaseScreen::CreateBackButton(IButtonDelegate* delegate, const std::string& name, bool back)
{
    CSpriteButton* const button = CreateNavigationSprite(delegate, name, back ? "newshared_back" : "newshared_close");
    PlaceBackButton(*button);
    return button;
}

void CPlimbsBaseScreen::PlaceBackButton(CSpriteButton& button)
{
    constexpr float c_margin = 5.0f;
    // Half of what the layout has beyond the seen width lies off the left edge. With a layout 1000
    // wide and 800 seen, the edge is at 100, and a button with a half width of 30 goes to x = 135.
    const float seenLeft = (GetLayoutSize().x - GetSeenSize().x) * 0.5f;
    button.SetXY(seenLeft + button.GetHalfWidth() + c_margin, button.GetHalfHeight() + c_margin);
}

CSpriteButton* CPlimbsBaseScreen::CreateHelpButton(IButtonDelegate* delegate, const std::string& name)
{
    CSpriteButton* const button = CreateNavigationSprite(delegate, name, "newshared_help");
    const CScreenSettings& screen = CScreenSettings::GetInstance();
    // A sixth of the height, in whole pixels, and the position counts from the middle of the
    // screen. At 900 by 600 the inset is 100, so a button 60 wide gets x = 100 - 450 + 60 + 5 =
    // -285 and y = 100 - 300 = -200.
    const int inset = screen.height / 6;
    button->SetXY(static_cast<float>(inset - screen.width / 2) + button->GetScaledWidth() + 5.0f,
                  static_cast<float>(inset - screen.height / 2));
    return button;
}

// Counts the tracks that are new, visible and not yet played. No file is read: the name merely
// chooses between two lists already loaded, and any name but the co-op one means the ordinary
// list.
int CPlimbsBaseScreen::CountTracksInListFile(const std::string& fileName, const std::string& suffix) const
{
    const CPlayerProfileV1& player = *m_gameSystems->profile;
    const auto isUnlocked = [&](const std::string& tower)
    { return player.IsTowerUnlocked(m_gameSystems->towerFactory->GetTypeByName(tower)); };
    const auto counts = [&](const STrack& track)
    {
        // A track that requires no towers is not hidden, since all_of is true for an empty list.
        const bool hidden = track.HIDE_WHEN_LOCKED && !std::ranges::all_of(track.REQUIRED_TOWERS, isUnlocked);
        // The suffix is part of the key, so progress under the same track ID with another suffix
        // does not count.
        const SMapProgress* const record = player.FindMapProgress(track.ID + suffix);
        // A record whose highest round is 0 is treated like no record at all.
        return track.IS_NEW && !hidden && (!record || record->HighestRound == 0);
    };
    const CTrackList& list =
        fileName == "coop_tracklist.json" ? m_gameSystems->coopTrackList : m_gameSystems->trackList;
    return static_cast<int>(std::ranges::count_if(list.GetAllTracks(), counts));
}

void CPlimbsBaseScreen::SetupSpriteObject(CSprite** out, CBasePositionableObject* parent, const std::string& sheet,
                                          const std::string& sprite, SPRITE_ALIGNMENT horizontal,
                                          SPRITE_ALIGNMENT vertical, float x, float y)
{
    *out = new CSprite(textureManager->GetSpriteInfoPtr(sheet, sprite), false, x, y);
    (*out)->SetAlignment(horizontal, vertical);
    // Without a parent the new sprite is left to the caller to own.
    if (parent)
        parent->AddChild(*out);
}

void CPlimbsBaseScreen::SetupFontObject(CTextObject** out, CBasePositionableObject* parent,
                                        const std::shared_ptr<CFont>& font, CVec2 position, SPRITE_ALIGNMENT horizontal,
                                        SPRITE_ALIGNMENT vertical, const std::string& text, const CRGBA& colour)
{
    *out = nullptr;
    // If making the text throws, the error is logged and *out stays null, so callers must check it
    // before use.
    try
    {
        // Held by a unique_ptr until it is fully set up, so a throw in between frees it.
        auto object = std::make_unique<CTextObject>(position, font, text);
        object->SetAlignment(horizontal, vertical);
        object->SetColour(colour);
        object->RefreshVertices(); // callers place things by its width at once
        *out = object.release();
        if (parent)
            parent->AddChild(*out);
    }
    catch (const std::exception& error)
    {
        QZLog("ERROR in SetupFontObject : %s", error.what());
    }
}

void CPlimbsBaseScreen::UpdateTextObject(CTextObject* object, const std::string& text)
{
    // The object must not be null. An exception from the new text is logged here and does not
    // reach the caller.
    try
    {
        object->SetText(text);
        // Rebuilt at once, so that the object's width fits the new text when the caller goes on.
        object->RefreshVertices();
    }
    catch (const std::exception& error)
    {
        QZLog("ERROR in UpdateTextObject : %s", error.what());
    }
}
