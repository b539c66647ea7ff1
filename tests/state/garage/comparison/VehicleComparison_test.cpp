/*
 * Compares vehicles first as plain data from CompareVehicles, then through the screens that a
 * player clicks. In the data, the first vehicle is the standard that the others are judged
 * against. The screen tests share the Comparison fixture, whose player owns one vehicle; the
 * others are picked from a list that follows the research tree.
 */
#include "state/garage/comparison/VehicleComparison.h"

#include "garage/research/ResearchTree.h"
#include "protocol/PROTO_VEHICLE.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>

// The screens are opened by type alone, so these declarations suffice. Inside the unnamed
// namespace they would name other classes.
class VehiclePropertyCompareUILogic;
class VehicleRDUILogic;
class VehicleUpgradeUILogic;

namespace {

TEST(VehicleComparison, HasEachValueInItsRow) {
  UseTables();
  using enum CompareAVehicleProperty::Verdict;
  const std::array vehicles{FactorySetup(kKestrel), FactorySetup(kDunlin), FactorySetup(kBulwark)};
  const auto rows = CompareVehicles(vehicles);
  // Expects exactly one row for the property; a row without its table entry is passed over.
  const auto of = [&](int property) {
    const auto is = [&](const CompareAVehicleProperty& one) { return one.row && one.row->Id == property; };
    EXPECT_EQ(std::ranges::count_if(rows, is), 1) << property;
    return *std::ranges::find_if(rows, is);
  };
  constexpr int kCannon = 501, kCannonLoads = 506, kAutocannon = 601, kAutocannonLoads = 606, kHp = 1;
  EXPECT_EQ(of(kHp).Against(2), Better);
  // A vehicle without the weapon has 0 in its place, here the Dunlin.
  EXPECT_EQ(of(kCannon).values, (std::array{1820.0f, 0.0f, 2130.0f}));
  EXPECT_EQ(of(kCannonLoads).Against(2), Worse) << "its cannon reloads more slowly";
  EXPECT_EQ(of(kAutocannon).values[0], 0);
  EXPECT_EQ(of(kAutocannon).values[1], 336);
  EXPECT_EQ(of(kAutocannonLoads).Against(1), Even) << "the first vehicle has no autocannon";
}

TEST(VehicleComparison, CountsShellsThatAreFiredTogether) {
  UseTables();
  constexpr std::uint32_t kTwoPods = 110038;
  const auto* row = GetMetaData<StdPropShow>(501);
  ASSERT_TRUE(row);
  // Together the shells make 300, 380 and 280. One by one, both others would lose to 300, so the
  // first check fails if shells aren't multiplied.
  const CompareAVehicleProperty damage{.row = row, .values = {300, 190, 140}, .shells = {1, 2, 2}};
  EXPECT_EQ(damage.Against(1), CompareAVehicleProperty::Verdict::Better) << "2 × 190";
  EXPECT_EQ(damage.Against(2), CompareAVehicleProperty::Verdict::Worse);
  const std::array vehicles{FactorySetup(kTwoPods)};
  const auto rows = CompareVehicles(vehicles);
  EXPECT_TRUE(std::ranges::any_of(rows, [](const auto& one) { return one.shells[0] >= 2; }));
}

struct Comparison : testing::Test {
  PlayerRig ui;
  void SetUp() override {
    ui.Receive(PROTO_VEHICLE::TSM_VEHICLE_LIST{
        .Vehicle = {{.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = true, .Rank = 2}}});
  }
  // The pauses let a screen open before the click and react after it.
  void Press(std::string_view button) {
    ui.Step(0.5);
    ui.Click(button);
    ui.Step(0.5);
  }
  void Add(const char* place, const char* kind, EVehicleType type, std::uint32_t vehicle) {
    Press(place);
    Press(kind);
    const auto all = ResearchTree::Vehicles(type, VehicleRDType::Rank_Vehicle);
    // The list on the screen must have the order of ResearchTree::Vehicles. Its items are numbered
    // from 1, hence the + 1 below.
    const auto found = std::ranges::find(all, int(vehicle), [](const auto& one) { return one.vehicle->Id(); });
    Press(Format("ItemProfile#{0}", found - all.begin() + 1));
  }
};

TEST_F(Comparison, SetsVehiclesSideBySide) {
  const auto kestrel = VehicleDatas::Ins().Of(kKestrel);
  ui.Pictures("garage", [&] { UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, kestrel); });
  ui.Pictures("compare-list", [&] {
    UISubsystem::PushUIPlugin<VehiclePropertyCompareUILogic>(nullptr, kestrel);
    Press("vehicle3");
  });
  UISubsystem::ClearAllUI();
  // Clears the screens first, because it runs for the pictures and again for the checks.
  const auto beside = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, kestrel);
    Press("CompareButton");
    Add("vehicle2", "VavovaButton", EVehicleType::Vehicle_Vavova, kDunlin);
  };
  ui.Pictures("compare", beside);
  beside();
  EXPECT_EQ(ui.Text("vehicle1/VehicleNameLabel"), "Kestrel");
  EXPECT_EQ(ui.Text("vehicle2/VehicleNameLabel"), "Dunlin");
  // The number depends on the tables, so the test only asks whether the button changes it.
  const std::string now = ui.Text("PropertyItem/PropertyValue2Label");
  EXPECT_NE(now, "");
  Press("FullLevButton");
  EXPECT_NE(ui.Text("PropertyItem/PropertyValue2Label"), now);
  Add("vehicle3", "RaziButton", EVehicleType::Vehicle_Razi, kBulwark);
  EXPECT_EQ(ui.Text("vehicle3/VehicleNameLabel"), "Bulwark");

  // Opens the list over the comparison, so two screens now have to be closed in turn.
  Press("vehicle3");
  Press("CloseButton");
  EXPECT_TRUE(ui.Shown("PropertyItem")) << "closes only the list";
  Press("CloseButton");
  EXPECT_TRUE(ui.Shown("LevelUpButton")) << "returns to the garage";
}

TEST_F(Comparison, StartsWithTheVehicleOfTheResearchScreen) {
  ui.Pictures("research", [] { UISubsystem::PushUIPlugin<VehicleRDUILogic>(); });
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<VehicleRDUILogic>();
  ui.Step(1);
  // Read from the screen, since the test doesn't choose the vehicle.
  const std::string name = ui.Text("RightObj/VehicleName");
  Press("CompareButton");
  EXPECT_EQ(ui.Text("vehicle1/VehicleNameLabel"), name);
}

}  // namespace
