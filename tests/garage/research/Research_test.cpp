/*
 * Takes players through the research pages: what is listed and in what order, what a vehicle
 * costs, how it is researched or bought, and whether it can then be driven. The online fixtures
 * log in to a local server and act mostly through buttons, waiting with Until because answers and
 * loading take time. The screen tests need no server: their fixture sets rank, vehicles and silver
 * itself, opens a page by kind and hands messages to Receive. Several of them swap in small
 * tables, so that the rows they depend on stand in the test.
 */
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/engine.h"
#include "engine/ui/widget.h"
#include "garage/research/ResearchTree.h"
#include "lobby/showroom/DepotVehicle.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "localserver/garage/Garage.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/garage/VehicleWays.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_general.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/InBattle.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

class VehicleRDUILogic;
class WonVehicleUILogic;

namespace {

struct ResearchOnline : testing::Test {
  LobbyRig rig;
  // Read when the role is created, which is during login, so a derived fixture can still change it
  // in its constructor.
  std::uint32_t rank = 3;
  void SetUp() override {
    rig.World().lobby.OnNewRole([this](localserver::Player& player) {
      player.SetLevel(rank);
      player.Give({{kSilver, 20000}, {kGold, 2000}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    rig.Login("Ann");
  }
  // Waits for the button, then half a second on either side of the click so that pages can settle.
  // If the button never comes, ASSERT ends only this helper, and the calling test goes on to its
  // next line.
  void Press(const char* button) {
    ASSERT_TRUE(rig.Until([&] { return rig.Shown(button); })) << button;
    rig.Step(0.5);
    rig.Click(button);
    rig.Step(0.5);
  }
  // True once the player sits in this vehicle in battle. The second half is read only if Until
  // succeeded, so there is a local vehicle to ask.
  bool Drives(std::uint32_t vehicle) {
    return rig.Until([] { return InBattle() && GameArenaManager::Manager()->GetLocalVehicle(); }) &&
           GameArenaManager::Manager()->GetLocalVehicle()->Data().StdVehicle()->id == int(vehicle);
  }
};

TEST_F(ResearchOnline, ANewVehicleIsDrivenResearchedAndTakenIntoBattle) {
  EXPECT_FALSE(localserver::Garage::Find(rig.Player(), kPlover)) << "the rank only unlocks its research";
  Press("RDButton");
  Press("VavovaButton");
  rig.Step(2);
  rig.Picture("research-plover");
  EXPECT_EQ(rig.Text("RightObj/VehicleName"), "Plover");
  EXPECT_EQ(rig.Text("NeedcurrentyLabel"), "9000");

  // The list ends with VavovaButton, so the test goes on from the page that it had open, with or
  // without pictures.
  if (std::getenv("PICTURES"))
    for (const char* name : {"RaziButton", "HelicopterButton", "RocketButton", "VavovaButton"}) {
      Press(name);
      rig.Step(2);
      rig.Picture(name);
    }
  Press("TrydriverButton");
  rig.Step(2);
  rig.Picture("research-drive");
  Press("StarDriveButton");
  ASSERT_TRUE(Drives(kPlover));
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT);
  ASSERT_TRUE(rig.Until([&] { return rig.InLobby(); }));
  if (rig.Shown("QuitBtn")) rig.Click("QuitBtn");

  Press("RDButton");
  Press("VavovaButton");
  Press("GetButton");  // opens the first part, which the vehicle needs
  rig.Picture("research-part");
  for (int part = 1; part <= 4; ++part) {  // the panel switches to the next part by itself
    Press("PartRD/UpgradeButton");
    rig.Step(1);
  }
  EXPECT_FALSE(rig.Shown("PartRD"));
  Press("LevelUpButton");
  Press("StartLevelUpButton/UpgradeButton");
  ASSERT_TRUE(rig.Until([&] { return VehicleDatas::Ins().IsOwnVehicleById(int(kPlover)); }));
  rig.Step(1);
  rig.Picture("research-done");

  DepotVehicleDatas::Ins().SelectUserVehicle(VehicleDatas::Ins().Of(kPlover));
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = kPlover, .Mode = 1});
  EXPECT_TRUE(Drives(kPlover));

  // The stage for new vehicles doesn't cover the battle.
  const auto& all = GetMetaDataMap<StdVehicle>();
  const auto gold = std::ranges::find(all, int(VehicleWay::ForGold), &StdVehicle::have_type);
  ASSERT_NE(gold, all.end());
  const int id = int((*gold).id);
  // The gift arrives in the middle of the battle, and its stage must stay hidden.
  rig.World().lobby.Do("a gift", [&] { localserver::Garage::Add(rig.Player(), std::uint32_t(id)); });
  ASSERT_TRUE(rig.Until([&] { return VehicleDatas::Ins().IsOwnVehicleById(id); }));
  rig.Step(1);
  EXPECT_FALSE(UISubsystem::IsVisible<WonVehicleUILogic>());
}

struct GoldOnline : ResearchOnline {
  GoldOnline() { rank = 5; }
};

// This week's discounted vehicle is looked at, bought and driven.
TEST_F(GoldOnline, AVehicleForGoldIsBoughtAndTakenIntoBattle) {
  // Indexed by EVehicleType: 1, 2, 3 and 8 have a button, the others are left empty.
  constexpr const char* kButtons[] = {"", "RaziButton", "HelicopterButton", "VavovaButton", "", "",
                                      "", "",           "RocketButton"};
  const std::int64_t gold = rig.Player().Count(kGold);
  Press("RDButton");
  rig.Step(1);
  const auto& discounts = VehicleDatas::Ins().mGoldVehicleDiscount;
  const auto cheaper = std::ranges::find_if(discounts, [](const auto& one) { return one.second != 0; });
  ASSERT_NE(cheaper, discounts.end());
  const auto vehicle = VehicleDatas::Ins().Of(cheaper->first);
  const EVehicleType type = vehicle->VehicleType();
  // Eight tenths in whole numbers, rounded down: 999 gold makes 7992 / 10 = 799. The cast comes
  // first so that the product is computed in 64 bits.
  const std::int64_t price = std::int64_t(vehicle->VehicleData()->gold_price) * 8 / 10;
  Press(kButtons[int(type)]);
  rig.Click("TableGrid/Heading");  // folds those for research, so that the others can be seen
  rig.Step(1);
  const std::size_t before = ResearchTree::Vehicles(type, VehicleRDType::Special_Vehicle).size();
  // Gold vehicles are numbered after those for research, with the discounted one first. With ten
  // for research it is ItemProfile#11, and folding doesn't change the count.
  rig.Click(Format("ItemProfile#{0}", before + 1));
  rig.Step(2);
  rig.Picture("gold");
  EXPECT_EQ(rig.Text("RightObj/VehicleName"), L(vehicle->VehicleData()->name));
  EXPECT_EQ(rig.Text("NeedcurrentyLabel"), std::to_string(price));
  Press("GetButton");
  rig.Step(3);
  rig.Picture("gold-hall");
  Press("OKButton");
  ASSERT_TRUE(rig.Until([&] { return vehicle->IsOwn(); }));
  EXPECT_EQ(gold - rig.Player().Count(kGold), price);
  rig.Step(9);  // end of the celebration
  rig.Picture("gold-bought");
  DepotVehicleDatas::Ins().SelectUserVehicle(vehicle);
  NetSubsystem::Send(PROTO_MATCH::TCM_ROOM_MATCH_ENTER{.ShipID = cheaper->first, .Mode = 1});
  EXPECT_TRUE(Drives(cheaper->first));
  rig.Step(8);
  rig.Picture("gold-battle");
}

// PICTURES=/tmp/a writes a screenshot of each.
TEST_F(ResearchOnline, EveryVehicleCanBeShownInTheHall) {
  rig.World().lobby.Do("all vehicles", [&] {
    for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
      if (row.have_type != 0) localserver::Garage::Add(rig.Player(), std::uint32_t(row.id));
  });
  rig.Step(1);
  const bool pictures = std::getenv("PICTURES");
  for (const auto& vehicle : VehicleDatas::Ins().CurVehiclesHaveList) {
    SCOPED_TRACE(vehicle->VehicleData()->res_id);
    DepotVehicleDatas::Ins().SelectUserVehicle(vehicle);
    // The id is compared because the former vehicle can still stand there while the next one
    // loads.
    EXPECT_TRUE(rig.Until([&] {
      const auto shown = DepotVehicleDatas::Ins().GetCurDepotVehicle();
      return shown && shown->Data().StdVehicle()->id == vehicle->Id() && shown->IsReadyForCamera();
    }));
    if (!pictures) continue;
    rig.Step(2);
    rig.Picture("hall-" + vehicle->VehicleData()->res_id);
  }
}

// ---- without a server

struct ResearchScreen : testing::Test {
  PlayerRig ui;
  void SetUp() override {
    GlobalDatas::Datas().SetMilitaryrank(8);
    PROTO_VEHICLE::TSM_VEHICLE_LIST list;
    // The ranks are 1, 2 and 3, as in 110026 - 110023 = 3. They all differ, so the order of the
    // own vehicles is determined.
    for (const std::uint32_t id : {110024u, 110025u, 110026u})
      list.Vehicle.push_back({.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = id - 110023});
    ui.Receive(list);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 15000);
  }
  void Open(int kind) {
    UISubsystem::PushUIPlugin<VehicleRDUILogic>(nullptr, kind);
    ui.Step(1);
  }
};

TEST_F(ResearchScreen, ARowOfTheTablesCanHoldNewcomersBack) {
  // With 99 in row 79, the fifth vehicle can't be selected by this player of rank 8, so the click
  // leaves the Warden in place. Vehicles already owned are exempt.
  const TestTables tables({{&StdOther::kClass, "ID type_int type_string\n79 99 ID_OK\n"}},
                          TestTables::Others::OfTheGame);
  Open(1);
  ui.Click("ItemProfile#5");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("RightObj/VehicleName"), "Warden") << "the one that they can research stays selected";
  ui.Click("ItemProfile#1");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("RightObj/VehicleName"), "Wren") << "their own";
}

TEST_F(ResearchScreen, OwnOnesComeFirstThenTheNext) {
  Open(1);
  EXPECT_EQ(ui.Text("StatisticsLabel"), "Owned: 3/13");
  // Own vehicles by falling rank, then the one open for research, then others by the level that
  // they need.
  const char* names[] = {"Wren", "Bulwark", "Kestrel", "Warden", "Curlew", "Harrow"};
  const char* sources[] = {"Rank 3", "Rank 2", "Rank 1", "Can be researched", "Lv.11", "Lv.15"};
  for (int i = 0; i < 6; ++i) {
    EXPECT_EQ(ui.Text(Format("ItemProfile#{0}/VehicleNameLabel", i + 1)), names[i]);
    EXPECT_EQ(ui.Text(Format("ItemProfile#{0}/SourceLabel", i + 1)), sources[i]);
  }
  EXPECT_EQ(ui.Text("RightObj/VehicleName"), "Warden") << "the next vehicle that can be researched is selected";

  ui.Click("RadioButtonHave");
  EXPECT_FALSE(ui.Shown("ItemProfile#4"));
  // The numbering follows the filter: without the three owned ones, the Warden moves from 4 to 1
  // and the Curlew from 5 to 2.
  ui.Click("RadioButtonNoHave");
  EXPECT_TRUE(ui.Shown("ItemProfile#1/RedPoint"));
  EXPECT_FALSE(ui.Shown("FoldedRed"));
  ui.Click("TableGrid/Heading");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("FoldedRed")) << "the folded section has the vehicle with the red dot";
  ui.Click("TableGrid/Heading");
  ui.Step(0.5);
  ui.Click("ItemProfile#1");
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("ItemProfile#1/RedPoint")) << "no red dot after the player has looked at it";
  // Looking at the Warden clears its own dot; another kind of vehicle keeps its news.
  EXPECT_TRUE(ResearchTree::HasNews(EVehicleType::Vehicle_Vavova));
  ui.Click("ItemProfile#2");
  // The Curlew needs level 11 and the player has 8, so the page for it must not open.
  ui.Click("GetButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("VehicleAdvanceFrame")) << "the player's rank is too low";
  EXPECT_EQ(ui.Problems(), "");
}

// Each slot of a vehicle, beginning with those that the lowest ranks unlock, shows what is mounted there.
TEST_F(ResearchScreen, ShowsEverySlotAndWhatIsMounted) {
  // The slot's id is the vehicle's id with two more digits: 110025 * 100 + 1 = 11002501.
  constexpr std::uint32_t kBulwark = 110025, kGun = kBulwark * 100 + 1;
  Open(1);
  const auto sign = [&](std::size_t slot, const char* part) {
    return ui.Find(Format("EquipProfile#{0}/{1}", slot, part))->Get<engine::Sprite>()->sprite;
  };
  const std::size_t all = VehicleDatas::Ins().Of(kWarden)->EquipList().size();
  EXPECT_TRUE(ui.Find(Format("EquipProfile#{0}", all)));
  EXPECT_TRUE(ui.Shown("EquipProfile#1/Lock")) << "the player doesn't have the Warden yet";
  EXPECT_EQ(sign(all, "RankSprite"), "tp_denji_4") << "the track sensor comes last";

  ui.Click("ItemProfile#2");
  ui.Step(0.5);
  ASSERT_EQ(ui.Text("RightObj/VehicleName"), "Bulwark");
  EXPECT_FALSE(ui.Shown("EquipProfile#1/Lock"));
  EXPECT_EQ(sign(1, "RankSprite"), "tp_denji_1");
  PROTO_VEHICLE::TSM_EQUIP_LIST weapons;
  weapons.Equip.push_back({.EquipID = "7", .EquipStdID = 20002, .Rank = 3, .Level = 1, .EquipSlotStdID = kGun});
  ui.Receive(std::move(weapons));
  ui.Click("ItemProfile#1");
  ui.Click("ItemProfile#2");
  ui.Step(0.5);
  EXPECT_EQ(sign(1, "RankSprite"), "tp_denji_3");

  // The tip may be gone again when Hold returns, so the end of each frame is looked at while the
  // slot is held.
  bool explained = false;
  const auto look = [&] { explained |= ui.Shown("OthertipsFrame/InfoLabel"); };
  engine::Engine::Current().At(engine::Phase::FrameEnd, look);
  ui.Hold("EquipProfile#1", 0.6);
  EXPECT_TRUE(explained);
}

TEST_F(ResearchScreen, PromotedVehiclesNeedOnlyTheStepsOfTheirFamily) {
  // One family of two steps: 110057 is made from 110027. It has to appear exactly once among the
  // vehicles for research.
  const TestTables tables(
      {{&StdVechilePromote::kClass, "id grouping order vchicleid taskset\n1 1 1 110027 1\n2 1 2 110057 0\n"}},
      TestTables::Others::OfTheGame);
  const auto promoted = VehicleDatas::Ins().Of(110057);
  EXPECT_EQ(ResearchTree::MadeOf(*promoted), VehicleDatas::Ins().Of(110027));
  const auto listed = ResearchTree::Vehicles(promoted->VehicleType(), VehicleRDType::Special_Vehicle);
  EXPECT_EQ(std::ranges::count(listed, promoted, &ResearchTree::Entry::vehicle), 1);
}

TEST_F(ResearchScreen, RelativesAreVehiclesThatPlayersCanGet) {
  // All three share group 5, but the research tree holds only 1, by rank, and 3, for gold. Vehicle
  // 2 has no place there, so it must be left out of the family.
  const TestTables tables({{&StdVehicle::kClass, "id type have_type Vehicletgroup\n1 1 2 5\n2 1 4 5\n3 1 3 5\n"},
                           {&StdResearchTree::kClass, "id rank_razi gold_razi\n1 1 3\n"}});
  const auto family = ResearchTree::FamilyOf(*VehicleDatas::Ins().Of(1));
  EXPECT_EQ(family, (VehicleDatas::Vehicles{VehicleDatas::Ins().Of(1), VehicleDatas::Ins().Of(3)}));
}

TEST_F(ResearchScreen, ArrowsWaitForTheEndOfTheGuide) {
  Open(1);
  EXPECT_FALSE(ui.Shown("RaziButton/UpgradeIcon"));
  // The step is set behind the page's back, so the click is needed to have it drawn again.
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  ui.Click("RadioButtonHave");
  EXPECT_TRUE(ui.Shown("RaziButton/UpgradeIcon")) << "the player can pay for a part of the Kestrel";
}

// The player has left the page of the vehicle before the answers come.
TEST_F(ResearchScreen, FollowsLateAnswers) {
  Open(1);
  EXPECT_EQ(ui.Text("RightObj/NeedcurrentyLabel"), "18000");
  PROTO_VEHICLE::TSM_BASEPART_UPDATE researched;
  // The Warden's first part accounts for 2000, so once it is researched 18000 falls to 16000. No
  // Step follows: the label changes with the message itself.
  researched.Part.Make() = {.PartStdID = kWarden * 10 + 1, .Rank = 1};
  ui.Receive(researched);
  EXPECT_EQ(ui.Text("RightObj/NeedcurrentyLabel"), "16000");
}

// PICTURES=/tmp/a build/quick/tests/test_garage --gtest_filter=ResearchScreen.LooksGood
TEST_F(ResearchScreen, LooksGood) {
  const char* names[] = {"tank", "copter", "car", "artillery"};
  for (int kind = 1; kind <= 4; ++kind) ui.Pictures(Format("research-{0}", names[kind - 1]), [&] { Open(kind); });
  ui.Pictures("research-own", [&] {
    Open(1);
    ui.Click("ItemProfile#2");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
