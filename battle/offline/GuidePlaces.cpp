/*
 * Turns the tutorial tables' text into positions and random damage, with fallbacks for missing or
 * malformed entries.
 */
#include "battle/offline/GuidePlaces.h"

#include "base/Number.h"
#include "base/Split.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"
#include "tables/store.h"

#include <algorithm>

engine::Vec3 GuidePlaces::FormStringToVector3(const std::string& text) { return GameUtil::ToVector3(text, '|'); }

engine::Vec3 GuidePlaces::GetCreatePos(POS_ID id) {
  const auto* row = GetMetaData<StdArenaGuidePos>(int(id));
  return row ? FormStringToVector3(row->pos) : engine::Vec3{};
}

int GuidePlaces::RandomDamage(const std::string& range) {
  std::vector<int> parts;
  // An unreadable part still counts as a part, with value 0, so "x,7" gives 0 to 6.
  ForEachPart(range, ",", [&](std::string_view part) { parts.push_back(ReadNumber<int>(Trimmed(part)).value_or(0)); });
  if (parts.size() != 2) parts = {5, 10};
  // Keeps the range from being empty: "8,8" becomes 8 to below 9.
  return FRandom::RangedRandom(EffectRandom::Ins().random, parts[0], std::max(parts[0] + 1, parts[1]));
}
