#include "localserver/economy/Charges.h"

#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "rules/lobby/Errors.h"

#include <algorithm>
#include <limits>

namespace localserver {

using namespace PROTO_CHARGE;
using namespace PROTO_ITEMPACK;
using namespace PROTO_TASKCOND;

Charges::Charges(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables("play money",
               {"CREATE TABLE play_money (role INTEGER PRIMARY KEY, first INTEGER, month INTEGER, cents INTEGER)"});
}

std::int64_t Sale::Id(std::size_t place) const {
  if (place >= ids.size()) throw Refused(eRoom_NotForSale);
  return ids[place];
}

// ---- what is sold

namespace {

bool Fits(const std::string& pattern, std::string_view tag) {
  return pattern.ends_with('*') ? tag.starts_with(std::string_view(pattern).substr(0, pattern.size() - 1))
                                : tag == pattern;
}

// The ids that follow the seller's `word`: "7" in "GiftPack:7", "5|31|32" in "1|5|31|32".
std::vector<std::int64_t> IdsIn(std::string_view text) {
  std::vector<std::int64_t> ids;
  if (text.empty()) return ids;
  ForEachPart(text, "|", [&ids](std::string_view part) {
    const auto id = ReadNumber<std::int64_t>(part);
    if (!id) throw Refused(eRoom_NotForSale);
    ids.push_back(*id);
  });
  return ids;
}

Counter Bought(const Player& player, const TChargeItem& item) {
  return player.Tally("charge." + item.ItemID, Period::Ever);
}

// The running event that grants the bonus of a first purchase once more.
std::optional<Run> BonusAgain(const Player& player, const TChargeItem& item) {
  const auto run = item.FirstActiviteID ? player.lobby.Part<Activities>().Now(player, "firstpay") : std::nullopt;
  return run && run->IsOn() ? run : std::nullopt;
}
Counter BoughtAgain(const Player& player, const TChargeItem& item, const Run& run) {
  return player.Tally("charge again." + item.ItemID, run.begin);
}
bool HasFirstBonus(const Player& player, const TChargeItem& item) {
  const auto again = BonusAgain(player, item);
  return again ? BoughtAgain(player, item, *again) == 0 : Bought(player, item) == 0;
}

// The gold and black gold that come with an item, including the bonus for a first purchase or a later one.
Items MoneyIn(const TChargeItem& item) {
  const std::uint32_t gold = item.Diamond + (item.First ? item.FirstDiamond : item.RewardDiamond);
  const std::uint32_t black = item.BlackGold + (item.First ? item.FirstBlackGold : item.RewardBlackGold);
  return {{MoneyItem(CurrencyType_Gold), gold}, {MoneyItem(CurrencyType_BlackGold), black}};
}

std::string TextOf(const TChargeItem& item, const Offered& offered) {
  std::string text = Format("{0} @{1}", item.Price, offered.period);
  for (const Items& some : {MoneyIn(item), offered.items})
    for (const ItemCount& one : some) text += Format(" {0}|{1}", one.id, one.count);
  return text;
}

}  // namespace

std::vector<TChargeItem> Charges::Sold() const {
  std::vector<TChargeItem> items;
  for (const DataRow& row : ServerRows(lobby_, "charge.tsv")) {
    TChargeItem item;
    if (!Guard(row.place, [&] { Fill(item, row); })) continue;
    const bool isKnown =
        item.activity_tag.empty()
            ? item.Diamond || item.BlackGold
            : std::ranges::any_of(sellers_, [&](const Seller& one) { return Fits(one.tag, item.activity_tag); });
    if (!isKnown) row.Report("activity_tag", "names nothing that can be sold");
    if (!row.faulty) items.push_back(std::move(item));
  }
  return items;
}
std::vector<TChargeItem> Charges::ItemsFor(const Player& player) const {
  std::vector<TChargeItem> items = Sold();
  for (TChargeItem& item : items) item.First = HasFirstBonus(player, item);
  return items;
}

void Charges::Send(const Player& player, std::optional<FunctionType> offer) const {
  TSM_CHARGE_ITEM message{.Items = ItemsFor(player)};
  for (TChargeItem& item : message.Items)  // other games take the gold of cards from there
    if (!item.activity_tag.empty() && !item.RewardDiamond) item.RewardDiamond = item.Diamond;
  if (const auto money = MoneyOf(player)) message.PlayMoney = *money;
  if (offer) message.Offer = TOffer{std::uint32_t(*offer)};
  player.Send(std::move(message));
}

bool Charges::CanPay(const Player& player, std::string_view tag) const {
  const auto money = MoneyOf(player);
  return std::ranges::any_of(ItemsFor(player), [&](const TChargeItem& item) {
    return item.activity_tag == tag && IsOn(item) && (!money || item.Price <= money->Left);
  });
}

// Null for gold, which needs no seller.
const Charges::Seller* Charges::SellerOf(const Sale& sale) const {
  const std::string& tag = sale.item.activity_tag;
  if (tag.empty() && sale.activity.empty()) return nullptr;
  for (const Seller& one : sellers_)
    if (Fits(one.tag, tag) && one.word.empty() == sale.activity.empty() && sale.activity.starts_with(one.word))
      return &one;
  throw Refused(eRoom_NotForSale);
}

Sale Charges::CheckOrder(const Player& player, const std::string& id, const std::string& activity) const {
  const std::vector<TChargeItem> items = ItemsFor(player);
  const auto item = std::ranges::find_if(items, [&id](const TChargeItem& one) { return one.ItemID == id; });
  if (item == items.end()) throw Refused(eRoom_NotForSale);
  if (!IsOn(*item)) throw Refused(eRoom_NotForSale);
  Sale sale{.item = *item, .activity = activity};
  Offered offered;
  if (const Seller* seller = SellerOf(sale)) {
    sale.ids = IdsIn(std::string_view(activity).substr(seller->word.size()));
    const bool manyKinds = !seller->word.empty() && seller->tag.ends_with('*');
    if (manyKinds && seller->costs(sale) != std::string(item->activity_tag)) throw Refused(eRoom_NotForSale);
    if (seller->check) offered = seller->check(player, sale);
  }
  sale.offered = TextOf(sale.item, offered);
  if (const auto money = MoneyOf(player); money && money->Left < item->Price) {
    const std::tm next = Clock::LocalDate(money->NextTime);
    throw Refused(eCharge_MoneySpent, Format("You have {0:0.00} left. More comes on {1}-{2:00}-{3:00}.",
                                             money->Left / 100.0, next.tm_year + 1900, next.tm_mon + 1, next.tm_mday));
  }
  return sale;
}

void Charges::Complete(Player& player, const Sale& sale, const std::string& order) {
  const TChargeItem& item = sale.item;
  if (MoneyOf(player)) AddMoney(player, -std::int64_t(item.Price));
  player.Tally("charge.paid", Period::Ever) += item.Price;
  Counter bought = Bought(player, item);
  ++bought;
  if (const auto again = BonusAgain(player, item)) ++BoughtAgain(player, item, *again);
  const Items money = MoneyIn(item);
  player.Give(money, {.show = emItemShowType_None});  // TSM_CHARGE_OK shows it
  if (const Seller* seller = SellerOf(sale); seller && seller->give) seller->give(player, sale);
  GainVip(player, item.Price);

  Did(player, {ETaskCondType_Recharge, ETaskCondType_Total_Recharge}, item.Price);  // cents
  if (Counter today = player.Tally("charge.today", Period::Day); ++today == 1)
    Did(player, {ETaskCondType_RechargeDay, ETaskCondType_Total_RechargeDay});
  if (item.Diamond) Did(player, ETaskCondType_BuyGold, money[0].count);

  player.Answer(TSM_CHARGE_OK{.diamond = item.Diamond,
                              .rewardDiamond = std::uint32_t(money[0].count) - item.Diamond,
                              .vipExp = item.Price,
                              .amount = float(item.Price) / 100,
                              .priceType = item.PriceType,
                              .rechargeID = item.ItemID,
                              .insideID = item.InsideID,
                              .orderID = order});
  Send(player);
  for (const auto& send : lobby_.Part<PaidSums>().listeners) send(player);
}

// ---- play money

namespace {

constexpr int kMonth = 30;  // days, counted from a player's first day

struct Wallet {
  std::int64_t first, month, cents;  // the player's first day; the last month that was added, from 0 on
  std::int64_t monthly, most;
  std::int64_t Next() const { return std::clamp<std::int64_t>(most - cents, 0, monthly); }
};

// Nothing if play_money.tsv has no row: then there is no limit.
std::optional<Wallet> WalletOf(const Player& player) {
  const auto rows = ServerRows(player.lobby, "play_money.tsv", Faulty::Kept);
  if (rows.empty()) return {};
  const auto cents = [&rows](std::string_view column) { return rows[0].Number<std::uint32_t>(column); };
  constexpr std::int64_t kAny = std::numeric_limits<std::int32_t>::max();
  Wallet wallet{player.lobby.Day(), 0, cents("month"), cents("month"), cents("most") ? cents("most") : kAny};
  const auto kept = player.db.Rows<std::int64_t, std::int64_t, std::int64_t>(
      "SELECT first, month, cents FROM play_money WHERE role = ?", player.role);
  if (!kept.empty()) std::tie(wallet.first, wallet.month, wallet.cents) = kept[0];
  for (const std::int64_t now = (player.lobby.Day() - wallet.first) / kMonth; wallet.month < now; ++wallet.month)
    wallet.cents += wallet.Next();
  return wallet;
}

}  // namespace

std::optional<TPlayMoney> Charges::MoneyOf(const Player& player) const {
  const auto wallet = WalletOf(player);
  if (!wallet) return {};
  const std::int64_t next = wallet->first + (wallet->month + 1) * kMonth - lobby_.Day();
  return TPlayMoney{.Left = std::uint32_t(wallet->cents),
                    .Next = std::uint32_t(wallet->Next()),
                    .NextTime = std::uint32_t(Midnight(int(next))),
                    .Missed = std::uint32_t(wallet->monthly - wallet->Next())};
}

void Charges::AddMoney(const Player& player, std::int64_t cents) const {
  const auto wallet = WalletOf(player);
  if (!wallet) return;
  if (wallet->cents + cents < 0) throw Refused(eCharge_MoneySpent);
  player.db.Run("INSERT OR REPLACE INTO play_money VALUES (?, ?, ?, ?)", player.role, wallet->first, wallet->month,
                wallet->cents + cents);
}

std::int64_t Charges::Paid(const Player& player) const { return player.Tally("charge.paid", Period::Ever); }

}  // namespace localserver
