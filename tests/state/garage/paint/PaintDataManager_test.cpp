#include "state/garage/paint/PaintDataManager.h"

#include "tables/rows_paint.h"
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

}  // namespace
