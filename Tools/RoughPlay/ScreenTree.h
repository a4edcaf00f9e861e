#pragma once

#include <string>
#include <vector>

class CBaseScreen;

// Screens go by the names of their classes here: their own names are not unique.
std::string GetClassName(const CBaseScreen& screen);

// Those below the root, parents before their children.
std::vector<std::string> ListRunningScreens(const CBaseScreen& root);

bool IsAnyScreenLoading(const CBaseScreen& root);
