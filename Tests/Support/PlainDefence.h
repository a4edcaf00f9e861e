#pragma once

struct CGameSystemPointers;

// Spends the running game's cash as a player without a plan would: a tower beside the road every third round, and the
// first two upgrades of both paths. That wins an easy game. Call it between rounds.
void BuyPlainDefence(CGameSystemPointers& systems);
