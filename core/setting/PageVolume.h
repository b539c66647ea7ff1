#pragma once

#include "core/state/RunDatas.h"

// Of music: a page outside of the game that plays sounds mutes it. A factor beside the player's own choice.
struct PageVolume : RunDatas<PageVolume> {
  float rate = 1;
};
