/*
 * Server parameters and open activities switch features of the game on and off through one shared
 * configuration.
 */
#include "core/state/GlobalConfig.h"

#include "core/Services.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

namespace {

TEST(GlobalConfig, ParametersSwitchOnlyWithOne) {
  TestGame game;
  GlobalConfig& config = GlobalConfig::Ins();
  // "true" doesn't count as on. Parameter 19 works the other way round: "1" switches it off and
  // "yes" on. The unknown number 999 is ignored.
  config.Apply(4, "true");
  config.Apply(19, "1");
  config.Apply(25, "1");
  config.Apply(999, "1");
  EXPECT_FALSE(config.EnableVoiceChat);
  EXPECT_FALSE(config.EnableVrdkClickEventUpLoad);
  EXPECT_TRUE(config.EnableActivityVehicle);
  config.Apply(19, "yes");
  EXPECT_TRUE(config.EnableVrdkClickEventUpLoad);
}

TEST(GlobalConfig, AnOpenActivityClosesChat) {
  TestGame game;
  int refreshed = 0;
  Services::Ins().SyncServerFunctionSwitchState = [&] { ++refreshed; };
  Services::Ins().ActivityIsOpen = [](std::uint32_t id) { return id == 1025; };
  constexpr std::uint32_t kIds[] = {3, 1025, 1026};
  GlobalConfig::Ins().ApplyActivities(kIds);
  EXPECT_FALSE(GlobalConfig::Ins().EnableChat);
  EXPECT_TRUE(GlobalConfig::Ins().EnableChangeName);
  // An empty list ends the activity's effect and refreshes the switches once more.
  GlobalConfig::Ins().ApplyActivities({});
  EXPECT_TRUE(GlobalConfig::Ins().EnableChat);
  EXPECT_EQ(refreshed, 2);
}

}  // namespace
