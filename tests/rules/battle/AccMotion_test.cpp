/*
 * Checks the calculated duration of a motion by the way back: the distances covered while
 * accelerating and braking must add up to the wanted one within 2 cm.
 */
#include "rules/battle/AccMotion.h"

#include <gtest/gtest.h>

TEST(AccMotion, TakesAsLongAsItsWayNeeds) {
  constexpr float kMost = 10;
  for (const float dist : {0.5f, 4.f, 60.f})
    for (const float speed : {0.f, 3.f})
      for (const float dec : {0.f, -8.f}) {
        const AccMotion motion = CalcResultTimeOfAccMotion(4, speed, kMost, dec, dist, 0);
        // The speed reached is capped: 2 s at 4 m/s² from 3 m/s would give 11, so 10 counts.
        const float peak = std::min(kMost, speed + 4 * motion.accTime), braking = motion.duration - motion.accTime;
        const float way = CalcResultDistOfAccMotion(4, speed, kMost, motion.accTime) +
                          (braking > 0 ? CalcResultDistOfAccMotion(dec, peak, 0, braking) : 0);
        EXPECT_NEAR(way, dist, 0.02f) << "from " << speed << " m/s, braking by " << dec;
      }
}
