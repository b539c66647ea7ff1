#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>
#include <set>

// Presents for a player's first payments.
enum class FirstRechargeType : std::int32_t { E_Normal = 0, E_FirstRecharge = 1, E_Activity = 2 };

// What the first-recharge screens are shown with.
struct FirstRechargeParam {
  std::int32_t mSource = 0;  // 1: popped up at login
  FirstRechargeType Type = FirstRechargeType::E_Normal;
};

struct FirstRechargeDataManager : LoginDatas<FirstRechargeDataManager> {
  std::set<FirstRechargeType> waiting;  // of which the player hasn't received everything

  bool IsReceived(FirstRechargeType type) const { return !waiting.contains(type); }
};
