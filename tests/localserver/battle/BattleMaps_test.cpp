/*
 * Checks that reading a table of maps keeps a mode only where the scene has the places it needs,
 * and that the project's own table loses no mode that way.
 */
#include "localserver/battle/BattleMaps.h"

#include "base/Files.h"
#include "base/Guard.h"
#include "localserver/lobby/ServerData.h"
#include "tests/rig/TempFolder.h"

#include <gtest/gtest.h>

using namespace localserver;

TEST(BattleMaps, AreOnlyForModesWhosePlacesTheyHave) {
  const TempFolder folder("maps");
  // Static, because a lambda without captures writes to it. It is cleared for runs that repeat the
  // test in one process.
  static std::string faults;
  faults.clear();
  SetExceptionReport([](std::string_view, std::string_view fault) { faults += std::string(fault) + "\n"; });
  GameUtil::SaveStringToFile(folder / "maps.tsv",
                             "id\tscene\tname\tmodes\tseconds\n"
                             "1\tProvingGround\tID_Map_1\t1,4,6,11\t420\n"
                             "3\tRingmere\tID_Map_3\t1,8\t360\n"
                             "9\tNowhere\tID_Map_4\t1\t360\n");
  // Map 1 keeps modes 1 and 4 of its four, map 3 keeps 8, and map 9 is dropped with its unknown
  // scene.
  const auto maps = BattleMaps::Read(folder / "maps.tsv");
  // Reset before the first assertion that could leave the test.
  SetExceptionReport(nullptr);
  using enum EBattleMode;
  ASSERT_EQ(maps.size(), 2u);
  EXPECT_EQ(maps[0].modes, (std::vector{EBattleModeNormal, EBattleModeMultiFlag}));
  EXPECT_EQ(maps[1].modes, std::vector{EBattleModeRacingRazi});
  for (const char* lack : {"has 6, which needs a convoy", "has 11, which needs BuildingA and BuildingB",
                           "has 1, which needs side A and side B", "\"Nowhere\" has no"})
    EXPECT_NE(faults.find(lack), faults.npos) << lack << " is missing in\n" << faults;
}

TEST(BattleMaps, OfTheProjectHaveWhatTheirModesNeed) {
  for (const DataRow& row : CheckedRows("data/server/maps.tsv")) {
    const BattleMap* map = BattleMaps::Find(std::uint32_t(row.Number("id")));
    ASSERT_TRUE(map) << row.place;
    EXPECT_EQ(map->modes.size(), row.Ids("modes").size()) << map->scene;
  }
}
