/*
 * Checks how a vehicle earns its successor through promotion tasks, and how vehicles are reset and
 * dismantled. Battles are reported straight to TaskCounts, rewards are claimed by requests as a
 * game would do it, and the garage and item counts are compared before and after. Restart comes
 * between the steps of the first test, so that what follows rests on what was stored.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "rules/garage/Promotions.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

#include <unistd.h>

namespace promotion_feature_test {

using namespace localserver;
using namespace BATTLEPROP;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_TASKVECHILEPROMOTE;

constexpr std::uint32_t kStep = 1, kLast = 106;

struct Promotion : KeptWorld {
  // All battles are alike, so tests steer the progress by their number and by the vehicle alone.
  void Fight(std::uint32_t vehicle) {
    BattleResult result{.matchMode = EMatchMode::EMatchModeNormal, .winner = 0};
    result.seats.push_back({.role = Her().Uid(),
                            .stats = {{EBattleStatAtkKill, 2}, {EBattleStatKillRazi, 1}, {EBattleStatAtkOut, 10000}},
                            .orders = 5});
    result.seats.back().report.stdVehicleID = vehicle;
    world->lobby.Do("a battle", [&] { world->lobby.Part<TaskCounts>().Count(result); });
  }
  // The first Settle lets answers to earlier requests arrive before Forget drops them; otherwise
  // an old error could be taken for the answer to this request. The second one waits until this
  // request is dealt with, so no error by then means that it was granted.
  template <class T> bool Refused(T request) {
    ann->Settle();
    ann->Forget();
    ann->Send(request);
    ann->Settle();
    return ann->Received(CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_ERROR);
  }
  bool Take(std::uint32_t task) { return !Refused(TCM_TASKVECHILEPROMOTE_GETREWARD{.taskstdid = task}); }
  void FinishTasks() {
    world->lobby.Do("much work", [this] {
      Player her = Her();
      world->lobby.Part<TaskCounts>().Finish(her, "promotion");
    });
  }
  int Vehicles(std::uint32_t id) { return int(std::ranges::count(Garage::All(Her()), id, &Garage::Owned::vehicle)); }
};

TEST_F(Promotion, AVehicleIsPromotedOnce) {
  ASSERT_TRUE(world->lobby.Do("a gift", [&] { Garage::Add(Her(), kWarden); }));
  const TCM_TASKVECHILEPROMOTE promote{.VechilePromoteId = kStep};
  // Fifty battles are more than the 45 that suffice below, so the refusal can only be due to the
  // vehicle.
  for (int i = 0; i < 50; ++i) Fight(kKestrel);
  EXPECT_FALSE(Take(101)) << "another vehicle's battles";
  for (int i = 0; i < 45; ++i) Fight(kWarden);
  EXPECT_TRUE(Take(101));
  EXPECT_FALSE(Take(101)) << "once";
  EXPECT_FALSE(Take(104)) << "it begins now";
  EXPECT_TRUE(Refused(promote));
  Restart();
  for (int i = 0; i < 20; ++i) Fight(kWarden);
  for (const std::uint32_t task : {102, 103}) EXPECT_TRUE(Take(task)) << task;
  for (int i = 0; i < 10; ++i) Fight(kWarden);
  EXPECT_TRUE(Take(104));
  EXPECT_TRUE(Refused(promote)) << "one is missing";
  EXPECT_TRUE(Take(105));
  const std::int64_t optics = Her().Count(kOptics);
  // Sent without waiting for the answer, so that the restart may come before or after the
  // promotion. The checks below accept both, but not the vehicle without its 3 optics, or the
  // reverse.
  ann->Send(promote);
  Restart();  // the server is killed, perhaps before it has handled the request
  const bool had = Vehicles(kCastellan) == 1;
  EXPECT_EQ(Her().Count(kOptics) - optics, had ? 3 : 0) << "both or neither";
  // If the restart came first, this request does the promotion now; if not, it is a repetition and
  // is refused. Either way she has the new vehicle from here on, so the next request must add
  // neither a second one nor more optics.
  EXPECT_EQ(Refused(promote), had);
  ann->Send(promote);
  EXPECT_TRUE(Take(kLast)) << "games ask for the reward that they have got with the vehicle";
  Restart();
  EXPECT_EQ(Vehicles(kCastellan), 1);
  EXPECT_EQ(Vehicles(kWarden), 1) << "the old vehicle remains";
  EXPECT_EQ(Her().Count(kOptics) - optics, 3);
}

TEST_F(Promotion, AVehicleThatIsResearchedAgainHasItsOldTasks) {
  world->lobby.Do("a gift", [&] { Garage::Add(Her(), kWarden); });
  FinishTasks();
  EXPECT_TRUE(Take(101));
  world->lobby.Do("scrapped", [&] { Garage::Remove(Her(), kWarden); });
  // Drops the lists sent so far, so that the one awaited below was sent because the vehicle came
  // back.
  ann->Settle();
  ann->Forget();
  world->lobby.Do("researched again", [&] { Garage::Add(Her(), kWarden); });
  const auto tasks = ann->Await<TSM_TASKVECHILEPROMOTE_LIST>().task;
  const auto claimed = std::ranges::find(tasks, 101u, &stTask::taskstdid);
  ASSERT_NE(claimed, tasks.end());
  // Were the task open again, scrapping and researching a vehicle would bring its reward as often
  // as one likes.
  EXPECT_EQ(int(claimed->status), int(kTaskClaimed));
}

constexpr std::uint32_t kOriole = 110050;

TEST_F(Promotion, OwnersOfTheNewVehicleGetASubstitute) {
  // She already has the vehicle that the promotion would bring.
  world->lobby.Do("gifts", [&] {
    for (const std::uint32_t vehicle : {kWarden, kCastellan}) Garage::Add(Her(), vehicle);
  });
  FinishTasks();
  for (const std::uint32_t task : {101, 102, 103}) EXPECT_TRUE(Take(task)) << task;
  // A second round is needed because some tasks, such as 104, begin only after others have been
  // claimed; the first call came too early for them.
  FinishTasks();
  for (const std::uint32_t task : {104, 105}) EXPECT_TRUE(Take(task)) << task;
  const std::int64_t silver = Her().Count(kSilver), optics = Her().Count(kOptics);
  EXPECT_FALSE(Refused(TCM_TASKVECHILEPROMOTE{.VechilePromoteId = kStep}));
  // Refused has settled before it returned, so the message is really absent and not merely late.
  EXPECT_FALSE(ann->Received(CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE)) << "no new vehicle to celebrate";
  EXPECT_GT(Her().Count(kSilver), silver);
  EXPECT_GT(Her().Count(kOptics), optics);
}

TEST_F(Promotion, AllVehiclesButTheLastCanBeDismantled) {
  using namespace PROTO_VEHICLE;
  // Works like Refused, but gives the number of the error, or 0 if none came, since here the
  // reason matters.
  const auto ask = [this](auto request) {
    ann->Settle();
    ann->Forget();
    ann->Send(request);
    ann->Settle();
    return ann->Received(CMD_TYPE_VEHICLE, SM_VEHICLE_ERROR) ? ann->template Await<TSM_VEHICLE_ERROR>().error : 0;
  };
  EXPECT_EQ(ask(TCM_VEHICLE_BREAK{.VehicleStdID = kKestrel, .Select = 1}), eGarage_LastVehicle);
  EXPECT_EQ(ask(TCM_VEHICLE_RESET{.VehicleStdID = kKestrel}), eGarage_Lowest);
  world->lobby.Do("a garage", [&] {
    Garage::Add(Her(), kWarden);
    Garage::Add(Her(), kOriole);
    for (int part = 1; part <= 4; ++part) Garage::SetPart(Her(), kWarden, part, 3);
    Garage::SetRank(Her(), kWarden, 3);
  });
  EXPECT_EQ(ask(TCM_VEHICLE_BREAK{.VehicleStdID = kOriole, .Select = 1}), eRoom_NotForSale);
  // Counted after the garage was set up, so that the differences below are what the reset and the
  // dismantling pay back.
  const std::int64_t silver = Her().Count(kSilver), parts = Her().Count(kVehicleParts);
  EXPECT_EQ(ask(TCM_VEHICLE_RESET{.VehicleStdID = kWarden}), 0u);
  EXPECT_EQ(Garage::Find(Her(), kWarden)->rank, 1u);
  // A part takes 1 for its second rank and 2 for its third, so four parts at rank 3 return 4 * 3 =
  // 12.
  EXPECT_EQ(Her().Count(kVehicleParts) - parts, 4 * (1 + 2)) << "all that its parts have taken";
  const std::int64_t back = Her().Count(kSilver) - silver;
  EXPECT_GT(back, 0);
  // The vehicle is at rank 1 again, so a second reset can't pay the same price back twice.
  EXPECT_EQ(ask(TCM_VEHICLE_RESET{.VehicleStdID = kWarden}), eGarage_Lowest);
  EXPECT_EQ(ask(TCM_VEHICLE_BREAK{.VehicleStdID = kWarden, .Select = 1}), 0u);
  EXPECT_EQ(Vehicles(kWarden), 0);
  // Silver is still measured from before the reset, so its return is included; dismantling adds
  // 18000 / 2 = 9000.
  EXPECT_EQ(Her().Count(kSilver) - silver, back + (10000 + 4 * 2000) / 2) << "half of its research";
  EXPECT_EQ(ask(TCM_VEHICLE_BREAK{.VehicleStdID = kWarden, .Select = 1}), eRoom_NotYourVehicle);
}

}  // namespace promotion_feature_test
