#pragma once

#include <string>

// Absolute folders of this build. Functions, so that tests compile to the same objects in every clone.
std::string GetSourceFolder();
std::string GetBuildFolder();
