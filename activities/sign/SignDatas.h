#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SIGNIN.h"

#include <cstdint>
#include <vector>

struct StdSignTotle;

// On which days the player has come. They are counted in months of 30 days, from their first one on; the server keeps
// them.
struct SignDatas : LoginDatas<SignDatas> {
  static constexpr int DAY_COUNT = 30;

  PROTO_SIGNIN::TSM_SIGNIN signData{.total_days = 1};
  VoidFunctionCallback OnReceiveDepotSignData;

  int GetNowMonth() const { return (int(signData.total_days) - 1) / DAY_COUNT + 1; }
  int GetNowMonthDay() const { return (int(signData.total_days) - 1) % DAY_COUNT + 1; }
  int GetThisMonthSignTime() const { return int(signData.sign_list.size()); }
  bool CheckSignStateByDayNum(int day) const;  // 0: today
  bool CheckSignAwardStateById(int id) const;  // a StdSignTotle that they have taken
  bool CanTake(const StdSignTotle& award) const;
  std::vector<const StdSignTotle*> Awards() const;  // of this month, for a number of days

  bool IsShowRedPoint() const;  // there is something to take
};
