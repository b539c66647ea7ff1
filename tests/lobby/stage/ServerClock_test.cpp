/*
 * Moves the rig's Unix time one hour ahead, then two hours back, and expects the game's server
 * time to follow within a second.
 */
#include "core/state/GlobalDatas.h"
#include "tests/rig/LobbyRig.h"

namespace {

TEST(ServerClock, IsFollowedWhenItIsCorrected) {
  LobbyRig rig;
  rig.Login("Ann");
  for (const int hours : {1, -2}) {
    rig.clock.SetUnixTime(Clock::UnixTime() + hours * Clock::kHour);
    rig.Step(3);
    EXPECT_NEAR(double(GlobalDatas::Datas().CurServerTime()), double(Clock::UnixTime()), 1) << hours;
  }
}

}  // namespace
