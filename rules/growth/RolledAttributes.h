#pragma once

#include "rules/growth/VehicleSetup.h"
#include "tables/store.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <random>
#include <span>
#include <vector>

struct StdEquipcastWeight;

// Attributes that are rolled, and rolled again until their owner likes them: those of advance parts and those that are
// forged onto weapons. The server rolls them, and the screens show from the same rules what can come of it.

enum class AttributeType : std::int32_t { Property = 1, Skill = 2 };

// The effect of an attribute: a property, as a share in ten-thousandths or as a value, or a skill at a level.
struct Attribute {
  AttributeType type = AttributeType::Property;
  int way = 0;             // EPropAddType of a property; 1: a share
  std::uint32_t what = 0;  // StdPropShow or StdScience
  double value = 0;        // or the skill's level
};
void AddAttribute(FightShares& shares, PropertySource from, const Attribute& attribute, int slot = 0);

// A possible attribute: a row of StdFightAdvenceAttribute or StdEquipcastPropertyGroup. A library has those that one
// item can get.
struct AttributeKind {
  std::int64_t id = 0;
  int number = 0;  // in its library
  AttributeType type = AttributeType::Property;
  int way = 0;
  std::uint32_t what = 0;
  int lowest = 0, highest = 0;
  Attribute Of(int value) const { return {type, way, what, double(value)}; }
};
template <class Row> AttributeKind KindOf(const Row& row) {
  return {row.ID,         row.Number,    AttributeType(row.type), row.parameter1, std::uint32_t(row.parameter2),
          row.lowerlimit, row.Upperlimit};
}
template <class Row> std::vector<AttributeKind> LibraryOf(int library) {  // by their numbers
  std::vector<AttributeKind> all;
  for (const Row& row : GetMetaDataMap<Row>())
    if (row.AttributeLibrary == library) all.push_back(KindOf(row));
  std::ranges::sort(all, {}, &AttributeKind::number);
  return all;
}

// ---- colours: 0 white, 1 green, 2 blue, 3 purple, 4 orange, 5 red

inline constexpr int kAttributeColours = 6, kPurple = 3, kRed = 5;

struct ValueRange {
  int lowest, highest;
};
ValueRange RangeOf(const AttributeKind& kind, int colour);  // each colour has a sixth of what can be rolled

// How often each colour comes. A group of StdEquipcastWeight has several rows: the oftener something was rolled, the
// better.
using ColourOdds = std::array<int, kAttributeColours>;
ColourOdds OddsIn(const StdEquipcastWeight& row);
ColourOdds OddsOf(int group, int times = 1);
int DrawColour(ColourOdds odds, std::mt19937& random, int preferred = 0);  // this one comes twice as often

struct RolledAttribute {
  int number = 0, value = 0, colour = 0;
  friend bool operator==(const RolledAttribute&, const RolledAttribute&) = default;
};
RolledAttribute Roll(const AttributeKind& kind, int colour, std::mt19937& random);
// Any of the library but these; when there is no other, one of them.
const AttributeKind& DrawKind(std::span<const AttributeKind> library, std::span<const int> but, std::mt19937& random);

// ---- what comes on top when all places have their colours: rows of StdFightAdvenceActivation and StdEquipcastSuit

struct AttributeSuit {
  int index = 1;  // 1: all at least of this colour, but not all red; 2: all of exactly this one
  int colour = 0;
  Attribute bonus{};
  bool IsActive(std::span<const int> colours, int places) const;
};
template <class Row> std::array<AttributeSuit, 2> SuitsOf(const Row& row) {
  return {
      AttributeSuit{1,
                    row.Fullattributeco1,
                    {AttributeType(row.type1), row.parameter1, std::uint32_t(row.parameter2), double(row.parameter3)}},
      AttributeSuit{2,
                    row.Fullattributeco2,
                    {AttributeType(row.type2), row.parameter4, std::uint32_t(row.parameter5), double(row.parameter6)}}};
}
