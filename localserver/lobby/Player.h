#pragma once

#include "localserver/Database.h"
#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"
#include "tables/enums.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

class Lobby;

using RoleId = std::int64_t;            // equals the number of the account
RoleId RoleOf(const std::string& uid);  // the reverse of Player::Uid; 0: no player

// How the player is shown what they get.
struct Source {
  PROTO_ITEMPACK::emItemShowType show = PROTO_ITEMPACK::emItemShowType_Default;  // _None: another message shows it
};

// What a player has actually received. A paint that they already own is replaced by tins, a recruit without a free
// place by a badge: `sourceType` and `sourceId` then say what it replaces.
struct GotItem {
  std::uint32_t item = 0;
  std::int64_t count = 0;
  std::uint32_t sourceType = 0, sourceId = 0;  // PROTO_ITEMPACK::SourceType and the id of its row; 0: not a replacement
  // It replaces itself: there was no room, so that it waits in the mail.
  bool IsInMail() const { return sourceType == PROTO_ITEMPACK::SourceType_Item && sourceId == item; }
};
using GotItems = std::vector<GotItem>;

inline bool AnyReplaced(const GotItems& rewards) { return std::ranges::any_of(rewards, &GotItem::sourceType); }

// The rewards as entries of a response, which begin with item and count. Its screen can show why something was replaced
// if it creates its cells with `ItemData::Received`:
//
//   player.Answer(TSM_BUY_RESULT{.item_list = ListOf<TItemInfo>(player.Give(goods, {.show = emItemShowType_None}))});
template <class T> std::vector<T> ListOf(const GotItems& rewards) {
  std::vector<T> list;
  for (const GotItem& one : rewards) {
    T& entry = list.emplace_back(T{one.item, std::uint32_t(one.count)});
    entry.SourceType = one.sourceType;
    entry.SourceID = one.sourceId;
  }
  return list;
}

// For records that begin with item and count, too.
template <class T> std::vector<T> ListOf(const Items& items) {
  std::vector<T> list;
  for (const ItemCount& one : items) list.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
  return list;
}

// When a counter restarts: each day, week or month (a season: activities/Seasons.h), or never. Any other number that
// only increases can be a period, too, such as the start of an event's run.
class Period {
public:
  static const Period Ever, Day, Week, Month;
  constexpr Period(std::int64_t number) : number_(number) {}
  std::int64_t Number(Lobby& lobby) const;  // the current period's number
  friend bool operator==(const Period&, const Period&) = default;

private:
  enum class Calendar : std::uint8_t { None, Day, Week, Month };
  constexpr explicit Period(Calendar calendar) : calendar_(calendar) {}
  std::int64_t number_ = 0;
  Calendar calendar_ = Calendar::None;
};
inline constexpr Period Period::Ever{0}, Period::Day{Calendar::Day}, Period::Week{Calendar::Week},
    Period::Month{Calendar::Month};

// A stored counter that restarts at 0 with each new period. Its name never contains the period, so that old rows are
// overwritten.
//
//   auto free = player.Tally("shop.refresh", Period::Day);
//   if (free >= 3) player.Pay({MoneyItem(CurrencyType_Gold), 10});
//   ++free;
//   player.Tally("treasure.luck", run.begin) += 1;
class Counter {
public:
  operator std::int64_t() const { return count_; }
  Counter& operator=(std::int64_t count);
  Counter& operator+=(std::int64_t more) { return *this = count_ + more; }
  Counter& operator-=(std::int64_t less) { return *this = count_ - less; }
  Counter& operator++() { return *this += 1; }
  Counter& operator--() { return *this -= 1; }

private:
  friend class Player;
  Counter(Database& db, RoleId role, std::string name, std::int64_t period);
  Database& db_;
  const RoleId role_;
  const std::string name_;
  const std::int64_t period_;
  std::int64_t count_ = 0;
};

// One role of the server, online or not. A small value that can be copied and kept.
class Player {
public:
  Player(Lobby& lobby, RoleId role);

  Lobby& lobby;
  Database& db;
  const RoleId role;
  bool answersWait = false;  // while the player is away, such as after a payment in the browser

  // Sent after the running request has been committed; lost if the player is offline.
  void Send(MessageObject message) const;
  template <class T>
  requires requires { &T::kRecord; }
  void Send(T record) const {
    Send(NetProtocolManager::MessageOf(std::move(record)));
  }
  template <class Type, class Command> void Send(Type type, Command command) const {
    Send(MessageObject::New(type, command));
  }

  // Sends the result of a paid request, if no other message contains it: the prizes of a draw, the content of a crate.
  // It is stored in the same transaction, and sent again after the next login, until the player's game has received it.
  // The game may get it twice; the second one arrives with the login's data, before the main screen exists.
  //
  //   player.Answer(TSM_LOTTERY_RESULT{…});  // last, when nothing can be refused any more
  void Answer(std::vector<MessageObject> messages) const;
  template <class T>
  requires requires { &T::kRecord; }
  void Answer(T record) const {
    Answer(std::vector{NetProtocolManager::MessageOf(std::move(record))});
  }

  // The same for results from which the player chooses one, such as ten forgings. They are sent after each login, until
  // they are withdrawn or replaced by new ones of the same type.
  template <class T> void Offer(T record) const { OfferOne(NetProtocolManager::MessageOf(std::move(record))); }
  template <class T> std::optional<T> Offered() const {
    const std::optional<MessageObject> offer = FindOffer(T::kRecord);
    const auto record = offer ? offer->Rec<T>() : nullptr;
    return record ? std::optional<T>(*record) : std::nullopt;
  }
  template <class T> void Withdraw() const { WithdrawOffer(T::kRecord); }

  // For lists that can exceed the package size of 64 KB: sends as many records as necessary, at least one, each with a
  // part of the list.
  //   player.SendInParts(TSM_ITEMPACK_INIT(), &TSM_ITEMPACK_INIT::Item, items);
  template <class T, class List>
  void SendInParts(const T& record, List T::* member, const List& all, std::size_t most = 500) const {
    std::size_t sent = 0;
    do {
      const std::size_t count = std::min(most, all.size() - sent);
      T part = record;
      (part.*member).assign(all.begin() + std::ptrdiff_t(sent), all.begin() + std::ptrdiff_t(sent + count));
      Send(std::move(part));
      sent += count;
    } while (sent < all.size());
  }

  std::string Uid() const { return std::to_string(role); }  // the player's id in records
  std::string Name() const;                                 // empty until the player has chosen one
  std::uint32_t Level() const;                              // military rank
  std::uint32_t Country() const;                            // a row of StdCountryFlag
  std::int64_t LastSeen() const;             // Unix time, up to a minute old while they are here; 0: never
  void SetLevel(std::uint32_t level) const;  // with the rewards of all ranks up to it
  bool MayUse(FunctionType function) const;  // the player's rank unlocks it (StdFunctionOpen), or a gift bag
  void Need(FunctionType function) const;    // refuses otherwise: the game then shows the required rank

  // How many of this item the player has. For money: the balance.
  std::int64_t Count(std::uint32_t item) const;
  // Whether their storage has room for at least one more of this item.
  bool HasRoom(std::uint32_t item) const;
  // Takes the price, or refuses and takes nothing.
  void Pay(ItemCount price) const { Pay(Items{price}); }
  void Pay(const Items& price) const;
  // Puts the items into the player's bag, or where their kind belongs (Lobby::Goods), and shows them in the order of
  // the list. To show them in another way, pass emItemShowType_None and use the returned list, which can differ from
  // the requested one.
  GotItems Give(ItemCount one, const Source& source = {}) const { return Give(Items{one}, source); }
  GotItems Give(const Items& items, const Source& source = {}) const;
  // For the results of PriceOf, ReturnsOf and Drops::Draw: refuses the request if they found no row.
  static const Items& Known(const std::optional<Items>& found);
  template <std::same_as<std::optional<Items>> Found> void Pay(const Found& price) const { Pay(Known(price)); }
  template <std::same_as<std::optional<Items>> Found>
  GotItems Give(const Found& items, const Source& source = {}) const {
    return Give(Known(items), source);
  }
  // Turns an item into what it stands for (Lobby::Goods).
  GotItems Become(const StdItem& item, std::int64_t count) const;
  void Show(const GotItems& rewards, PROTO_ITEMPACK::emItemShowType how = PROTO_ITEMPACK::emItemShowType_Default) const;

  Counter Tally(std::string name, Period period) const;
  // For battles: that of the day on which it began, unless something has been counted since midnight.
  Counter DayTally(const std::string& name, std::int64_t begun) const;

private:
  GotItems GiveOne(const ItemCount& what) const;
  void OfferOne(const MessageObject& message) const;
  std::optional<MessageObject> FindOffer(const proto::Record& type) const;
  void WithdrawOffer(const proto::Record& type) const;
};

}  // namespace localserver
