#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_SHOP.h"
#include "tables/helpers.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

// The shops' draws that are available to the player (LotteryMessages.cpp). An offer's `id` is its row of
// StdShopLotteryDrop.
struct ShopLotteries : LoginDatas<ShopLotteries> {
  using Offer = PROTO_SHOP::TLotteryInfo;
  using Offers = std::vector<Offer>;

  void AddShopLottery(std::uint32_t shop, Offers offers);
  void UpdateShopLottery(const PROTO_SHOP::TSM_LOTTERY_UPDATE& update);  // ignores unknown offers

  std::span<const Offer> GetShopLottery(std::uint32_t shop) const;  // empty until the server has sent the offers
  const Offer* GetShopLottery(std::uint32_t shop, std::uint32_t id) const;  // null if the shop doesn't have the offer

  static bool IsFree(const Offer& offer);  // whether a free draw is available now
  bool HasFree(std::uint32_t shop) const;
  static ItemCount TicketsFor(const Offer& offer);  // that pay for the next draw; none if it is free or costs money

  // Returns false while the last draw has no result yet, and while the player is ready for a battle with their team,
  // which they are told. The result arrives as an event; the server decides about the payment.
  static bool SendToServerShopLotteryRequest(std::uint32_t shop, std::uint32_t id);
  static void SendToServerDesireUpdate(std::uint32_t shop, std::uint32_t drop, std::uint32_t id);
  void UpdateDesire(const PROTO_SHOP::TSM_DESIRE_UPDATE& wanted);
  std::uint32_t LotteryOldLuckValue = 0;  // `luck` of the offer, before the last request
  bool IsLucky = false;                   // the command room's last draw has given the best possible result
  // Whether an item comes with every draw, beside the drawn ones.
  static bool IsExtra(const PROTO_SHOP::TlotteryItemInfo& item) { return item.must_drop == 1; }

private:
  std::map<std::uint32_t, Offers> mTLotteryInfos;  // by shop
  AnswerWait mDrawing;                             // a second result would replace the first one on the screen
};

// For screens with draws. The result of a draw arrives after the update of the shop's offers.
struct ShopLotteryEvents : RunDatas<ShopLotteryEvents> {
  VoidFunctionCallback OnReceiveShopLotteryUpdate;  // also when a wish was selected
  // A listener that shows the result sets `shown`; otherwise the usual window does, as after a reconnection.
  Callback<void(const PROTO_SHOP::TSM_LOTTERY_RESULT&, bool& shown)> OnReceiveShopLotteryResult;
  VoidFunctionCallback OnReceiveShopBuyError;  // the server has refused a purchase or a draw
};
