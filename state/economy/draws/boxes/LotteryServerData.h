#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_LOTTERY.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <map>
#include <vector>

// The prize pools of the supply boxes and the player's boxes, from the server (LotteryBoxMessages.cpp). A pool's number
// is its row of StdGlobalShop.
struct LotteryServerData : LoginDatas<LotteryServerData> {
  using Item = PROTO_LOTTERY::TLotteryItem;
  using Log = PROTO_LOTTERY::TLotteryLog;

  std::map<std::uint32_t, Item> LotteryList;
  std::map<std::uint32_t, std::vector<Log>> LotteryLogList;  // the oldest first
  std::map<std::uint32_t, std::vector<PROTO_LOTTERY::TProgress>> LotteryProgressList;
  bool IsShowUrgencyRedPoint = false;  // a box waits to be opened
  bool isOpen = false;                 // the event runs
  std::uint32_t opening = 0;           // the pool of the box that the player opens, until the answer; 0: none

  static void CheckServerLotteryState();  // requests `isOpen`

  void Take(const PROTO_LOTTERY::TSM_LOTTERY_RESULT& all);
  void UpdateLotteryItem(Item item);  // boxes, luck and claimed rewards that are missing in `item` stay
  void AddLotteryLog(const Log& log);

  const Item* GetLotteryItem(std::uint32_t pool) const;  // null if the pool isn't available now
  std::int64_t SaleEnds() const;                         // of the last pool, Unix time; 0: unknown
  std::uint32_t BoxCount(std::uint32_t pool) const;
  std::uint32_t LuckyValue(std::uint32_t pool) const;
  std::vector<RewardBox> LuckyAwards(std::uint32_t pool) const;
};

struct LotteryEvents : RunDatas<LotteryEvents> {
  VoidFunctionCallback OnClosed;
  VoidFunctionCallback OnList;
  Callback<void(const PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE&)> OnItem;
  VoidFunctionCallback OnLogs;
};
