#pragma once

#include "core/state/RunDatas.h"
#include "engine/node.h"

#include <cstdint>
#include <vector>

class PlayerCurrencyUI;

// All currency bars that there are, so that money can fly to the one that the player sees.
struct CurrencyBars : RunDatas<CurrencyBars> {
  std::vector<Ref<const PlayerCurrencyUI>> bars;
  // Where it shows that currency; none when no visible bar does.
  Ref<engine::Node> IconOf(std::int32_t currency);
};
