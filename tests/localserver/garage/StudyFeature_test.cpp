/*
 * Checks the study of remoulded vehicles: nodes are raised for notes and strengthen the vehicle in
 * battle, and tasks bring such notes. The Study fixture gives her such a vehicle; Ask and Raise
 * turn requests into error numbers, while Of and Has read the vehicle as a battle would get it.
 * StudyDays does without the fixture, as its stepped clock has to be there before the world.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/garage/Garage.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK_VEHICLE_STUDY.h"
#include "protocol/PROTO_VEHICLE_STUDY.h"
#include "rules/garage/VehicleStudy.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

#include <algorithm>

namespace study_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_TASK_VEHICLE_STUDY;

constexpr std::uint32_t kNotes = 6301, kHull = 1;

struct Study : testing::Test {
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player Her() { return world.lobby.Online().front(); }
  void SetUp() override {
    world.lobby.Do("a remoulded one", [&] {
      Garage::Add(Her(), kPeregrine);
      // The notes are exactly what seven nodes of five levels take, so the first test can spend
      // them down to 0. The silver pays for changing tasks in the second one.
      Her().Give({{kNotes, 420}, {kSilver, 5000}});
    });
    ann.Settle();
    ann.Forget();
  }
  // The last two digits are the node's number, so node 7 is the vehicle's number followed by 07.
  static std::uint32_t Node(int number) { return kPeregrine * 100 + std::uint32_t(number); }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(T request) {
    // Errors can come by either of two protocols, and each has its own SM_SEND_ERROR, so both are
    // looked for. Settling before Forget keeps late answers to earlier requests out of the result.
    ann.Settle();
    ann.Forget();
    ann.Send(std::move(request));
    ann.Settle();
    if (ann.Received(CMD_TYPE_VEHICLE_STUDY, PROTO_VEHICLE_STUDY::SM_SEND_ERROR))
      return ann.Await<PROTO_VEHICLE_STUDY::TSM_SEND_ERROR>().error;
    return ann.Received(CMD_TYPE_TASK_VEHICLE_STUDY, SM_SEND_ERROR)
               ? ann.Await<PROTO_TASK_VEHICLE_STUDY::TSM_SEND_ERROR>().error
               : 0;
  }
  std::uint32_t Raise(int node, int times = 1, std::uint32_t vehicle = kPeregrine) {
    // Stops at the first refusal and returns it, so 0 means that all the levels were granted.
    // Another vehicle changes the request's vehicle alone: the node is still one of kPeregrine's.
    std::uint32_t refused = 0;
    while (times-- > 0 && !refused)
      refused = Ask(PROTO_VEHICLE_STUDY::TCM_SCIENCE_LEVEL_UP{.std_id = Node(node), .vehicle_std_id = vehicle});
    return refused;
  }
  VehicleInfo Fights() { return SeatOf(Her(), Garage::Chosen(Her(), kPeregrine), 0).vehicle; }
  int Of(std::uint32_t property) {
    // Kept in a variable because Fights returns a new copy each time, and the iterator must point
    // into one that still exists when the value is read.
    const VehicleInfo vehicle = Fights();
    return int(std::ranges::find(vehicle.props, property, [](const auto& prop) { return prop.prop_id; })->prop_value);
  }
  bool Has(std::uint32_t skill) {
    const VehicleInfo vehicle = Fights();
    return std::ranges::any_of(vehicle.skills, [skill](const auto& one) { return one.stdID == skill; });
  }
};

TEST_F(Study, LevelsCountInBattleAndAResetReturnsAllThatTheyTook) {
  const int hull = Of(kHull);
  EXPECT_EQ(Raise(1, 1, kKestrel), eRoom_NotForSale) << "only remoulded ones are studied";
  // Node 2 is closed as long as node 1 hasn't been raised, which is why the loop below goes
  // through the nodes in order.
  EXPECT_EQ(Raise(2), eScience_Closed);
  EXPECT_EQ(Raise(1, 2), 0u);
  EXPECT_EQ(Her().Count(kNotes), 420 - 4 - 8);
  // A level adds 0.2 % to the hull: two make 1.004, and all five 1.01. The tolerance of 2 is for
  // rounding.
  EXPECT_NEAR(Of(kHull), hull * 1.004, 2);
  EXPECT_EQ(Raise(1, 3), 0u);
  // Two and three levels make five, the highest, so a sixth is refused.
  EXPECT_EQ(Raise(1), eGarage_Highest);
  EXPECT_FALSE(Has(3611));
  for (int node = 2; node <= 7; ++node) EXPECT_EQ(Raise(node, 5), 0u) << node;
  EXPECT_EQ(Her().Count(kNotes), 0);
  for (const std::uint32_t skill : {3611, 3612, 3613}) EXPECT_TRUE(Has(skill)) << skill;
  EXPECT_NEAR(Of(kHull), hull * 1.01, 2);
  EXPECT_EQ(Of(6) > 0, true);

  EXPECT_EQ(Ask(PROTO_VEHICLE_STUDY::TCM_STUDY_RESET{.vehicle_std_id = kPeregrine}), 0u);
  EXPECT_EQ(Her().Count(kNotes), 420);
  EXPECT_EQ(Of(kHull), hull);
  EXPECT_FALSE(Has(3611));
  // The study is empty now. A second reset is refused, so the notes can't be returned twice.
  EXPECT_EQ(Ask(PROTO_VEHICLE_STUDY::TCM_STUDY_RESET{.vehicle_std_id = kPeregrine}), eRoom_NotForSale);
}

TEST_F(Study, TasksCountFromTheirAcceptanceAndWithThisVehicleAlone) {
  // Asks anew each time and drops older messages first, since the list is also sent without a
  // query, such as after battles, and an old one would show outdated progress.
  const auto tasks = [&] {
    ann.Settle();
    ann.Forget();
    ann.Send(TCM_QUERY_TASK{.vehicle_std_id = kPeregrine});
    return ann.Await<TSM_TASK_INFO>().task_list;
  };
  const auto fight = [&](std::uint32_t vehicle) {
    world.lobby.Do("a battle", [&] {
      // Her camp is the winner, and all four stats are far beyond what is needed, so the test
      // doesn't depend on which of them the task counts.
      BattleResult result{.winner = 1};
      result.seats.push_back({.role = Her().Uid(), .camp = 1, .orders = 100});
      result.seats.back().report.stdVehicleID = vehicle;
      for (const auto stat : {BATTLEPROP::EBattleStatAtkOut, BATTLEPROP::EBattleStatAtkKill,
                              BATTLEPROP::EBattleStatKillRazi, BATTLEPROP::EBattleStatKillArmouredCar})
        result.seats.back().stats[stat] = 50'000;
      world.lobby.Part<TaskCounts>().Count(result);
    });
  };
  auto list = tasks();
  ASSERT_EQ(list.size(), 3u);
  const PROTO_TASK_VEHICLE_STUDY::TCM_GET_REWARD reward{.vehicle_std_id = kPeregrine, .task_id = list[0].task_id};
  EXPECT_NE(Ask(reward), 0u);
  // Fought before the task is accepted, with the right vehicle, so that only the time can be the
  // reason why it doesn't count.
  fight(kPeregrine);
  EXPECT_EQ(Ask(TCM_GET_TASK{.vehicle_std_id = kPeregrine, .task_id = list[0].task_id}), 0u);
  EXPECT_EQ(tasks()[0].task_progress, 0u) << "that battle was before";
  fight(kKestrel);
  EXPECT_EQ(tasks()[0].task_progress, 0u) << "another vehicle";
  for (int i = 0; i < 3; ++i) fight(kPeregrine);
  EXPECT_EQ(tasks()[0].task_status, EComplete);
  EXPECT_EQ(Ask(reward), 0u);
  EXPECT_EQ(Her().Count(kNotes), 420 + 12);
  EXPECT_NE(Ask(reward), 0u) << "once";

  const auto silver = Her().Count(kSilver);
  for (int change = 0; change < 2; ++change) {
    // Read again in each round, because the second change has to differ from the result of the
    // first. With change = 0 nothing has been paid, and with change = 1 it is 2000.
    list = tasks();
    EXPECT_EQ(Ask(TCM_REFRESH_TASK{.vehicle_std_id = kPeregrine}), 0u);
    const auto others = tasks();
    EXPECT_EQ(others[0].task_id, list[0].task_id) << "what is done stays";
    EXPECT_NE(others[1].task_id, list[1].task_id);
    EXPECT_EQ(Her().Count(kSilver), silver - change * 2000) << "the first change is free";
  }
}

// The player completes a task before midnight, and claims its reward on the next day.
TEST(StudyDays, AFinishedTaskIsToldAndItsRewardIsntLost) {
  // Declared before the world, so that the world runs by this clock from its start and is gone
  // before the clock is.
  Clock::Stepped clock;
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  const Player player = world.lobby.Online().front();
  world.lobby.Do("a remoulded one", [&] { Garage::Add(player, kPeregrine); });
  ann.Send(TCM_QUERY_TASK{.vehicle_std_id = kPeregrine});
  const auto list = ann.Await<TSM_TASK_INFO>().task_list;
  ann.Send(TCM_GET_TASK{.vehicle_std_id = kPeregrine, .task_id = list[0].task_id});
  // The answer to the acceptance is taken, and all else dropped, before the battles. The list
  // awaited after them is therefore one that the server has sent by itself, with the task
  // complete.
  ann.Await<TSM_TASK_INFO>();
  ann.Settle();
  ann.Forget();
  world.lobby.Do("battles", [&] {
    for (int i = 0; i < 3; ++i) {
      BattleResult result{.winner = 1};
      result.seats.push_back({.role = player.Uid(), .camp = 1, .orders = 100});
      result.seats.back().report.stdVehicleID = kPeregrine;
      for (const auto stat : {BATTLEPROP::EBattleStatAtkOut, BATTLEPROP::EBattleStatAtkKill,
                              BATTLEPROP::EBattleStatKillRazi, BATTLEPROP::EBattleStatKillArmouredCar})
        result.seats.back().stats[stat] = 50'000;
      world.lobby.Part<TaskCounts>().Count(result);
    }
  });
  EXPECT_EQ(ann.Await<TSM_TASK_INFO>().task_list[0].task_status, EComplete);
  // The reward hasn't been claimed when the day ends. After the next login it must lie in exactly
  // one mail: none would lose it, and two would pay it twice.
  clock.Advance(86400);
  ann.Leave();
  ann.Login();
  ann.Enter();
  const auto mails = world.lobby.Part<Mails>().Of(player.role);
  EXPECT_EQ(std::ranges::count(mails, std::uint32_t(kStudyMail), &Mails::Record::template_), 1);
}

}  // namespace study_feature_test
