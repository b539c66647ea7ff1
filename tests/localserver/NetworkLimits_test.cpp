/*
 * Checks on a stepped clock how much work a network may cause in one turn of the loop, and how
 * many lines the error log takes.
 */
#include "localserver/NetworkLimits.h"

#include "localserver/ErrorLog.h"

#include <gtest/gtest.h>

#include <vector>

using namespace localserver;

TEST(NetworkLimits, TimeIsCountedByNetworkAndTurn) {
  Clock::Stepped clock;
  const auto loop = std::make_shared<IoLoop>();
  TurnTime time(loop);
  const auto work = [&](const char* network) { time.Measure(network, [&] { clock.Advance(0.003); }); };
  work("near");
  EXPECT_FALSE(time.IsUp("near"));
  work("near");
  // Each call takes 3 milliseconds: one is within the limit of a network, two are above it.
  EXPECT_TRUE(time.IsUp("near"));
  EXPECT_FALSE(time.IsUp("far"));
  loop->Turn(0);
  EXPECT_FALSE(time.IsUp("near"));

  // Together they have a limit, too. Who has waited for others comes before them in the next turn.
  for (const char* network : {"one", "two", "three"}) work(network);
  EXPECT_TRUE(time.IsUp("far"));
  loop->Turn(0);
  // "far" was turned away in the last turn, so now it goes first and "one" has to wait, though
  // neither has used any time yet.
  EXPECT_TRUE(time.IsUp("one"));
  EXPECT_FALSE(time.IsUp("far"));
  loop->Turn(0);
  EXPECT_FALSE(time.IsUp("one"));
}

TEST(ErrorLogTest, PlayersCantFillTheDisk) {
  Clock::Stepped clock;
  std::vector<std::string> lines;
  ErrorLog log([&](const std::string& line) { lines.push_back(line); });
  for (int i = 0; i < 5000; ++i) log.Report("a damaged record", std::string(60'000, 'x'));
  EXPECT_EQ(lines.size(), 1000u);
  EXPECT_LT(lines[0].size(), 1100u);
  clock.Advance(1);
  log.Report("localserver::Store", "the disk is full");
  ASSERT_EQ(lines.size(), 1002u);
  // Of 5000 reports, 1000 were written. The next report after a second first adds a line about the
  // other 4000, which makes 1002.
  EXPECT_NE(lines[1000].find("4000 more"), std::string::npos);
  EXPECT_EQ(lines[1001], "localserver::Store: the disk is full");
}
