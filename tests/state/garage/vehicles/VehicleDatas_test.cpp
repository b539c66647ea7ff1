/*
 * Follows the player's vehicles through the messages of a server: lists, updates, removals, parts
 * and loans. The fixture feeds these to the rig, and the tests then read the shared VehicleDatas
 * and what depends on it, such as the selected vehicle, the hall, scores, paints and toasts. A
 * second full list in a test plays the part of a reconnect. Several tests keep a pointer to a
 * vehicle across messages, because the same object has to take up the changes.
 */
#include "state/garage/vehicles/VehicleDatas.h"

#include "core/setting/GamePrefs.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "rules/garage/Collections.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/LoanTimes.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <map>

namespace {

using namespace PROTO_VEHICLE;

constexpr std::uint32_t kMidge = 110037;

struct Garage : testing::Test {
  static stVehicle Record(std::uint32_t id, std::uint32_t rank = 1) {
    return {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = rank};
  }
  // Each id is followed by a space, the last one too, so expected texts end with one.
  static std::string Ids(const VehicleDatas::Vehicles& list) {
    std::string text;
    for (const auto& vehicle : list) text += std::to_string(vehicle->Id()) + " ";
    return text;
  }
  void List(std::vector<stVehicle> records) { ui.Receive(TSM_VEHICLE_LIST{.Vehicle = std::move(records)}); }
  PlayerRig ui;
  // Members are initialised in the order of their declaration, so the rig is already there when
  // the vehicles are first asked for here.
  VehicleDatas& vehicles = VehicleDatas::Ins();
};

// Servers may also list vehicles that can be researched or bought.
TEST_F(Garage, OfferedVehiclesCompleteNoSet) {
  // Lists the first vehicle of each place in the first collection, either as owned or as merely
  // offered, and returns how many complete sets then count for the Kestrel. Both calls differ in
  // IsGet alone.
  const auto sets = [this](bool own) {
    std::vector<stVehicle> listed{Record(kKestrel)};
    for (const auto& place : Collections::PlacesOf(GetMetaDataMap<StdCollection>()[0])) {
      listed.push_back(Record(std::uint32_t(place.front())));
      listed.back().IsGet = own;
    }
    List(std::move(listed));
    return vehicles.GetVehicleById(kKestrel)->Setup().All<Collections::Complete>().size();
  };
  EXPECT_EQ(sets(false), 0u);
  EXPECT_GT(sets(true), 0u);
}

TEST_F(Garage, PreviewsShowAPaintOnAVehicleThatCanWearIt) {
  List({Record(kMidge), Record(kKestrel)});
  SelectedVehicle::Ins().Select(vehicles.GetVehicleById(kMidge));
  int others = 0;
  for (const StdPaint& paint : GetMetaDataMap<StdPaint>()) {
    const auto shown = PaintUIHelper::VehicleFor(paint);
    ASSERT_TRUE(shown) << paint.id;
    EXPECT_TRUE(PaintFits(paint, *shown->VehicleData())) << paint.id;
    // The selected vehicle has priority if it can wear the paint; another one steps in just for
    // the rest.
    if (PaintFits(paint, *vehicles.GetVehicleById(kMidge)->VehicleData()))
      EXPECT_EQ(shown->Id(), kMidge) << paint.id;
    else
      ++others;
  }
  // Makes sure that the tables hold paints which the selected vehicle can't wear, or the other
  // case would go untested.
  EXPECT_GT(others, 0);
}

TEST_F(Garage, CountsTheTimeOfLoansFromTheLogin) {
  // Has to be set before the list arrives, since the due time is worked out from it: 1,900,000,000
  // + 7200 = 1,900,007,200.
  LoanTimes::Ins().login = 1'900'000'000;
  stVehicle lent = Record(kMidge);
  lent.DueTime = 7200;
  List({lent});
  EXPECT_EQ(vehicles.GetVehicleById(kMidge)->ServerDataVehicle()->DueTime, 1'900'007'200u);
}

TEST_F(Garage, TellsOfLoansThatEndedWhileTheConnectionWasLost) {
  stVehicle lent = Record(kMidge);
  // Far in the future, so the loan still runs when the vehicle is selected.
  lent.DueTime = 4'000'000'000;
  List({Record(kKestrel), lent});
  SelectedVehicle::Ins().Select(vehicles.GetVehicleById(kMidge));
  Tracked self;
  int changes = 0;
  // Subscribed after the selection above, so that the count covers just the change which the
  // second list brings.
  SelectedVehicle::Ins().changed += {self, [&changes] { ++changes; }};
  lent.DueTime = 1;
  List({Record(kKestrel), lent});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Toast1/Description"),
            Format(L("ID_LoanOver"), L(vehicles.GetVehicleById(kMidge)->VehicleData()->name)));
  EXPECT_EQ(SelectedVehicle::Ins().vehicle, vehicles.GetVehicleById(kKestrel));
  EXPECT_EQ(changes, 1) << "the hall shows the other one, too";
}

TEST_F(Garage, TellsWhenALoanEnds) {
  stVehicle lent = Record(kMidge);
  lent.DueTime = 4'000'000'000;
  List({Record(kKestrel), lent});
  lent.DueTime = 1;
  TSM_VEHICLE_UPDATE over;
  // The update already carries a date in the past, and the timeout then reports the same end. The
  // player has to be told although two messages arrive.
  over.Vehicle.Make() = lent;
  ui.Receive(over);  // the server sends both
  ui.Receive(TSM_VEHICLE_TIMEOUT{.VehicleID = kMidge});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Toast1/Description"),
            Format(L("ID_LoanOver"), L(vehicles.GetVehicleById(kMidge)->VehicleData()->name)));
}

// Updates repeat the date on which it ended.
TEST_F(Garage, OnlyANewLoanBringsAnExpiredVehicleBack) {
  stVehicle lent = Record(kMidge);
  lent.DueTime = 1'800'000'000;
  List({Record(kKestrel), lent});
  ui.Receive(TSM_VEHICLE_TIMEOUT{.VehicleID = kMidge});
  TSM_VEHICLE_UPDATE same;
  same.Vehicle.Make() = lent;
  // The due time is the same as before the timeout, so this isn't a new loan and the flag has to
  // stay.
  ui.Receive(same);
  EXPECT_TRUE(vehicles.GetVehicleById(kMidge)->VehicleTimeOut);
}

TEST_F(Garage, PartsMayArriveAndLeaveAfterTheirVehicle) {
  List({Record(kKestrel)});
  const auto kestrel = vehicles.GetVehicleById(kKestrel);
  TSM_BASEPART_ADD added;
  // A part's id is the vehicle's id times 10 plus the part's number, so 1100242 is the second
  // part, at index 1.
  added.Part.Make() = {.PartStdID = kKestrel * 10 + 2, .Rank = 2};
  ui.Receive(added);
  EXPECT_EQ(kestrel->BasePartList[1].CurPartRank, 2);
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kKestrel});
  // By now the vehicle itself is gone, yet the removal still has to reach the part in the kept
  // object.
  ui.Receive(TSM_BASEPART_DEL{.PartID = kKestrel * 10 + 2});
  EXPECT_EQ(kestrel->BasePartList[1].CurPartRank, 0);
}

// Such as one that can be researched, on its page.
TEST_F(Garage, AVehicleOfOthersStaysInTheHallAfterAReconnect) {
  List({Record(kKestrel)});
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  hall.SelectUserVehicle(vehicles.GetVehicleById(kKestrel));
  hall.CreateDepotVehicle(vehicles.Of(kBulwark));
  List({Record(kKestrel)});
  ASSERT_TRUE(hall.GetCurDepotVehicle());
  // Of has to return the same object for an id as before, since pointers are compared.
  EXPECT_EQ(hall.GetCurDepotVehicle()->Vehicle, vehicles.Of(kBulwark));
}

TEST_F(Garage, FollowsTheServer) {
  constexpr std::uint32_t kUnknown = 119999;  // from a newer server
  List({Record(kKestrel), Record(kUnknown), Record(kMidge, 2)});
  // The unknown id is dropped, and the vehicles after it in the list still get in.
  EXPECT_EQ(Ids(vehicles.CurVehicleBattleList()), "110024 110037 ");
  const auto kestrel = vehicles.GetVehicleById(kKestrel);
  // Read before the update, as the object changes in place and would no longer know its old score.
  const float score = kestrel->GradeScore();

  TSM_VEHICLE_UPDATE risen;
  risen.Vehicle.Make() = Record(kKestrel, 3);
  std::string ranks;
  Tracked self;
  VehicleEvents::Ins().OnUpdated +=
      {self, [&ranks](const VehicleUpdate& update) { ranks += Format("{0} to {1} ", update.rankBefore, update.rank); }};
  ui.Receive(risen);
  ui.Receive(risen);
  EXPECT_EQ(ranks, "1 to 3 3 to 3 ") << "only the first update is celebrated";
  EXPECT_EQ(kestrel->CurRank, 3);
  EXPECT_GT(kestrel->GradeScore(), score);
  // All other fields keep their defaults, so IsGet is false here; even so, the vehicle remains the
  // player's until a removal arrives.
  risen.Vehicle.Make() = {.VehicleStdID = kKestrel};
  ui.Receive(risen);
  EXPECT_TRUE(kestrel->IsOwn()) << "updates about research don't take the vehicle away";

  ui.Receive(TSM_VEHICLE_USEING{.VehicleID = {kMidge}});
  EXPECT_TRUE(vehicles.GetVehicleById(kMidge)->VehicleUseing);
  TSM_VEHICLE_UPDATE resting;
  resting.Vehicle.Make() = {.VehicleStdID = kMidge, .IsGet = true, .Rank = 1};
  ui.Receive(resting);
  // An empty list means that no vehicle is in use. It has to clear the flag of vehicles that have
  // left the battle list in the meantime.
  ui.Receive(TSM_VEHICLE_USEING{});
  EXPECT_FALSE(vehicles.GetVehicleById(kMidge)->VehicleUseing) << "outside of the battle list, too";
  kestrel->PaintIds = {1501};
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kKestrel});
  EXPECT_FALSE(kestrel->IsOwn());
  EXPECT_TRUE(kestrel->PaintIds.empty()) << "its page shows it as from the factory";
  // The object outlives the removal and keeps its id, so pages that still hold it can go on
  // showing it.
  EXPECT_EQ(kestrel->Id(), int(kKestrel));
  EXPECT_FALSE(vehicles.IsOwnVehicleById(kKestrel));
}

TEST_F(Garage, KnowsAChangedBattleListWithoutBeingTold) {
  List({Record(kKestrel)});
  // Starts with a different reason, so the check fails if no update arrives.
  auto reason = UPDATE_DEFAULT;
  Tracked self;
  VehicleEvents::Ins().OnUpdated += {self, [&reason](const VehicleUpdate& update) { reason = update.reason; }};
  TSM_VEHICLE_UPDATE resting;
  // Differs from the listed record in IsBattleList alone. The message names no reason, so it has
  // to come from comparing the two.
  resting.Vehicle.Make() = {.VehicleStdID = kKestrel, .IsGet = true, .Rank = 1};
  ui.Receive(resting);
  EXPECT_EQ(reason, UPDATE_BATTLELIST);
}

TEST_F(Garage, PartsCountInTheScore) {
  List({Record(kKestrel)});
  const auto kestrel = vehicles.GetVehicleById(kKestrel);
  EXPECT_EQ(kestrel->GradeScore(), AVehicleHelper::GetVehicleScore(kKestrel, 1));
  TSM_BASEPART_UPDATE part;
  part.Part.Make() = {.PartStdID = kKestrel * 10 + 2, .Rank = 2};
  ui.Receive(part);
  EXPECT_EQ(kestrel->BasePartList[1].CurPartRank, 2);
  EXPECT_GT(kestrel->GradeScore(), AVehicleHelper::GetVehicleScore(kKestrel, 1));
  EXPECT_FALSE(kestrel->BasePartList[1].PartLevIsUpgrade(*kestrel)) << "the part is already above the vehicle's rank";
  EXPECT_FALSE(kestrel->BasePartList[0].PartLevIsUpgrade(*kestrel)) << "the player can't pay";
  part.Part.Make() = {.PartStdID = kKestrel * 10 + 1, .Rank = 1};
  ui.Receive(part);
  // The player still has no money, so CanRise doesn't depend on the price, unlike PartLevIsUpgrade
  // above.
  EXPECT_TRUE(kestrel->BasePartList[0].CanRise(*kestrel));
  stVehicle offered = Record(kKestrel);
  offered.IsGet = false;
  kestrel->SetServerDataVehicle(offered);
  EXPECT_FALSE(kestrel->BasePartList[0].CanRise(*kestrel)) << "the player has to get the vehicle first";
}

// The Chinese edition marks the materials that the player's vehicles need.
TEST_F(Garage, LentVehiclesNeedNoMaterials) {
  constexpr std::uint32_t kLent = 110069;
  ui.Speak(SystemLanguage::ChineseSimplified);
  for (const std::uint32_t id : {kKestrel, kLent}) {
    ui.Receive(TSM_BASEPART_LIST{.Part = {{.PartStdID = id * 10 + 1, .Rank = 1}}});
    // The records of both rounds differ in nothing but the id. The second list also has to drop
    // the Kestrel, whose needs would otherwise still be reported.
    List({Record(id)});
    EXPECT_EQ(vehicles.CheckAllBattleVehicleIsneedItem(kVehicleParts), id == kKestrel);
  }
}

TEST_F(Garage, ListsTheValuesOfAVehicle) {
  List({Record(kKestrel)});
  std::map<int, float> values;
  std::string order;
  const VehicleSetup setup = vehicles.GetVehicleById(kKestrel)->Setup();
  // With the same setup on both sides there is no change to show, and now holds the current
  // values.
  for (const PropertyChange& one : PropertyChanges(setup, setup, PropertyShowInUI::SHOW_MAIN)) {
    values[int(one.row->Id)] = one.now;
    order += std::to_string(one.row->Id) + " ";
  }
  EXPECT_EQ(order, "1 209 501 6 8 10 ");
  EXPECT_EQ(values[1], 9000);
  // (70 + 45 + 30) / 3 is 48.33, of which one decimal is kept.
  EXPECT_EQ(values[209], 48.3f) << "the average of 70, 45 and 30 mm";
  EXPECT_EQ(values[501], 1820) << "the gun's damage";
}

TEST_F(Garage, SortsAndFilters) {
  List({Record(kKestrel), Record(kMidge), Record(kBulwark), Record(kDunlin, 2)});
  // Six digits and a space: just the first vehicle is checked, as the order of the others isn't
  // the point.
  EXPECT_EQ(Ids(AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType::ID_ALL)).substr(0, 7), "110031 ");
  EXPECT_EQ(Ids(AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType::ID_Helicopter)), "110037 ");
  EXPECT_EQ(AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType::ID_Razi).size(), 2u);
}

// The last selected vehicle is remembered, unless the player no longer has it.
TEST_F(Garage, RemembersThePickedVehicle) {
  DepotVehicleDatas& hall = DepotVehicleDatas::Ins();
  EXPECT_FALSE(SelectedVehicle::Ins().Get());
  List({Record(kKestrel)});
  // Get doesn't just choose a vehicle but also remembers it, which the next steps rely on.
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kKestrel));
  List({Record(kKestrel), Record(kDunlin, 2)});
  // Clears the selection in memory, while the stored id stays, as after a restart.
  SelectedVehicle::Ins().vehicle = nullptr;  // the next session
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kKestrel))
      << "the last selected vehicle, although there is a better one now";
  SelectedVehicle::Ins().vehicle = nullptr;
  // Without the stored id, Get has to choose anew. That choice is remembered in turn, so the
  // Kestrel has to be picked by hand below.
  GamePrefs::ClearKey(PrefsTyp_SelectVehicleID);
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kDunlin)) << "the best of the player's vehicles";
  hall.SelectUserVehicle(vehicles.GetVehicleById(kKestrel));
  List({Record(kKestrel), Record(kDunlin, 2)});  // after a reconnect
  EXPECT_EQ(SelectedVehicle::Ins().vehicle, vehicles.GetVehicleById(kKestrel));
  SelectedVehicle::Ins().vehicle = nullptr;
  EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kKestrel));
  Tracked self;
  int changes = 0;
  SelectedVehicle::Ins().changed += {self, [&changes] { ++changes; }};
  // The selected vehicle itself goes, so the selection has to move on without anybody calling Get.
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kKestrel});
  EXPECT_EQ(SelectedVehicle::Ins().vehicle, vehicles.GetVehicleById(kDunlin));
  EXPECT_EQ(changes, 1) << "the hall and its panels show the other one at once";
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kDunlin});
  EXPECT_FALSE(SelectedVehicle::Ins().Get());
}

TEST_F(Garage, AfterALentVehicleTheOneBeforeIsSelected) {
  constexpr std::uint32_t kLentOriole = 110069;
  stVehicle lent = Record(kLentOriole);
  lent.DueTime = 4'000'000'000;
  List({Record(kKestrel), Record(kDunlin, 2), lent});
  // The order matters: the Kestrel is selected first, which makes it the one to return to when the
  // loan ends.
  for (const std::uint32_t id : {kKestrel, kLentOriole})
    SelectedVehicle::Ins().Select(vehicles.GetVehicleById(int(id)));
  ui.Receive(TSM_VEHICLE_TIMEOUT{.VehicleID = kLentOriole});
  EXPECT_EQ(SelectedVehicle::Ins().vehicle, vehicles.GetVehicleById(kKestrel)) << "although there is a better one";
}

}  // namespace
