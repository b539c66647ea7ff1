#include "app/Screens.h"

#include "engine/engine.h"
#include "ui/ScreenTable.h"

#include <gtest/gtest.h>

namespace {

TEST(AllScreens, AreKnownByClass) {
  engine::Engine engine;
  RegisterUILogic();
  const ScreenTable& table = ScreenTable::Ins();
  const auto missing = table.Missing();
  std::printf("%zu screens are written, %zu aren't yet\n", table.All().size(), missing.size());
  EXPECT_EQ(table.All().size() + missing.size(), 210);
}

}  // namespace
