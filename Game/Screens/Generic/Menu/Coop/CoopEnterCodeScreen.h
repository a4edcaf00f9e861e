#pragma once

#include "Framework/IO/HardwareKeyboard.h"
#include "Game/Objects/UI/WidgetKit.h"
#include "Game/Screens/Generic/Menu/Coop/CoopJoinData.h"
#include "Game/Screens/Generic/PopupScreenBase.h"

class CCompoundSpriteButton;
class CPoppingObject;

// Where the guest types or pastes the six letters of an invitation. Whatever is no letter vanishes; too many letters,
// or too few for joining, make the code flash red.
class CCoopEnterCodeScreen : public CPopupScreenBase, public IKeyboardListener
{
public:
    explicit CCoopEnterCodeScreen(CGameSystemPointers* systems) : CPopupScreenBase(systems, "CoopEnterCodeScreen") {}

    void PreloadAssets() override;
    // Takes an SCoopEnterCodeScreenData.
    void Init(const IScreenData* data) override;
    void Uninit() override;
    void Process(const SGameTime& time) override;
    void ButtonPressed(CBaseButton* button, SButtonCB& event) override;

    void OnTextEntered(const std::string& text, const std::map<int, bool>& modifiers) override;
    void OnBackspace() override { ++m_pendingBackspaces; }
    void SetText(const char* text) override { SetCode(Filter(text)); }

    const CTextObject& GetCodeText() const { return *m_codeText; }

private:
    void CreatePanel();
    void CreateTextBox(CBasePositionableObject& root);
    void CreateJoinButton(CBasePositionableObject& root);

    std::string Filter(const std::string& text) const; // keeps what may be typed, and can be shown
    void SetCode(const std::string& text);
    bool CutCodeToFit();
    void Paste();
    void Submit();

    void ApplyBackspaces();
    void ColourCode(float frameTime);
    void BlinkCursor(float frameTime);

    ICoopEnterCodeScreenDelegate* m_delegate = nullptr;
    std::unique_ptr<CHardwareKeyboard> m_keyboard;
    std::string m_code; // capital letters; while there are none the placeholder is shown
    size_t m_pendingBackspaces = 0;
    bool m_flashWanted = false;
    TransitionSlot m_flash;
    float m_cursorTime = 0.0f;
    CCompoundSpriteButton* m_textBox = nullptr; // these hang below the main root
    CTextObject* m_codeText = nullptr;
    CTextObject* m_cursor = nullptr;
    CPoppingObject* m_pasteHolder = nullptr;
    CSpriteButton* m_pasteButton = nullptr;
};
