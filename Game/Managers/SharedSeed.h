#pragma once

#include <cstdint>

struct CGameSystemPointers;

// The seed for a generator of the rules that must give both players of a co-op game the same numbers, for each machine
// simulates alone. Ask at the first draw: the partners agree on their seed only after the game is set up.
uint32_t DrawSharedSeed(const CGameSystemPointers& systems);
