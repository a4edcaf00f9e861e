/*
 * Sets the notes of two players of one game side by side and prints where they agree and differ.
 * CompareNotes goes through the rounds that both have, prints totals of what each did, then leaves
 * outcomes and pay to CompareGames. Rounds, lives, placed towers and game notes decide the result;
 * pops, escapes, seconds, made towers and pings are printed for the reader alone.
 */
#include "Tools/CoopTrial/Trial.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace
{

// A place travels as its distance from the middle of the track, and is rounded on the way.
bool IsSamePlace(CVec2 a, CVec2 b)
{
    return (a - b).Length() < 0.001f;
}

bool IsSameTower(const STowerNote& a, const STowerNote& b)
{
    // trueTime is left out, since the moment a tower really came into play may differ between the
    // two; agreedTime has to match exactly.
    return a.id == b.id && a.type == b.type && a.owner == b.owner && IsSamePlace(a.place, b.place) &&
           a.levels == b.levels && a.agreedTime == b.agreedTime;
}

void PrintTowersOnlyIn(const char* who, const SRoundNote& own, const SRoundNote& other)
{
    // A tower that both have, but with one field unlike, counts as missing on either side: levels
    // 1 and 0 at the host against 2 and 0 at the guest give two lines, one from each call.
    for (const STowerNote& tower : own.placed)
    {
        if (std::ranges::none_of(other.placed, [&](const STowerNote& twin) { return IsSameTower(tower, twin); }))
            std::printf("    only the %s has tower %u of player %d at (%g, %g), levels %d and %d, from %g s on\n", who,
                        tower.id, tower.owner, tower.place.x, tower.place.y, tower.levels[0], tower.levels[1],
                        tower.agreedTime);
    }
}

int CountMadeAlike(const SRoundNote& host, const SRoundNote& guest)
{
    // Two of the host's places close together may share one twin, and the count cannot exceed
    // host.made.size.
    const auto hasTwin = [&](CVec2 place)
    { return std::ranges::any_of(guest.made, [&](CVec2 other) { return IsSamePlace(place, other); }); };
    return static_cast<int>(std::ranges::count_if(host.made, hasTwin));
}

bool CompareRound(const SRoundNote& host, const SRoundNote& guest)
{
    const bool same = host.round == guest.round && host.lives == guest.lives &&
                      std::ranges::equal(host.placed, guest.placed, IsSameTower);
    int levels = 0;
    for (const STowerNote& tower : host.placed)
        levels += tower.levels[0] + tower.levels[1];
    std::printf("%5d %6zu %6d %4d %4d %5d %5d %4d %4d %5.1f %5.1f %3zu %3zu %5d %4.0f %4.0f  %s\n", host.round,
                host.placed.size, levels, host.lives, guest.lives, host.pops, guest.pops, host.escapes, guest.escapes,
                host.seconds, guest.seconds, host.made.size, guest.made.size, CountMadeAlike(host, guest),
                host.ping * 1000.0, guest.ping * 1000.0, same ? "same" : "DIFFERENT");
    if (host.strayFruit + guest.strayFruit > 0)
        std::printf("    fruit that the partner has no longer, or never had: %d and %d\n", host.strayFruit,
                    guest.strayFruit);
    PrintTowersOnlyIn("host", host, guest);
    PrintTowersOnlyIn("guest", guest, host);
    return same;
}

bool CompareGames(const SPlayerNotes& host, const SPlayerNotes& guest)
{
    bool same = host.games.size == guest.games.size;
    for (size_t i = 0; same && i < host.games.size; ++i)
    {
        const SGameNote& a = host.games.items[i];
        const SGameNote& b = guest.games.items[i];
        // Exactly one outcome, the same on both sides, and paid only if won: 1 victory, 0 losses
        // and 500 shells pass; 0 victories, 1 loss and 500 shells do not.
        const bool fair = a == b && a.victories + a.losses == 1 && (a.pay > 0) == (a.victories > 0);
        std::printf("Game %zu: %d and %d victories, %d and %d losses, %llu and %llu shells  %s\n", i + 1, a.victories,
                    b.victories, a.losses, b.losses, static_cast<unsigned long long>(a.pay),
                    static_cast<unsigned long long>(b.pay), fair ? "fair" : "UNFAIR");
        same &= fair;
    }
    return same;
}

double GetLongestDelay(const SPlayerNotes& player)
{
    // Starting from zero, a tower that came early counts as no delay; one agreed for 12.0 s that
    // came at 12.25 s gives 0.25.
    double longest = 0.0;
    for (const SRoundNote& round : player.rounds)
    {
        for (const STowerNote& tower : round.placed)
            longest = std::max(longest, tower.trueTime - tower.agreedTime);
    }
    return longest;
}

} // namespace

bool CompareNotes(const SPlayerNotes& host, const SPlayerNotes& guest)
{
    std::puts("Of two numbers, the first is the host's.\n"
              "round towers levels     lives        pops   escapes     seconds    made alike  ping, ms");
    bool same = true;
    for (size_t i = 0; i < std::min(host.rounds.size, guest.rounds.size); ++i)
        same &= CompareRound(host.rounds.items[i], guest.rounds.items[i]);
    std::printf("Sales: %d and %d. Gifts: %d and %d. Carries: %d and %d. Abilities: %d and %d.\n"
                "Towers came up to %.2f and %.2f s after the agreed time. The clocks were up to %.2f s apart.\n",
                host.sales, guest.sales, host.gifts, guest.gifts, host.carries, guest.carries, host.abilities,
                guest.abilities, GetLongestDelay(host), GetLongestDelay(guest),
                std::max(host.largestClockGap, guest.largestClockGap));
    // CompareGames stands first so that its lines are printed even when a round has differed;
    // behind same, the short circuit would skip them.
    return CompareGames(host, guest) && same && host.rounds.size == guest.rounds.size;
}
