/*
 * Checks how FrameActorState packs states into bits: which values share a bit, which are refused,
 * and when its callback reports a change.
 */
#include "battle/lockstep/FrameActorState.h"

#include <gtest/gtest.h>

TEST(FrameActorState, AnOrderMarksItsEventAndItsGear) {
  FrameActorState state;
  // The event, 5, is in the low 16 bits and the gear, 2, above them. Clearing the same order
  // removes both marks.
  const int order = 5 + (2 << 16);
  state.SetActorState(order, true, 16);
  EXPECT_TRUE(state.IsActorHaveState(5));
  EXPECT_TRUE(state.IsActorHaveStateMul(order, 16));
  EXPECT_FALSE(state.IsActorHaveStateMul(5 + (3 << 16), 16));
  state.SetActorState(order, false, 16);
  EXPECT_TRUE(state.IsStateClear());
}

TEST(FrameActorState, LockValuesThatDifferBy64ShareABit) {
  FrameActorState state;
  state.SetActorState(65, true, -1);
  EXPECT_TRUE(state.IsActorHaveState(1));
  // 0 and 64 both lead to bit 0, which is never set.
  for (const int never : {0, 64, -1}) {
    state.SetActorState(never, true, -1);
    EXPECT_FALSE(state.IsActorHaveState(never)) << never;
  }
  state.SetActorState(63, true, -1);
  EXPECT_TRUE(state.IsActorHaveState(63));
  // A shift of 32 bits would mix these up, since 63 and 31 differ by 32.
  EXPECT_FALSE(state.IsActorHaveState(31));
}

TEST(FrameActorState, ChangesAreReportedOnceAndInAdvance) {
  FrameActorState state;
  std::vector<std::pair<int, bool>> message;
  state.mChangeCallback = [&](int st, bool on) {
    // The callback runs before the bit changes, so it still reads the old state.
    EXPECT_NE(state.IsActorHaveState(st), on);
    message.emplace_back(st, on);
  };
  state.SetActorState(7, true, -1);
  state.SetActorState(7, true, -1);
  state.SetActorState(7, false, -1);
  EXPECT_EQ(message, (std::vector<std::pair<int, bool>>{{7, true}, {7, false}}));
}
