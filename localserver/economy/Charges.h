#pragma once

#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Refused.h"
#include "protocol/PROTO_CHARGE.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace localserver {

enum ChargeError : std::uint32_t {
  eCharge_MoneySpent = 4431,  // the client shows when the player gets more play money
  eCharge_Changed = 4432,     // the price has changed since the order, or what it brings
  eCharge_HasIt = 4433,       // for goods that can only be owned once, such as a card
};

// What the buyer gets. An order stores it, and is refused if it has changed when it is paid: a question can stay open
// over midnight, or the end of an event, and the order's web page for days.
struct Offered {
  Items items{};            // now, and later for what was bought
  std::int64_t period = 0;  // the season or the event's run, if what is bought only counts in this one
};

// An operator can change a price while the player is asked whether they want to pay it. `seen`: what their request
// names, the sum of all counts; 0: it names none.
inline const Items& AsSeen(const Items& price, std::uint32_t seen) {
  std::int64_t sum = 0;
  for (const ItemCount& one : price) sum += one.count;
  if (seen && seen != sum) throw Refused(eCharge_Changed);
  return price;
}

// One purchase, from its order to its payment.
struct Sale {
  PROTO_CHARGE::TChargeItem item;            // its row of data/server/charge.tsv
  std::string activity{};                    // the client's description of the goods: unchecked text
  std::vector<std::int64_t> ids{};           // the numbers in `activity` after the seller's word
  std::string offered{};                     // price, gold and `Offered`, for comparison
  std::int64_t Id(std::size_t place) const;  // refuses if there are fewer numbers
};

// Everything that is sold for play money. data/server/charge.tsv contains the prices, and the gold that comes at once;
// other goods need a seller:
//
//   lobby.Part<Charges>().AddSeller({
//       .tag = "yueka",                                                          // activity_tag in charge.tsv
//       .check = [](const Player& player, const Sale&) {
//         player.Need(FunctionType::MonthCard);
//         return Offered{.items = DailyItems()};
//       },
//       .give = [](Player& player, const Sale&) { BeginMonth(player); }});
//
// Groups of goods have tags with a common prefix. `sale.item.activity_tag` is the paid one:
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
    std::string word{};  // prefix of the order's Activity; without it that must be empty
    std::function<std::string(const Sale& sale)> costs{};  // required with `word` if `tag` ends with "*"
    // Throws Refused; called for the order and before the payment. Without it, the goods are always the same.
    std::function<Offered(const Player&, const Sale&)> check{};
    std::function<void(Player&, const Sale&)> give{};  // called in the payment's transaction
  };
  void AddSeller(Seller seller) { sellers_.push_back(std::move(seller)); }
  const std::vector<Seller>& Sellers() const { return sellers_; }

  std::vector<PROTO_CHARGE::TChargeItem> Sold() const;                          // only items with a seller
  std::vector<PROTO_CHARGE::TChargeItem> ItemsFor(const Player& player) const;  // the same, with the player's bonuses
  // Sends prices, bonuses and the player's play money after a change. `offer`: opens this screen after a login
  // (Offers.h).
  void Send(const Player& player, std::optional<FunctionType> offer = {}) const;
  bool CanPay(const Player& player, std::string_view tag) const;  // enough for the cheapest item with this tag

  // Throws if this can't be bought now. Called for the order, and again for its payment.
  Sale CheckOrder(const Player& player, const std::string& item, const std::string& activity) const;
  // Takes the money and gives the goods.
  void Complete(Player& player, const Sale& sale, const std::string& order);

  // Offers with a SwitchID are sold only while that switch is on. Without this function they are never sold.
  void SetSwitches(std::function<bool(std::uint32_t id)> isOn) { isOn_ = std::move(isOn); }

  // ---- play money: data/server/play_money.tsv contains the amount per month. Without the file there is no limit.
  std::optional<PROTO_CHARGE::TPlayMoney> MoneyOf(const Player& player) const;
  void AddMoney(const Player& player, std::int64_t cents) const;
  std::int64_t Paid(const Player& player) const;  // cents in total, for rewards that depend on it

private:
  const Seller* SellerOf(const Sale& sale) const;
  bool IsOn(const PROTO_CHARGE::TChargeItem& item) const { return !item.SwitchID || (isOn_ && isOn_(item.SwitchID)); }
  Lobby& lobby_;
  std::vector<Seller> sellers_;
  std::function<bool(std::uint32_t id)> isOn_;
};

// Features that depend on Charges::Paid: lobby.Part<PaidSums>().listeners.push_back(SendGifts);
struct PaidSums {
  std::vector<std::function<void(Player& player)>> listeners;
};

}  // namespace localserver
