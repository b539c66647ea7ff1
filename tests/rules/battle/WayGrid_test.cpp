/*
 * Checks the grid on which ways are searched, built from a text with one height per cell and "#"
 * before those of the wall. One test searches ways around the wall, the other reads and writes the
 * text.
 */
#include "rules/battle/WayGrid.h"

#include <gtest/gtest.h>

namespace {

// A wall crosses the map from west to east, with a gap in the east.
std::string Walled() {
  constexpr int kSize = 20, kWall = 10, kGap = 14;
  std::string text = "0 0 20 20 ";
  for (int z = 0; z < kSize; ++z) {
    text += "\n";
    for (int x = 0; x < kSize; ++x) text += z == kWall && x < kGap ? "#900 " : "250 ";
  }
  return text;
}

}  // namespace

TEST(WayGrid, LeadsAroundAWall) {
  const auto grid = WayGrid::Read(Walled());
  ASSERT_TRUE(grid);
  const MapSpot from{10, 10}, to{10, 70};
  const std::vector<MapSpot> way = grid->Find(from, to);
  // The wall blocks the straight line, so the way needs at least one corner between its ends.
  ASSERT_GE(way.size(), 3u);
  EXPECT_EQ(way.front(), from);
  EXPECT_EQ(way.back(), to);
  // Samples each section at about a hundred places, since free corners alone don't prove that the
  // line between them is free.
  for (std::size_t i = 1; i < way.size(); ++i)
    for (float share = 0; share <= 1; share += 0.01f)
      EXPECT_TRUE(grid->IsFree(way[i - 1] + (way[i] - way[i - 1]) * share)) << "section " << i;
  EXPECT_EQ(grid->Find(from, {30, 10}).size(), 2u) << "nothing is in the way";
  // The text has 250 for this ground, so heights are written in hundredths.
  EXPECT_FLOAT_EQ(grid->Height({10, 39}), 2.5f) << "not that of the wall";
}

TEST(WayGrid, ReadsWhatItHasWritten) {
  const std::string text = Walled() + "\n205 22 42 0 1 0 1 0 ";  // a passage through the wall
  const auto grid = WayGrid::Read(text);
  ASSERT_TRUE(grid);
  EXPECT_TRUE(grid->IsNarrow({22, 42}));
  const std::string written = grid->Write();
  // Compares two written texts rather than the first one with the input, whose spacing may differ.
  EXPECT_EQ(WayGrid::Read(written)->Write(), written);
  // Too short, too few heights (three for 2 x 2 cells), a negative size, a letter, and a damaged
  // passage.
  for (const std::string_view damaged :
       {"", "0 0 3", "0 0 2 2 1 2 3", "0 0 -1 5", "0 0 1 1 x", "0 0 1 1 5 7 0 0 1 0 0 0 0"})
    EXPECT_FALSE(WayGrid::Read(damaged)) << damaged;
}
