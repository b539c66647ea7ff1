#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "rules/economy/Prices.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct StdFlashgift;

// A bag of goods that is offered for some days, once.
struct TimedBag {
  PROTO_FLASHSALEGIFT::TGiftInfo info;
  const StdFlashgift* row = nullptr;  // the bag's texts and pictures; never null
  Items items;                        // the best first
  std::int64_t until = 0;             // Unix time; 0: it doesn't end
  bool bought = false;

  std::uint32_t Id() const { return info.ID; }
  bool IsOver() const;
  bool CanBuy() const { return !bought && !IsOver(); }
  bool CanTry() const;          // whether players may drive the bag's vehicle for some days before buying it
  std::string Name() const;     // text id
  std::string Picture() const;  // the picture's path
};

// All bags that the server offers now. `BagView` shows and sells one:
//
//   CellList<BagView> mBags;                                          need("BagGrid", mBags);
//   mBags.Show(TimedBagDatas::Ins().Of(BagPlace::Store), &BagView::ShowBag);
enum class BagPlace { Store, Hall, Newcomers };

struct TimedBagDatas : LoginDatas<TimedBagDatas> {
  VoidFunctionCallback changed;

  // In display order. Bought bags stay in the list until the server sends a whole one.
  std::vector<TimedBag> Of(BagPlace place) const;
  std::vector<TimedBag> ToBuy(BagPlace place) const;
  const TimedBag* EndsFirst(BagPlace place) const;  // of the bags that can be bought; null if there are none
  const TimedBag* Find(std::uint32_t id) const;     // valid until `changed`
  // Whether a bag that can be bought now opens this function (FunctionType) to the player, whatever their rank.
  bool Unlocks(std::int32_t function) const;

  // Whether new bags should open their screen, which happens once, on the main screen.
  bool HasNews(BagPlace place) const;
  void SetSeen(BagPlace place);

  // Whether the player has used the trial vehicle of a bag (its ID) or a card (its name).
  bool IsReceive(PROTO_FLASHSALEGIFT::emTaskRewardType type, std::string_view id) const;

  // ---- server messages
  void Receive(const PROTO_FLASHSALEGIFT::TSM_GIFT_LIST& message);
  void Add(const std::vector<PROTO_FLASHSALEGIFT::TGiftInfo>& news);
  void SetBought(std::uint32_t id);
  void BeginLogin() { mBags.clear(); }
  std::optional<std::vector<PROTO_FLASHSALEGIFT::TTaskReward>> tried;  // nothing until the server has sent them

private:
  void Merge(const std::vector<PROTO_FLASHSALEGIFT::TGiftInfo>& message);
  std::vector<TimedBag> mBags;
  std::vector<BagPlace> mNews;
};
