/*
 * Checks a race course built from named spots, and the laps driven on it. All tests share one
 * constant course, while each RaceLaps keeps the progress of a single racer. Touch links the two:
 * it asks whether a checkpoint counts after those already passed, and records it if so.
 */
#include "rules/battle/RaceCourse.h"

#include <gtest/gtest.h>

namespace {

// A square of 100 m, driven anticlockwise. Two branches lead from the third to the fourth checkpoint.
const RaceCourse kCourse({{"CheckPoint_1", {0, 0}},
                          {"checkpoint_2", {100, 0}},
                          {"CHECKPOINT_2", {55, 55}},  // the first one of two equal names counts
                          {"checkpoint_3", {100, 100}},
                          {"checkpoint_4", {0, 100}},
                          {"sub_3_101", {50, 130}},
                          {"sub_3_100", {90, 120}},
                          {"sub_3_200", {50, 90}},
                          {"sub_3_5", {1, 1}},  // belongs to no branch
                          {"checkpoint_x", {2, 2}},
                          {"lamp", {3, 3}}});

// Touches a checkpoint as a racer's own game does, and returns the checkpoints that counted.
std::string Touch(RaceLaps& laps, const char* name) {
  // Filled in by the check when the racer has left out a checkpoint that may be skipped. It has to
  // be passed before the touched one to keep the order.
  RacePoint missed;
  const RacePoint point = kCourse.GetRacePointInfo(name);
  if (!laps.CheckPassPointIsValid(kCourse, point, missed)) return "";
  if (missed) laps.Pass(kCourse, missed);
  laps.Pass(kCourse, point);
  return (missed ? missed->Name + " " : "") + point->Name;
}

}  // namespace

// Four main points remain, since equal names, branches and other objects don't add any. The ring
// closes: the last point leads to the first. Names are found whatever their case, and of the two
// second checkpoints the one at x = 100 is kept.
TEST(RaceCourse, IsARingOfItsMainPoints) {
  ASSERT_EQ(kCourse.Points().size(), 4u);
  const GameRacePointData &first = kCourse.Points().front(), &last = kCourse.Points().back();
  EXPECT_TRUE(first.IsFirstPoint && last.IsOverPoint);
  EXPECT_EQ(last.NextMainPointInfo, first.CurMainPointInfo);
  EXPECT_EQ(first.LastMainPointInfo, last.CurMainPointInfo);
  EXPECT_EQ(kCourse.GetRacePointInfo("CheckPoint_2")->Position.x, 100);
  EXPECT_EQ(kCourse.GetRacePointInfo("Sub_3_101")->SubLineId, 1);
  // A point without a branch is before nothing, rather than being an error.
  EXPECT_FALSE(kCourse.GetGameRacePointData(3)->Before(*kCourse.GetRacePointInfo("sub_3_5")));
}

TEST(RaceCourse, CountsPointsInTheirOrder) {
  RaceLaps laps;
  EXPECT_EQ(Touch(laps, "checkpoint_4"), "")
      << "a lap starts at its first checkpoint, also if the grid is behind the last one";
  EXPECT_EQ(Touch(laps, "checkpoint_1"), "checkpoint_1");
  EXPECT_EQ(Touch(laps, "checkpoint_1"), "");
  EXPECT_EQ(Touch(laps, "checkpoint_3"), "checkpoint_2 checkpoint_3") << "one checkpoint may be skipped";
  // sub_3_100 was left out here, but isn't reported as missed.
  EXPECT_EQ(Touch(laps, "sub_3_101"), "sub_3_101") << "the first checkpoint of a branch counts, too";
  EXPECT_EQ(laps.RaceCircle, 0);
  EXPECT_EQ(Touch(laps, "checkpoint_4"), "checkpoint_4");
  // The lap is complete at the last main point, not on returning to the first one.
  EXPECT_EQ(laps.RaceCircle, 1);
  EXPECT_EQ(Touch(laps, "checkpoint_4"), "") << "the racer is still inside this checkpoint";
  EXPECT_EQ(Touch(laps, "checkpoint_2"), "") << "the first checkpoint of a lap can't be skipped";
  EXPECT_EQ(Touch(laps, "checkpoint_1"), "checkpoint_1");
}

// Part 1 runs along +x, so driving along -x is wrong, while driving straight across it is not. In
// part 3 the direction depends on the last point: from sub_3_101 at {50, 130} the way leads to {0,
// 100}, so +x is wrong.
TEST(RaceCourse, KnowsTheWrongWay) {
  const auto point = [](const char* name) { return kCourse.GetRacePointInfo(name); };
  const struct {
    int part;
    const char* last;
    MapSpot way;
    bool wrong;
  } kCases[] = {
      {1, "checkpoint_1", {1, 0}, false},    {1, "checkpoint_1", {-1, 0.2f}, true}, {1, "checkpoint_1", {0, 1}, false},
      {3, "checkpoint_3", {-1, 3}, false},  // along the first branch, which makes a detour
      {3, "checkpoint_3", {1, -0.1f}, true}, {3, "sub_3_100", {-1, 0}, false},      {3, "sub_3_101", {1, 0}, true},
  };
  for (const auto& one : kCases)
    EXPECT_EQ(kCourse.GetGameRacePointData(one.part)->CheckIsRetrograde(one.way, point(one.last)), one.wrong)
        << one.last << " " << one.way.x << "," << one.way.z;
}

TEST(RaceCourse, MeasuresTheRemainingDistance) {
  const GameRacePointData& straight = *kCourse.GetGameRacePointData(1);
  const RacePoint first = kCourse.GetRacePointInfo("checkpoint_1");
  // 60 of the 100 m are done, so 40 are left, whatever the last argument says. From 10 m behind
  // the start it is 110, more than the length of the part.
  EXPECT_FLOAT_EQ(straight.GetCurPosToNextMainPointMinDistance({60, 0}, first, false), 40);
  EXPECT_FLOAT_EQ(straight.GetCurPosToNextMainPointMinDistance({60, 0}, first, true), 40);
  EXPECT_FLOAT_EQ(straight.GetCurPosToNextMainPointMinDistance({-10, 0}, first, true), 110)
      << "the racer has turned round";
}
