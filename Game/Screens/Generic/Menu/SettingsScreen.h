#pragma once

#include "Game/Screens/Generic/PopupScreenBase.h"

class CToggleButton;

// A large board with a close button, on which the settings and the screens behind them are laid out.
class CSettingsBoard : public CPopupScreenBase
{
public:
    using CPopupScreenBase::CPopupScreenBase;

protected:
    void CreateSettingsBoard(const char* titleKey);
    // Both shrink their text to fit.
    CTextObject* AddLine(const std::string& text, CVec2 position, float width);
    CMainButton* AddTextButton(const std::string& name, const char* cell, const std::string& text, CVec2 position);
    // Once the board has made room. The popup's closing brings the board back.
    void OpenInstead(const std::string& name);
    // No text on the screen changes by itself, so this leaves for a new town. False when the language cannot be loaded.
    bool ChangeLanguage(const std::string& code);
};

// Every switch acts at once and is saved.
class CSettingsScreen : public CSettingsBoard
{
public:
    explicit CSettingsScreen(CGameSystemPointers* systems) : CSettingsBoard(systems, "SettingsScreen") {}

    void PreloadAssets() override;
    void Init(const IScreenData* data) override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

private:
    bool IsOn(const std::string& name) const;
    void Flip(const std::string& name);
    std::string GetControlSchemeText() const;
    void ShowStates();

    std::vector<CToggleButton*> m_switches; // these hang in the main root
    CMainButton* m_controlScheme = nullptr;
    int32_t m_shownControlScheme = -1;
};

// A button for each language, in its own name.
class CLanguageScreen : public CSettingsBoard
{
public:
    explicit CLanguageScreen(CGameSystemPointers* systems) : CSettingsBoard(systems, "LanguageScreen") {}

    void Init(const IScreenData* data) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;
};
