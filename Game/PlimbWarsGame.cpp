#include "Game/PlimbWarsGame.h"
