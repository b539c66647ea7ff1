#include "rules/growth/Improvements.h"

#include <algorithm>

namespace {

struct Improvement {
  std::uint32_t word;
  std::vector<std::uint32_t> properties;
  int way = 1;  // -1: lower is better
};
const std::vector<Improvement>& Improvements() {
  static const std::vector<Improvement> all = {
      {4101, {10}},                                             // sight
      {4102, {1}},                                              // hit points
      {4103, {182, 628, 728, 831, 929}},                        // turret speed, for helicopters by weapon type
      {4104, {501, 601, 701, 801, 901, 1001, 1401, 1501}},      // damage
      {4105, {6, 206}},                                         // speed, forwards and backwards
      {4106, {8}},                                              // turning speed
      {4107, {3, 4, 5}},                                        // armour
      {4108, {506, 606, 705, 806, 906, 1005, 1406, 1506}, -1},  // reload time
      {4109, {502, 602, 702, 802, 902, 1402, 1502}},            // shell speed
      {4110, {517, 617, 717, 820, 918, 1418, 1518}},            // range
      {4111, {523, 623, 723, 826, 924, 1430, 1531}, -1},        // scatter after a shot
      {4112, {521, 522, 621, 622, 721, 722, 824, 825, 922, 923, 1428, 1429, 1529, 1530}, -1},  // scatter while driving
      {4113, {1008}},                                                                          // radius of mines
  };
  return all;
}

}  // namespace

std::span<const std::uint32_t> PropertiesOf(std::uint32_t word) {
  const auto known = std::ranges::find(Improvements(), word, &Improvement::word);
  if (known == Improvements().end()) return {};
  return known->properties;
}

void Improve(FightShares& shares, PropertySource from, std::uint32_t word, std::int32_t tenThousandths, int slot) {
  shares.Tell(from, word, tenThousandths);
  const auto known = std::ranges::find(Improvements(), word, &Improvement::word);
  if (known == Improvements().end()) return shares.AddShare(from, word, tenThousandths, slot);
  for (const std::uint32_t property : known->properties)
    shares.AddShare(from, property, known->way * tenThousandths, slot);
}
