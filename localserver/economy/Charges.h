#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_CHARGE.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace localserver {

enum ChargeError : std::uint32_t {
  eCharge_MoneySpent = 4431,    // the client shows when they get more
  eCharge_PriceChanged = 4432,  // since the order
  eCharge_HasIt = 4433,         // something that can't be owned twice, such as a card
};

// One purchase, from its order to its payment.
struct Sale {
  PROTO_CHARGE::TChargeItem item;            // its row of data/server/charge.tsv
  std::string activity{};                    // the client's text for it: it may contain anything
  std::vector<std::int64_t> ids{};           // the numbers in that, behind the seller's word
  std::int64_t Id(std::size_t place) const;  // refuses when there are fewer
};

// Everything that is sold for play money. data/server/charge.tsv has the prices, and the gold that is given at once;
// other goods need a seller:
//
//   lobby.Part<Charges>().Sells({
//       .tag = "yueka",                                                          // activity_tag in charge.tsv
//       .check = [](const Player& player, const Sale&) { player.Need(FunctionType::MonthCard); },
//       .give = [](Player& player, const Sale&) { BeginMonth(player); }});
//
// Goods of many kinds have tags with a common beginning, and `sale.item.activity_tag` is the one that was paid:
//
//   .tag = "bag.*"
//
// If the client names its goods in the order's Activity, as in "GiftPack:7", the seller returns their tag. Orders for
// goods that cost more than the tag are refused:
//
//   .tag = "pack.*", .word = "GiftPack:", .costs = [](const Sale& sale) { return RowOf(sale.Id(0)).RMBID; }
class Charges {
public:
  explicit Charges(Lobby& lobby);

  struct Seller {
    std::string tag;
    std::string word{};                                       // prefix of the order's Activity; else that is empty
    std::function<std::string(const Sale& sale)> costs{};     // with a `word`, if `tag` ends with "*"
    std::function<void(const Player&, const Sale&)> check{};  // throws Refused; for the order, and before the payment
    std::function<void(Player&, const Sale&)> give{};         // in the payment's transaction
  };
  void Sells(Seller seller) { sellers_.push_back(std::move(seller)); }

  std::vector<PROTO_CHARGE::TChargeItem> ItemsFor(const Player& player) const;  // without those that have no seller
  // Prices, bonuses or the player's money have changed. At a login also what may open by itself (Offers.h).
  void Tell(const Player& player, std::optional<FunctionType> offer = {}) const;
  bool CanPay(const Player& player, std::string_view tag) const;  // for the cheapest that is sold under it now

  // Throws when this can't be bought now. An order is judged by it, and its payment again.
  Sale Judge(const Player& player, const std::string& item, const std::string& activity) const;
  // Takes the money and gives what was bought.
  void Complete(Player& player, const Sale& sale, const std::string& order);

  // Offers with a SwitchID are sold only while that switch is on. Without this function they are never sold.
  void AskSwitches(std::function<bool(std::uint32_t id)> isOn) { isOn_ = std::move(isOn); }

  // ---- play money: data/server/play_money.tsv says how much comes each month. Without it there is no limit.
  std::optional<PROTO_CHARGE::TPlayMoney> MoneyOf(const Player& player) const;
  void AddMoney(const Player& player, std::int64_t cents) const;
  std::int64_t Paid(const Player& player) const;  // cents in all, for whatever rewards that

private:
  const Seller* SellerOf(const Sale& sale) const;
  bool IsOn(const PROTO_CHARGE::TChargeItem& item) const { return !item.SwitchID || (isOn_ && isOn_(item.SwitchID)); }
  Lobby& lobby_;
  std::vector<Seller> sellers_;
  std::function<bool(std::uint32_t id)> isOn_;
};

}  // namespace localserver
