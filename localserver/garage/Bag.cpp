/*
 * Keeps the player's items as stacks in the table "item", one row for each stack. Add and Take
 * change the database and send the matching add, update or delete record, so the client's bag
 * follows each step. Items of one kind can lie in several stacks that differ in when they are due.
 */
#include "localserver/garage/Bag.h"

#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Refused.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"

using namespace PROTO_ITEMPACK;

namespace localserver::Bag {
namespace {

constexpr std::int64_t kFullest = 999'999'999;  // the most that a player can have of one item

// The text in which starts with " AND" and must hold exactly one placeholder, for value. The order
// by id puts the oldest stack first, which Take relies on.
std::vector<Stack> Stacks(const Player& player, std::string_view which, std::uint32_t value) {
  std::vector<Stack> all;
  for (const auto& [id, item, count, due] : player.db.Rows<std::uint32_t, std::uint32_t, std::int64_t, std::uint32_t>(
           "SELECT id, item, count, due FROM item WHERE role = ?" + std::string(which) + " ORDER BY id", player.role,
           value))
    all.push_back({id, item, count, due});
  return all;
}

template <class T> void Send(const Player& player, const Stack& stack) {
  T record;
  record.Item.Make() = RecordOf(stack);
  player.Send(std::move(record));
}

}  // namespace

stItem RecordOf(const Stack& stack) {
  // The count is narrowed to 32 bits here; kFullest keeps the stacks filled by Add far below that
  // limit.
  return {.ItemID = stack.id, .ItemStdID = stack.item, .Num = std::uint32_t(stack.count), .DueTime = stack.due};
}

// The condition holds for every stored stack; it is there because Stacks always binds one value.
std::vector<Stack> All(const Player& player) { return Stacks(player, " AND id > ?", 0); }

Stack Find(const Player& player, std::uint32_t stack) {
  const auto found = Stacks(player, " AND id = ?", stack);
  if (found.empty()) throw Refused(eRoom_NotForSale);  // it has expired, or was used on another device
  return found.front();
}

// SUM over no rows is null, which becomes 0 here.
std::int64_t Count(const Player& player, std::uint32_t item) {
  return player.db.First<std::int64_t>("SELECT SUM(count) FROM item WHERE role = ? AND item = ?", player.role, item)
      .value_or(0);
}

void Add(const Player& player, const ItemCount& what) {
  const auto* row = GetMetaData<StdItem>(what.id);
  Stack stack{.item = std::uint32_t(what.id), .due = row ? std::uint32_t(row->Itemexpiration) : 0};
  // Joins a stack only if it is due at the same time, so that new items don't take over another
  // expiry. The copy brings the id along; an id of 0 below means that no such stack exists yet.
  for (const Stack& had : Stacks(player, " AND item = ?", stack.item))
    if (had.due == stack.due) stack = had;
  // Anything above the limit is dropped: 999,999,990 and 20 more give 999,999,999.
  stack.count = std::min(stack.count + what.count, kFullest);
  if (stack.id) {
    player.db.Run("UPDATE item SET count = ? WHERE id = ?", stack.count, stack.id);
    Send<TSM_ITEMPACK_UPDATE>(player, stack);
  } else {
    player.db.Run("INSERT INTO item (role, item, count, due) VALUES (?, ?, ?, ?)", player.role, stack.item, stack.count,
                  stack.due);
    // The client needs the new row's id to name this stack later, so it is set before sending.
    stack.id = std::uint32_t(player.db.LastId());
    Send<TSM_ITEMPACK_ADD>(player, stack);
  }
  Did(player, {PROTO_TASKCOND::ETaskCondType_CollectItem, PROTO_TASKCOND::ETaskCondType_OwnItem2}, what.count,
      stack.item);
}

void Take(const Player& player, const ItemCount& what) {
  std::int64_t left = what.count;
  // Uses up the oldest stacks first. Taking 8 from stacks of 5 and 10 deletes the first and leaves
  // 7 in the second.
  for (const Stack& stack : Stacks(player, " AND item = ?", std::uint32_t(what.id))) {
    const std::int64_t taken = std::min(stack.count, left);
    if (taken > 0) Take(player, stack, taken);
    left -= taken;
  }
  if (left > 0) throw Refused(eRoom_ItemNotEnough);
}

void Take(const Player& player, const Stack& stack, std::int64_t count) {
  // The new count is worked out from the given stack, not from the database, so callers must pass
  // a stack that they have just read.
  if (count < 1 || count > stack.count) throw Refused(eRoom_ItemNotEnough);
  // A stack that is used up is deleted, so no row is left with a count of 0.
  if (count == stack.count) {
    player.db.Run("DELETE FROM item WHERE id = ?", stack.id);
    return player.Send(TSM_ITEMPACK_DEL{.ItemID = stack.id});
  }
  Stack rest = stack;
  rest.count -= count;
  player.db.Run("UPDATE item SET count = ? WHERE id = ?", rest.count, rest.id);
  Send<TSM_ITEMPACK_UPDATE>(player, rest);
}

}  // namespace localserver::Bag
