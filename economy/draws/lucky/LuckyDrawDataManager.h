#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <cstdint>
#include <vector>

struct StdLuckyBuy;

// The packs of the lucky draw, as the server has them (LuckyMessages.cpp). Each fills a bar, and a full bar is a draw.
struct LuckyDrawDataManager : LoginDatas<LuckyDrawDataManager> {
  using Info = PROTO_ACTIVITY::TLUCKY_BUY_INFO;
  enum class JackpotType : std::int32_t { E_Normal, E_Buy, E_First, E_Follow };  // StdLuckyBuyJackpot.type

  std::vector<Info> LuckyDrawList;  // the highest StdLuckyBuy.sort first
  bool IsClick = false;             // the player has seen the packs

  void ReceiveActivityLuckyBuyList(std::vector<Info> list);
  void ReplaceBuyInfo(const Info& info);

  const Info* GetLuckyBuyInfoByID(std::uint32_t id) const;  // null if there is no such pack
  bool IsHaveLuckyInfo() const;                             // there are packs, and the player's rank unlocks them
  std::int64_t Ends() const;                                // Unix time of the event's end; 0: unknown
  bool IsShowRedPoint() const;                  // a draw is available, or the player hasn't seen the remaining packs
  bool IsCanLottery(int from, int step) const;  // a draw is available on a page after `from` in this direction

  static const StdLuckyBuy* GetLuckyBuyData(std::uint32_t id);
  static std::uint32_t MaxLuckyValue(std::uint32_t id);
  static bool CanClickBuy(const Info& info) { return info.buy_count < info.max_count; }
  static bool CanOpenLottery(const Info& info);

  // The content of a pack, or the possible results of its lucky draw, best first. `all` includes items that the page
  // doesn't show.
  static std::vector<PublicItemData> GetJackpotItemList(std::uint32_t id, JackpotType type, bool all = false);
};

struct LuckyDrawEvents : RunDatas<LuckyDrawEvents> {
  VoidFunctionCallback changed;
};
