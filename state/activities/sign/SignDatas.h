#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SIGNIN.h"

#include <cstdint>
#include <vector>

struct StdSignTotle;

// The days whose reward the player has claimed, on the day itself or made up later. A month has 30 days and begins
// with the player's first one.
struct SignDatas : LoginDatas<SignDatas> {
  static constexpr int DAY_COUNT = 30;

  PROTO_SIGNIN::TSM_SIGNIN signData{.total_days = 1};
  VoidFunctionCallback OnReceiveDepotSignData;

  int GetNowMonth() const { return (int(signData.total_days) - 1) / DAY_COUNT + 1; }
  int GetNowMonthDay() const { return (int(signData.total_days) - 1) % DAY_COUNT + 1; }
  int GetThisMonthSignTime() const { return int(signData.sign_list.size()); }
  bool CheckSignStateByDayNum(int day) const;  // 0: today
  bool CheckSignAwardStateById(int id) const;  // whether this StdSignTotle was claimed
  bool CanTake(const StdSignTotle& award) const;
  std::vector<const StdSignTotle*> Awards() const;  // this month's rewards for a number of signed-in days

  bool IsShowRedPoint() const;  // a reward can be claimed
};
