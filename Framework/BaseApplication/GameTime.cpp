/*
 * Defines the global game time, one object for the whole program.
 */
#include "Framework/BaseApplication/GameTime.h"

SGameTime g_GameTime;
