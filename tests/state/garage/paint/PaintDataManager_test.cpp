/*
 * Checks what PaintDataManager remembers of a paint when the server sends it again, and which
 * paints a vehicle can choose from. A record with EPS_NotHave takes the paint away, and with it
 * the red point and the chosen look.
 */
#include "state/garage/paint/PaintDataManager.h"

#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/AVehicle.h"
#include "tables/rows_paint.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

TEST(PaintDataManager, OnlyMarksPaintsThatThePlayerStillHas) {
  constexpr std::uint32_t kPaint = 120;
  const TestTables tables{{{&StdPaint::kClass, "id type\n120 1\n"}}};
  UiRig ui;
  PaintDataManager& paints = PaintDataManager::Ins();
  paints.AddPaint({.painting_id = kPaint, .status = PROTO_PAINTING::EPS_AlreadyHave});
  paints.AddPaintRedPoint(kPaint);
  EXPECT_TRUE(paints.PaintIsExistRedPoint(kPaint));
  paints.AddPaint({.painting_id = kPaint, .status = PROTO_PAINTING::EPS_NotHave});
  EXPECT_FALSE(paints.PaintIsExistRedPoint(kPaint)) << "it has expired";
}

TEST(PaintDataManager, APaintKeepsItsLookWhenTheServerDoesntRepeatIt) {
  constexpr std::uint32_t kPaint = 120, kLook = 121;
  UiRig ui;
  PaintDataManager& paints = PaintDataManager::Ins();
  // The record never names a look, so GetShowPaintID shows what the manager has kept.
  const auto receive = [&paints](PROTO_PAINTING::EPaintStatus status) {
    paints.AddPaint({.painting_id = kPaint, .status = status});
    return paints.GetShowPaintID(kPaint);
  };
  receive(PROTO_PAINTING::EPS_AlreadyHave);
  paints.UpdatePaintInfo(kPaint, kLook);
  EXPECT_EQ(receive(PROTO_PAINTING::EPS_AlreadyHave), kLook);
  receive(PROTO_PAINTING::EPS_NotHave);
  // The look was lost with the paint, which shows its own ID again.
  EXPECT_EQ(receive(PROTO_PAINTING::EPS_AlreadyHave), kPaint) << "bought again";
}

TEST(PaintDataManager, APaintThatAVehicleCameWithCanBeTakenOff) {
  const TestTables tables{{{&StdPaint::kClass, "id type\n120 1\n121 1\n"}, {&StdVehicle::kClass, "id type\n7 1\n"}}};
  UiRig ui;
  AVehicle vehicle(7, AVehicle::Record{.VehicleStdID = 7, .IsGet = true, .Rank = 1});
  // Both paints have the same type and neither is added to the manager here, so only this entry
  // tells 121 from 120.
  vehicle.PaintIds = {121};
  EXPECT_EQ(PaintUIHelper::ListPaints(vehicle, EPaintType::Paint), std::vector{GetMetaData<StdPaint>(121)});
}

}  // namespace
