/*
 * Tests how battles and other events move tasks forward, and how a TaskBook pays for finished
 * ones. The tests put tasks into a shared list that the book reads, then report battles or events
 * to TaskCounts. A follower registered in SetUp gathers the ids of the tasks that moved, while
 * progress and status are asked of the book. Rewards depend on the task's id, so an amount of
 * silver tells which tasks were paid.
 */
#include "localserver/activities/TaskCounts.h"

#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_SOLDER.h"
#include "rules/activities/TaskConditions.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

namespace task_counts_test {

using namespace localserver;
using namespace PROTO_TASKCOND;
using namespace BATTLEPROP;

// Rows of StdTaskComplete.
enum Condition {
  kEightKills = 1,
  kSixAtOnce = 210,
  kEightWins = 304,
  kTwoTogether = 1164,  // two battles of the guild war, reported with the parameter 4
  kRank3 = 901,
  kOneFriend = 5222
};

// OpenTasks copies this list at each call, so a test can add tasks or change a period halfway
// through. It outlives a single test, which is why SetUp clears it.
std::vector<TaskBook::Task> open;  // tasks of the tests' TaskBook
std::vector<TaskBook::Task> OpenTasks(const Player&) { return open; }
// Task 1 pays 100 and task 2 pays 200, so taking both gives 300.
Items RewardOfTask(const Player&, std::uint32_t id) { return {{kSilver, 100 * id}}; }
constexpr TaskBook kBook{"test", OpenTasks, RewardOfTask};

// SetUp must register the follower on the new world before a test reports anything, or the moves
// would be missed.
struct TaskCountsTest : KeptWorld {
  std::vector<std::uint32_t> moved;

  void SetUp() override {
    KeptWorld::SetUp();
    open.clear();
    Follow();
  }
  void Follow() {
    // The callback ignores which player moved, so a change that concerns two players adds the same
    // id twice. Ids pile up in the order of the events until Moved takes them.
    world->lobby.Part<TaskCounts>().Follow(
        kBook, [this](Player&, const auto& tasks, auto*) { moved.insert(moved.end(), tasks.begin(), tasks.end()); });
  }
  // Reading empties the list, so each check sees only what has moved since the one before.
  std::vector<std::uint32_t> Moved() { return std::exchange(moved, {}); }
  // Reports a won battle with one seat, hers. The five orders by default are enough to count as
  // having fought; tests of idle players lower them.
  void Fight(std::uint32_t kills, EMatchMode mode = EMatchMode::EMatchModeNormal, std::uint32_t vehicle = 110024,
             int orders = 5, std::uint32_t shots = 0) {
    BattleResult result{.matchMode = mode, .winner = 0};
    result.seats.push_back(
        {.role = Her().Uid(), .stats = {{EBattleStatAtkKill, kills}, {EBattleStatAtkCount, shots}}, .orders = orders});
    result.seats.back().report.stdVehicleID = vehicle;
    world->lobby.Do("a battle", [&] { world->lobby.Part<TaskCounts>().Count(result); });
  }
  // The total since the player began, whatever tasks are open; Reached instead gives a task's own
  // progress, and only for its first condition.
  std::int64_t Ever(int condition) {
    return world->lobby.Part<TaskCounts>().Ever(Her(), *GetMetaData<StdTaskComplete>(condition));
  }
  std::int64_t Reached(std::size_t task) { return kBook.Reached(Her(), open[task], open[task].conditions[0]); }
  // Claims the reward of a task, and returns its silver; empty if the request was refused.
  std::optional<std::int64_t> Take(std::uint32_t id) {
    // The difference leaves out silver she already had. Only Refused becomes an empty result;
    // another exception fails the test.
    const std::int64_t before = Her().Count(kSilver);
    try {
      kBook.Take(Her(), id);
    } catch (const Refused&) {
      return std::nullopt;
    }
    return Her().Count(kSilver) - before;
  }
};

using Ids = std::vector<std::uint32_t>;

TEST_F(TaskCountsTest, WhoShootsWithoutDrivingHasFought) {
  open = {{.id = 1, .conditions = {kEightKills}}};
  constexpr auto kMode = EMatchMode::EMatchModeNormal;
  Fight(2, kMode, 110024, 0, 4);  // artillery may stay where it is
  EXPECT_EQ(Reached(0), 2);
  Fight(2, kMode, 110024, 1, 0);  // one key press isn't enough, as for the battle's reward
  EXPECT_EQ(Reached(0), 2);
}

TEST(TaskConditions, AParameterSelectsAStatisticOrNothing) {
  // Gives the matching statistics in the order of the list below, so the expected ids must follow
  // that order too.
  const auto counted = [](ETaskCondType type, int parameter) {
    StdTaskComplete condition;
    condition.completeCondition = type;
    condition.ConditionP3 = parameter;
    std::vector<std::uint32_t> stats;
    for (const std::uint32_t stat :
         {EBattleStatAtkKill, EBattleStatKillRazi, EBattleStatKillHelicopter, EBattleStatAtkHit, EBattleStatCannonHit,
          EBattleStatGunHit, EBattleStatLDPHit, EBattleStatHPAtkOut, EBattleStatDLAtkOut})
      if (TaskConditions::Counts(condition, stat)) stats.push_back(stat);
    return stats;
  };
  EXPECT_EQ(counted(ETaskCondType_Killed, 0), Ids{EBattleStatAtkKill});
  EXPECT_EQ(counted(ETaskCondType_Killed, 1), Ids{EBattleStatKillRazi});
  // The parameter 5 selects the same statistic as 0.
  EXPECT_EQ(counted(ETaskCondType_Killed, 5), Ids{EBattleStatAtkKill});
  EXPECT_EQ(counted(ETaskCondType_WeaponAccuracy, 1), (Ids{EBattleStatCannonHit, EBattleStatLDPHit}))
      << "the main guns of armoured cars, helicopters and artillery";
  EXPECT_EQ(counted(ETaskCondType_WeaponAccuracy, 2), Ids{EBattleStatCannonHit});
  EXPECT_EQ(counted(ETaskCondType_WeaponAccuracy, 0), Ids{EBattleStatAtkHit});
  EXPECT_EQ(counted(ETaskCondType_WeaponDamage, 0), (Ids{EBattleStatHPAtkOut, EBattleStatDLAtkOut}));
}

TEST_F(TaskCountsTest, BattlesBringTasksForwardFromWhenTheyBegin) {
  // These two kills come before any task is open. Task 1 must leave them out, while task 4, marked
  // as always, includes them.
  Fight(2);
  EXPECT_EQ(Moved(), Ids());
  open = {{.id = 1, .conditions = {kEightKills}},
          {.id = 2, .conditions = {kSixAtOnce}},
          {.id = 3, .conditions = {kEightWins}, .vehicle = 110025},
          {.id = 4, .conditions = {kEightKills}, .always = true}};
  EXPECT_EQ(Reached(0), 0);
  EXPECT_EQ(Reached(3), 2) << "it counts what was done before";
  EXPECT_EQ(Ever(kEightKills), 2);
  Fight(3);
  Fight(1, EMatchMode::EMatchModeInfinite);
  // The battle with three kills moves tasks 1, 2 and 4; the one with a single kill moves 1 and 4.
  // Task 3 stays still, as neither was fought in vehicle 110025.
  EXPECT_EQ(Moved(), Ids({1, 2, 4, 1, 4})) << "the second battle wasn't the best one";
  EXPECT_EQ(Reached(0), 4);
  EXPECT_EQ(Reached(1), 3) << "the best battle counts";
  EXPECT_EQ(Reached(2), 0);
  Fight(5, EMatchMode::EMatchModeRace, 110025);
  // Task 1 has seen 3 + 1 + 5 = 9 kills, but progress stops at the goal of 8. The total below
  // isn't capped: 2 + 3 + 1 + 5 = 11.
  EXPECT_EQ(Reached(0), 8);
  EXPECT_EQ(Reached(2), 1);
  EXPECT_EQ(Ever(kEightKills), 11);
  EXPECT_EQ(Ever(kSixAtOnce), 5);
  EXPECT_EQ(Moved(), Ids({1, 2, 3, 4}));
  // Tasks 1 and 4 are full, one kill doesn't beat the best of five for task 2, and task 3 wants
  // another vehicle.
  Fight(1);
  EXPECT_EQ(Moved(), Ids()) << "they are done";
  kBook.Restart(Her(), open[0]);
  EXPECT_EQ(Reached(0), 0);
}

TEST_F(TaskCountsTest, RoomsTestDrivesAndIdlersCountForNothing) {
  // These two battles have the usual five orders, so only their mode can exclude them. The seat
  // further down has the kills but neither orders nor shots.
  Fight(3, EMatchMode::EMatchModeCustom);
  Fight(3, EMatchMode::EMatchModeTestDrive);
  BattleResult idle{.winner = 0};
  idle.seats.push_back({.role = Her().Uid(), .stats = {{EBattleStatAtkKill, 3}}});
  world->lobby.Part<TaskCounts>().Count(idle);
  EXPECT_EQ(Ever(kEightKills), 0);
  EXPECT_EQ(Ever(kEightWins), 0);
}

TEST_F(TaskCountsTest, WhatHappensOutsideOfBattlesCountsToo) {
  open = {{.id = 1, .conditions = {kTwoTogether}}, {.id = 2, .conditions = {kRank3}}};
  // The last argument is the parameter: 1 doesn't fit the condition, 4 does.
  Did(Her(), ETaskCondType_ArmyBattle, 1, 1);
  EXPECT_EQ(Reached(0), 0);
  Did(Her(), ETaskCondType_ArmyBattle, 1, 4);
  EXPECT_EQ(Reached(0), 1);
  EXPECT_EQ(Moved(), Ids({1}));
  world->lobby.Do("a rank", [&] { Her().SetLevel(2); });
  // The progress is the level itself, not the one level gained since the task opened.
  EXPECT_EQ(Reached(1), 2);
  EXPECT_EQ(Moved(), Ids({2}));
}

// The first players of a server become friends by themselves.
TEST_F(TaskCountsTest, PlayersSeeAtOnceThatTheyHaveAFriendOrHaveLostOne) {
  open = {{.id = 1, .conditions = {kOneFriend}}};
  const Player her = Her();
  LobbyClient bob(*world, "Bob");
  EXPECT_EQ(Moved(), Ids({1}));
  EXPECT_EQ(kBook.StatusOf(her, open[0]), kTaskWaits);
  ann->Send(PROTO_FRIEND::TCM_FRIEND_DEL{.FriendID = bob.OnServer().Uid()});
  ann->Settle();
  EXPECT_EQ(Moved(), Ids({1, 1}));  // for both
  // The condition follows the present number of friends, so a task that waited for its reward goes
  // back to running.
  EXPECT_EQ(kBook.StatusOf(her, open[0]), kTaskRuns);
}

TEST_F(TaskCountsTest, ARewardIsGivenOnceInEachPeriod) {
  // The 0 among the conditions is an empty place: it doesn't hold up the reward, and the record
  // sent to the client has two progress entries, not three.
  open = {{.id = 1, .conditions = {kEightKills, kTwoTogether, 0}, .period = 1000},
          {.id = 2, .conditions = {kRank3}, .period = Period::Day}};
  Fight(8);
  EXPECT_EQ(Take(1), std::nullopt) << "the second condition isn't met";
  Did(Her(), ETaskCondType_ArmyBattle, 2, 4);
  EXPECT_EQ(kBook.StatusOf(Her(), open[0]), kTaskWaits);
  EXPECT_EQ(kBook.Records<PROTO_ARMYBATTLE::stTask>(Her())[0].progress.size(), 2u);
  EXPECT_EQ(Take(1), 100);
  // The claim has to survive a restart of the server, or the reward could be taken twice.
  Restart();
  EXPECT_EQ(Take(1), std::nullopt);
  EXPECT_EQ(kBook.Records<PROTO_SOLDER::TTask>(Her())[0].status, 2u);
  EXPECT_EQ(Take(7), std::nullopt) << "there is no such task";
  // A new period number starts the task afresh: the eight kills and the claim of period 1000 no
  // longer count.
  open[0].period = 2000;  // the event's next run
  EXPECT_EQ(kBook.StatusOf(Her(), open[0]), kTaskRuns);
  EXPECT_EQ(Reached(0), 0);
  kBook.Finish(Her(), open[0]);
  EXPECT_EQ(world->db.First<int>("SELECT COUNT(*) FROM tally WHERE name LIKE '%test 1%'"), 3) << "nothing piles up";
  world->lobby.Do("a rank", [&] { Her().SetLevel(3); });
  const std::int64_t before = Her().Count(kSilver);
  // Finish has completed task 1 and the rank completes task 2. Their rewards of 100 and 200 silver
  // come back merged into one entry of 300. A second call finds nothing to take and is refused.
  const GotItems got = kBook.TakeAll(Her());
  ASSERT_EQ(got.size(), 1u);
  EXPECT_EQ(got[0].count, 300);
  EXPECT_EQ(Her().Count(kSilver), before + 300);
  EXPECT_THROW(kBook.TakeAll(Her()), Refused);
}

}  // namespace task_counts_test
