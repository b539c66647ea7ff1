#include "localserver/lobby/Drops.h"

#include "localserver/lobby/Lobby.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <map>

namespace localserver {
namespace {

// "MustGet{}" and "RandGet{}" end at their first 0.
std::vector<int> Kinds(const StdDropGroup& group, const std::string& column) {
  std::vector<int> kinds;
  for (int i = 1; const int kind = group.GetIntProperty(column + std::to_string(i)); ++i) kinds.push_back(kind);
  return kinds;
}

}  // namespace

// Of every kind that it must hold one entry, then DropItem times one of the others. A kind that stands there several times
// comes as much more often.
std::optional<Items> Drops::Draw(Lobby& lobby, std::int64_t id, std::int64_t times) {
  const auto* group = GetMetaData<StdDropGroup>(id);
  if (!group) return std::nullopt;
  std::map<int, Items> entries;
  for (const StdDrop& row : GetMetaDataMap<StdDrop>())
    if (row.drop_id == id)
      for (const ItemCount& one : ReadPairs(row, "item{}", "count{}", PairRule::StopAtEmptyId)) entries[row.DropType].push_back(one);
  std::map<std::int64_t, std::int64_t> sums;
  const auto draw = [&](int kind) {
    const Items& from = entries[kind];
    if (from.empty()) return;
    const ItemCount& one = from[lobby.Random() % from.size()];
    sums[one.id] += one.count;
  };
  const std::vector<int> must = Kinds(*group, "MustGet"), random = Kinds(*group, "RandGet");
  for (std::int64_t i = 0; i < times; ++i) {
    for (const int kind : must) draw(kind);
    for (int drawn = 0; drawn < group->DropItem && !random.empty(); ++drawn) draw(random[lobby.Random() % random.size()]);
  }
  Items all;
  for (const auto& [item, count] : sums) all.push_back({item, count});
  return all;
}

}  // namespace localserver
