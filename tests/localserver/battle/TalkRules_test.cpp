/*
 * Sends chat lines and map marks from player 1 and counts what arrives at a team mate and at an
 * enemy. Counts add up within a test, since nothing is forgotten after the start.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

constexpr std::uint32_t kAll = 1, kCamp = 2;

struct Talk : testing::Test {
  Talk() { test.Begin(); }
  int Received(int by) { return test[by].Count(CMD_TYPE_ARENA_LOGIC, SM_CHAT); }
  TestBattle test{4};  // 1 and 3 against 2 and 4
};

}  // namespace

TEST_F(Talk, LinesReachTheirChannel) {
  // The line break must not reach the others: one space is left between the words.
  test.Say(1, TCM_CHAT{.channel = kCamp, .text = "over\n there"});
  EXPECT_EQ(test[3].Last<TSM_CHAT>().text, "over there");
  EXPECT_EQ(test[3].Last<TSM_CHAT>().remoteID, 1u);
  EXPECT_EQ(Received(2), 0);
  test.Say(1, TCM_CHAT{.channel = kAll, .text = "good luck"});
  EXPECT_EQ(test[2].Last<TSM_CHAT>().text, "good luck");
}

TEST_F(Talk, EmptyAndTooManyLinesAreNotHeard) {
  test.Say(1, TCM_CHAT{.channel = kAll, .text = " \t "});
  EXPECT_EQ(Received(2), 0);
  // Four of the nine lines get through at once. After 5 s another one does, which makes five in
  // total.
  for (int i = 0; i < 9; ++i) test.Say(1, TCM_CHAT{.channel = kAll, .text = "buy"});
  EXPECT_EQ(Received(2), 4);
  test.Live(5);
  test.Say(1, TCM_CHAT{.channel = kAll, .text = "sorry"});
  EXPECT_EQ(Received(2), 5);
}

TEST_F(Talk, MarksAreClampedToTheMapAndReachOnlyTheOwnSide) {
  TCM_CAMP_BOARDCAST sign;
  // 0.25 passes unchanged, while 7 is cut to 0.5, the upper limit.
  sign.data.Make() = {.cmd = 1, .data = {0.25f, 7}};
  test.Say(1, sign);
  EXPECT_EQ(test[3].Last<TSM_CAMP_BOARDCAST>().data->data, (std::vector<float>{0.25f, 0.5f}));
  EXPECT_EQ(test[2].Count(CMD_TYPE_ARENA_LOGIC, SM_CAMP_BOARDCAST), 0);
}
