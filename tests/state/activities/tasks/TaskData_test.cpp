/*
 * Checks how ProgressText shortens a task's progress, one table row per case.
 */
#include "state/activities/tasks/TaskData.h"

#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "engine/engine.h"
#include "tests/rig/Tables.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

TEST(TaskProgress, HasNoMoreDigitsThanItsSizeDeserves) {
  engine::Engine engine;
  UseTables();
  GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(SystemLanguage::English));
  StringMessageLoc::InitCdnLanguage();
  // Shortened numbers are cut, not rounded: 299'999 stays 299K, so an unfinished task doesn't read
  // 300K/300K.
  static constexpr struct {
    std::int64_t reached, needed;
    const char* text;
    // Both numbers are divided by it: 250 of 1000 with a unit of 100 reads 2.5/10.
    std::int64_t unit = 1;
  } kCases[] = {
      {3, 5, "3/5"},
      {4477, 20'000, "4477/20000"},
      {477, 300'000, "477/300K"},
      {4477, 300'000, "4K/300K"},
      {299'999, 300'000, "299K/300K"},
      {1'477'777, 3'000'000, "1.47M/3M"},
      {300'000, 300'000, "300K/300K"},
      {250, 1000, "2.5/10", 100},
  };
  for (const auto& one : kCases)
    EXPECT_EQ(ProgressText({.reached = one.reached, .needed = one.needed, .unit = one.unit}), one.text);
}
