#pragma once

#include <string>

// A value that the developer console can change while the program runs. Declare one as a static object beside the code
// that reads it; it stays in the list of all variables until the process ends.
class ConsoleVariable
{
public:
    ConsoleVariable(const char* name, const char* description, const char* defaultValue);
    ConsoleVariable(const ConsoleVariable&) = delete;
    ConsoleVariable& operator=(const ConsoleVariable&) = delete;

    void SetValue(const std::string& text);

    const char* GetName() const { return m_name; }
    const char* GetDescription() const { return m_description; }
    const std::string& GetText() const { return m_text; }
    float GetFloat() const { return m_float; }
    int GetInt() const { return m_int; }
    ConsoleVariable* GetNext() const { return m_next; }

private:
    const char* m_name;
    const char* m_description;
    ConsoleVariable* m_next;
    std::string m_text;
    float m_float = 0.0f;
    int m_int = 0;
};

// The variable with exactly this name, or null.
ConsoleVariable* FindConsoleVariable(const char* name);
