#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>

// The player's VIP state.
struct VipDatas : LoginDatas<VipDatas> {
  std::uint32_t VipExp = 0;

  std::uint32_t GetVipExp() const { return VipExp; }
};
