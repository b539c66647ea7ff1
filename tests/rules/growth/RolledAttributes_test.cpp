/*
 * Checks attributes with random values: the odds of their colours, the bonuses of complete sets,
 * the limits of what they can add to a fight, and their growth with a part's rank. OddsOf supplies
 * the odds, DrawColour picks a colour from them and Roll a value within that colour. The random
 * generators have fixed seeds, so each run draws the same numbers as long as the order of the
 * draws is unchanged.
 */
#include "base/Format.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/AdvanceParts.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// In 10,000 rolls each colour appears as often as its odds say, with the values of its sixth of the range.
TEST(RolledAttributes, ColoursComeAsOftenAsTheirOddsSay) {
  UseTables();
  constexpr int kRolls = 10000;
  // From 0 to 59 each colour covers ten values, so the value divided by ten must be its colour: 37
  // belongs to colour 3.
  const AttributeKind kind{.highest = 59};
  for (const auto& [group, times, expected] : {std::tuple(AdvanceParts::kOdds, 1, ColourOdds{40, 30, 18, 8, 3, 1}),
                                               {1, 1, ColourOdds{40, 30, 18, 8, 3, 1}},
                                               {1, 10, ColourOdds{39, 30, 18, 8, 3, 2}},
                                               {1, 30, ColourOdds{36, 30, 18, 8, 3, 5}}}) {
    SCOPED_TRACE(Format("group {0}, {1} times", group, times));
    const ColourOdds odds = OddsOf(group, times);
    EXPECT_EQ(odds, expected);
    std::mt19937 random(34);
    ColourOdds drawn{}, wished{};
    for (int i = 0; i < kRolls; ++i) {
      const RolledAttribute rolled = Roll(kind, DrawColour(odds, random), random);
      EXPECT_EQ(rolled.value / 10, rolled.colour);
      ++drawn[std::size_t(rolled.colour)];
      // Drawn with a wish for purple, and counted apart from the normal draws.
      ++wished[std::size_t(DrawColour(odds, random, kPurple))];
    }
    for (std::size_t colour = 0; colour < drawn.size(); ++colour) {
      // With 10,000 rolls, a count divided by 100 is a percentage.
      std::printf("%s%.2f %%", colour ? ", " : "of 10,000 rolls: ", drawn[colour] / 100.0);
      EXPECT_NEAR(drawn[colour] / 100.0, odds[colour], 1.5) << colour;
    }
    std::printf("\n");
    // The wish doubles purple's weight from 8 to 16, which raises the sum from 100 to 108: 16 /
    // 1.08 is about 14.8 %.
    EXPECT_NEAR(wished[kPurple] / 100.0, 16 / 1.08, 1.5);
  }
}

// Purple needs four places of at least colour 3, red needs four of colour 5. Four red ones only
// activate the red suit, and three places are never enough.
TEST(RolledAttributes, CompleteColoursGiveABonus) {
  const AttributeSuit purple{.index = 1, .colour = kPurple}, red{.index = 2, .colour = kRed};
  const struct {
    std::vector<int> colours;
    bool first, second;
  } cases[] = {{{5, 5, 5, 5}, false, true},  {{4, 5, 5, 5}, true, false}, {{3, 3, 4, 5}, true, false},
               {{2, 5, 5, 5}, false, false}, {{5, 5, 5}, false, false},   {{}, false, false}};
  for (const auto& one : cases) {
    EXPECT_EQ(purple.IsActive(one.colours, 4), one.first) << one.colours.size();
    EXPECT_EQ(red.IsActive(one.colours, 4), one.second) << one.colours.size();
  }
}

// Whatever four finished parts have rolled: at most 1 % of the decisive bonuses, half of that in damage per second.
TEST(RolledAttributes, FinishedAdvancePartsKeepToTheirBudget) {
  UseTables();
  std::map<std::uint32_t, double> most;
  for (int kind = 1; kind <= 4; ++kind) {
    const auto* row = GetMetaData<StdEquip>(30005 + kind * 10);
    ASSERT_TRUE(row);
    const auto library = LibraryOf<StdFightAdvenceAttribute>(AdvanceParts::LibraryAt(*row, row->rank_max));
    EXPECT_GT(int(library.size()), AdvanceParts::PlacesAt(*row, row->rank_max))
        << "there is always another attribute to roll";
    // Takes the worst case, as if each part had rolled every attribute of its library at the
    // highest value.
    for (const AttributeKind& one : library) most[one.what] += one.highest;
    // Suits are added together too, even those that exclude each other, so the real sum can only
    // be lower.
    for (const AttributeSuit& suit : AdvanceParts::Suits(*row))
      if (suit.bonus.type == AttributeType::Property) most[suit.bonus.what] += suit.bonus.value;
  }
  constexpr std::uint32_t kDamage = 4104, kLoading = 4108;
  // In ten-thousandths, 50 is half a percent and 100 is one percent.
  EXPECT_LE(most[kDamage] + most[kLoading], 50);
  for (const auto& [what, sum] : most) EXPECT_LE(sum, 100) << what;
}

// One of ten forgings is kept.
TEST(RolledAttributes, ForgedAttributesOnlyApplyToTheirGun) {
  UseTables();
  constexpr std::uint32_t kDamage = 4104, kGunDamage = 501;
  const auto library = LibraryOf<StdEquipcastPropertyGroup>(1);
  const auto damage = std::ranges::find(library, kDamage, &AttributeKind::what);
  ASSERT_NE(damage, library.end());
  std::mt19937 random(35);
  std::vector<int> values;
  for (int i = 0; i < 10; ++i) values.push_back(Roll(*damage, DrawColour(OddsOf(1), random), random).value);
  const int kept = std::ranges::max(values);
  EXPECT_LE(kept, damage->highest);
  FightShares shares;
  // With 10000 as the base, a share in ten-thousandths adds exactly its own value, so the result
  // shows it directly.
  for (const int slot : {1, 2}) shares.Own(kGunDamage, 10000, slot);
  AddAttribute(shares, PropertySource::S_Vehicle, damage->Of(kept), 1);
  EXPECT_EQ(FightProps(shares.Settled(), 1).front().prop_value, 10000 + kept);
  EXPECT_EQ(FightProps(shares.Settled(), 2).front().prop_value, 10000);
}

TEST(RolledAttributes, OpenWithTheRanksOfAPart) {
  UseTables();
  const auto* row = GetMetaData<StdEquip>(30015);
  ASSERT_TRUE(row);
  // The fourth place opens at rank 5; rank 4 brings none.
  for (const auto& [place, rank] : {std::pair(0, 1), {1, 2}, {2, 3}, {3, 5}})
    EXPECT_EQ(AdvanceParts::OpensAt(*row, place), rank);
  AdvanceParts::Part part{.AdvencePartStdID = 30015, .Rank = 1};
  // The highest value at this rank.
  part.BaseAttribute.push_back({.indexID = 1, .AttributeNum = 1, .AttributeValue = 18, .Color = kRed});
  // Fills in what the attribute will be worth at the next rank: 18 now, 26 then.
  AdvanceParts::FillNextValues(part);
  EXPECT_EQ(part.BaseAttribute[0].AttributeNextValue, 26);
  while (int(part.Rank) < row->rank_max) AdvanceParts::Grow(part);
  EXPECT_EQ(part.BaseAttribute[0].AttributeValue, 50) << "stays the highest value at each rank";
}

}  // namespace
