#pragma once

// The popups of a running game. The game screen opens them on its HUD, one at a time, and holds the next until the last
// has gone. Three rules keep a game from stalling or repeating itself:
//
// - A popup that came with a pause ends that pause when it closes.
// - What it marks in the profile it marks and saves in Init: else the same news would come after every round.
// - It turns the music down in Init and up again in Uninit, since a restart removes a popup without closing it.

#include "Game/Managers/CommonTexts.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CCompoundSprite;
class CGameScreen;
struct STowerInfo;

// A popup on the large board. What the player chooses is done once it has closed.
class CGamePopup : public CPopupScreenBase
{
public:
    static constexpr float c_musicVolume = 0.25f;
    static constexpr float c_buttonRow = 100.0f; // below the middle
    static constexpr float c_textWidth = 320.0f;

    using CPopupScreenBase::CPopupScreenBase;

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void ProcessInput(const SGameTime& time) override;
    // Chooses the button's name.
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

protected:
    // For the end of a game, in which the player may still be clicking: the popup takes no clicks for its first second.
    void IgnoreFirstClicks() { m_ignoredSeconds = 1.0f; }
    void Choose(const std::string& choice);
    virtual void Act(CGameScreen& game, const std::string& choice) = 0;
    void OnClosed() override;

    CGameScreen* GetGame() const; // null outside a game
    // Each grows in with the content.
    CSprite* AddPicture(SSpriteInfo* cell, CVec2 position, float scale = 1.0f);
    CCompoundSprite* AddStage(const std::string& folder, const std::string& file, CVec2 position, float scale = 1.0f);
    void AddFlare(CVec2 position, float scale); // turning rays, 150 across
    CTextObject* AddHeading(const std::string& text, CVec2 position, float width = c_textWidth); // shrinks to fit
    CTextObject* AddParagraph(const std::string& text, CVec2 position, float width = c_textWidth);
    // The label shrinks to fit.
    CMainButton* AddChoice(const std::string& name, const std::string& cell, const std::string& label, CVec2 position);

    void RestartBehindTransition(CGameScreen& game);

private:
    std::string m_choice;
    float m_ignoredSeconds = 0.0f;
};

// A tower's portrait, or else its icon.
SSpriteInfo* GetTowerPortrait(CTextureManager& textures, const STowerInfo& info);
