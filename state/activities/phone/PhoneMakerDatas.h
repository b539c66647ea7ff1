#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <vector>

// Rewards that phone makers give their customers in their own builds of the game (rules/activities/PhoneMakers.h).
struct PhoneMakerDatas : LoginDatas<PhoneMakerDatas> {
  std::vector<PROTO_ACTIVITY::TVIPList> OppoVipList;
  std::uint32_t OppoSignDay = 0, VivoSingDay = 0;  // PhoneMakers::DailyStatus
  bool HasOppo = false, HasVivo = false;  // whether the account began in that maker's build: only then it has rewards
  VoidFunctionCallback changed;

  std::uint32_t GetOppoVipRewardState(std::uint32_t tier) const;  // 0 if the player hasn't reached the tier
  bool CanRewardoppoTask() const;
  bool CanSignOppoDay() const { return OppoSignDay == 1; }
  bool CanSignVivoDay() const { return VivoSingDay == 1; }
};
