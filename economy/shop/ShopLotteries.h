#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SHOP.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

// What the shops' draws offer to the player (LotteryMessages.cpp). An offer's `id` is its row of StdShopLotteryDrop.
struct ShopLotteries : LoginDatas<ShopLotteries> {
  using Offer = PROTO_SHOP::TLotteryInfo;
  using Offers = std::vector<Offer>;

  void AddShopLottery(std::uint32_t shop, Offers offers) { mTLotteryInfos[shop] = std::move(offers); }
  void UpdateShopLottery(const PROTO_SHOP::TSM_LOTTERY_UPDATE& update);  // of those that are there

  std::span<const Offer> GetShopLottery(std::uint32_t shop) const;          // empty until the server has told
  const Offer* GetShopLottery(std::uint32_t shop, std::uint32_t id) const;  // null: there is none

  static bool IsFree(const Offer& offer);  // at this moment
  bool HasFree(std::uint32_t shop) const;

  // False, and they are told why, while they are ready for a battle with others. The answer comes as an event; the
  // server decides what pays for it.
  static bool SendToServerShopLotteryRequest(std::uint32_t shop, std::uint32_t id);
  static void SendToServerDesireUpdate(std::uint32_t shop, std::uint32_t drop, std::uint32_t id);
  void UpdateDesire(const PROTO_SHOP::TSM_DESIRE_UPDATE& wish);
  std::uint32_t LotteryOldLuckValue = 0;  // `luck` of the offer, before the last request
  bool IsLucky = false;                   // the last draw has brought the best that there is

private:
  std::map<std::uint32_t, Offers> mTLotteryInfos;  // by their shops
};

// For screens that draw. A result comes after the update of the shop's offers.
struct ShopLotteryEvents : RunDatas<ShopLotteryEvents> {
  VoidFunctionCallback OnReceiveShopLotteryUpdate;  // also when a wish was chosen
  // Whoever shows it sets `shown`; else the usual window does, as after a lost connection.
  Callback<void(const PROTO_SHOP::TSM_LOTTERY_RESULT&, bool& shown)> OnReceiveShopLotteryResult;
  VoidFunctionCallback OnReceiveShopBuyError;  // the server has refused something
};
