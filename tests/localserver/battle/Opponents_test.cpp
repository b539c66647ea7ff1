/*
 * Checks how computer-controlled vehicles are made for a battle, and which client steers them
 * while it runs. One group of tests works on a bare BattlePlan: TenAgainstTen makes twenty seats,
 * MakeOpponents fills those without a role, and the tests compare vehicles before and after. The
 * other group runs a Driven battle of two players, where Enter must come first and DriverOf then
 * reads from the received messages who controls a vehicle. Orders go in through Say, time passes
 * through Run or Live, and the tests count what the server relays or refuses.
 */
#include "localserver/battle/Opponents.h"

#include "localserver/battle/VehicleOf.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/WeaponValues.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

#include <set>
#include <utility>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;

namespace {

// Camps alternate by index, so even seats are on the side of seat 0, the only one with a role:
// seat 2 is a friend, seat 3 an enemy. Seat 18 alone has another vehicle, which ResemblePlayers
// relies on.
BattlePlan TenAgainstTen() {
  UseTables();
  BattlePlan plan;
  for (std::uint32_t i = 0; i < 20; ++i)
    plan.seats.push_back({.role = i == 0 ? "me" : "", .camp = i % 2, .vehicle = VehicleOf(i == 18 ? 110030 : 110024)});
  return plan;
}

// A larger factor means a wider scatter, so a higher result stands for worse aim. Only the first
// weapon counts, and the vehicle must have one, as front() of an empty list is undefined.
float SpreadOf(const SeatPlan& seat) {
  const WeaponValues gun = ValuesOf(seat.vehicle.StdVehicleID, seat.vehicle.weapons.front());
  return gun.CollimationFireScaleMax;
}

// A battle of two players with four opponents.
struct Driven : TestBattle {
  Driven() : TestBattle(2, 4, {}) {
    UseTables();
    for (int id = 3; id <= 6; ++id) {
      // Replaces the whole vehicle, so the graph has to be set after it.
      Seat(id).vehicle = VehicleOf(110024);
      Seat(id).vehicle.AIkismit = "attack";
    }
  }
  // Both clients load before either reports that it is ready. Tests that change camps or graphs do
  // so before this call, so that the first choice of drivers takes them into account.
  void Enter() {
    for (const int id : {1, 2}) Load(id);
    for (const int id : {1, 2}) Say(id, MessageObject::New(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE));
  }
  // The player whose client controls the opponent; 0: none, -1: both.
  int DriverOf(int id) {
    // Replays what each client has received: the last TSM_NEW_REMOTE_PLAYER about the vehicle
    // decides, and a graph in it means that this client steers. Tests must therefore not call
    // Forget before they ask.
    int driver = 0;
    for (const int player : {1, 2}) {
      bool drives = false;
      for (const MessageObject& message : (*this)[player].received)
        if (const auto known = message.Rec<TSM_NEW_REMOTE_PLAYER>(); known && int(known->vehicle->RemoteID) == id)
          drives = !known->vehicle->AIkismit.empty();
      // A client that has left keeps its old messages, so a seat that isn't present doesn't count.
      // If client 1 drives and client 2 claims the same vehicle, the result turns from 1 into -1.
      if (drives && Seat(player).Present()) driver = driver ? -1 : player;
    }
    return driver;
  }
  // Builds the order without sending it, so that a test can also let the wrong client say it.
  TCM_AI_VEHICLE_PATH_MOVE GoTo(int id, float x) {
    TCM_AI_VEHICLE_PATH_MOVE request{.remoteId = std::uint32_t(id)};
    request.posList.push_back({.x = x, .y = 1, .z = 2});
    return request;
  }
};

}  // namespace

TEST(Opponents, DontHaveTheNamesOfPlayers) {
  BattlePlan plan = TenAgainstTen();
  std::mt19937 random(1);
  MakeOpponents(plan, 5, random);
  // Two generated names are treated as if players had them already, so the renaming has something
  // to do.
  const std::set<std::string> players{plan.seats[3].vehicle.PlayerName, plan.seats[8].vehicle.PlayerName};
  // This name isn't taken, and must come through the renaming unchanged.
  const std::string other = plan.seats[4].vehicle.PlayerName;
  RenameOpponents(plan, random, [&players](const std::string& name) { return players.contains(name); });
  std::set<std::string> names;
  for (const SeatPlan& seat : plan.seats) {
    names.insert(seat.vehicle.PlayerName);
    EXPECT_NE(seat.role.empty(), seat.player.Country == 0) << "like players, they have a flag";
  }
  // New names mustn't collide with those that the other seats keep, nor with each other.
  EXPECT_EQ(names.size(), plan.seats.size());
  for (const std::string& player : players) EXPECT_FALSE(names.contains(player));
  EXPECT_EQ(plan.seats[4].vehicle.PlayerName, other);
}

// Opponents get half of the players' average upgrades: half of the hit points and damage, of the other values, and of
// the levels of passive skills.
TEST(Opponents, GrowHalfAsFarAsThePlayers) {
  BattlePlan plan = TenAgainstTen();
  // A second player without upgrades pulls the average down: seat 0 counts as 1.2 and this one as
  // 1.0, which makes 1.1.
  plan.seats[1].role = "newcomer";
  // A copy, since MakeOpponents changes seat 2 and the ratio below needs its state from before.
  const VehicleInfo bare = plan.seats[2].vehicle;
  VehicleInfo& grown = plan.seats[0].vehicle;
  const auto prop = [](VehicleInfo& of, std::uint32_t id) -> auto& {
    // Gives a reference into the list, for reading and for writing. The id must be present,
    // because the end of the list isn't checked for.
    return std::ranges::find(of.props, id, &TProp::prop_id)->prop_value;
  };
  constexpr std::uint32_t kLiner = 13001;
  grown.HP = grown.HP * 144 / 100;  // 1.44 times the hit points are as good as 1.2 times hit points and damage
  prop(grown, VehicleProp::Speed) = prop(grown, VehicleProp::Speed) * 108 / 100;
  for (int i : {0, 1})
    plan.seats[std::size_t(i)].vehicle.skills.push_back({.instID = 201, .stdID = kLiner, .level = 3, .type = 3});
  std::mt19937 random(1);
  MakeOpponents(plan, 3, random);
  VehicleInfo& opponent = plan.seats[2].vehicle;
  // The players' average is 1.1, a growth of 0.1, of which opponents get half: 1.05.
  EXPECT_NEAR(float(opponent.HP) / float(bare.HP), 1.05, 0.001);
  // The speeds 1.08 and 1 average 1.04, and half of that growth gives 1.02. Seat 1 serves as the
  // measure because it is a player's, with its original speed.
  EXPECT_NEAR(float(prop(opponent, VehicleProp::Speed)) / float(prop(plan.seats[1].vehicle, VehicleProp::Speed)), 1.02,
              0.001);
  EXPECT_EQ(prop(opponent, VehicleProp::Sight), prop(plan.seats[1].vehicle, VehicleProp::Sight));
  const auto liner = std::ranges::find(opponent.skills, kLiner, &TSkill::stdID);
  ASSERT_NE(liner, opponent.skills.end());
  // Both players have level 3, so half of the average is 1.5, and the fraction is dropped.
  EXPECT_EQ(liner->level, 1u);
}

TEST(Opponents, GrowHalfAsFarAsThePlayersInTheBattle) {
  const auto strengthOf = [](float times) {
    BattlePlan plan = TenAgainstTen();
    VehicleInfo& own = plan.seats.front().vehicle;
    // Changes all entries with the id, in case a weapon lists one more than once.
    const auto raise = [times](auto& props, std::uint32_t id) {
      for (auto& prop : props)
        if (prop.prop_id == id) prop.prop_value = std::int32_t(float(prop.prop_value) * times);
    };
    own.HP = std::uint32_t(float(own.HP) * times);
    for (auto& weapon : own.weapons) {
      raise(weapon.props, 501);
      raise(weapon.props, 701);
    }
    std::mt19937 random(1);
    MakeOpponents(plan, 5, random);
    // The last seat, 19, is an enemy in the common vehicle, so the growth reaches the other side
    // too.
    return StrengthOf(plan.seats.back().vehicle);
  };
  // Hit points and the two weapon values grow by 30 %, and half of that is 1.15. The tolerance
  // leaves room for the fractions that the conversions to integers cut off.
  EXPECT_NEAR(strengthOf(1.3f) / strengthOf(1), 1.15, 0.02);
  // Half of the way to 0.8 would be 0.9, but the growth stops at zero.
  EXPECT_FLOAT_EQ(strengthOf(0.8f), strengthOf(1)) << "never weaker than a new vehicle";
}

TEST(Opponents, ResemblePlayers) {
  BattlePlan plan = TenAgainstTen();
  std::mt19937 random(1);
  MakeOpponents(plan, 2, random);
  EXPECT_TRUE(plan.seats[0].vehicle.AIkismit.empty());
  std::set<std::string> names;
  std::map<std::string, int> graphs[2];
  // Leaves out the player's seat, so nine opponents remain on camp 0 and ten on camp 1.
  for (const SeatPlan& seat : std::span(plan.seats).subspan(1)) {
    names.insert(seat.vehicle.PlayerName);
    ++graphs[seat.camp][seat.vehicle.AIkismit];
  }
  EXPECT_EQ(names.size(), 19u);
  // A graph that nobody has reads as 0 through the map's operator[], so a side without a hunter
  // fails the check as well.
  for (auto& side : graphs) {
    EXPECT_EQ(side["hunt"], 1);  // only one opponent hunts the player
    EXPECT_GE(side["attack"], 4);
  }
  EXPECT_EQ(plan.seats[18].vehicle.AIkismit, "flank");  // a scout car
}

// New players' enemies miss more often than their friends, unless there are players on both sides: data/server/aim.tsv.
TEST(Opponents, AimWorseAtNewPlayers) {
  // Returns both spreads as multiples of an unchanged gun, so 1 would be the aim of the vehicle as
  // it comes from VehicleOf.
  const auto spreads = [](int rank, bool bothSides) {  // of a friend, and of an enemy
    BattlePlan plan = TenAgainstTen();
    // Has to be read before MakeOpponents, which may widen the scatter of seat 1 too.
    const float own = SpreadOf(plan.seats[1]);
    if (bothSides) plan.seats[1].role = "another";
    std::mt19937 random(1);
    const auto together = MakeOpponents(plan, rank, random);
    // The result has a value exactly when the two sides aim differently.
    EXPECT_EQ(together.has_value(), SpreadOf(plan.seats[2]) != SpreadOf(plan.seats[3]));
    return std::pair(SpreadOf(plan.seats[2]) / own, SpreadOf(plan.seats[3]) / own);
  };
  const auto [beside, against] = spreads(1, false);
  EXPECT_GT(beside, 1) << "they don't aim as well as players could";
  EXPECT_GT(against, beside);
  // With a player on each side, neither side's opponents may be worse than the other's.
  const auto [one, other] = spreads(1, true);
  EXPECT_FLOAT_EQ(one, other);
  // At rank 20 the handicap of the enemies is gone: they aim like the friends, and better than
  // those that a beginner meets.
  const auto [veteransFriend, veteransEnemy] = spreads(20, false);
  EXPECT_FLOAT_EQ(veteransFriend, veteransEnemy);
  EXPECT_LT(veteransEnemy, against);
}

TEST(Opponents, OneClientDrivesEachAndOthersTakeOver) {
  Driven test;
  test.Enter();
  std::map<int, int> count;
  for (int id = 3; id <= 6; ++id) ++count[test.DriverOf(id)];
  // A vehicle without a driver or with two would add the key 0 or -1, and so fail this comparison
  // too.
  EXPECT_EQ(count, (std::map<int, int>{{1, 2}, {2, 2}}));
  const auto list = test[1].Last<SCRegistAICollide>();
  // The list that a client gets may only name vehicles that it controls itself.
  for (const int id : list.aiGUIDList) EXPECT_EQ(test.DriverOf(id), 1);

  test.Run(2);
  test.battle->Leave(test.Seat(1), test[1]);
  for (int id = 3; id <= 6; ++id) EXPECT_EQ(test.DriverOf(id), 2);
  EXPECT_EQ(test[2].Last<SCRegistAICollide>().aiCount, 5);  // includes the vehicle that its player has left

  test.Load(1);  // reconnects, and controls some of them again
  // A returning client reports with this message instead of CM_FRAME_PREPARE, and by then the
  // vehicles have been shared out again.
  test.Say(1, MessageObject::New(CMD_TYPE_ARENA_LOGIC, CM_LOCKSTEP_RESTORE_READY));
  count.clear();
  for (int id = 3; id <= 6; ++id) ++count[test.DriverOf(id)];
  EXPECT_EQ(count, (std::map<int, int>{{1, 2}, {2, 2}}));

  // Orders that the other client sent before it knew of the change aren't refused.
  for (int id = 3; id <= 6; ++id) test.Say(2, test.GoTo(id, 50));
  EXPECT_TRUE(test.battle->Refusals().empty());
  // More time than the server tolerates orders from the former driver.
  test.Live(11);
  for (int id = 3; id <= 6; ++id) test.Say(2, test.GoTo(id, 50));
  // Two of the four vehicles now belong to client 1, so two orders are wrong, yet there is one
  // entry: the list doesn't hold an entry per order.
  EXPECT_EQ(test.battle->Refusals().size(), 1u);
}

// An enemy's game could let them stand still.
TEST(Opponents, AreDrivenByGamesOfTheirSide) {
  for (const bool steers : {true, false}) {
    Driven test;
    test.steers = steers;
    // Three opponents on the side of player 1 and one on the other: an even split of two each
    // would break the rule.
    for (const int id : {3, 4, 5}) test.Seat(id).camp = 0;
    test.Enter();
    for (const int id : {3, 4, 5}) EXPECT_EQ(test.DriverOf(id), 1) << id;
    EXPECT_EQ(test.DriverOf(6), 2);
    test.battle->Leave(test.Seat(1), test[1]);
    // Without a client on its own side, a vehicle goes to the enemy's rather than to nobody.
    EXPECT_EQ(test.DriverOf(3), 2) << "nobody else is there";
  }
}

TEST(Opponents, TakeOverVehiclesOfPlayersWhoHaveLeftForGood) {
  Driven test;
  test.Enter();
  test.Run(2);
  test.battle->Leave(test.Seat(1), test[1]);
  EXPECT_EQ(test.DriverOf(1), 0);  // the player may return
  // Makes the departure final, and with it the vehicle becomes one that the remaining client
  // steers.
  test.battle->Dismiss(test.Seat(1));
  EXPECT_EQ(test.DriverOf(1), 2);
}

// Other games run the AI graph that a vehicle has when it appears, and no later one.
TEST(Opponents, AppearInOtherGamesWithTheirGraph) {
  Driven test;
  test.steers = false;
  test.Enter();
  test.Run(2);
  for (int id = 3; id <= 6; ++id) EXPECT_GT(test.DriverOf(id), 0) << id;
  test.battle->Leave(test.Seat(1), test[1]);
  test.battle->Dismiss(test.Seat(1));
  // Mirrors which vehicles exist in client 2's game. To hand one over, the server must remove it
  // before it announces it again with a graph; otherwise insert finds the id still there.
  std::set<std::uint32_t> there;
  for (const MessageObject& message : test[2].received) {
    if (const auto gone = message.Rec<TSM_REMOVE_PLAYER>()) there.erase(gone->RemoteID);
    if (const auto known = message.Rec<TSM_NEW_REMOTE_PLAYER>())
      EXPECT_TRUE(there.insert(known->vehicle->RemoteID).second) << known->vehicle->RemoteID << " is there already";
  }
  for (const int id : {1, 3, 4, 5, 6}) EXPECT_EQ(test.DriverOf(id), 2) << id;
}

TEST(Opponents, OnlyTheControllingClientGetsTheirPath) {
  Driven test;
  test.Enter();
  // Takes a vehicle of client 1, whichever of the two that is.
  const int id = test.DriverOf(3) == 1 ? 3 : 4;
  test.Run(1.1);
  // Must come after DriverOf, which needs the old messages, and lets the counts below begin at
  // zero.
  test.Forget();
  test.Say(1, test.GoTo(id, 50));
  const auto path = test[1].Last<SCPathMoveAction>();
  EXPECT_EQ(path.baseInfo->player_guid, id);
  EXPECT_EQ(path.particulData->initOpList->oplist.front().DestPos->x, 50);
  EXPECT_TRUE(test[2].received.empty());
  test.Say(1, test.GoTo(id, 60));  // too soon for another destination
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_PATH_MOVE), 1);

  test.Say(2, test.GoTo(id, 50));
  test.Say(1, test.GoTo(1, 50));
  test.Say(1, test.GoTo(id, 1e9f));
  test.Say(1, TCM_AI_SKILLCAST_ACTION{.remoteID = id, .skillid = 77, .targetpos = {}});
  // One for another client's vehicle, one for the player's own, one for a destination out of all
  // bounds and one for an unknown skill. The order that came too soon isn't among them: it is
  // dropped without a refusal.
  EXPECT_EQ(test.battle->Refusals().size(), 4u);

  test.Run(1);
  test.Forget();
  TCM_AI_SKILLCAST_ACTION cast{.remoteID = id, .skillid = 1, .targetid = -1};
  cast.targetpos.Make() = {.x = 5};
  // Twenty requests within two seconds, far more than the gun can fire.
  for (int i = 0; i < 20; ++i) {
    test.Say(1, cast);
    test.Run(0.1);
  }
  // Unlike paths, shots reach both clients.
  for (const int player : {1, 2}) {
    EXPECT_GE(test[player].Count(CMD_TYPE_ARENA_ACTION, SM_SKILLCAST_ACTION), 1);
    EXPECT_LE(test[player].Count(CMD_TYPE_ARENA_ACTION, SM_SKILLCAST_ACTION), 2);  // the gun has to reload
  }
}

// As players who press a key.
TEST(Opponents, ArePutBackIfTheyAreStuck) {
  constexpr float kStuckAt = 40;
  Driven test;
  test.Enter();
  const int id = test.DriverOf(3) == 1 ? 3 : 4;
  test.Run(1.1);
  test.Seat(id).place.x = kStuckAt;
  // Repeats the same destination once a second while the vehicle stays where it is. The calls add
  // up: the second one continues after the 18 seconds of the first.
  const auto tries = [&](int seconds) {
    for (int i = 0; i < seconds; ++i) {
      test.Say(1, test.GoTo(id, 50));
      test.Live(1);
    }
    return test.Seat(id).place.x;
  };
  EXPECT_EQ(tries(18), kStuckAt);
  // Somewhere between 18 and 23 seconds of vain orders, the server moves the vehicle.
  EXPECT_NE(tries(5), kStuckAt);
}

// A modified game could lead a base away from its attackers, or the vehicle of a player who has lost the connection.
TEST(Opponents, DontDriveWhatHasToStand) {
  for (const char* graph : {"stand", ""}) {
    Driven test;
    test.steers = false;
    test.Seat(3).vehicle.AIkismit = graph;
    test.Enter();
    test.Run(1.1);
    const Place there = test.Seat(3).place;
    // Thirty seconds are more than the 23 after which ArePutBackIfTheyAreStuck expects a move.
    for (int i = 0; i < 30; ++i) {  // as often as vehicles that are stuck and have to be moved
      test.Say(1, test.GoTo(3, 50));
      test.Live(1);
    }
    EXPECT_EQ(Distance(test.Seat(3).place, there), 0) << graph;
    // The orders are ignored and not refused, so an honest client isn't blamed for them.
    EXPECT_TRUE(test.battle->Refusals().empty());
  }
}

// On a bad connection, the controlling client asks for more shots before it knows that the last round has been fired.
// The server must not relay them: players would see shells that do no damage.
TEST(Opponents, FireNoMoreRoundsThanTheyHave) {
  constexpr int kRounds = 8;
  Driven test;
  test.Enter();
  const int id = test.DriverOf(3) == 1 ? 3 : 4;
  // Changed after Enter, as the driver has to be known first. The new vehicle has no graph of its
  // own here, so it is set again.
  test.Seat(id).vehicle = localserver::VehicleOf(110030);
  test.Seat(id).vehicle.AIkismit = "attack";
  test.Run(1.1);
  test.Forget();
  TCM_AI_SKILLCAST_ACTION cast{.remoteID = id, .skillid = 1, .targetid = -1};
  cast.targetpos.Make() = {.x = 5};
  // Eleven requests, of which the first eight find a round and the last three don't.
  for (int i = 0; i < kRounds + 3; ++i) {
    test.Say(1, cast);
    test.Run(0.6);
  }
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SKILLCAST_ACTION), kRounds);
  test.Live(5);
  test.Say(1, cast);
  // After five more seconds a round is loaded. The count goes on from before, so one more shot
  // makes nine.
  EXPECT_EQ(test[1].Count(CMD_TYPE_ARENA_ACTION, SM_SKILLCAST_ACTION), kRounds + 1);
}

// Their guns scatter, but a modified game could let each shell of its friends hit.
TEST(Opponents, MissAsOftenAsTheirGunsDo) {
  constexpr std::uint32_t kFriend = 3, kEnemy = 4, kShells = 40;
  constexpr int kScatter = 8000;  // thousandths of a degree
  Driven test;
  auto& props = test.Seat(kFriend).vehicle.weapons.front().props;
  // In front of the gun's own values, so that a search for the first match finds these.
  for (const std::uint32_t scatter : WeaponProp::CircleByFiring)
    props.insert(props.begin(), {.prop_id = scatter, .prop_value = kScatter});
  test.Seat(kEnemy).vehicle.weapons.clear();  // no armour plates
  // Enough that forty shells can't destroy the target, which would end the counting early.
  test.Seat(kEnemy).hp = test.Seat(kEnemy).maxHp = 10'000'000;
  std::uint32_t hits = 0;
  test.battle->OnHarmed([&](const Damage& damage) { hits += damage.points > 0; });
  test.Enter();
  test.Run(1.1);
  // For each shell the client sends a cast, the firing and a hit on the enemy's exact place, so it
  // claims forty hits out of forty.
  for (std::uint32_t shell = 1; shell <= kShells; ++shell) {
    const Place at = test.Seat(kEnemy).place;
    // The client's clock moves on by 10000 per shell, while two and eight seconds pass in the
    // battle.
    const std::uint32_t tick = shell * 10000;
    TCM_AI_SKILLCAST_ACTION cast{
        .remoteID = kFriend, .skillid = 1, .targetid = kEnemy, .bHit = true, .timestamp = float(tick)};
    cast.targetpos.Make() = {.x = at.x, .y = at.y, .z = at.z};
    test.Say(1, cast);
    TCM_AI_BULLET_FIRE fire{.remoteID = kFriend};
    fire.bulletFire.Make() = {
        .weaponSlotIndex = 1, .gameturnID = test.battle->Frame(), .clientTick = tick, .bulletID = shell};
    test.Say(1, fire);
    test.Live(2);
    TCM_AI_BULLET_HIT hit{.remoteID = kFriend};
    auto& what = hit.bulletHit.Make();
    what = {.bulletID = shell, .gameturnID = test.battle->Frame(), .bulletOwnerID = kFriend};
    what.hitPos = cast.targetpos;
    what.HitInfo = {{.HitRemoteID = kEnemy}};
    test.Say(1, hit);
    test.Live(8);
  }
  // Between 9 and 19 of the forty claimed hits may do damage: the server's own scatter decides,
  // but it mustn't refuse them all either.
  EXPECT_GT(hits, kShells / 5);
  EXPECT_LT(hits, kShells / 2);
}
