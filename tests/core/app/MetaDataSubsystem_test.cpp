/*
 * Checks that the tables are loaded once and shared by later requests, and that listeners run in
 * the order in which they were added, even when one adds another.
 */
#include "core/app/MetaDataSubsystem.h"

#include "core/app/GameManager.h"
#include "engine/platform.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

TEST(MetaDataSubsystem, InstallsTheTablesOnceAndCallsListenersInOrder) {
  TestGame game;
  auto& tables = MetaDataSubsystem::Ins();
  std::string log;
  const auto write = [&log](std::string text) { return [&log, text] { log += text; }; };
  tables.WhenReady([&] {
    log += "a";
    // Added while the listeners are being called; it still has to wait for "b", which was there
    // before it.
    GameManager::InitProtoDataManager(write("c"));
  });
  EXPECT_EQ(log, "");
  GameManager::InitProtoDataManager(write("b"));
  EXPECT_EQ(log, "abc");
  EXPECT_TRUE(tables.InitInfished());
  EXPECT_GT(std::ranges::distance(GetMetaDataMap<StdOther>()), 0);
  const TableSet* first = TableSet::Game();
  GameManager::InitProtoDataManager(write("d"));
  EXPECT_EQ(log, "abcd");
  EXPECT_EQ(TableSet::Game(), first);
  // After Forget the next request loads a new set, and it may come without a listener. The old
  // pointer is only compared, never followed.
  tables.Forget();
  GameManager::InitProtoDataManager(nullptr);
  EXPECT_NE(TableSet::Game(), first);
}

}  // namespace
