#pragma once

#include "app/options.h"

// Plays until the player, the script or the clock ends it. The result is the program's exit code.
int Run(Options options);
