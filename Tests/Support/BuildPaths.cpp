/*
 * Gives the source and build folders fixed at compile time.
 */
#include "Tests/Support/BuildPaths.h"

std::string GetSourceFolder()
{
    return PWAR_SOURCE_DIR;
}

std::string GetBuildFolder()
{
    return PWAR_BUILD_DIR;
}
