#pragma once

#include "Framework/IO/Input.h"

#include <map>
#include <memory>
#include <string>

// Receives what is typed; text-entry screens are listeners.
class IKeyboardListener
{
public:
    virtual ~IKeyboardListener() = default;
    // UTF-8. Enter arrives as "\n", and "^V" asks for the clipboard to be pasted. The map tells which of the special
    // keys (KEY_SHIFT and so on) are held.
    virtual void OnTextEntered(const std::string& text, const std::map<int, bool>& modifiers) = 0;
    virtual void OnBackspace() = 0;
    virtual void SetText(const char* text) = 0; // for keyboards that edit by themselves
};

class IKeyboard
{
public:
    virtual ~IKeyboard() = default;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual bool IsShown() const = 0;
    virtual void SetListener(IKeyboardListener* listener) = 0;
    virtual bool IsHardware() const = 0;
};

// The keys of the desk. It exists as long as a text-entry screen holds it, and delivers text between Show and Hide.
class CHardwareKeyboard : public IKeyboard, public IInput
{
public:
    static std::unique_ptr<CHardwareKeyboard> Create(CInput* input);

    explicit CHardwareKeyboard(CInput* input);
    ~CHardwareKeyboard() override;

    void Show() override { m_shown = true; }
    void Hide() override { m_shown = false; }
    bool IsShown() const override { return m_shown; }
    void SetListener(IKeyboardListener* listener) override { m_listener = listener; }
    bool IsHardware() const override { return true; }

    void KeyDown(int key) override;
    void KeyUp(int key) override;

private:
    IKeyboardListener* m_listener = nullptr;
    CInput* m_input;
    std::map<int, bool> m_modifiers;
    bool m_shown = false;
};
