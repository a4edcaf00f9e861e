#pragma once

#include <cstdint>

struct CGameSystemPointers;

// Whether the rules of the running game let the player place one more tower of this type, whatever it costs. Towers
// that wait for a co-op partner's word count as placed.
bool IsTowerAllowedHere(const CGameSystemPointers& systems, uint64_t type);

// Whether the player gets one for nothing: from the game's stock or his own, or because this is a practice game.
bool IsTowerInStock(const CGameSystemPointers& systems, uint64_t type);
