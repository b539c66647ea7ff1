/*
 * Reads what boxes hold and computes the odds of random ones. KindOfBox tells which way a box
 * works: for random ones ContentsOf collects the entries and OddsOf derives chances from them,
 * while ChoicesOf lists what a player may pick. The odds' names carry the drop group's number, so
 * a name leads back to its contents.
 */
#include "rules/economy/Crates.h"

#include "base/Format.h"
#include "base/Number.h"
#include "rules/economy/ItemKind.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace {

// "MustGet{}" and "RandGet{}" end at their first 0.
std::vector<int> KindsIn(const StdDropGroup& group, const std::string& column) {
  std::vector<int> kinds;
  for (int i = 1; const int kind = group.GetIntProperty(column + std::to_string(i)); ++i) kinds.push_back(kind);
  return kinds;
}

}  // namespace

BoxKind KindOfBox(const StdItem* item) {
  // Comes first, so an item that turns into a drop is random whatever its type.
  if (TurnsInto(item, PROTO_ITEMPACK::ItemType_DropItem)) return BoxKind::Random;
  if (!IsOfType(item, EStdItemType::TreasureBox)) return BoxKind::None;
  const auto kind = BoxKind(item->item_to_param1);
  return kind == BoxKind::Random || kind == BoxKind::Choice ? kind : BoxKind::None;
}

std::optional<CrateContents> ContentsOf(std::int64_t dropGroup) {
  const auto* group = GetMetaData<StdDropGroup>(dropGroup);
  if (!group) return std::nullopt;
  CrateContents crate{KindsIn(*group, "MustGet"), KindsIn(*group, "RandGet"), group->DropItem, {}, {}};
  const auto holds = [&](int kind) {
    return std::ranges::count(crate.must, kind) || std::ranges::count(crate.random, kind);
  };
  for (const StdDrop& row : GetMetaDataMap<StdDrop>()) {
    // Rows of kinds that the group never names can't be drawn and would spoil the list.
    if (row.drop_id != dropGroup || !holds(row.DropType)) continue;
    const Items items = ReadPairs(row, "item{}", "count{}", PairRule::StopAtEmptyId);
    // This creates the kind even when the row has no items, which is why OddsOf skips empty kinds
    // before dividing.
    Items& entries = crate.entries[row.DropType];
    entries.insert(entries.end(), items.begin(), items.end());
    crate.all.insert(crate.all.end(), items.begin(), items.end());
  }
  return crate;
}

std::vector<CrateChance> OddsOf(const CrateContents& crate) {
  std::vector<CrateChance> odds;
  for (const auto& [kind, entries] : crate.entries) {
    if (entries.empty()) continue;
    const double one = 1 / double(entries.size());
    const double drawn =
        crate.random.empty() ? 0 : double(std::ranges::count(crate.random, kind)) / double(crate.random.size());
    // The chance that every draw misses, with equal entries and independent draws. Take a kind
    // with 4 entries, once in `must` and as one of 2 in `random`, with `drawn` 2: 0.75 * (1 - 0.5
    // * 0.25)^2 is about 0.574, so each entry has a share of about 0.426.
    const double missed =
        std::pow(1 - one, double(std::ranges::count(crate.must, kind))) * std::pow(1 - drawn * one, crate.drawn);
    for (const ItemCount& entry : entries) odds.push_back({entry, 1 - missed});
  }
  return odds;
}

static constexpr std::string_view kCrateOdds = "crate.";
// A box with `item_to_param2` 42 gives "crate.42", and CrateOfOdds reads 42 from it.
std::string OddsNameOf(const StdItem& box) { return Format("{0}{1}", kCrateOdds, box.item_to_param2); }
std::optional<std::int64_t> CrateOfOdds(std::string_view name) {
  if (!name.starts_with(kCrateOdds)) return std::nullopt;
  return ReadNumber<std::int64_t>(name.substr(kCrateOdds.size()));
}

// Unlike ContentsOf, it takes rows of every `DropType` and needs no StdDropGroup row.
Items WholeDrop(std::int64_t drop) {
  Items all;
  for (const StdDrop& row : GetMetaDataMap<StdDrop>()) {
    if (row.drop_id != drop) continue;
    const Items items = ReadPairs(row, "item{}", "count{}", PairRule::StopAtEmptyId);
    all.insert(all.end(), items.begin(), items.end());
  }
  return all;
}

std::optional<BoxOfChoice> ChoicesOf(std::int64_t chooseBox) {
  const auto* row = GetMetaData<StdChooseBox>(chooseBox);
  if (!row) return std::nullopt;
  // At least one can be chosen, even if the table says 0.
  return BoxOfChoice{std::max(1, int(row->choose_count)),
                     ReadPairs(*row, "item_id{}", "item_count{}", PairRule::StopAtEmptyId)};
}
