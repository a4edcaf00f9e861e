/*
 * Checks that the time of day opens an invite code, that ids are recognised by their beginning,
 * and that hosting answers through the event queue.
 */
#include "Framework/Networking/InviteCodeInterface.h"

#include "Framework/Utilities/GameTime.h"

#include <gmock/gmock.h>

TEST(InviteCodes, BeginWithTheTimeOfDay)
{
    CEventManager events;
    InviteCodeInterface codes(events);
    EXPECT_EQ(codes.GetGameId(), "qz_");
    const SGameTime before = g_GameTime;
    // All four rows fit (second of the day + 101) % 1000, lowest digit first, with A for 0 to J
    // for 9: second 8 gives 109, so J, A, B.
    for (const auto& [seconds, letters] : {std::pair{0, "BAB"}, {86399, "AAF"}, {899, "AAA"}, {86400 + 8, "JAB"}})
    {
        g_GameTime.wallClock = seconds;
        codes.HostGame("", nullptr);
        EXPECT_THAT(codes.GetInviteCode(), testing::MatchesRegex(std::string(letters) + "[K-Z]{3}"));
        EXPECT_TRUE(codes.OwnsGameId(codes.GetGameId()));
    }
    g_GameTime = before;
    EXPECT_FALSE(codes.OwnsGameId("q"));
}

TEST(InviteCodes, OnlyTheLatestHostIsAnsweredAndOnlyLater)
{
    CEventManager events;
    InviteCodeInterface codes(events);
    std::vector<std::vector<std::string>> answers;
    codes.HostGame("", [](const std::vector<std::string>&) { FAIL(); });
    codes.HostGame("", [&](const std::vector<std::string>& ids) { answers.push_back(ids); });
    EXPECT_TRUE(answers.empty());
    events.ProcessQueue();
    EXPECT_THAT(answers, testing::ElementsAre(std::vector{"qz_" + codes.GetInviteCode()}));
}
