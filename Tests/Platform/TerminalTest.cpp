#include "Platform/terminal.h"

#include <gtest/gtest.h>

#include <unistd.h>

TEST(Terminal, GivesWholeLinesAndNeverWaits)
{
    const int standardInput = dup(STDIN_FILENO);
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    dup2(ends[0], STDIN_FILENO);
    const auto type = [&](const std::string& text)
    { ASSERT_EQ(write(ends[1], text.data(), text.size()), static_cast<ssize_t>(text.size())); };

    EXPECT_EQ(ReadTypedLines(), "");
    type("print a\nset b");
    EXPECT_EQ(ReadTypedLines(), "print a\n");
    type(" 1\n");
    EXPECT_EQ(ReadTypedLines(), "set b 1\n");
    close(ends[1]);
    EXPECT_EQ(ReadTypedLines(), "");

    dup2(standardInput, STDIN_FILENO);
    close(standardInput);
    close(ends[0]);
}
