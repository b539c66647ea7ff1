/*
 * Checks how the filters by kind and by score narrow the list of vehicles, where the list begins
 * to scroll, and when a vehicle is marked for rebuilding. Small screens put the list, and in two
 * tests the choice of kinds, into layouts given as text. The vehicles arrive as server messages,
 * while the chosen kind and the selected vehicle live in singletons that the tests read or set.
 */
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "lobby/unlock/NewFunctions.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "lobby/vehicles/VehicleSelectionUILogic.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_VEHICLE;

// Place is the box around the kinds, so hiding it takes the buttons of the filter away from the
// player.
constexpr const char* kLayout =
    "Vehicles box fill\n"
    "  Place box 300x60 dock=t\n"
    "    Kinds NewDVehicleTypeSelectUILogic\n"
    "  List VehicleSelectionUILogic x104\n";

struct Vehicles : Screen {
  void LoadResource() override {
    mKinds = AddSubUI<NewDVehicleTypeSelectUILogic>("Kinds");
    mList = AddSubUI<VehicleSelectionUILogic>("List");
    mKinds->ShowUI({});
    mList->ShowUI({});
  }
  Ref<NewDVehicleTypeSelectUILogic> mKinds;
  Ref<VehicleSelectionUILogic> mList;
};

// A filter whose button is hidden, or that leaves nothing over, would hide vehicles for good.
TEST(VehicleKind, ShowsAllVehiclesAgainWhenTheFilterIsOfNoUse) {
  // Only 110037 is a helicopter. Its removal empties the filtered list and at the same time leaves
  // four vehicles, too few for the filter to be offered.
  constexpr std::uint32_t kIds[] = {110024, 110030, 110031, 110037, 110026};
  PlayerRig ui;
  engine::Module<engine::Layouts>().Put("Vehicles", kLayout);
  TSM_VEHICLE_LIST all;
  for (const std::uint32_t id : kIds)
    all.Vehicle.push_back({.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1});
  ui.Receive(all);
  Vehicles screen;
  screen.Init({}, ui.Make("Vehicles"), {});
  screen.ShowUI({});
  screen.mKinds->SelectType(DepotVehicleSelectType::ID_Helicopter);
  ui.Step();
  EXPECT_TRUE(ui.Shown("Vehicle110037"));
  EXPECT_FALSE(ui.Shown("Vehicle110024"));
  screen.mList->FilterVehicleByVehicleGradeScore(500, 600);
  EXPECT_EQ(ui.Text("EmptyLabel"), "No vehicles of this kind") << "others might fit";
  // The range from 0 to 0 lifts the filter by score, so that from here on only the kind decides.
  screen.mList->FilterVehicleByVehicleGradeScore(0, 0);
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = 110037});
  ui.Step();
  EXPECT_TRUE(ui.Shown("Vehicle110024"));
  EXPECT_FALSE(ui.Shown("Place")) << "four can be seen at once";
  EXPECT_EQ(VehicleKind::Ins().chosen, DepotVehicleSelectType::ID_ALL);
  EXPECT_FALSE(ui.Shown("EmptyLabel"));
  // The same range as before gets another text, because with all kinds chosen there is no other
  // kind left to try.
  screen.mList->FilterVehicleByVehicleGradeScore(500, 600);
  EXPECT_EQ(ui.Text("EmptyLabel"), "None of your vehicles fits here");
}

// The hall is made anew after each battle.
TEST(VehicleSelection, BeginsWithTheFirstVehicleWhileTheSelectedOneIsSeenAnyway) {
  PlayerRig ui;
  engine::Module<engine::Layouts>().Put("Vehicles",
                                        "Vehicles row 900x104\n  List VehicleSelectionUILogic fill x104 hidden\n");
  TSM_VEHICLE_LIST all;
  for (const std::uint32_t id : {110024, 110030, 110031, 110037, 110026, 110025})
    all.Vehicle.push_back({.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = 1});
  ui.Receive(all);
  // Takes the fourth vehicle in the order of the list itself. It fits into the row of 900 without
  // scrolling, so the offset has to stay 0.
  SelectedVehicle::Ins().Select(AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType::ID_ALL, {})[3]);
  struct : Screen {
    void LoadResource() override { AddSubUI<VehicleSelectionUILogic>("List")->ShowUI({}); }
  } screen;
  screen.Init({}, ui.Make("Vehicles"), {});
  screen.ShowUI({});
  ui.Step();
  EXPECT_FLOAT_EQ(ui.Find("ScrollView")->Get<engine::ScrollView>()->Offset().x, 0);
}

// The list stays visible while a new rank and what it unlocks are shown.
TEST(VehicleSelection, MarksAVehicleOnceANewRankAllowsToRebuildIt) {
  PlayerRig ui;
  engine::Module<engine::Layouts>().Put("Vehicles", kLayout);
  // At rank 1 rebuilding is still locked. The optics and the silver are given before the first
  // check, so that this lock is all that keeps the mark away.
  FunctionUnlockManager::Init(1);
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {{.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = true, .Rank = 5}}});
  ui.Have(kOptics, 20);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 100000);
  Vehicles screen;
  screen.Init({}, ui.Make("Vehicles"), {});
  screen.ShowUI({});
  ui.Step();
  EXPECT_FALSE(ui.Shown("Vehicle110024/RemouldTipObj"));
  FunctionUnlockManager::SetFunctionUnlockState(int(FunctionType::VehicleRemould), true);
  FunctionUnlockManager::UnlockAnimationComplete();
  ui.Step();
  EXPECT_TRUE(ui.Shown("Vehicle110024/RemouldTipObj"));
}

}  // namespace
