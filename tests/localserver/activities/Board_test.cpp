/*
 * Tests the board by itself, without a server. One test walks tokens over thousands of boards and
 * compares the averages with the expected frequencies; the other builds boards from seeds and
 * compares their places.
 */
#include "localserver/activities/Board.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

using namespace localserver;
using namespace PROTO_RICHMAN;

// Thousands of weeks with six dice per day: no token ever gets stuck, and rewards and obstacles are as frequent as the
// prices assume.
TEST(Board, NoTokenGetsStuckInThousandsOfWeeks) {
  constexpr int kWeeks = 10'000;
  std::mt19937 random(1);
  const auto die = [&random] { return 1 + int(random() % 6); };
  int boards = 0, rewards = 0, holds = 0;
  for (int week = 0; week < kWeeks; ++week) {
    Board board{std::uint32_t(random())};
    for (int thrown = 0; thrown < 6 * 7; ++thrown) {
      ASSERT_FALSE(board.Waits());
      board.Walk(die());
      for (int steps = 0; board.Waits(); ++steps) {
        // A place can send the token on to another one. As many moves as there are places would
        // mean a circle.
        ASSERT_LT(steps, Board::kPlaces) << "it walks to and fro";
        const emEventType event = board.At(board.Token()).event;
        const int from = board.Token(), announced = board.At(from).steps;
        if (board.MoveOn(die)) {
          // A place that names its steps must move the token by just that many, in either
          // direction; 0 names none.
          ASSERT_TRUE(!announced || std::abs(board.Token() - from) == announced);
          continue;
        }
        board.Use();
        Board::Holds(event) ? ++holds : ++rewards;
      }
      if (board.Token() == Board::kGoal) {
        ++boards;
        board = Board(std::uint32_t(random()));
      }
    }
  }
  // For 10,000 weeks, this allows 22,000 to 28,000 finished boards.
  EXPECT_NEAR(double(boards) / kWeeks, 2.5, 0.3);
  EXPECT_NEAR(double(rewards) / kWeeks / 7, 2.4, 0.4);
  EXPECT_NEAR(double(holds) / kWeeks / 7, 1.9, 0.4);
}

TEST(Board, DependsOnTheSeedOnlyAndItsEndsAreEmpty) {
  const Board one(7), same(7), other(8);
  int different = 0, hidden = 0;
  for (int i = 0; i < Board::kPlaces; ++i) {
    EXPECT_EQ(one.At(i).event, same.At(i).event);
    different += one.At(i).shown != other.At(i).shown;
    // A hidden place shows Random, but its `event` has to be a real one.
    hidden += one.At(i).shown == emEventType_Random;
    EXPECT_NE(one.At(i).event, emEventType_Random);
  }
  EXPECT_GT(different, 10);
  EXPECT_EQ(hidden, 4);
  for (const int end : {0, Board::kGoal}) EXPECT_EQ(one.At(end).event, emEventType_None);
}
