/*
 * Draws random attributes and turns finished ones into battle shares. OddsOf picks the weights,
 * DrawColour a colour by them, DrawKind a kind, and Roll a value from the part of the kind's range
 * that belongs to the colour. The caller's generator moves on with the draws, so their order
 * affects the results.
 */
#include "rules/growth/RolledAttributes.h"

#include "rules/growth/Improvements.h"
#include "tables/rows_equip.h"

#include <numeric>
#include <utility>

void AddAttribute(FightShares& shares, PropertySource from, const Attribute& attribute, int slot) {
  constexpr int kShare = 1;  // EPropAddType
  // The level is unsigned, and converting a negative value to it would be undefined, so it is
  // raised to 0 first.
  if (attribute.type == AttributeType::Skill)
    shares.Grant(attribute.what, std::uint32_t(std::max(attribute.value, 0.)));
  else if (attribute.way == kShare)
    Improve(shares, from, attribute.what, attribute.value, slot);
  else
    shares.Add(from, attribute.what, attribute.value, slot);
}

ValueRange RangeOf(const AttributeKind& kind, int colour) {
  // Cuts the range into equal parts, one for each colour. With six colours, 10 to 69 gives colour
  // 2 the values 30 to 39. If there are fewer values than colours, neighbours share one, and the
  // range still never gets empty.
  const int all = std::max(kind.highest - kind.lowest + 1, 1);
  const int lowest = kind.lowest + all * colour / kAttributeColours;
  return {lowest, std::max(lowest, kind.lowest + all * (colour + 1) / kAttributeColours - 1)};
}

ColourOdds OddsIn(const StdEquipcastWeight& row) {
  const std::pair<int, int> weights[] = {{row.Color1, row.Weight1}, {row.Color2, row.Weight2},
                                         {row.Color3, row.Weight3}, {row.Color4, row.Weight4},
                                         {row.Color5, row.Weight5}, {row.Color6, row.Weight6}};
  ColourOdds odds{};
  // Weights for the same colour add up, and colours out of range are left out.
  for (const auto& [colour, weight] : weights)
    if (colour >= 0 && colour < kAttributeColours) odds[std::size_t(colour)] += weight;
  return odds;
}

ColourOdds OddsOf(int group, int times) {
  // The first row of the group whose limits include times counts; a type1 of 0 means no upper
  // limit.
  for (const StdEquipcastWeight& row : GetMetaDataMap<StdEquipcastWeight>())
    if (row.WeightGroup == group && times >= row.Fullattributeco1 && (!row.type1 || times <= row.type1))
      return OddsIn(row);
  return {};
}

int DrawColour(ColourOdds odds, std::mt19937& random, int preferred) {
  if (preferred > 0 && preferred < kAttributeColours) odds[std::size_t(preferred)] *= 2;
  const int sum = std::accumulate(odds.begin(), odds.end(), 0);
  int drawn = sum > 0 ? int(random() % unsigned(sum)) : 0;
  // Weights 50, 30 and 20 with a draw of 65: taking off 50 leaves 15, which is less than 30, so it
  // is colour 1.
  int colour = 0;
  while (colour < kRed && drawn >= odds[std::size_t(colour)]) drawn -= odds[std::size_t(colour++)];
  // If all weights are 0, the loop runs up to kRed, so that case has to be caught here.
  return sum > 0 ? colour : 0;
}

RolledAttribute Roll(const AttributeKind& kind, int colour, std::mt19937& random) {
  const auto [lowest, highest] = RangeOf(kind, colour);
  return {kind.number, lowest + int(random() % unsigned(highest - lowest + 1)), colour};
}

const AttributeKind& DrawKind(std::span<const AttributeKind> library, std::span<const int> but, std::mt19937& random) {
  std::vector<const AttributeKind*> left;
  for (const AttributeKind& kind : library)
    if (!std::ranges::count(but, kind.number)) left.push_back(&kind);
  // If all kinds are excluded, any may come again. The library must not be empty, and has to
  // outlive the reference returned.
  return left.empty() ? library[random() % library.size()] : *left[random() % left.size()];
}

bool AttributeSuit::IsActive(std::span<const int> colours, int places) const {
  const auto count = [&](auto good) { return std::ranges::count_if(colours, good); };
  // Without this, a suit with index 2 would be active with no places at all.
  if (places <= 0) return false;
  if (index == 2) return count([this](int one) { return one == colour; }) >= places;
  // Better colours count too, but once those from kRed on fill the places alone, this suit is off.
  return count([this](int one) { return one >= colour; }) >= places &&
         count([](int one) { return one >= kRed; }) < places;
}
