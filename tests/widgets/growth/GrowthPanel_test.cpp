/*
 * Tries the panel that compares a thing's present stage with its next one and sells the step
 * between them. TryPanel feeds it with made-up data from a static member, and the real panel for
 * vehicle parts gets its data from server messages. Show wraps either one in a Host screen, whose
 * layout SetUp has to register first, and keeps it alive as long as the caller holds the result.
 * The static members are shared by all tests, so SetUp resets the count of payments and the tests
 * set the data before they show a TryPanel.
 */
#include "widgets/growth/GrowthPanel.h"

#include "engine/ui/layout.h"
#include "garage/vehicles/screens/VehicleSubPartUpgradeUILogic.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;

// Shows the data of a test.
struct TryPanel : GrowthPanel {
  // Static because the host creates the panel itself, so a test has no other way to hand over data
  // before the first ReloadDatas.
  static inline Growth shown;
  static inline int paid;
  void ReloadDatas() override { ShowGrowth(shown); }
  void OnPaid() override { ++paid; }

  // One value rises and one falls. The first, from 900 to 960, must be shown as "+60".
  static Growth Gun(std::optional<Items> price) {
    return {.title = "76 mm gun",
            .now = {"GUI/Icons/gun_76", 2, "tp_denji_2", "Now"},
            .next = Stage{"GUI/Icons/gun_76", 3, "tp_denji_3", "Next"},
            .changes = {{GetMetaData<StdPropShow>(501), 900, 960}, {GetMetaData<StdPropShow>(506), 4.2f, 4.05f}},
            .price = std::move(price),
            .button = "Raise"};
  }
  // A finished commander has no next stage, and this is how the panel knows the highest rank. The
  // price stays set, yet the button must disappear.
  static Growth Commander(bool finished) {
    Growth growth{.title = "Varga",
                  .now = {"GUI/Icons/commander_varga", 5, "", finished ? "Level 20" : "Level 7"},
                  .changes = {{GetMetaData<StdPropShow>(1), 180, finished ? 180.0f : 195}},
                  .price = Items{{1003, 2}},
                  .button = "Train"};
    if (!finished) growth.next = Stage{"GUI/Icons/commander_varga", 5, "", "Level 8"};
    return growth;
  }
};

// A screen around the panel.
template <class Panel> struct Host : Screen {
  // The name has to match the node in the layouts that SetUp puts together.
  void LoadResource() override { mPanel = AddSubUI<Panel>("PartRD"); }
  Ref<Panel> mPanel;
};

struct Growths : testing::Test {
  PlayerRig ui;
  void SetUp() override {
    // Builds one layout for each panel, for example "HostGrowthPanel" with a GrowthPanel under the
    // name PartRD.
    for (const std::string panel : {"GrowthPanel", "VehicleSubPartUpgradeUILogic"})
      engine::Module<engine::Layouts>().Put(
          "Host" + panel, "Host" + panel + " box fill\n  PartRD " + panel + " x620 dock=r off=20,0\n");
    // The tests of parts ask VehicleDatas for this vehicle, so the player must own it first. Its
    // rank of 1 is what later holds a part back.
    ui.Receive(
        TSM_VEHICLE_LIST{.Vehicle = {{.VehicleStdID = kKestrel, .IsGet = true, .IsBattleList = true, .Rank = 1}}});
    TryPanel::paid = 0;
  }
  // The host goes first, because the panel is created in its LoadResource; only then can the panel
  // get its own parameter.
  template <class Panel> std::unique_ptr<Host<Panel>> Show(const Param& param = {}) {
    auto host = std::make_unique<Host<Panel>>();
    host->Init({}, ui.Make(std::is_same_v<Panel, TryPanel> ? "HostGrowthPanel" : "HostVehicleSubPartUpgradeUILogic"),
               {});
    host->ShowUI({});
    host->mPanel->ShowUI(param);
    ui.Step();
    return host;
  }
  void PartRank(std::uint32_t part, std::uint32_t rank) {
    TSM_BASEPART_UPDATE update;
    // The id of a part is that of its vehicle with one more digit: vehicle 110024 and part 1 give
    // 1100241.
    update.Part.Make() = {.PartStdID = kKestrel * 10 + part, .Rank = rank};
    ui.Receive(update);
  }
};

TEST_F(Growths, ShowImprovedValuesAndHighestLevels) {
  // An empty price is free, so the click pays without any balance.
  TryPanel::shown = TryPanel::Gun(Items());
  const auto host = Show<TryPanel>();
  EXPECT_EQ(ui.Text("CurPart/CurRankLabel"), "Now");
  EXPECT_EQ(ui.Text("NextPart/CurRankLabel"), "Next");
  EXPECT_EQ(ui.Text("propertyItem/AddValue"), "+60");
  ui.Click("UpgradeButton");
  EXPECT_EQ(TryPanel::paid, 1);
  TryPanel::shown = TryPanel::Commander(true);
  // Nothing watches the static data, so the panel has to be told.
  host->mPanel->ReloadDatas();
  ui.Step();
  EXPECT_FALSE(ui.Shown("NextPart") || ui.Shown("UpgradeButton"));
  EXPECT_EQ(ui.Text("PartFullLev"), "Highest rank");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Growths, APartIsRaised) {
  const auto kestrel = VehicleDatas::Ins().GetVehicleById(kKestrel);
  PartRank(1, 1);
  ui.Pay(CurrencyType_Silver, 100000);
  ui.Have(1002, 100);
  // The parameter counts parts from 0 but their ids count from 1: index 0 is the part ending in 1,
  // as the message sent below confirms.
  const auto host = Show<VehicleSubPartUpgradeUILogic>(VehiclePartParam{kestrel, 0});
  EXPECT_NE(ui.Text("propertyItem/AddValue"), "");
  ui.Click("UpgradeButton");
  const auto asked = ui.Sent<TCM_BASEPART_RANKUP>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->PartStdID, kKestrel * 10 + 1);
  // The server's update alone refills the open panel; the test doesn't reload it.
  PartRank(1, 2);
  EXPECT_TRUE(ui.Shown("WhyLabel")) << "the vehicle's rank is too low";
  PartRank(1, 5);
  EXPECT_TRUE(ui.Shown("PartFullLev"));
  EXPECT_FALSE(ui.Shown("UpgradeButton"));
  EXPECT_EQ(ui.Problems(), "");
}

// The effect plays when the part that is shown has risen: not for another one, and not when the panel opens.
TEST_F(Growths, ShineWhenSomethingHasRisen) {
  // What names the thing and height tells how far it has come. Heights compare like vectors, first
  // number first, so {2, 1} is above {1, 9}.
  const auto show = [&](std::string what, std::vector<int> height) {
    TryPanel::shown = TryPanel::Gun(Items());
    TryPanel::shown.what = std::move(what);
    TryPanel::shown.height = std::move(height);
  };
  show("gun", {1, 9});
  const auto host = Show<TryPanel>();
  const auto shines = [&](std::string what, std::vector<int> height) {
    show(std::move(what), std::move(height));
    host->mPanel->ReloadDatas();
    return ui.Shown("RisenLight");
  };
  EXPECT_FALSE(ui.Shown("RisenLight"));
  // Higher than the gun, but another thing, so nothing has risen.
  EXPECT_FALSE(shines("other", {2, 1}));
  EXPECT_FALSE(shines("gun", {1, 9}));
  EXPECT_TRUE(shines("gun", {2, 1}));
  EXPECT_TRUE(shines("gun", {2, 1})) << "it goes on when the panel is refilled";
  // The light of the gun must not stay on when the panel turns to something else.
  EXPECT_FALSE(shines("other", {2, 1}));
  host->mPanel->HideUI();
  ui.Step(1);
  show("other", {3, 1});
  host->mPanel->ShowUI({});
  EXPECT_FALSE(ui.Shown("RisenLight")) << "it rose while the panel was closed";
}

// PICTURES=/tmp/a build/quick/tests/test_widgets --gtest_filter=Growths.LookGood
TEST_F(Growths, LookGood) {
  const auto kestrel = VehicleDatas::Ins().GetVehicleById(kKestrel);
  // The function may be called more than once for a picture, so the host before is destroyed
  // first, or two panels would lie on top of each other. The last one goes after the pictures are
  // taken.
  const auto look = [&](const char* name, auto show) {
    std::unique_ptr<Screen> host;
    ui.Pictures(name, [&] {
      if (host) engine::DestroyNow(host->GetGameObject());
      host = show();
    });
    if (host) engine::DestroyNow(host->GetGameObject());
  };
  const auto part = [&] { return Show<VehicleSubPartUpgradeUILogic>(VehiclePartParam{kestrel, 1}); };
  const auto shown = [&] { return Show<TryPanel>(); };
  // The order matters from here on: the pictures named "short" need a player without money and
  // items, and the finished part comes last because the others need it below the highest rank.
  PartRank(2, 1);
  look("part-short", part);
  TryPanel::shown = TryPanel::Gun(Items{{2002, 12000}, {1001, 30}, {1002, 12}, {1004, 1}});
  look("gun-short", shown);
  ui.Pay(CurrencyType_Silver, 100000);
  for (const std::uint32_t item : {1001, 1002, 1003, 1004}) ui.Have(item, 112);
  look("part-payable", part);
  look("gun-payable", shown);
  TryPanel::shown = TryPanel::Commander(false);
  look("commander-payable", shown);
  TryPanel::shown = TryPanel::Commander(true);
  look("commander-finished", shown);
  PartRank(2, 5);
  look("part-finished", part);
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
