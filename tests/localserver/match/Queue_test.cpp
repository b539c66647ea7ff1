/*
 * Drives the matchmaking queue by itself, without a lobby or a clock: each call is handed the time
 * in seconds. Tests add units, call Step with a later time and read the orders it returns, which
 * are either new battles with all their seats or joins into running ones. What happens in a battle
 * has to be reported to the queue through Left, Over, NeedRank and NeedSide. Fixed seeds keep its
 * random choices repeatable. A simulation of whole evenings checks that few people fight alone.
 */
#include "localserver/match/Queue.h"

#include <gmock/gmock.h>

#include <map>
#include <set>

using namespace localserver;

namespace {

const std::vector<MatchVehicle> kVehicles{{1, 1, 1}, {2, 1, 3}, {3, 3, 2}, {4, 3, 6}, {5, 8, 8}, {6, 1, 9}, {7, 1, 12}};
// The tests rely on the defaults of mode 1, which are ten seats a side and a wait of three
// seconds. Mode 2 is the ladder, with two seats a side and up to 20 seconds.
const std::vector<QueueMode> kModes{{.id = 1, .maps = {"Village", "Hills"}},
                                    {.id = 2, .seats = 2, .wait = 20, .ladder = true, .maps = {"Hills"}}};

// Players are named after their unit and counted from 0, so the only player of "two" is "two-0".
// The default rank of 5 is above the newcomers, who appear below with ranks 1 and 2.
MatchUnit Unit(const std::string& id, int players, int rank = 5, std::uint32_t mode = 1) {
  MatchUnit unit{.id = id, .mode = mode, .players = {}};
  for (int i = 0; i < players; i++)
    unit.players.push_back({id + "-" + std::to_string(i), rank, kVehicles[std::size_t(i) % 3], 100});
  return unit;
}

// A multiset, because several seats of one side can have the same vehicle and each must count.
std::multiset<std::uint32_t> VehiclesOf(const std::vector<MatchSeat>& seats, int camp) {
  std::multiset<std::uint32_t> driven;
  for (const MatchSeat& seat : seats)
    if (seat.camp == camp) driven.insert(seat.vehicle.id);
  return driven;
}

// Simulates players who press BATTLE again after each battle. Measures how many fight without other players, and how
// long they wait.
struct Evening {
  double alone = 0, wait = 0;
};
// Runs three hours in steps of half a second. In each step the players who are due press BATTLE,
// then the queue gives its orders, and then finished battles release their fighters. Both results
// are shares per fight: alone is the part of fights without another player, wait the mean seconds
// from press to battle.
Evening Play(int people, std::uint32_t seed) {
  constexpr double kBattle = 300, kLength = 3 * 3600;
  Queue queue(kModes, kVehicles, seed);
  std::mt19937 random(seed);
  const auto between = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  std::map<std::string, double> presses;  // when each player presses BATTLE next; -1 while they wait or fight
  // The time at which each battle ends, and the units of the people in it. Seats without a role
  // aren't people and are left out.
  std::map<int, std::pair<double, std::set<std::string>>> battles;
  for (int i = 0; i < people; i++) presses["P" + std::to_string(i)] = between(0, 300);
  std::map<std::string, double> since;
  double waited = 0, fights = 0, alone = 0;
  const auto enters = [&](int battle, const std::string& unit, double now) {
    battles[battle].second.insert(unit);
    waited += now - since[unit];
    fights++;
  };
  for (double now = 0; now < kLength; now += 0.5) {
    for (auto& [name, at] : presses)
      if (at >= 0 && at <= now) {
        EXPECT_TRUE(queue.Add(Unit(name, 1), now));
        since[name] = now;
        at = -1;
      }
    const Queue::Orders orders = queue.Step(now);
    for (const Queue::Start& start : orders.starts) {
      battles[start.battle].first = now + kBattle;
      for (const MatchSeat& seat : start.seats)
        if (!seat.role.empty()) enters(start.battle, seat.unit, now);
    }
    for (const Queue::Join& join : orders.joins) enters(join.battle, join.unit.id, now);
    // A battle with one fighter adds one lonely fight. Someone who joined late is in the set too,
    // so a battle that began with one person isn't lonely if a second one came.
    std::erase_if(battles, [&](const auto& one) {
      const auto& [end, fighters] = one.second;
      if (end > now) return false;
      alone += fighters.size() == 1;
      // Four times out of five a player is back within 12 to 45 seconds. Otherwise they take a
      // break of one to ten minutes.
      for (const std::string& name : fighters)
        presses[name] = now + (random() % 5 ? between(12, 45) : between(60, 600));
      // The queue doesn't know how long battles last, so it has to be told.
      queue.Over(one.first);
      return true;
    });
  }
  return {alone / fights, waited / fights};
}

}  // namespace

TEST(Queue, FillsBothSidesEqually) {
  Queue queue(kModes, kVehicles, 1);
  // The team of three can only be balanced by the pair and the single player together, which makes
  // three people on each side.
  ASSERT_TRUE(queue.Add(Unit("team", 3), 0));
  ASSERT_TRUE(queue.Add(Unit("pair", 2), 1));
  ASSERT_TRUE(queue.Add(Unit("one", 1), 2));
  // The wait counts from the first unit, which came at 0. The one that came at 2 doesn't prolong
  // it.
  EXPECT_TRUE(queue.Step(2.9).starts.empty());
  const auto starts = queue.Step(3).starts;
  ASSERT_EQ(starts.size(), 1u);
  const auto& seats = starts[0].seats;
  ASSERT_EQ(seats.size(), 20u);
  EXPECT_EQ(PeopleOf(seats, 0), 3);
  EXPECT_EQ(PeopleOf(seats, 1), 3);
  EXPECT_EQ(VehiclesOf(seats, 0).size(), VehiclesOf(seats, 1).size());
  std::map<std::string, std::set<int>> camps;
  for (const MatchSeat& seat : seats)
    if (!seat.role.empty()) camps[seat.unit].insert(seat.camp);
  for (const auto& [unit, sides] : camps) EXPECT_EQ(sides.size(), 1u) << unit << " was split";
  EXPECT_FALSE(queue.Remove("one")) << "its battle has begun";
}

TEST(Queue, SinglePlayersGetEqualVehiclesOnBothSides) {
  // Counts how often the player gets side 0 in 19 runs. Between 4 and 15 is accepted, so a fixed
  // side would fail.
  int first = 0;
  for (std::uint32_t seed = 1; seed < 20; seed++) {
    Queue queue(kModes, kVehicles, seed);
    queue.Add(Unit("one", 1), 0);
    const auto seats = queue.Step(3).starts.at(0).seats;
    EXPECT_EQ(VehiclesOf(seats, 0), VehiclesOf(seats, 1));
    first += PeopleOf(seats, 0);
  }
  EXPECT_GT(first, 3);
  EXPECT_LT(first, 16);
}

TEST(Queue, NewcomersFightAmongThemselvesFiveASide) {
  Queue queue(kModes, kVehicles, 1);
  queue.Add(Unit("old", 1, 9), 0);
  queue.Add(Unit("new", 1, 1), 0);
  // Six don't fit on a side of five.
  EXPECT_FALSE(queue.Add(Unit("crowd", 6, 1), 0));
  auto orders = queue.Step(3);
  ASSERT_EQ(orders.starts.size(), 2u);
  // The ordinary battle has 20 seats and the one for newcomers 10. The units can't have been
  // mixed, although both came at the same time.
  EXPECT_EQ(orders.starts[0].seats.size() + orders.starts[1].seats.size(), 30u);
  queue.Add(Unit("newer", 1, 2), 10);
  orders = queue.Step(10);
  ASSERT_EQ(orders.joins.size(), 1u);
  EXPECT_EQ(orders.joins[0].battle, 2);
}

TEST(Queue, NewcomersFightOnMapsOfTheirOwn) {
  Queue queue({{.id = 1, .maps = {"Village", "Hills", "Night"}, .newcomerMaps = {"Village", "Hills"}}}, kVehicles, 1);
  std::set<std::string> seen;
  for (int i = 0; i < 30; ++i) {
    // The times lie 1000 seconds apart, so the earlier battles are too old to be joined and each
    // player starts a new one.
    queue.Add(Unit("new", 1, 1), i * 1000);
    seen.insert(queue.Step(i * 1000 + 3).starts.at(0).map);
  }
  EXPECT_EQ(seen, (std::set<std::string>{"Village", "Hills"}));
}

TEST(Queue, EachMapComesBeforeOneComesAgain) {
  Queue queue({{.id = 1, .maps = {"Village", "Hills", "Night", "Ford"}}}, kVehicles, 1);
  std::string last;
  for (int round = 0; round < 5; ++round) {
    std::set<std::string> seen;
    for (int i = 0; i < 4; ++i) {
      const int now = (round * 4 + i) * 1000;
      queue.Add(Unit("one", 1), now);
      const std::string map = queue.Step(now + 3).starts.at(0).map;
      // exchange stores the new map and returns the one before. As last outlives the rounds, this
      // also finds a map that ends one round and begins the next.
      EXPECT_NE(map, std::exchange(last, map));
      seen.insert(map);
    }
    EXPECT_EQ(seen.size(), 4u);
  }
}

TEST(Queue, LateComersTakeTheEmptierSideWhileTheBattleIsYoung) {
  Queue queue(kModes, kVehicles, 3);
  queue.Add(Unit("one", 1), 0);
  const auto start = queue.Step(3).starts.at(0);
  const int theirs = PeopleOf(start.seats, 0) ? 0 : 1;
  queue.Add(Unit("two", 1), 50);
  EXPECT_EQ(queue.Step(50).joins.at(0).camp, 1 - theirs);
  // With "two" gone, the other side has no people again, so "three" must be sent there as well.
  queue.Left(start.battle, "two-0");
  queue.Add(Unit("three", 1), 60);
  EXPECT_EQ(queue.Step(60).joins.at(0).camp, 1 - theirs);
  queue.NeedRank(start.battle, 9);
  queue.Add(Unit("low", 1, 8), 61);
  EXPECT_TRUE(queue.Step(61).joins.empty()) << "this battle isn't for low ranks";
  // Otherwise this unit would go on waiting and could take part in later steps.
  queue.Remove("low");
  queue.Add(Unit("four", 10), 70);
  EXPECT_TRUE(queue.Step(70).joins.empty()) << "no side has ten free seats";
  queue.Add(Unit("five", 1), 94);
  EXPECT_TRUE(queue.Step(94).joins.empty()) << "the battle is too old";
}

TEST(Queue, LateComersJoinTheOtherPlayersIfTheSidesDiffer) {
  Queue queue(kModes, kVehicles, 3);
  queue.Add(Unit("one", 1), 0);
  const auto start = queue.Step(3).starts.at(0);
  const int theirs = PeopleOf(start.seats, 0) ? 0 : 1;
  // The same start as in the test above, but now the late comer goes to the side that already has
  // a player, although this makes the sides less even.
  queue.NeedSide(start.battle, theirs);
  queue.Add(Unit("two", 1), 50);
  EXPECT_EQ(queue.Step(50).joins.at(0).camp, theirs);
}

TEST(Queue, TheLadderStartsWhenFullAndCantBeJoinedLater) {
  Queue queue(kModes, kVehicles, 1);
  for (const char* name : {"a", "b", "c"}) queue.Add(Unit(name, 1, 5, 2), 0);
  EXPECT_TRUE(queue.Step(19).starts.empty());
  // The fourth player fills the last seat, so the battle starts at 19 without the full wait of 20
  // seconds.
  queue.Add(Unit("d", 1, 5, 2), 19);
  EXPECT_EQ(queue.Step(19).starts.size(), 1u);
  queue.Add(Unit("e", 1, 5, 2), 20);
  EXPECT_TRUE(queue.Step(20).joins.empty());
  // Unit "e" came at 20 and couldn't join. After its own 20 seconds it gets a new battle, although
  // that isn't full.
  EXPECT_EQ(queue.Step(40).starts.size(), 1u);
}

TEST(Queue, PlayersMeetOnASmallServer) {
  // The largest share of lonely fights that is accepted for each number of people. The fewer there
  // are, the harder it is to meet.
  const struct {
    int people;
    double alone;
  } kCases[] = {{4, 0.25}, {8, 0.07}, {16, 0.02}};
  for (const auto& [people, alone] : kCases) {
    double lonely = 0, wait = 0;
    constexpr int kEvenings = 6;
    for (std::uint32_t seed = 1; seed <= kEvenings; seed++) {
      const Evening evening = Play(people, seed);
      lonely += evening.alone / kEvenings;
      wait += evening.wait / kEvenings;
    }
    std::printf("%2d people: %.1f %% fight alone, %.1f s of waiting\n", people, 100 * lonely, wait);
    EXPECT_LE(lonely, alone) << people;
    // Little more than the three seconds of mode 1, since joins into running battles take almost
    // no time.
    EXPECT_LE(wait, 3.5) << people;
  }
}
