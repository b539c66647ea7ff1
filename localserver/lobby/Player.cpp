#include "localserver/lobby/Player.h"

#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Garage.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ROLE.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <map>

using namespace PROTO_ITEMPACK;

namespace localserver {
namespace {

// What an item becomes in its owner's hands; 0: it stays what it is.
std::uint32_t BecomesKind(const StdItem* item) { return item && item->item_type == 3 ? std::uint32_t(item->item_to_param1) : 0; }
bool IsMoney(const StdItem* item) { return BecomesKind(item) == ItemType_Currency; }

}  // namespace

Counter::Counter(Database& db, RoleId role, std::string name, std::int64_t period)
    : db_(db), role_(role), name_(std::move(name)), period_(period) {
  count_ = db.First<std::int64_t>("SELECT count FROM tally WHERE role = ? AND name = ? AND period = ?", role_, name_, period_)
               .value_or(0);
}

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

std::uint32_t Player::Level() const {
  return db.First<std::uint32_t>("SELECT level FROM role WHERE id = ?", role).value_or(1);
}

void Player::SetLevel(std::uint32_t level) const {
  std::vector<ItemCount> rewards;
  for (std::uint32_t risen = Level() + 1; risen <= level; ++risen) {
    Garage::AddOfRank(*this, risen);
    if (const auto* row = GetMetaData<StdRoleInfo>(risen))
      for (const auto& [item, count] : ReadPairs(*row, "itemid{}", "count{}", PairRule::StopAtEmptyId))
        rewards.push_back({std::uint32_t(item), count});
  }
  db.Run("UPDATE role SET level = ? WHERE id = ?", level, role);
  Give(rewards, {.show = emItemShowType_None});  // the new rank's own screen shows them
  Send(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = level});
  constexpr std::uint32_t kRisen = 1, kWorthTelling = 10;
  if (level >= kWorthTelling) lobby.Bulletin(kRisen, {Name(), "Rank_" + std::to_string(level)}, role);
}

Counter Player::Tally(std::string name, Period period) const {
  const std::int64_t now = period == Period::Day ? lobby.Day() : period == Period::Week ? lobby.Week() : 0;
  return Counter(db, role, std::move(name), now);
}

std::int64_t Player::Has(std::uint32_t item) const {
  const StdItem* row = GetMetaData<StdItem>(item);
  if (IsMoney(row))
    return db.First<std::int64_t>("SELECT amount FROM money WHERE role = ? AND currency = ?", role, row->item_to_param2)
        .value_or(0);
  if (const auto kind = lobby.goods_.find(BecomesKind(row)); kind != lobby.goods_.end() && kind->second.has)
    return kind->second.has(*this, *row);
  return db.First<std::int64_t>("SELECT SUM(count) FROM item WHERE role = ? AND item = ?", role, item).value_or(0);
}

void Player::Pay(const std::vector<ItemCount>& price) const {
  std::map<std::uint32_t, std::int64_t> sums;
  for (const auto& [item, count] : price) {
    if (count < 0) throw std::invalid_argument("a price below 0");
    if (item) sums[item] += count;
  }
  for (const auto& [item, count] : sums)
    if (Has(item) < count) throw Refused(item == MoneyItem(CurrencyType_Gold) ? eRoom_GoldNotEnough : eRoom_ItemNotEnough);
  for (const auto& [item, count] : sums) {
    if (!count) continue;
    if (const StdItem* row = GetMetaData<StdItem>(item); IsMoney(row)) GiveMoney(std::uint32_t(row->item_to_param2), -count);
    else TakeItem(item, count);
  }
}

void Player::GiveMoney(std::uint32_t currency, std::int64_t more) const {
  constexpr std::int64_t kMost = 999'999'999;
  db.Run("INSERT INTO money VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET amount = MIN(amount + excluded.amount, ?)", role,
         currency, more, kMost);
  std::int64_t amount = Has(MoneyItem(currency));
  const std::uint32_t level = currency == CurrencyType_Exp ? RankFor(amount) : 0;
  if (level) db.Run("UPDATE money SET amount = ? WHERE role = ? AND currency = ?", amount, role, currency);
  Send(PROTO_ROLE::TSM_CURRENCY_UPDATE{.type = currency, .value = std::uint32_t(amount)});
  if (level) SetLevel(level);
}

// The rank to which this much experience leads, of which the rest stays; 0: not to the next one.
std::uint32_t Player::RankFor(std::int64_t& experience) const {
  const std::uint32_t before = Level();
  std::uint32_t level = before;
  for (const StdRoleInfo* row; (row = GetMetaData<StdRoleInfo>(level)) && row->exp > 0 && experience >= row->exp &&
                               GetMetaData<StdRoleInfo>(level + 1); ++level)
    experience -= row->exp;
  return level > before ? level : 0;
}

// The oldest stacks first.
void Player::TakeItem(std::uint32_t item, std::int64_t count) const {
  for (const auto& [id, has, due] :
       db.Rows<std::uint32_t, std::int64_t, std::uint32_t>("SELECT id, count, due FROM item WHERE role = ? AND item = ? ORDER BY id", role, item)) {
    const std::int64_t taken = std::min(has, count);
    count -= taken;
    if (taken == has) {
      db.Run("DELETE FROM item WHERE id = ?", id);
      Send(TSM_ITEMPACK_DEL{.ItemID = id});
    } else {
      db.Run("UPDATE item SET count = ? WHERE id = ?", has - taken, id);
      TSM_ITEMPACK_UPDATE changed;
      changed.Item.Make() = {.ItemID = id, .ItemStdID = item, .Num = std::uint32_t(has - taken), .DueTime = due};
      Send(std::move(changed));
    }
    if (!count) return;
  }
}

void Player::Give(const std::vector<ItemCount>& items, const Source& source) const {
  const bool shown = source.show != emItemShowType_None;
  if (shown) Send(PROTO_CMD_TYPE::CMD_TYPE_ITEM, SM_ITEMPACK_COLLECT_BEGIN);
  for (const ItemCount& one : items)
    if (one.item && one.count > 0) GiveItem(one, source);
  if (shown) Send(TSM_ITEMPACK_COLLECT_END{.type = std::uint32_t(source.show)});
}

void Player::GiveItem(ItemCount what, const Source& source) const {
  const StdItem* row = GetMetaData<StdItem>(what.item);
  if (!row) throw std::runtime_error("there is no item " + std::to_string(what.item));
  const std::uint32_t kind = BecomesKind(row);
  const auto goods = lobby.goods_.find(kind);
  if (kind == ItemType_Currency || goods != lobby.goods_.end()) {
    Player self = *this;
    if (kind == ItemType_Currency) GiveMoney(std::uint32_t(row->item_to_param2), what.count * std::max(row->item_to_param3, 1));
    else goods->second.give(self, *row, what.count, source);
    if (source.show == emItemShowType_None) return;
    return Send(TSM_ITEMPACK_AUTO_ADD{.ItemStdID = what.item,
                                      .Num = std::uint32_t(what.count),
                                      .SourceType = source.type,
                                      .SourceID = source.id,
                                      .SourceNum = source.num});
  }
  AddToBag(what, source);
}

// Each item has one stack, unless it expires.
void Player::AddToBag(ItemCount what, const Source& source) const {
  const auto told = [&](auto record, std::uint32_t id, std::int64_t count) {
    record.Item.Make() = {.ItemID = id, .ItemStdID = what.item, .Num = std::uint32_t(count), .DueTime = 0};
    record.SourceType = source.type;
    record.SourceID = source.id;
    record.SourceNum = source.num;
    Send(std::move(record));
  };
  if (const auto stack = db.First<std::uint32_t, std::int64_t>(
          "SELECT id, count FROM item WHERE role = ? AND item = ? AND due = 0", role, what.item)) {
    const auto [id, had] = *stack;
    db.Run("UPDATE item SET count = ? WHERE id = ?", had + what.count, id);
    return told(TSM_ITEMPACK_UPDATE(), id, had + what.count);
  }
  db.Run("INSERT INTO item (role, item, count) VALUES (?, ?, ?)", role, what.item, what.count);
  told(TSM_ITEMPACK_ADD(), std::uint32_t(db.LastId()), what.count);
}

}  // namespace localserver
