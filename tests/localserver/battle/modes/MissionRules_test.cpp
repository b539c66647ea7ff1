/*
 * Plays missions against the game's own enemies: the convoy, the defence of a building and the
 * endless waves. The fixture Mission starts a battle whose only client is seat 1, and the tests
 * move seats, destroy them and let time pass, then judge by the messages this client was sent and
 * by the state of the seats. Positions are set by hand because the truck is driven by a client's
 * game or, when it is stuck, moved on by the battle. Steps within a test build on each other, as
 * progress, losses and received messages add up.
 */
#include "localserver/battle/Score.h"
#include "tests/localserver/battle/TestBattle.h"
#include "tests/rig/Tables.h"

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace BATTLEPROP;

namespace {

// Seats 1 and 3 are on the player's side, seats 2 and 4 are enemies. Only seat 1 has a player. Seat 5 is the truck or
// building to protect.
struct Mission : TestBattle {
  // The plan is made in a lambda that is called at once, because UseTables has to run before the
  // base class is constructed. Without a target, seat 5 is just another vehicle on the player's
  // side.
  explicit Mission(EBattleMode mode, std::vector<Place> road = {}, bool target = true)
      : TestBattle(1, 4, [&] {
          UseTables();
          BattlePlan plan{.map = {.road = std::move(road)}, .mode = mode, .seconds = 300};
          if (target) plan.target = 5;
          return plan;
        }()) {
    Begin();
  }
  // Seat 1 is named as the one who destroyed them, whoever they are.
  void Destroy(std::initializer_list<int> seats) {
    for (const int id : seats) battle->Kill(Seat(id), Seat(1));
  }
  template <class T> T Last() { return (*this)[1].Last<T>(); }
  // Counts from the start of the battle, not since the last call, so tests compare with running
  // totals.
  template <class T> int Received() { return (*this)[1].Count(T::kRecord.cmdType, T::kRecord.cmd); }
};

// 300 long in all, so its middle waypoint is a third of the way and not half.
const std::vector<Place> kRoad{{.x = 0}, {.x = 100}, {.x = 300}};

int Fulfilled(const TEscortMission& mission) {
  return int(std::ranges::count_if(mission.purpose, [](const auto& purpose) { return purpose.success; }));
}

}  // namespace

TEST(MissionRules, AConvoyDrivesWhileAPlayerIsNearAndWinsAtTheEndOfItsRoad) {
  Mission fight(EBattleMode::EBattleModePVEEscort, kRoad);
  Seat& truck = fight.Seat(5);
  truck.place = kRoad[0];
  // Both vehicles of the player's side are 500 from the truck, so that only the enemy is near it.
  fight.Seat(1).place = fight.Seat(3).place = {.x = -500};
  fight.Seat(2).place = kRoad[0];  // enemies don't escort the truck
  fight.Live(2);
  EXPECT_FALSE(fight.Last<TSM_PLAYER_STATUS>().moving);
  fight.Seat(3).place = kRoad[0];
  fight.Live(1);
  EXPECT_FALSE(fight.Last<TSM_PLAYER_STATUS>().moving) << "nobody wins by leaving it to those whom the game drives";
  fight.Seat(1).place = {.x = 10};
  fight.Live(1);
  EXPECT_TRUE(fight.Last<TSM_PLAYER_STATUS>().moving);
  // Its guard stayed at 10 and is now 140 away, so the truck stops.
  truck.place = {.x = 150};  // past the first waypoint without having come near it: the truck is still on its way there
  fight.Live(1);
  EXPECT_FALSE(fight.Last<TSM_PLAYER_STATUS>().moving);

  fight.Seat(1).place = kRoad[1];
  truck.place = kRoad[1];
  fight.Live(1);
  const std::uint32_t reached = fight.Last<TSM_PVE_PROGRESS>().progress.at(0).progress;
  EXPECT_NEAR(reached, 33, 1);
  truck.place = {.x = 80};
  fight.Live(1);
  EXPECT_EQ(fight.Last<TSM_PVE_PROGRESS>().progress.at(0).progress, reached) << "a detour takes nothing back";

  // Three hits in turn: a quarter leaves 75 % and brings no warning, a half leaves 25 % and brings
  // the one warning, an eighth leaves 12.5 % and must not bring a second.
  for (const int share : {4, 2, 8}) {
    fight.battle->Hurt(truck, fight.Seat(2), truck.maxHp / share, eDamage_Normal);
    EXPECT_EQ(fight.Received<TSM_NOTICE>(), share != 4) << "one warning below 40 %";
  }
  truck.place = kRoad[2];
  fight.Live(1);
  const auto report = fight.Last<TSM_PVE_REPORT>();
  EXPECT_TRUE(report.success);
  EXPECT_EQ(Fulfilled(report.escort.at(0)), 2) << "too much of it was lost";
  // A mission ends with TSM_PVE_REPORT instead of the report of battles between players.
  EXPECT_FALSE(fight.Received<TSM_BATTLE_REPORT>());
}

TEST(MissionRules, ATruckThatCantGetOnIsHelped) {
  Mission fight(EBattleMode::EBattleModePVEEscort, kRoad);
  Seat& truck = fight.Seat(5);
  truck.place = kRoad[0];
  fight.Seat(1).place = {.x = 500};
  // However long the truck stands without a player near it, it doesn't count as stuck.
  fight.Live(30);
  EXPECT_EQ(Distance(truck.place, kRoad[0]), 0) << "it waits for a player";
  fight.Seat(1).place = kRoad[0];
  // With the player there the waiting counts: 10 seconds are too few for help, 15 are enough.
  fight.Live(10);
  EXPECT_EQ(Distance(truck.place, kRoad[0]), 0);
  fight.Live(5);
  const float on = Distance(truck.place, kRoad[0]);
  EXPECT_TRUE(on > 15 && on < 40) << on << " m: beyond what was in its way, and near its guard";
  // The distances to both ends add up to the whole stretch only for a place on the straight line
  // between them: 20 from one end must be 80 from the other.
  EXPECT_NEAR(on + Distance(truck.place, kRoad[1]), Distance(kRoad[0], kRoad[1]), 0.1f) << "on the road";
}

TEST(MissionRules, EnemiesWaitForAConvoyInGroups) {
  Mission fight(EBattleMode::EBattleModePVEEscort, kRoad);  // four groups in all
  Seat& truck = fight.Seat(5);
  truck.place = fight.Seat(1).place = kRoad[0];
  // The first group is destroyed, but time alone doesn't bring the next one. The truck has to get
  // further along its road.
  fight.Destroy({2, 4});
  fight.Live(15);
  EXPECT_TRUE(fight.Seat(2).dead) << "the way is free for a while";
  truck.place = fight.Seat(1).place = kRoad[1];  // a third of the road
  fight.Live(1);
  EXPECT_FALSE(fight.Seat(2).dead || fight.Seat(4).dead);
  EXPECT_EQ(fight.Received<TSM_NOTICE>(), 1);
  fight.Destroy({2});
  fight.Live(10);
  EXPECT_TRUE(fight.Seat(2).dead);
  // 210 of 300 is 70 %, where the next group is due. Only seat 4 of the last one is left, and it
  // must stay as it is while seat 2 returns.
  truck.place = fight.Seat(1).place = {.x = 210};
  const int whole = fight.Seat(4).maxHp;
  fight.Live(1);
  EXPECT_FALSE(fight.Seat(2).dead);
  EXPECT_EQ(fight.Seat(4).maxHp, whole) << "it still fights";
}

TEST(MissionRules, ALostTargetNeverReturnsAndLosesTheBattle) {
  for (const EBattleMode mode : {EBattleMode::EBattleModePVEEscort, EBattleMode::EBattleModePVEDefendAthena}) {
    Mission fight(mode, kRoad);
    // An enemy destroys the target, which must end the mission in both modes instead of bringing
    // the target back.
    fight.battle->Kill(fight.Seat(5), fight.Seat(2));
    fight.Live(1);
    const auto report = fight.Last<TSM_PVE_REPORT>();
    EXPECT_FALSE(report.success);
    EXPECT_EQ(Fulfilled(report.escort.at(0)), 0);
    EXPECT_EQ(report.reports.size(), 2u) << "of the players' side, without the target";
  }
}

TEST(MissionRules, APlayerReturnsFiveTimesAndThenTheMissionIsLost) {
  Mission fight(EBattleMode::EBattleModePVEEscort, kRoad);
  fight.Seat(5).place = kRoad[0];
  // The number sent with a loss still includes the return that follows it: 5 with the first loss,
  // 1 with the fifth. The sixth says 0 and ends the mission.
  for (std::uint32_t left = 5; left > 0; --left) {
    fight.battle->Kill(fight.Seat(1), fight.Seat(2));
    EXPECT_EQ(fight.Last<TSM_DIE>().remainPVEReliveCount, left);
    EXPECT_EQ(fight.Last<TSM_DIE>().remainImmReliveCount, left) << "other games tell the player this number";
    fight.Live(10);
    EXPECT_FALSE(fight.Seat(1).dead);
  }
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  EXPECT_EQ(fight.Last<TSM_DIE>().remainPVEReliveCount, 0u);
  fight.Live(1);
  EXPECT_FALSE(fight.Last<TSM_PVE_REPORT>().success);
}

TEST(MissionRules, ALatePlayerReturnsAsOftenAsTheOthers) {
  Mission fight(EBattleMode::EBattleModePVEEscort, kRoad);
  // The vehicle is lost before its player comes. That loss mustn't be taken off his five returns,
  // so only the next one brings the number to 4.
  fight.Destroy({3});
  Seat* const late = fight.battle->Replace({.role = "late", .camp = 0, .vehicle = {.HP = 9000}});
  ASSERT_EQ(late, &fight.Seat(3));
  EXPECT_EQ(late->death.remainPVEReliveCount, 5u) << "their game shows it when they come before the vehicle returns";
  fight.Live(10);
  fight.Destroy({3});
  EXPECT_EQ(fight.Last<TSM_DIE>().remainPVEReliveCount, 4u);
  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  // The loss of the target ends the mission, so that there is a report to read. Seat 3 was lost
  // twice and seat 1 once, yet the first purpose says 1.
  fight.battle->Kill(fight.Seat(5), fight.Seat(2));
  fight.Live(1);
  EXPECT_EQ(fight.Last<TSM_PVE_REPORT>().escort.at(0).purpose.at(0).p, 1u)
      << "only losses of those to whom the limit was announced";
}

TEST(MissionRules, TheReportSaysWhatWasReached) {
  Mission fight(EBattleMode::EBattleModePVEDefendAthena);
  Seat& target = fight.Seat(5);
  // Multiplied before it is divided, as whole numbers would otherwise lose more than the last
  // digit.
  target.hp = target.maxHp * 88 / 100;
  fight.Live(100);
  // Read before the battle ends, in seconds, to compare with the second purpose. The purposes are
  // in order the losses, the time left and the target's hit points in percent.
  const int left = fight.battle->FramesLeft() / Battle::kFramesPerSecond;
  fight.battle->End(0, BATTLEPROP::EBattleWinReasonKillCount);
  const auto purposes = fight.Last<TSM_PVE_REPORT>().escort.at(0).purpose;
  EXPECT_EQ(purposes.at(0).p, 0u);
  EXPECT_NEAR(purposes.at(1).p, left, 1);
  EXPECT_NEAR(purposes.at(2).p, 88, 1);
  EXPECT_TRUE(std::ranges::all_of(purposes, &TPurposeStatus::success));
}

TEST(MissionRules, ADefenceIsWonWithTheLastWave) {
  Mission fight(EBattleMode::EBattleModePVEDefendAthena);
  const int hp = fight.Seat(2).maxHp;
  // The battle begins with wave 1, so three rounds of destroying both enemies lead to wave 4. Each
  // new wave comes between 4 and 6 seconds after the last one fell, with more hit points than the
  // first.
  for (std::uint32_t wave = 2; wave <= 4; ++wave) {
    fight.Destroy({2, 4});
    fight.Live(4);
    EXPECT_TRUE(fight.Seat(2).dead) << "there is a pause";
    fight.Live(2);
    EXPECT_FALSE(fight.Seat(2).dead);
    EXPECT_EQ(fight.Last<TSM_PVE_PROGRESS>().anthena.at(0).cur, wave);
    EXPECT_GT(fight.Seat(2).maxHp, hp);
  }
  EXPECT_FALSE(fight.battle->Over());
  fight.Destroy({2, 4});
  fight.Live(1);
  EXPECT_TRUE(fight.Last<TSM_PVE_REPORT>().success);
}

TEST(MissionRules, ADefenceIsWonWhenTheTargetStandsAtTheEnd) {
  Mission fight(EBattleMode::EBattleModePVEDefendAthena);
  // Longer than the 300 seconds of the plan, with no enemy destroyed: a target that still stands
  // is enough to win.
  fight.Live(315);
  const auto report = fight.Last<TSM_PVE_REPORT>();
  EXPECT_TRUE(report.success);
  EXPECT_EQ(Fulfilled(report.escort.at(0)), 2) << "but no time was left";
}

TEST(MissionRules, BetweenEndlessWavesAPlayerChoosesAnOfferedBuff) {
  Mission fight(EBattleMode::EBattleModeInfinite, {}, false);
  fight.Destroy({2, 4});
  // The wave is over and the next hasn't begun, which is when buffs are offered.
  fight.Live(4);
  const auto offer = fight.Last<TSM_SHOW_SCENE_BUFF_LIST>().buff_list;
  ASSERT_EQ(offer.size(), 3u);
  fight.Load(1);  // reconnects, and can still choose
  EXPECT_EQ(fight.Received<TSM_SHOW_SCENE_BUFF_LIST>(), 2);
  EXPECT_EQ(fight.Received<TSM_BATTLE_BROADCAST_CONTENT>(), 0) << "none of them was a boss";
  // A player who reconnects gets the same three buffs, not a new draw.
  EXPECT_EQ(fight.Last<TSM_SHOW_SCENE_BUFF_LIST>().buff_list, offer);
  fight.Say(1, TCM_CHOOSE_SCENE_BUFF{.buff_std_id = 1005});  // not offered
  EXPECT_FALSE(fight.Received<TSM_SYNC_SCENE_BUFF>());
  // Chosen twice, but the offer is used up by the first choice, so the buff is held once.
  for (int i = 0; i < 2; ++i) fight.Say(1, TCM_CHOOSE_SCENE_BUFF{.buff_std_id = offer[1]});
  EXPECT_EQ(fight.Last<TSM_SYNC_SCENE_BUFF>().buff_list, std::vector{offer[1]});
  fight.Load(1);
  EXPECT_EQ(fight.Received<TSM_SHOW_SCENE_BUFF_LIST>(), 2) << "nothing is left to choose";
  // Together with the 4 seconds above, 18 have passed since the wave fell, and the second one has
  // begun.
  fight.Live(14);
  EXPECT_FALSE(fight.Seat(2).dead);
  EXPECT_EQ(fight.Last<TSM_INFINITE_CHALLENGE_BEGIN>().challenge_index, 2u);

  fight.battle->Kill(fight.Seat(1), fight.Seat(2));
  fight.Live(1);
  EXPECT_FALSE(fight.battle->Over()) << "their friends fight on";
  // Seats 3 and 5 were the last on the player's side. With a wave under way nobody returns in
  // time, and the battle is over.
  for (const int friends : {3, 5}) fight.battle->Kill(fight.Seat(friends), fight.Seat(2));
  fight.Live(1);
  EXPECT_EQ(fight.Last<TSM_ENDLESS_FIGHT_REPORT>().endless_round, 2u);
  EXPECT_EQ(fight.Last<TSM_ENDLESS_FIGHT_REPORT>().role_reward.size(), 1u) << "only players are rewarded";
}

TEST(MissionRules, WhoseGameDoesNotChooseBetweenEndlessWavesGetsOneOfTheOfferedBuffs) {
  Mission fight(EBattleMode::EBattleModeInfinite, {}, false);
  fight.Destroy({2, 4});
  // The player says nothing during the whole pause, so when the next wave begins one of the three
  // is given to him.
  fight.Live(18);
  ASSERT_EQ(fight.Last<TSM_INFINITE_CHALLENGE_BEGIN>().challenge_index, 2u);
  const auto held = fight.Last<TSM_SYNC_SCENE_BUFF>().buff_list;
  ASSERT_EQ(held.size(), 1u);
  EXPECT_TRUE(std::ranges::count(fight.Last<TSM_SHOW_SCENE_BUFF_LIST>().buff_list, held[0]));
  EXPECT_EQ(fight.Seat(1).buffs.size(), 1u);
}

TEST(MissionRules, WhoBurnsOutAfterAnEndlessWaveReturnsWithTheNextOne) {
  Mission fight(EBattleMode::EBattleModeInfinite, {}, false);
  fight.Destroy({2, 4});
  fight.Live(1);
  // The whole side is lost, but during the pause, when there are no enemies left. Unlike in the
  // middle of a wave, this doesn't end the battle.
  for (const int player : {1, 3, 5}) fight.battle->Kill(fight.Seat(player), fight.Seat(2));
  fight.Live(18);
  EXPECT_FALSE(fight.battle->Over());
  EXPECT_FALSE(fight.Seat(1).dead);
  EXPECT_EQ(fight.Last<TSM_INFINITE_CHALLENGE_BEGIN>().challenge_index, 2u);
}

TEST(MissionRules, EnemiesAreNotAmongTheBestOfAMission) {
  for (const EMatchMode mode : {EMatchMode::EMatchModeInfinite, EMatchMode::EMatchModeClimbingTower}) {
    BattleResult result{.matchMode = mode};
    // The enemy comes first and has done twenty times the damage, so it would be the best if
    // PlaceBest didn't look at the camp.
    for (const std::uint32_t camp : {kEnemyCamp, kPlayersCamp}) {
      BattleResult::Of& of = result.seats.emplace_back();
      of.camp = camp;
      of.stats[EBattleStatAtkOut] = camp == kEnemyCamp ? 20000 : 1000;
      of.report.roleName = "Somebody";
    }
    PlaceBest(result);
    EXPECT_EQ(result.seats[0].report.mvp, 0u);
    EXPECT_EQ(result.seats[1].report.mvp, 1u);
  }
}
