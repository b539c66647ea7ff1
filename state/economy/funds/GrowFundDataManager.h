#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_FUND.h"
#include "state/activities/tasks/TaskLog.h"

#include <cstdint>
#include <vector>

struct StdFundtask;
struct StdGrowthFund;

// A goal of a fund: its task, and the additional reward for buyers.
struct GrowFundTaskGroup {
  const StdFundtask* task = nullptr;
  std::vector<const StdFundtask*> extra{};
};

// The funds that are on sale, and the player's progress towards their goals.
struct GrowFundDataManager : LoginDatas<GrowFundDataManager> {
  std::vector<PROTO_FUND::TFundInfo> FundList;
  TaskLog tasks;  // StdFundtask

  VoidFunctionCallback changed;
  TFunctionCallback<std::uint32_t> onFundUpdate;  // with the fund's ID: it was bought, or all its rewards were claimed

  void Receive(const PROTO_FUND::TFundInfo& message);

  // The funds that are visible to the player, in display order.
  std::vector<const StdGrowthFund*> GetStdGrowthFunds() const;
  const PROTO_FUND::TFundInfo* GetFundInfo(std::uint32_t fund) const;  // null if the server doesn't sell this fund
  // Claimable ones first, claimed ones last.
  std::vector<GrowFundTaskGroup> GetGrowFundTaskGroups(std::uint32_t fund) const;
  // TaskStatus of all rewards that the player can have.
  std::uint32_t FundTaskState(const GrowFundTaskGroup& group) const;

  bool IsBuyTragetFund(std::uint32_t fund) const;
  bool IsAnyFundBuy() const;
  bool FundSataFinish(std::uint32_t fund) const;    // the fund was bought, and all its rewards are claimed
  bool HasFundTaskAward(std::uint32_t fund) const;  // whether any reward can be claimed
  int ClaimsCount() const;                          // claimable rewards of all visible funds
};
