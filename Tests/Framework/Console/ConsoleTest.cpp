/*
 * Checks the text console, from cutting a line into words to the answers of its built-in commands.
 * AddConsoleInput collects text that ConsoleCommandPump executes later, while ExecuteConsoleLine
 * runs a single line at once. The variable and the command below are static, so what one test sets
 * is still there in the next.
 */
#include "Framework/Console/Console.h"

#include "Tests/Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

// Constructing it is enough for the set command to find it by name; no test registers it.
ConsoleVariable s_testSpeed("test.speed", "How fast the test runs", "1");
std::vector<std::string> s_testWords;
ConsoleCommand s_testCommand("test_words", "Keeps its words",
                             [](const CommandArgs& args)
                             { s_testWords.assign(args.arguments, args.arguments + args.count); });

// The words are copied into strings before args goes out of scope.
std::vector<std::string> WordsOf(const std::string& line)
{
    CommandArgs args;
    ParseCommandArgs(line.c_str(), args);
    return {args.arguments, args.arguments + args.count};
}

} // namespace

TEST(Console, CutsLinesIntoWords)
{
    using Words = std::vector<std::string>;
    // Quotes around a word hold its blanks together and may enclose nothing, while the quote
    // inside a"b stays a plain character.
    EXPECT_EQ(WordsOf(" set\t x  \"two words\" \"\" a\"b "), (Words{"set", "x", "two words", "", "a\"b"}));
    EXPECT_EQ(WordsOf("say \"no end"), (Words{"say", "no end"}));
    EXPECT_EQ(WordsOf(" \t "), Words());
    std::string many;
    for (int i = 0; i < 40; ++i)
        many += "w ";
    // Of the 40 words 32 are kept; the others are dropped without an error.
    EXPECT_EQ(WordsOf(many).size(), 32u);
    EXPECT_EQ(WordsOf(std::string(5000, 'x')), Words{std::string(2047, 'x')});
}

TEST(Console, ThePumpExecutesEveryWaitingLine)
{
    // Both kinds of line end work, an empty or unknown line does not stop those after it, and the
    // last line needs no end.
    ASSERT_TRUE(AddConsoleInput("set test.speed 2.5\r\n\nunknown\ntest_words 1 2"));
    // Too long a text is refused, and what was added before still runs.
    EXPECT_FALSE(AddConsoleInput(std::string(16384, 'x')));
    ConsoleCommandPump();
    EXPECT_EQ(s_testSpeed.GetText(), "2.5");
    EXPECT_EQ(s_testSpeed.GetFloat(), 2.5f);
    EXPECT_EQ(s_testSpeed.GetInt(), 2);
    EXPECT_EQ(s_testWords, (std::vector<std::string>{"test_words", "1", "2"}));

    // What was used last is found first, and nothing fell out of the list.
    EXPECT_EQ(FindConsoleCommand("set")->GetNext() == &s_testCommand, false);
    // set ran first and test_words after it, so test_words now stands in front of set. Looking a
    // command up must not move it, or the check above would fail.
    EXPECT_EQ(s_testCommand.GetNext(), FindConsoleCommand("set"));
    for (const char* name : {"set", "print", "help", "list_var", "list_cmd"})
        EXPECT_NE(FindConsoleCommand(name), nullptr) << name;
}

TEST(Console, BuiltInCommandsAnswer)
{
    CLogCapture log;
    // The answer to list_var stops before the value, which depends on whether the pump test ran
    // earlier in this process.
    for (const auto& [line, answer] : std::vector<std::pair<const char*, const char*>>{
             {"set x", "usage: set <VAR_NAME> <VALUE>"},
             {"set no.such 1", "variable \"no.such\" doesn't exist"},
             {"print", "usage: print <VAR_NAME>"},
             {"print no.such", "variable \"no.such\" doesn't exist"},
             {"help a b", "usage: help <NAME>"},
             {"help no.such", "No command or variable found with name \"no.such\""},
             {"help test.speed", "How fast the test runs"},
             {"list_var", "test.speed = "},
             {"list_cmd", "Prints the value of a ConsoleVariable"}})
    {
        log.m_lines.clear();
        ExecuteConsoleLine(line);
        EXPECT_TRUE(log.Has(answer)) << line;
    }
}
