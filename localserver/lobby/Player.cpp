/*
 * Carries out what happens to a single player: reading his facts, raising his level, counting
 * things per period, and taking or giving items. A Player holds little more than his role and the
 * way to the lobby and database, so each question is answered from the database and copies agree
 * with each other. Items take one of two paths: into the bag, or, if the lobby has a kind for them
 * that becomes something at once, through that kind's functions. Pay and Count choose between
 * these paths, and so does Give by way of GiveOne and Become, which call each other for items that
 * turn into further items.
 */
#include "localserver/lobby/Player.h"

#include "base/Number.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/Seasons.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Funds.h"
#include "localserver/economy/GiftBags.h"
#include "localserver/economy/Shops.h"
#include "localserver/garage/Bag.h"
#include "localserver/garage/Factories.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/social/Friends.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_guide.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <tuple>

using namespace PROTO_ITEMPACK;

namespace localserver {
namespace {

// How records identify the item that was replaced.
std::pair<std::uint32_t, std::uint32_t> SourceOf(const StdItem& item) {
  // Only a replaced item of these four types is named by the row of what it stood for; others are
  // named by their own id.
  const auto row = std::uint32_t(item.item_to_param2);
  switch (item.item_to_param1) {
    case ItemType_Vehicle: return {SourceType_Vehicle, row};
    case ItemType_Commander: return {SourceType_Commander, row};
    case ItemType_Totem: return {SourceType_Totem, row};
    case ItemType_Painting: return {SourceType_Paint, row};
    default: return {SourceType_Item, std::uint32_t(item.id)};
  }
}

}  // namespace

// A uid that is no number becomes role 0.
RoleId RoleOf(const std::string& uid) { return ReadNumber<RoleId>(uid).value_or(0); }

// The period is part of the key, so a new day or week starts at 0 without anything being reset.
// The count is read once, here: a second Counter that exists at the same time doesn't notice what
// this one writes.
Counter::Counter(Database& db, RoleId role, std::string name, std::int64_t period)
    : db_(db), role_(role), name_(std::move(name)), period_(period) {
  count_ = db.First<std::int64_t>("SELECT count FROM tally WHERE role = ? AND name = ? AND period = ?", role_, name_,
                                  period_)
               .value_or(0);
}

// Each assignment is written at once; there is no separate step to save it.
Counter& Counter::operator=(std::int64_t count) {
  count_ = count;
  db_.Run("INSERT OR REPLACE INTO tally VALUES (?, ?, ?, ?)", role_, name_, period_, count_);
  return *this;
}

Player::Player(Lobby& server, RoleId id) : lobby(server), db(server.db), role(id) {}

void Player::Send(MessageObject message) const { lobby.Post(role, std::move(message)); }

std::string Player::Name() const {
  return db.First<std::string>("SELECT name FROM role WHERE id = ?", role).value_or("");
}

// Without a row the level is 1, the lowest.
std::uint32_t Player::Level() const {
  return db.First<std::uint32_t>("SELECT level FROM role WHERE id = ?", role).value_or(1);
}

std::uint32_t Player::Country() const {
  return db.First<std::uint32_t>("SELECT country FROM role_facts WHERE role = ?", role).value_or(0);
}

std::int64_t Player::LastSeen() const {
  return db.First<std::int64_t>("SELECT time FROM last_seen WHERE role = ?", role).value_or(0);
}

// Ranks are passed one by one, so that none of their rewards is skipped: from 3 to 5, those of 4
// and 5 are given. A level beyond the highest row is cut to it. A lower level than now is stored
// too, but the loop then doesn't run and nothing is given or taken back.
void Player::SetLevel(std::uint32_t level) const {
  std::uint32_t highest = 1;
  for (const StdRoleInfo& row : GetMetaDataMap<StdRoleInfo>()) highest = std::max(highest, std::uint32_t(row.rank));
  level = std::min(level, highest);
  Items rewards;
  // Level() reads the database, so this has to come before the UPDATE; after it, no rank would
  // seem to be new.
  for (std::uint32_t risen = Level() + 1; risen <= level; ++risen) {
    Garage::AddOfRank(*this, risen);
    if (const auto* row = GetMetaData<StdRoleInfo>(risen))
      for (const ItemCount& one : ReadPairs(*row, "itemid{}", "count{}", PairRule::StopAtEmptyId))
        rewards.push_back(one);
  }
  // Stored before everything below, because MayUse and others who ask for Level() must find the
  // new rank.
  db.Run("UPDATE role SET level = ? WHERE id = ?", level, role);
  Give(rewards, {.show = emItemShowType_None});  // the new rank's own screen shows them
  Send(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = level});
  lobby.Part<Friends>().SendSummary(*this);
  lobby.Part<Activities>().Rose(*this);
  lobby.Part<Shops>().Greet(*this);  // the rank unlocks some
  SendFactories(*this);
  SendFunds(*this);
  for (const auto rank : {PROTO_TASKCOND::ETaskCondType_PlayerLevel, PROTO_TASKCOND::ETaskCondType_RoleLevel})
    Did(*this, rank);
  constexpr std::uint32_t kRisen = 1, kLowestAnnounced = 10;
  // Only the rank reached is announced: a rise from 8 to 12 brings one bulletin, for "Rank_12".
  if (level >= kLowestAnnounced) lobby.Bulletin(kRisen, {Name(), "Rank_" + std::to_string(level)}, role);
}

// A function without a row is open to everybody. Otherwise either the level or something in the
// bag opens it.
bool Player::MayUse(FunctionType function) const {
  const auto* row = GetMetaData<StdFunctionOpen>(std::int32_t(function));
  return !row || std::int64_t(Level()) >= row->level || BagUnlocks(*this, function);
}
void Player::Need(FunctionType function) const {
  // The error code itself names the function: its number is added to the base code.
  if (!MayUse(function)) throw Refused(PROTO_ERROR::eRoom_FunctionClosed + std::uint32_t(function));
}

// Without a calendar, the number given is used as it is; DayTally names yesterday in this way.
std::int64_t Period::Number(Lobby& lobby) const {
  switch (calendar_) {
    case Calendar::None: break;
    case Calendar::Day: return lobby.Day();
    case Calendar::Week: return lobby.Week();
    case Calendar::Month: return lobby.Part<Seasons>().Now();
  }
  return number_;
}

Counter Player::Tally(std::string name, Period period) const {
  return Counter(db, role, std::move(name), period.Number(lobby));
}

// For things that began before midnight and end after it. What began at 23:50 and is counted at
// 00:10 goes to yesterday's tally, unless today's is already above 0. The Counter returned also
// writes into the day chosen.
Counter Player::DayTally(const std::string& name, std::int64_t begun) const {
  const Counter today = Tally(name, Period::Day);
  return begun >= Midnight(0) || today ? today : Tally(name, lobby.Day() - 1);
}

std::int64_t Player::Count(std::uint32_t item) const {
  const StdItem* row = GetMetaData<StdItem>(item);
  const Lobby::Kind* kind = lobby.BecomesAtOnce(row);
  if (!kind) return Bag::Count(*this, item);
  // A kind that can't count its items has 0 of them, so Pay refuses any price in it.
  return kind->count ? kind->count(*this, *row) : 0;
}

bool Player::HasRoom(std::uint32_t item) const {
  const StdItem* row = GetMetaData<StdItem>(item);
  const Lobby::Kind* kind = lobby.BecomesAtOnce(row);
  // Items for the bag, and kinds that state no limit, have room.
  return !kind || !kind->room || kind->room(*this, *row) > 0;
}

const Items& Player::Known(const std::optional<Items>& found) {
  if (!found) throw Refused(eRoom_NotForSale);
  return *found;
}

// Everything is checked before anything is taken, so a player who lacks the second item doesn't
// lose the first.
void Player::Pay(const Items& price) const {
  // Checked before summing, where 5 and -5 of an item would cancel out unnoticed.
  for (const ItemCount& one : price)
    if (one.count < 0) throw std::invalid_argument("a price below 0");
  // The same item may be listed twice: with 50 owned, two entries of 30 would each pass alone, but
  // their sum of 60 is refused.
  const Items sums = Summed(price);
  for (const auto& [item, count] : sums)
    if (Count(std::uint32_t(item)) < count)
      throw Refused(item == MoneyItem(CurrencyType_Gold) ? eRoom_GoldNotEnough : eRoom_ItemNotEnough);
  // This method is const, while the kinds' functions get a player that they may change; the copy
  // has the same role and database. Become does the same.
  Player self = *this;
  for (const ItemCount& one : sums) {
    if (!one.count) continue;
    const StdItem* row = GetMetaData<StdItem>(one.id);
    const Lobby::Kind* kind = lobby.BecomesAtOnce(row);
    if (!kind)
      Bag::Take(*this, one);
    else if (kind->take)
      kind->take(self, *row, one.count);
    else
      throw Refused(eRoom_NotForSale);
  }
}

// One item can bring several records, or others than itself. With emItemShowType_None nothing is
// shown, and the caller can use the returned list.
GotItems Player::Give(const Items& items, const Source& source) const {
  GotItems got;
  for (const ItemCount& one : items) std::ranges::move(GiveOne(one), std::back_inserter(got));
  if (source.show != emItemShowType_None) Show(got, source.show);
  return got;
}

void Player::Show(const GotItems& rewards, emItemShowType how) const {
  if (rewards.empty()) return;
  // The client gets the records between a begin and an end message, and all of them go out in a
  // single Answer. Only the end message says how to show them.
  std::vector<MessageObject> messages{MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_COLLECT_BEGIN)};
  for (TSM_ITEMPACK_AUTO_ADD& one : ListOf<TSM_ITEMPACK_AUTO_ADD>(rewards))
    messages.push_back(NetProtocolManager::MessageOf(std::move(one)));
  messages.push_back(NetProtocolManager::MessageOf(TSM_ITEMPACK_COLLECT_END{.type = std::uint32_t(how)}));
  Answer(std::move(messages));
}

GotItems Player::GiveOne(const ItemCount& what) const {
  // An empty entry gives nothing, but an unknown id below is an error of the tables or the caller
  // and throws.
  if (!what.id || what.count <= 0) return {};
  const StdItem* row = GetMetaData<StdItem>(what.id);
  if (!row) throw std::runtime_error("there is no item " + std::to_string(what.id));
  if (lobby.BecomesAtOnce(row)) return Become(*row, what.count);
  Bag::Add(*this, what);
  return {{std::uint32_t(what.id), what.count}};
}

// Splits the count into what has no room, what is given as it is, and what is replaced by other
// items. Each share gets its own records.
GotItems Player::Become(const StdItem& item, std::int64_t count) const {
  const Lobby::Kind* kind = lobby.KindOf(&item);
  if (!kind) throw Refused(eRoom_NotForSale);
  Player self = *this;
  GotItems got;
  // With a count of 5 and room for 2, 3 go by mail and 2 are given now. The clamp treats a
  // negative room as 0, and more room than needed as the whole count.
  if (const std::int64_t late = kind->room ? count - std::clamp<std::int64_t>(kind->room(self, item), 0, count) : 0) {
    lobby.Part<Mails>().Send(role, {.template_ = kNoRoomMail, .items = {{item.id, late}}});
    got.push_back({std::uint32_t(item.id), late, SourceOf(item).first, SourceOf(item).second});
    count -= late;
    if (!count) return got;
  }
  const Lobby::Instead instead = kind->give(self, item, count);
  // The kind tells how many were replaced: with a count of 3 and 1 replaced, 2 are recorded as
  // themselves and the items for the third follow.
  if (count > instead.count) got.push_back({std::uint32_t(item.id), count - instead.count});
  for (const ItemCount& one : instead.items)
    for (GotItem reward : GiveOne(one)) {
      // If a reward was itself replaced on the way, this overwrites its source, so the record
      // names the outermost item.
      std::tie(reward.sourceType, reward.sourceId) = SourceOf(item);
      got.push_back(reward);
    }
  // Show sends nothing for an empty list; a record with count 0 still lets the player see that the
  // item was used up.
  if (got.empty()) got.push_back({std::uint32_t(item.id), 0, SourceOf(item).first, SourceOf(item).second});
  return got;
}

}  // namespace localserver
