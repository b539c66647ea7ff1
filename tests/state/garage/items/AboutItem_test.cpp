/*
 * Compares the text about each paint with the vehicles that PaintFits allows, over the loaded
 * tables.
 */
#include "state/garage/items/AboutItem.h"

#include "rules/garage/PaintRules.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Tables.h"
#include "tests/rig/UiRig.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Players read it before they pay for one, or for draws that can bring it.
TEST(AboutItem, PaintsSayWhichVehiclesWearThem) {
  UseTables();
  const UiRig ui;
  int single = 0;
  for (const StdItem& item : GetMetaDataMap<StdItem>()) {
    const StdPaint* paint = PaintOf(item);
    if (!paint) continue;
    std::set<std::string> wear, others;
    // These are sets of names, so vehicles that share a name count as one.
    for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>())
      (PaintFits(*paint, vehicle) ? wear : others).insert(L(vehicle.name));
    const std::string about = AboutItem(item);
    if (wear.size() == 1) {
      ++single;
      EXPECT_EQ(about, "Made for: " + *wear.begin()) << item.id;
    } else {
      // Checks both directions: the text appears if no vehicle is left out, and only then.
      EXPECT_EQ(about == "For all your vehicles.", others.empty()) << item.id << " " << about;
    }
  }
  // Without this, tables with no such paint would pass unnoticed.
  EXPECT_GT(single, 0);
}

}  // namespace
