/*
 * Defines the program-wide game time, whose wallClock is first set during start-up.
 */
#include "Framework/Utilities/GameTime.h"

SGameTime g_GameTime;
