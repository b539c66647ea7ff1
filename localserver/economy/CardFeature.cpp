#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/battle/Earnings.h"
#include "localserver/economy/Cards.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Offers.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"

#include <algorithm>
#include <iterator>
#include <optional>

using namespace localserver;
using namespace PROTO_CARD;

namespace {

constexpr std::string_view kBoth = "both";  // the row with the bonus for owners of both month cards
constexpr std::int64_t kBothDays = 30;      // between two of these bonuses
constexpr std::int64_t kForEver = Run::kForever;

struct Kind {
  std::string_view name;
  FunctionType function;
  int order;  // of its offer (Offers.h); 0: isn't offered by itself
};
constexpr Kind kKinds[] = {{Cards::kMonth, FunctionType::MonthCard, 61},
                           {Cards::kSecondMonth, FunctionType::MonthCard, 0},
                           {Cards::kVehicle, FunctionType::LifeLongCard68, 62},
                           {Cards::kWeapons, FunctionType::LifeLongCard98, 63},
                           {Cards::kBestWeapons, FunctionType::LifeLongCard198, 0}};

// A row of data/server/cards.tsv.
struct Card {
  std::string name, text, ownersText;
  int days = 0;  // 0: permanent
  Items first, forOwners, more, daily;
  std::vector<std::int32_t> sets;
  bool isSold = true;  // false: only its owners have it, since buyers might miss what a cell should say
};

std::vector<Card> AllCards(const Lobby& lobby) {
  std::vector<Card> cards;
  for (const DataRow& row : ServerRows(lobby, "cards.tsv", Faulty::Kept)) {
    cards.push_back({.name = row.Text("name"),
                     .text = row.Text("text"),
                     .ownersText = row.Text("owners_text"),
                     .days = int(row.Number("days")),
                     .first = row.ItemList("first"),
                     .forOwners = row.ItemList("owners"),
                     .more = row.ItemList("more"),
                     .daily = row.ItemList("daily"),
                     .sets = row.Ids("sets"),
                     .isSold = !row.faulty});
  }
  return cards;
}

// None if the operator has left it out.
std::optional<Card> CardOf(const Lobby& lobby, std::string_view name) {
  const auto cards = AllCards(lobby);
  const auto card = std::ranges::find(cards, name, &Card::name);
  return card == cards.end() ? std::nullopt : std::optional(*card);
}
Card Find(const Lobby& lobby, std::string_view name) {
  if (const auto card = CardOf(lobby, name)) return *card;
  throw Refused(eRoom_NotForSale);
}

struct Owned {
  std::int64_t due = 0;  // Unix time; 0: never bought
  std::uint32_t chosen = 0;
  bool Active(std::int64_t at = Clock::UnixTime()) const { return due > at; }
};

Owned OwnedOf(const Player& player, std::string_view name) {
  const auto row = player.db.First<std::int64_t, std::uint32_t>(
      "SELECT due, chosen FROM card WHERE role = ? AND name = ?", player.role, name);
  if (!row) return {};
  const auto& [due, chosen] = *row;
  return {due, chosen};
}
void Store(const Player& player, std::string_view name, const Owned& owned) {
  player.db.Run("INSERT OR REPLACE INTO card (role, name, due, chosen) VALUES (?, ?, ?, ?)", player.role, name,
                owned.due, owned.chosen);
}

// Whether the player has what the first purchase would bring, such as its vehicle, without having bought the card.
bool IsForOwner(const Player& player, const Card& card, const Owned& owned) {
  return !owned.due && Shops::HasAlready(player, card.first);
}

Counter TakenToday(const Player& player, std::string_view name) {
  return player.Tally("card." + std::string(name), Period::Day);
}

// When the current card sale ends, during which permanent cards contain more items; 0: there is none.
std::int64_t SaleEnds(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, "carddiscount");
  return run && run->IsOn() ? run->end : 0;
}

// ---- messages

TCARD RecordOf(const Player& player, const Card& card) {
  const Owned owned = OwnedOf(player, card.name);
  const bool forOwner = IsForOwner(player, card, owned);
  TCARD record{.cardname = card.name,
               .isbuy = owned.Active(),
               .isitemimmediately = !card.first.empty(),
               .cardtype = card.days ? ECARDTYPE_MONTH : ECARDTYPE_FOREVER,
               .cardduetime = card.days ? std::uint32_t(owned.due) : 0,
               .duetimeadded = card.days || card.more.empty() ? 0 : std::uint32_t(SaleEnds(player)),
               .itemimmediately = ListOf<TItem>(card.first),
               .itemeveryday = ListOf<TItem>(card.daily),
               .itemadded = ListOf<TItem>(card.more),
               .isAwardToday = owned.Active() && TakenToday(player, card.name) > 0,
               .choosedboxid = owned.chosen,
               .describe = forOwner ? card.ownersText : card.text,
               .isfirstReward = owned.chosen != 0};
  if (forOwner) record.had = std::exchange(record.itemimmediately, ListOf<TItem>(card.forOwners));
  for (const std::int32_t set : card.sets) record.choosebox.push_back(std::uint32_t(set));
  return record;
}

void Send(const Player& player, const Card& card) {
  TSM_CARD_UPDATE update;
  update.card.Make() = RecordOf(player, card);
  player.Send(std::move(update));
}

bool HasBoth(const Player& player) { return HasCard(player, Cards::kMonth) && HasCard(player, Cards::kSecondMonth); }

// The day from which the player can claim the next bonus for both month cards; 0: from today.
Counter NextBoth(const Player& player) { return player.Tally("card.both.next", Period::Ever); }

void SendBoth(const Player& player) {
  const Items bonus = FirstOfCard(player.lobby, kBoth);
  // The status also opens goods, so it needs no bonus.
  const bool taken = bonus.empty() || NextBoth(player) > player.lobby.Day();
  player.Send(TSM_DOUBLE_CARD_REWARD_INFO{.reward_items = ListOf<TItem>(bonus),
                                          .get_status = !HasBoth(player) ? ECARDTYPE_Cant
                                                        : taken          ? ECARDTYPE_AlreadyGet
                                                                         : ECARDTYPE_CanGet});
}

void SendAll(Player& player) {
  TSM_CARD_LIST list;
  for (const Card& card : AllCards(player.lobby))
    if (card.name != kBoth && (card.isSold || HasCard(player, card.name))) list.List.push_back(RecordOf(player, card));
  player.Send(std::move(list));
  SendBoth(player);
}

// ---- purchases and rewards

// What the next purchase of this card brings at once.
Items ItemsAtOnce(const Player& player, const Card& card) {
  const Owned owned = OwnedOf(player, card.name);
  Items items = owned.due ? Items() : IsForOwner(player, card, owned) ? card.forOwners : card.first;
  if (card.days ? owned.due != 0 : SaleEnds(player) != 0) items.insert(items.end(), card.more.begin(), card.more.end());
  return items;
}

// Owners can buy the next card in its last days; it begins when the old one ends.
Offered CheckSale(const Player& player, std::string_view name) {
  const Card card = Find(player.lobby, name);
  if (!card.isSold) throw Refused(eRoom_NotForSale);
  const Owned owned = OwnedOf(player, name);
  if (owned.Active() && !(card.days && Cards::EndsSoon(owned.due, Clock::UnixTime()))) throw Refused(eCharge_HasIt);
  Offered offered{ItemsAtOnce(player, card)};
  offered.items.insert(offered.items.end(), card.daily.begin(), card.daily.end());
  return offered;
}

void TakeDaily(Player& player, const TCM_GET_CARD_REWARD& request) {
  const Card card = Find(player.lobby, request.cardname);
  Counter taken = TakenToday(player, card.name);
  if (!HasCard(player, card.name) || card.daily.empty() || taken > 0) throw Refused(eSign_NotNow);
  ++taken;
  player.Give(card.daily);
  Send(player, card);
}

// The bonuses for both month cards that haven't been claimed. Each can be claimed until the next one, or until one of
// the cards ends.
std::int64_t RestOfBoth(const Player& player) {
  const std::int64_t due = std::min(OwnedOf(player, Cards::kMonth).due, OwnedOf(player, Cards::kSecondMonth).due);
  const std::int64_t first = player.lobby.Day(), days = player.lobby.PaidDays(due);
  const std::int64_t open = due > Clock::UnixTime() ? kBothDays : 1;
  if (days <= 0) return 0;
  Counter next = NextBoth(player);
  if (!next) next = first;
  std::int64_t rest = 0;
  for (; next + open <= first + days; ++rest) next += kBothDays;
  return rest;
}

// What owners could take and haven't, since the last day on which they were here.
Items TakeRest(const Player& player) {
  Items rest;
  const auto add = [&rest](const Items& items, std::int64_t times) {
    if (times > 0) std::ranges::copy(Times(items, times), std::back_inserter(rest));
  };
  for (const Card& card : AllCards(player.lobby)) {
    Counter taken = TakenToday(player, card.name);
    const std::int64_t days = player.lobby.PaidDays(OwnedOf(player, card.name).due) - taken;
    if (card.daily.empty() || days <= 0) continue;
    if (!taken) ++taken;
    add(card.daily, days);
  }
  add(FirstOfCard(player.lobby, kBoth), RestOfBoth(player));
  return rest;
}

void Choose(Player& player, const TCM_GET_CHOOSE_REWARD& request) {
  const Card card = Find(player.lobby, request.cardname);
  Owned owned = OwnedOf(player, card.name);
  const auto* set = GetMetaData<Stdmultiselect>(request.rewardid);
  if (!owned.Active() || owned.chosen || !set || !std::ranges::count(card.sets, std::int32_t(request.rewardid)))
    throw Refused(eSign_NotNow);
  owned.chosen = request.rewardid;
  Store(player, card.name, owned);
  player.Give(ReadPairs(*set, "item{}", "number{}", PairRule::StopAtEmptyId));
  Send(player, card);
}

void TakeBoth(Player& player) {
  Counter next = NextBoth(player);
  const Items bonus = FirstOfCard(player.lobby, kBoth);
  if (bonus.empty() || !HasBoth(player) || next > player.lobby.Day()) throw Refused(eSign_NotNow);
  next = (next ? std::int64_t(next) : player.lobby.Day()) + kBothDays;
  player.Give(bonus);
  SendBoth(player);
}

}  // namespace

bool localserver::HasCard(const Player& player, std::string_view name) { return OwnedOf(player, name).Active(); }

void localserver::BeginCard(const Player& player, std::string_view name) {
  // The first payment needs no line: it has rewards of its own.
  const Card card = CardOf(player.lobby, name).value_or(Card{.name = std::string(name)});
  Owned owned = OwnedOf(player, name);
  const Items items = ItemsAtOnce(player, card);
  const bool hadBoth = HasBoth(player);
  owned.due = card.days ? Midnight(card.days, std::max(owned.due, Clock::UnixTime())) : kForEver;
  Store(player, name, owned);
  if (Counter next = NextBoth(player); !hadBoth && HasBoth(player) && next < player.lobby.Day())
    next = player.lobby.Day();
  if (!items.empty()) player.Give(items);
  Send(player, card);
  SendBoth(player);
}

Items localserver::FirstOfCard(const Lobby& lobby, std::string_view name) {
  const auto card = CardOf(lobby, name);
  return card ? card->first : Items();
}

void CardFeature(Lobby& lobby) {
  lobby.Tables("cards", {"CREATE TABLE card (role INTEGER, name TEXT, due INTEGER, chosen INTEGER DEFAULT 0, "
                         "PRIMARY KEY (role, name))",
                         // The bonus for both month cards used to come once per calendar month: whoever has claimed
                         // this month's gets the next one from the first day of the next month.
                         "INSERT OR IGNORE INTO tally SELECT role, 'card.both.next', 0, CAST(julianday('now', "
                         "'localtime', 'start of month', '+1 month') - 2440587.5 AS INTEGER) FROM tally WHERE name = "
                         "'card.both' AND count > 0 AND period >= strftime('%Y', 'now', 'localtime') * 12 + "
                         "strftime('%m', 'now', 'localtime') - 1;"
                         "DELETE FROM tally WHERE name = 'card.both'"});
  lobby.OnEnter(SendAll);
  lobby.OnNewDay(SendAll);
  OnServerFileChange(lobby, "cards.tsv", [&lobby] { lobby.ForAll(SendAll); });
  lobby.Part<UnclaimedRewards>().Add("ID_Overvalue_benefits", TakeRest);
  lobby.Part<Shops>().OnOwned(SendAll);
  lobby.On(TakeDaily);
  lobby.On(Choose);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD, TakeBoth);
  const auto sendToAll = [&lobby](const Run&) { lobby.ForAll(SendAll); };
  lobby.Part<Activities>().On("carddiscount", {.begun = sendToAll, .over = sendToAll});

  for (const Kind& kind : kKinds) {
    lobby.Part<Charges>().AddSeller({.tag = std::string(kind.name),
                                     .check =
                                         [kind](const Player& player, const Sale&) {
                                           player.Need(kind.function);
                                           return CheckSale(player, kind.name);
                                         },
                                     .give = [kind](Player& player, const Sale&) { BeginCard(player, kind.name); }});
    if (kind.order)
      lobby.Part<Offers>().Add({.order = kind.order,
                                .function = kind.function,
                                .tag = std::string(kind.name),
                                .due = [kind](const Player& player) {
                                  const auto card = CardOf(player.lobby, kind.name);
                                  const Owned owned = OwnedOf(player, kind.name);
                                  return card && card->isSold && !owned.Active() && !IsForOwner(player, *card, owned);
                                }});
  }
  lobby.Part<Earnings>().changes.push_back([](Earned& earned) {
    constexpr int kMore = 10;  // percent
    const auto had = [&earned](const char* name) { return OwnedOf(earned.player, name).Active(earned.Begun()); };
    if (had(Cards::kMonth)) earned.silver.vip = Earned::PartOf(earned.silver, kMore);
    if (had(Cards::kSecondMonth)) earned.exp.vip = Earned::PartOf(earned.exp, kMore);
  });
  // "@card yueka" gives this card, "@card" a month card.
  lobby.Cheat("card", [](Player& player, const Lobby::Words& words) {
    const std::string name = words.empty() ? Cards::kMonth : words.Text(0);
    Find(player.lobby, name);
    BeginCard(player, name);
    return Format("{0} is yours", name);
  });
}
