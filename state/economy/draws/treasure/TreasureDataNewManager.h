#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SNATCH_TREASURE.h"
#include "state/economy/RewardBox.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/rows_lottery.h"

#include <cstdint>
#include <vector>

// The treasure hunt: the server's data (TreasureMessages.cpp) and the tables.
struct TreasureDataNewManager : LoginDatas<TreasureDataNewManager> {
  using Hunt = PROTO_SNATCH_TREASURE::TSnatchTreasure;
  std::vector<Hunt> TreasureDataList;

  std::vector<const Hunt*> Shown() const;  // now; usually one at most
  const Hunt* GetTreasureData() const;     // the one that the player has chosen, or else the first; null: none is shown
  std::uint32_t chosen = 0;                // its activityID
  void Update(const Hunt& now);
  void BuyUpdate(const PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_BUY_UPDATE& bought);

  // For the button on the main screen.
  static bool IsShowTreasure() { return Ins().GetTreasureData(); }
  static bool IsShowRed();
  static std::int64_t ShowEndTime();

  static bool HasReward(const Hunt& hunt);         // a box can be claimed
  static bool IsOpen(const Hunt& hunt);            // whether draws are possible
  static bool CanExchange(const Hunt& hunt);       // whether vouchers can be exchanged
  static std::uint32_t MoneyOf(const Hunt& hunt);  // the item that serves as the hunt's voucher
  // How many more the player may buy.
  static std::uint32_t LeftOf(const Hunt& hunt, const StdSnatchTreasureConvert& good);

  static std::vector<const StdSnatchTreasure*> PrizesOf(const Hunt& hunt);
  static std::vector<const StdSnatchTreasurecurrency*> OffersOf(const Hunt& hunt);  // a single draw, then ten draws
  static std::vector<const StdSnatchTreasureConvert*> GoodsOf(const Hunt& hunt);
  static std::vector<RewardBox> BoxesOf(const Hunt& hunt);
  static std::shared_ptr<ObtainItemData> Obtained(const PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_RESULT& result);
};

struct TreasureEvents : RunDatas<TreasureEvents> {
  VoidFunctionCallback changed;
  Callback<void(const PROTO_SNATCH_TREASURE::TSM_SNATCH_TREASUR_RESULT&, bool& shown)> OnResult;
};
