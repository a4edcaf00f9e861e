#pragma once

#include "Framework/Console/ConsoleVariable.h"

#include <string_view>

// A line of the console, cut into its words.
struct CommandArgs
{
    static constexpr int c_MaxArguments = 32;

    int count = 0;
    const char* arguments[c_MaxArguments] = {}; // they point into the buffer
    char buffer[2048] = {};
};

// Something the developer console can do. Declare one as a static object beside the function it calls.
class ConsoleCommand
{
public:
    using Function = void (*)(const CommandArgs&);

    ConsoleCommand(const char* name, const char* description, Function function);
    ConsoleCommand(const ConsoleCommand&) = delete;
    ConsoleCommand& operator=(const ConsoleCommand&) = delete;

    const char* GetName() const { return m_name; }
    const char* GetDescription() const { return m_description; }
    ConsoleCommand* GetNext() const { return m_next; }

private:
    friend void ExecuteConsoleLine(const char* line);

    const char* m_name;
    const char* m_description;
    Function m_function;
    ConsoleCommand* m_next;
};

// The command with exactly this name, or null.
ConsoleCommand* FindConsoleCommand(const char* name);

// Blanks part the words; a word that starts with a double quote runs to the next one.
void ParseCommandArgs(const char* line, CommandArgs& args);
void ExecuteConsoleLine(const char* line);

// Typed text waits here for the pump. False when there is no room for it. Main thread only, like the pump.
bool AddConsoleInput(std::string_view text);
// Executes the waiting lines; the application calls it each frame.
void ConsoleCommandPump();
