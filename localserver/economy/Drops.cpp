/*
 * Rolls the contents of random crates and adds up equal items, so that the result has one entry
 * per item however many crates are opened.
 */
#include "localserver/economy/Drops.h"

#include "localserver/lobby/Lobby.h"
#include "rules/economy/Crates.h"

#include <map>

namespace localserver {

std::optional<Items> Drops::Draw(Lobby& lobby, std::int64_t group, std::int64_t times) {
  std::optional<CrateContents> crate = ContentsOf(group);
  if (!crate) return std::nullopt;
  std::map<std::int64_t, std::int64_t> sums;
  const auto draw = [&](int kind) {
    const Items& from = crate->entries[kind];
    if (from.empty()) return;
    const ItemCount& one = from[lobby.Random() % from.size()];
    sums[one.id] += one.count;
  };
  const std::vector<int>& random = crate->random;
  for (std::int64_t i = 0; i < times; ++i) {
    for (const int kind : crate->must) draw(kind);
    // Kinds are drawn with replacement, so one crate can hit the same kind twice. Without the
    // check for an empty list the modulo would divide by zero.
    for (int drawn = 0; drawn < crate->drawn && !random.empty(); ++drawn) draw(random[lobby.Random() % random.size()]);
  }
  Items all;
  for (const auto& [item, count] : sums) all.push_back({item, count});
  return all;
}

}  // namespace localserver
