// Whole games fight each other over good and bad connections. MORE=1 fights longer, over more kinds of connections.
#include "battle/visual/BattleEffectManager.h"
#include "core/util/Geometry.h"
#include "core/util/Random.h"
#include "engine/log.h"
#include "tests/rig/BattleRig.h"
#include "tests/rig/Distances.h"

#include <cmath>
#include <cstdlib>
#include <map>
#include <set>

namespace {

using localserver::BadNetworkOptions;

bool More() { return std::getenv("MORE"); }

// All players drive, turn and shoot at random.
Distances Fight(BattleRig& battle, double seconds, int seed = 1) {
  Distances distances;
  const auto run = [&](double time) {
    for (const double end = Clock::Now() + time; Clock::Now() < end;) {
      battle.Step();
      if (std::ranges::all_of(battle.games, [](BattleRig::Game& game) { return game.Ready(); }))
        distances.Watch(battle);
    }
  };
  Rand random{seed};
  const auto choose = [&random](int below) { return FRandom::RangedRandom(random, 0, below); };
  for (const double end = Clock::Now() + seconds; Clock::Now() < end;) {
    for (BattleRig::Game& game : battle.games) {
      if (!game.Running()) continue;
      game.Drive(choose(3) ? "w" : "s");
      if (choose(2)) game.Play(choose(2) ? "key a down" : "key d down");
      if (choose(2)) game.Play("look " + std::to_string(choose(200) - 100) + " " + std::to_string(choose(20) - 10));
      if (choose(3) == 0) game.Play("key left-button down");
    }
    run(0.4 + 0.2 * choose(4));
    for (BattleRig::Game& game : battle.games)
      if (game.Running())
        for (const char* release : {"key a up", "key d up", "key left-button up"}) game.Play(release);
    run(0.2);
  }
  return distances;
}

// Stops all vehicles and waits until no message or projectile is on its way.
void Rest(BattleRig& battle) {
  for (const char* step : {"s", "s", "s", "w"}) {  // to the lowest gear from any other, then to neutral
    for (BattleRig::Game& game : battle.games)
      if (game.Running()) game.Drive(step);
    battle.Run(0.2);
  }
  battle.Run(4);
}

void ExpectAgreement(BattleRig& battle) {
  const int vehicles = int(battle.options.players + battle.options.targets);
  for (BattleRig::Game& game : battle.games)
    for (int id = 1; id <= vehicles; ++id) {
      const engine::Vec3 here = game.Place(id), there = battle.games.front().Place(id);
      EXPECT_EQ(Distance(here, there), 0) << "vehicle " << id << " at " << here.x << ", " << here.z << " for player "
                                          << game.role << ", at " << there.x << ", " << there.z << " for the first";
    }
}

struct Lines {
  const char* name;
  std::size_t players, targets;
  std::vector<BadNetworkOptions> lines;
  double mean;  // limit for the mean distance of copies from the original, metres
};
void PrintTo(const Lines& lines, std::ostream* out) { *out << lines.name; }

struct OnlineBattle : testing::TestWithParam<Lines> {};

// All clients get the same actions, and once the vehicles have stopped, all clients have them at the same places.
TEST_P(OnlineBattle, AllAgree) {
  const Lines& lines = GetParam();
  BattleRig battle({.players = lines.players, .targets = lines.targets, .lines = lines.lines, .map = "Twinford"});
  const Distances distances = Fight(battle, More() ? 60 : 6);
  EXPECT_GT(distances.count, 50);
  EXPECT_LT(distances.sum / distances.count, lines.mean);
  Rest(battle);
  for (BattleRig::Game& game : battle.games) EXPECT_EQ(game.stream, battle.Battle().stream) << game.role;
  ExpectAgreement(battle);
  for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
}
std::vector<Lines> AllLines() {
  std::vector<Lines> all{{"Stalls", 2, 1, {{.delay = 0.1}, {.delay = 0.1, .stall = 1}}, 0.5}};
  if (More()) {
    all.push_back({"Steady", 2, 2, {}, 0.1});
    all.push_back({"OneFar", 2, 1, {{}, {.delay = 0.3}}, 0.5});
    all.push_back({"Many", 6, 2, std::vector<BadNetworkOptions>(6, {.delay = 0.08}), 0.2});
  }
  return all;
}
INSTANTIATE_TEST_SUITE_P(, OnlineBattle, testing::ValuesIn(AllLines()),
                         [](const auto& test) { return test.param.name; });

// Each tap is an order, and a game doesn't report its vehicle's place at once after an order.
TEST(OnlineSteering, OthersSeeWhoTapsQuickly) {
  constexpr const char* kTaps[] = {"key a down", "key a up", "key d down", "key d up"};
  BattleRig battle({.players = 2, .map = "Amberfell"});
  for (int gear = 0; gear < 3; ++gear) battle[0].Drive("w");
  const engine::Vec3 start = battle[0].Place(1);
  Distances distances;
  for (int step = 0; step < 160; ++step) {
    if (step % 2 == 0) battle[0].Play(kTaps[step / 2 % std::size(kTaps)]);
    battle.Step();
    distances.Watch(battle);
  }
  const engine::Vec3 place = battle[0].Place(1);
  EXPECT_GT(Distance(place, start), 50);
  EXPECT_LT(distances.worst, 2);
  EXPECT_LT(localserver::Distance(battle.Battle().Find(1)->place, {place.x, place.y, place.z}), 15);
}

// On slow lines the others get a vehicle's whole movement after an order that it doesn't contain yet.
TEST(OnlineSteering, OthersSeeWhoTapsQuicklyOnASlowLine) {
  constexpr int kAgain = 57, kTaps = 20;  // steps
  BattleRig battle({.players = 2, .lines = {{.delay = 0.15}, {.delay = 0.15}}, .map = "Amberfell"});
  Distances distances;
  for (int step = 0; step < 800; ++step) {
    const int at = step % kAgain;
    if (at < kTaps + step / kAgain % 4) battle[0].Drive(at % 2 ? "s" : "w");
    battle.Step();
    distances.Watch(battle);
  }
  EXPECT_LT(distances.worst, 6);
}

TEST(OnlineSteering, OthersSeeWhoDrivesOverHillsOnTheGround) {
  BattleRig battle({.players = 2, .lines = {{.delay = 0.1}, {.delay = 0.1}}, .map = "Amberfell"});
  for (int gear = 0; gear < 3; ++gear) battle[0].Drive("w");
  Distances distances;
  for (int step = 0; step < 400; ++step) {
    if (step % 80 == 60) battle[0].Play("key a down");
    if (step % 80 == 75) battle[0].Play("key a up");
    battle.Step();
    distances.Watch(battle);
  }
  EXPECT_EQ(distances.hops, 0);
}

// A game reports where its vehicle has come to rest, and runs this report itself.
TEST(OnlineSteering, WhoIsPutElsewhereAsTheyStopStaysThere) {
  BattleRig battle({.players = 2, .map = "Amberfell"});
  localserver::Seat& tank = *battle.Battle().Find(1);
  const localserver::Place start = tank.place;
  for (int steps = 0; steps < 20; ++steps) {
    battle[0].Drive("w");
    battle.Run(1);
    battle[0].Drive("s");
    battle.Run(0.05 * steps);
    battle.Battle().MoveTo(tank, start);
    battle.Run(0.5);
    const engine::Vec3 place = battle[0].Place(1);
    EXPECT_LT(localserver::Distance(start, {place.x, place.y, place.z}), 1) << steps << " steps after braking";
  }
}

// A client that reconnects gets the current positions, and from then on the same actions as the others.
struct Away : testing::TestWithParam<bool> {};
TEST_P(Away, ComesBackAndAgrees) {
  const bool killed = GetParam();
  BattleRig battle({.players = 2, .targets = 1});
  BattleRig::Game& game = battle[1];
  Fight(battle, 2);
  if (killed)
    game.Kill();
  else
    game.Unplug();
  Fight(battle, 2, 2);
  battle.Battle().Flag(*battle.Battle().Find(1), BATTLEPROP::eFlag_Cannt_Fire, true);
  constexpr int kFaster = 1006;  // StdScienceBuff
  battle.Battle().Buff(*battle.Battle().Find(1), kFaster, 60 * localserver::Battle::kFramesPerSecond);
  if (killed)
    game.Start();
  else
    game.Return();
  const double called = Clock::Now();
  ASSERT_TRUE(battle.Until([&] { return game.Ready() && battle.Battle().SeatOf(game.role)->Present(); }));
  EXPECT_LT(Clock::Now() - called, 10);
  battle.Run(2);
  const auto turret = [](BattleRig::Game& here, int id) {
    return here.In(
        [id] { return GameArenaManager::Manager()->GetVehicle(id)->GetFrameLogicOwnerParamF(FrameParam::HeadRotH); });
  };
  for (const int id : {1, 2})
    EXPECT_NEAR(GameUtil::DeltaAngle(turret(battle[0], id), turret(game, id)), 0, 3) << "the turret of " << id;
  EXPECT_FALSE(game.In([] { return GameArenaManager::Manager()->GetVehicle(1)->CanFire; }));
  EXPECT_TRUE(game.In([] {
    return GameArenaManager::Manager()->GetVehicle(1)->EffectManager().FindEffect(kFaster) != nullptr;
  })) << "an effect that began while they were away";
  battle.Battle().Flag(*battle.Battle().Find(1), BATTLEPROP::eFlag_Cannt_Fire, false);
  Fight(battle, 1, 3);  // what is still on its way when they return is only counted by one of them
  Rest(battle);
  const std::uint64_t missed = battle[0].stream - game.stream;
  Fight(battle, 2, 4);
  Rest(battle);
  EXPECT_EQ(battle[0].stream - game.stream, missed);
  ExpectAgreement(battle);
}
// A vehicle that is destroyed at full speed slides on; all clients have the wreck and its turret at the same place.
TEST(Wrecks, LieAtTheSamePlaceForAll) {
  BattleRig battle({.players = 2, .lines = {{.delay = 0.05}, {.delay = 0.15}}});
  for (int i = 0; i < 2; ++i)
    for (BattleRig::Game& game : battle.games) game.Drive("w");
  battle.Run(4);
  const engine::Vec3 died = battle[0].Place(1);
  localserver::Battle& server = battle.Battle();
  server.Hurt(*server.Find(1), *server.Find(2), 100000, PROTO_ARENA_LOGIC::eDamage_Normal);
  ASSERT_TRUE(battle.Until([&] { return !battle[0].Alive(1) && !battle[1].Alive(1); }));
  battle.Run(2.5);
  const engine::Vec3 rest = battle[0].Place(1);
  EXPECT_GT(GameUtil::DistanceWithoutY(died, rest), 1);
  EXPECT_EQ(Distance(rest, battle[1].Place(1)), 0);
  const auto turret = [](BattleRig::Game& game) {
    return game.In(
        [] { return GameArenaManager::Manager()->GetVehicle(1)->GetVehicleVisual()->Parts().head->Position(); });
  };
  EXPECT_GT(GameUtil::DistanceWithoutY(turret(battle[0]), rest), 2);
  EXPECT_LT(Distance(turret(battle[0]), turret(battle[1])), 0.5);
  for (const auto& [why, count] : server.Refusals()) ADD_FAILURE() << why << ": " << count;
}

// Two clients control four computer opponents; then one is killed, and the other has to control them all.
TEST(OnlineOpponents, FightOnWithoutTheClientThatDroveThem) {
  BattleRig battle({.players = 2, .targets = 4, .fight = true});
  std::set<int> shoot;
  battle.Battle().On(
      [&](localserver::Seat&, const PROTO_ARENA_LOGIC::TCM_AI_BULLET_FIRE& shot) { shoot.insert(shot.remoteID); });
  // Each opponent drives or shoots, and at least one shoots.
  const auto fights = [&] {
    std::map<int, localserver::Place> from;
    for (int id = 3; id <= 6; ++id) from[id] = battle.Battle().Find(id)->place;
    std::set<int> busy;
    shoot.clear();
    return battle.Until([&] {
      for (const auto& [id, place] : from)
        if (shoot.contains(id) || Distance(place, battle.Battle().Find(id)->place) > 2) busy.insert(id);
      return busy.size() == from.size() && !shoot.empty();
    });
  };
  EXPECT_TRUE(fights());
  for (int id = 3; id <= 6; ++id) {
    const engine::Vec3 here = battle[0].Place(id), there = battle[1].Place(id);
    EXPECT_LT(Distance(here, there), 5) << id << " is at " << here.x << ", " << here.z << " and at " << there.x << ", "
                                        << there.z;
  }
  battle[0].Kill();
  battle.Run(1);
  EXPECT_TRUE(fights());
  for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
}

// Other games don't find ways for computer players: the server leads these along paths.
TEST(OnlineOpponents, AreAtOnePlaceForTheServerAndAllGamesThatFollowItsPaths) {
  constexpr float kMoved = 30, kApart = 3;  // metres; a game may be some frames behind
  BattleRig battle({.players = 2, .targets = 4, .fight = true});
  for (localserver::Seat& seat : battle.Battle().Seats()) seat.connection.steers = false;
  float driven = 0;
  std::map<int, localserver::Place> before;
  for (int second = 0; second < 30; ++second) {
    battle.Run(1);
    for (int id = 3; id <= 6; ++id) {
      const localserver::Seat& seat = *battle.Battle().Find(id);
      if (before.contains(id) && !seat.dead) driven += Distance(before[id], seat.place);
      before[id] = seat.place;
      if (seat.dead || second < 5) continue;  // until then, they finish what they did before
      for (BattleRig::Game& game : battle.games) {
        const engine::Vec3 at = game.Place(id);
        EXPECT_LT(std::hypot(at.x - seat.place.x, at.z - seat.place.z), kApart)
            << "vehicle " << id << " for player " << game.role << " after " << second << " s";
      }
    }
  }
  EXPECT_GT(driven, kMoved);
  for (const auto& [why, count] : battle.Battle().Refusals()) ADD_FAILURE() << why << ": " << count;
}

INSTANTIATE_TEST_SUITE_P(, Away, testing::Bool(), [](const auto& test) { return test.param ? "Killed" : "Unplugged"; });

// A spectator joins a running battle and sees all vehicles where they are.
TEST(Watching, AFriendSeesTheBattle) {
  BattleRig battle({.players = 2, .targets = 1});
  Fight(battle, 2);
  BattleRig::Game& watcher = battle.Watch(1);
  ASSERT_TRUE(battle.Until([&] { return watcher.Ready(); }));
  int doubts = 0;
  const Callback<void(engine::LogLevel, const std::string&)> hook(
      [&doubts](engine::LogLevel, const std::string& text) { doubts += text.find("by other orders") != text.npos; });
  engine::onLog += hook;
  battle.Run(1);
  doubts = 0;
  Fight(battle, 3, 2);
  Rest(battle);
  engine::onLog -= hook;
  EXPECT_EQ(doubts, 0) << "the copies follow other orders than the vehicles";
  for (int id = 1; id <= 3; ++id) EXPECT_EQ(Distance(watcher.Place(id), battle[0].Place(id)), 0) << "vehicle " << id;
  watcher.In([] { EXPECT_EQ(GameArenaManager::Manager()->GetLocalVehicle()->GetVehicleID(), 2); });
  EXPECT_TRUE(battle[0].Ready() && battle[1].Ready());
}

}  // namespace
