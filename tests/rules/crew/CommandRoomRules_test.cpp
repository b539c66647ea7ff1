/*
 * Checks the pieces of the command room: which sets they activate, what they cost and return, and
 * how much they may add. Most tests run on the real tables after UseTables, so they also check the
 * balance of the data and can fail after a change to the tables alone. One test brings its own
 * small tables instead.
 */
#include "rules/crew/CommandRoomRules.h"
#include "tables/rows_commander.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Tables.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using CommandRoomRules::Piece;

constexpr auto kTank = BATTLEPROP::eRazi;

// "40101 40112": these rows as installed pieces.
std::vector<Piece> Fitted(std::initializer_list<std::uint32_t> rows) {
  std::vector<Piece> worn;
  for (const std::uint32_t row : rows) {
    Piece piece{.std_id = row, .level = 1, .quality = 1};
    // The slot comes from the hundreds of the row: 40612 / 100 % 100 is 6.
    piece.equip_slot.Make() = {.vehicle_type = kTank, .slot_index = row / 100 % 100};
    worn.push_back(std::move(piece));
  }
  return worn;
}

TEST(CommandRoomRules, TheBestGradeThatEnoughPiecesReachCounts) {
  UseTables();
  // Rows: three per grade, one for each mode. Indices of bonuses: three per grade.
  const struct {
    // The last two digits run through the modes and then the grades: 01 to 03 are the first grade
    // in modes 1 to 3, and 10 is the fourth grade in mode 1. The bonuses of a grade need two, four
    // and six pieces. With 10, 07, 04, 04, 01, 01, two pieces reach the third grade (bonus 7),
    // four the second (5) and six the first (3).
    std::vector<Piece> worn;
    std::map<int, std::vector<std::uint32_t>> active;  // by mode
  } cases[] = {
      {{}, {}},
      {Fitted({40101}), {}},
      {Fitted({40101, 40201}), {{1, {1}}}},
      {Fitted({40101, 40202}), {}},                            // different modes
      {Fitted({40101, 40210}), {{1, {1}}}},                    // the better piece counts for the lower grade
      {Fitted({40110, 40210, 40301, 40401}), {{1, {10, 2}}}},  // two red pieces, four of any grade
      {Fitted({40110, 40207, 40304, 40404, 40501, 40601}), {{1, {7, 5, 3}}}},  // red, 5, 4, 4, 3, 3
      {Fitted({40101, 40201, 40302, 40402, 40503, 40603}), {{1, {1}}, {2, {1}}, {3, {1}}}},
      {Fitted({40112, 40212, 40312, 40412, 40512, 40612}), {{3, {10, 11, 12}}}},
  };
  for (const auto& one : cases) {
    // Only modes with an active set get an entry, so an empty map means that no set is active.
    std::map<int, std::vector<std::uint32_t>> active;
    for (const auto& suit : CommandRoomRules::ActiveSuits(one.worn, kTank))
      active[int(suit.suit_mode)].push_back(suit.slot_index);
    EXPECT_EQ(active, one.active) << one.worn.size();
    // The pieces are fitted to a tank, so they do nothing for another kind of vehicle.
    EXPECT_TRUE(CommandRoomRules::ActiveSuits(one.worn, BATTLEPROP::eHelicopter).empty());
  }
}

TEST(CommandRoomRules, EveryPieceHasPricesValuesAndReturns) {
  UseTables();
  // Six slots with twelve rows each, four grades in three modes.
  EXPECT_EQ(GetMetaDataMap<StdCommandRoom>().size(), 72u);
  // A fixed seed, so that a failure can be repeated.
  std::mt19937 random(40);
  for (const StdCommandRoom& row : GetMetaDataMap<StdCommandRoom>()) {
    SCOPED_TRACE(row.ID);
    Piece piece{.std_id = std::uint32_t(row.ID), .level = 1, .quality = 1};
    CommandRoomRules::PutAttributes(piece, CommandRoomRules::RollAttributes(row, random));
    ASSERT_EQ(piece.rand_props.size(), 4u);
    EXPECT_EQ(CommandRoomRules::Working(piece).size(), 3u)
        << "two bonuses from the level, and the piece's first own bonus";
    // -1 stands for no price and for one of several items, so the checks below fail on both.
    const auto papers = [](const std::optional<Items>& price) {
      return price && price->size() == 1 ? price->front().count : -1;
    };
    std::int64_t paid = 0;
    for (; CommandRoomRules::LevelsLeft(piece); ++piece.level) {
      const std::int64_t price = papers(CommandRoomRules::PriceOfLevels(piece, 1));
      EXPECT_GT(price, 0);
      paid += price;
      // Scrapping a piece returns at most 40 more than was paid for its levels, at every level on
      // the way.
      EXPECT_LE(papers(CommandRoomRules::RemainsOf(piece)), 40 + paid);
    }
    for (; CommandRoomRules::HasNextStep(piece); ++piece.quality) paid += papers(CommandRoomRules::PriceOfStep(piece));
    EXPECT_EQ(CommandRoomRules::Working(piece).size(), 6u);
    // Half of what was paid comes back, plus 10 for each step of UpRecipe above 4000: at 4001 with
    // 300 paid, that is 160. The tolerance allows for rounding.
    EXPECT_NEAR(papers(CommandRoomRules::RemainsOf(piece)), 10 * (row.UpRecipe - 4000) + paid / 2, 1.5);
    if (row.StarColour) {
      EXPECT_EQ(paid, 300);
    }
    // A finished piece has no price at all, rather than a price of 0.
    EXPECT_FALSE(CommandRoomRules::PriceOfLevels(piece, 1));
    EXPECT_FALSE(CommandRoomRules::PriceOfStep(piece));
  }
}

TEST(CommandRoomRules, OtherTablesMayGivePiecesFractions) {
  // The property has the base value 45 and the conversion has the factor 0.1 for it, so 4.5 must
  // come out and not be cut to a whole number.
  const TestTables tables({{&StdCommandRoom::kClass, "ID fightpropid fightconvertid\n1 9 6\n"},
                           {&StdFightProp::kClass, "stdfightpropid props\n90001 6:45\n"},
                           {&StdFightConvert::kClass, "id props\n6 6:0.1\n"}});
  const auto basics = CommandRoomRules::Basics({.std_id = 1}, 1);
  ASSERT_EQ(basics.size(), 1u);
  EXPECT_FLOAT_EQ(float(basics[0].value), 4.5f);
}

// The balance of the garage: the command room may add half of 2 % of all bonuses, whatever its pieces have rolled.
TEST(CommandRoomRules, SixFinishedPiecesKeepToTheirBudget) {
  UseTables();
  constexpr std::uint32_t kDamage = 4104, kLoading = 4108;
  std::map<std::uint32_t, double> pieces, sets;
  for (const StdCommandRoom& row : GetMetaDataMap<StdCommandRoom>()) {
    // One mode is enough for the sum of the pieces, and adding up several would count more pieces
    // than can be worn.
    if (!row.StarColour || row.Model != 1) continue;
    const Piece piece{
        .std_id = std::uint32_t(row.ID), .level = std::uint32_t(row.LvMax), .quality = std::uint32_t(row.TrenchNumber)};
    for (const Attribute& one : CommandRoomRules::Basics(piece, piece.level)) pieces[one.what] += one.value;
    // Takes the highest roll of each attribute, so the sum is an upper limit for what chance can
    // give.
    for (const AttributeKind& one : LibraryOf<StdCommandRoomSkill>(row.AttributeLibrary))
      pieces[one.what] += one.highest;
  }
  for (const CommandRoomRules::Kind kind : CommandRoomRules::kKinds)
    for (int mode = 1; mode <= CommandRoomRules::kModes; ++mode) {
      const auto grades = CommandRoomRules::SuitsOf(kind, mode);
      ASSERT_EQ(grades.size(), 4u);
      for (const auto& bonus : CommandRoomRules::BonusesOf(*grades.back()))
        if (bonus.attribute.type == AttributeType::Property)
          sets[bonus.attribute.what] = std::max(sets[bonus.attribute.what], bonus.attribute.value);
    }
  const auto all = [&](std::uint32_t what) { return pieces[what] + sets[what]; };
  // Damage and loading multiply into damage per second, so they share one budget: 40 and 30 would
  // each fit, but not together.
  EXPECT_LE(pieces[kDamage] + pieces[kLoading], 60);
  EXPECT_LE(all(kDamage) + all(kLoading), 100) << "damage per second";
  for (const auto& [what, sum] : std::map(pieces)) {
    EXPECT_LE(sum, 60) << what;
    EXPECT_LE(all(what), 100) << what;
    std::printf("%u: %.0f + %.0f\n", what, sum, sets[what]);
  }
}

}  // namespace
