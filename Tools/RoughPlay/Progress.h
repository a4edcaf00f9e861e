#pragma once

#include <string>
#include <vector>

struct CGameSystemPointers;

// What a quit must not lose. The first writes it down; the second, after the next start, says what has gone.
void NoteProgress(CGameSystemPointers& systems, const std::string& path);
std::vector<std::string> FindLostProgress(CGameSystemPointers& systems, const std::string& path);
