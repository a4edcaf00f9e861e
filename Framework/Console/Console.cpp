/*
 * Keeps the console's variables and commands in two linked lists, which their constructors fill
 * from the front, and runs typed lines against them. Text waits in one buffer until
 * ConsoleCommandPump cuts it into lines; ExecuteConsoleLine then splits a line into words, finds
 * the command named by the first and calls it. Nothing here takes an entry out for good, so each
 * must live as long as the lists are used.
 */
#include "Framework/Console/Console.h"

#include "Framework/Utilities/Logger.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>

namespace
{

constexpr size_t c_ConsoleInputSize = 16384;

// Variables and commands are static objects of many files: the lists they enter must exist before any of them.
constinit ConsoleVariable* s_consoleVariables = nullptr;
constinit ConsoleCommand* s_consoleCommands = nullptr;

// Built on first use, so input can be added even while static objects are still being constructed.
std::string& ConsoleInput()
{
    static std::string s_input;
    return s_input;
}

ConsoleVariable* FindVariableOrLog(const char* name)
{
    ConsoleVariable* variable = FindConsoleVariable(name);
    if (!variable)
        QZLog("variable \"%s\" doesn't exist", name);
    return variable;
}

void SetCommand(const CommandArgs& args)
{
    // The command's own name counts as the first word, and a value with blanks needs quotes to
    // stay one word.
    if (args.count != 3)
        QZLog("usage: set <VAR_NAME> <VALUE>");
    else if (ConsoleVariable* variable = FindVariableOrLog(args.arguments[1]))
        variable->SetValue(args.arguments[2]);
}

void PrintCommand(const CommandArgs& args)
{
    if (args.count != 2)
        QZLog("usage: print <VAR_NAME>");
    else if (const ConsoleVariable* variable = FindVariableOrLog(args.arguments[1]))
        QZLog("%s = %s", variable->GetName(), variable->GetText());
}

// Commands are looked up first, so one hides a variable of the same name.
void HelpCommand(const CommandArgs& args)
{
    if (args.count != 2)
        QZLog("usage: help <NAME>");
    else if (const ConsoleCommand* command = FindConsoleCommand(args.arguments[1]))
        QZLog("%s: %s", command->GetName(), command->GetDescription());
    else if (const ConsoleVariable* variable = FindConsoleVariable(args.arguments[1]))
        QZLog("%s: %s", variable->GetName(), variable->GetDescription());
    else
        QZLog("No command or variable found with name \"%s\"", args.arguments[1]);
}

void ListVariablesCommand(const CommandArgs&)
{
    for (const ConsoleVariable* variable = s_consoleVariables; variable; variable = variable->GetNext())
        QZLog("%s = %s", variable->GetName(), variable->GetText());
}

void ListCommandsCommand(const CommandArgs&)
{
    // The order changes with use, and this command, just moved to the front by ExecuteConsoleLine,
    // is listed first.
    for (const ConsoleCommand* command = s_consoleCommands; command; command = command->GetNext())
        QZLog("%s: %s", command->GetName(), command->GetDescription());
}

ConsoleCommand s_setCommand("set", "Sets a ConsoleVariable value", SetCommand);
ConsoleCommand s_printCommand("print", "Prints the value of a ConsoleVariable", PrintCommand);
ConsoleCommand s_helpCommand("help", "Prints the description of a ConsoleCommand or Variable", HelpCommand);
ConsoleCommand s_listVariablesCommand("list_var", "Lists all available ConsoleVariables", ListVariablesCommand);
ConsoleCommand s_listCommandsCommand("list_cmd", "Lists all available ConsoleCommands", ListCommandsCommand);

} // namespace

ConsoleVariable::ConsoleVariable(const char* name, const char* description, const char* defaultValue)
    : m_name(name), m_description(description), m_next(s_consoleVariables)
{
    s_consoleVariables = this;
    SetValue(defaultValue);
}

void ConsoleVariable::SetValue(const std::string& text)
{
    if (text == m_text)
        return;
    m_text = text;
    // Both numbers are kept ready, so reading them parses nothing: "2.75" gives 2.75 and 2, and
    // text that starts with no number gives 0.
    m_float = static_cast<float>(std::atof(text.c_str()));
    m_int = std::atoi(text.c_str());
}

ConsoleVariable* FindConsoleVariable(const char* name)
{
    // Of two variables with the same name, the one constructed later is found, as it stands nearer
    // the head.
    ConsoleVariable* variable = s_consoleVariables;
    while (variable && std::strcmp(variable->GetName(), name) != 0)
        variable = variable->GetNext();
    return variable;
}

ConsoleCommand::ConsoleCommand(const char* name, const char* description, Function function)
    : m_name(name), m_description(description), m_function(function), m_next(s_consoleCommands)
{
    s_consoleCommands = this;
}

ConsoleCommand* FindConsoleCommand(const char* name)
{
    ConsoleCommand* command = s_consoleCommands;
    while (command && std::strcmp(command->GetName(), name) != 0)
        command = command->GetNext();
    return command;
}

void ParseCommandArgs(const char* line, CommandArgs& args)
{
    args.count = 0;
    // A longer line is cut to 2047 characters, which leaves room for the final zero.
    args.buffer[std::string_view(line).copy(args.buffer, sizeof args.buffer - 1)] = '\0';
    char* at = args.buffer;
    // Words after the 32nd are dropped.
    while (args.count < CommandArgs::c_MaxArguments)
    {
        while (std::isspace(static_cast<unsigned char>(*at)))
            ++at;
        if (*at == '\0')
            return;
        // A quote opens a word only at its start; inside a plain word it is an ordinary character.
        // Without a closing quote the word runs to the end of the line.
        const bool quoted = *at == '"';
        if (quoted)
            ++at;
        args.arguments[args.count++] = at;
        while (*at && (quoted ? *at != '"' : !std::isspace(static_cast<unsigned char>(*at))))
            ++at;
        // The blank or closing quote becomes the word's end. At the final zero the position stays,
        // so the next round returns instead of reading on.
        if (*at)
            *at++ = '\0';
    }
}

void ExecuteConsoleLine(const char* line)
{
    CommandArgs args;
    ParseCommandArgs(line, args);
    if (args.count == 0)
        return;
    ConsoleCommand* command = FindConsoleCommand(args.arguments[0]);
    // An unknown command is dropped without a message.
    if (!command)
        return;
    // The last used command is found first the next time.
    ConsoleCommand** link = &s_consoleCommands;
    // Following the pointers that lead to the entries spares a special case for the head. The loop
    // ends because the search above found the command in this same list.
    while (*link != command)
        link = &(*link)->m_next;
    *link = command->m_next;
    command->m_next = s_consoleCommands;
    s_consoleCommands = command;
    // Called last, when the list is whole again, so a command may itself execute a line.
    command->m_function(args);
}

bool AddConsoleInput(std::string_view text)
{
    // The text is taken whole or not at all. No line end is added, so pieces without one join into
    // a single line.
    if (ConsoleInput().size() + text.size() > c_ConsoleInputSize)
        return false;
    ConsoleInput() += text;
    return true;
}

void ConsoleCommandPump()
{
    std::string& input = ConsoleInput();
    while (!input.empty())
    {
        // Without a line end the rest of the buffer is the line. The pair "\r\n" yields an empty
        // line in between, which executes nothing.
        const size_t end = std::min(input.find_first_of("\r\n"), input.size());
        const std::string line = input.substr(0, end);
        // Removed before it runs, so a command can add input of its own; the loop still executes
        // that in this call.
        input.erase(0, end + 1);
        ExecuteConsoleLine(line.c_str());
    }
}
