/*
 * Drives the garage page of a vehicle by clicks and server messages, and checks its texts, its
 * panels and the requests that it sends. The fixture starts with a player who owns kTank at rank
 * 1, and its helpers send parts and vehicles as the server would, or open the page anew. A typical
 * test sets ranks and money, calls Show, clicks, looks for the request with Sent and then delivers
 * the answer itself. The steps between let panels and celebrations move on, so their lengths
 * matter.
 */
#include "engine/ui/scroll/scroll_view.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_SHARE.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/rows_crew.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"
#include "ui/controls/UIEventListener.h"

#include <gtest/gtest.h>

// These serve as template arguments only, so declarations are enough. They must stand outside the
// unnamed namespace, which would otherwise make new, unrelated classes of them.
class RechargeUILogic;
class VehicleUpgradeUILogic;
class WonVehicleUILogic;

namespace {

using namespace PROTO_VEHICLE;
using namespace PROTO_ITEMPACK;

constexpr std::uint32_t kTank = 110024, kCar = 110030;

struct GaragePage : testing::Test {
  PlayerRig ui;
  VehicleDatas& vehicles = VehicleDatas::Ins();

  void SetUp() override { ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kTank, 1)}}); }
  static stVehicle Record(std::uint32_t id, std::uint32_t rank) {
    return {.VehicleStdID = id, .IsGet = true, .IsBattleList = true, .Rank = rank};
  }
  // Brings all four parts to one rank, with a message for each. Their ids are the vehicle's id
  // times 10 plus 1 to 4, such as 1100241 to 1100244 for kTank.
  void Parts(std::uint32_t vehicle, std::uint32_t rank) {
    for (std::uint32_t part = 1; part <= 4; ++part) {
      TSM_BASEPART_UPDATE update;
      update.Part.Make() = {.PartStdID = vehicle * 10 + part, .Rank = rank};
      ui.Receive(update);
    }
  }
  // Sends a whole record, with IsGet and IsBattleList set. It therefore also turns a vehicle that
  // the player doesn't have yet into an owned one.
  void Update(std::uint32_t vehicle, std::uint32_t rank, VEHICLE_UPDATE_REASON reason = UPDATE_DEFAULT) {
    TSM_VEHICLE_UPDATE update{.Reason = reason};
    update.Vehicle.Make() = Record(vehicle, rank);
    ui.Receive(update);
  }
  // Removes all screens first, so that the page starts without traces of an earlier visit. It
  // works for vehicles that the player doesn't own, too.
  void Show(std::uint32_t vehicle) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicles.Of(vehicle));
    ui.Step(1);
  }
  void Rich() {
    ui.Pay(CurrencyType_Silver, 500000);
    ui.Have(1002, 100);
  }
};

TEST_F(GaragePage, RaisesAVehicleOnceItsPartsAreAhead) {
  Rich();
  Parts(kTank, 1);
  Show(kTank);
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("WhyLabel"), "Upgrade its four parts first");
  ui.Click("StartLevelUpButton/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_RANKUP>());
  ui.Click("CancleLevelUpButton");
  // The parts must be one rank ahead of the vehicle: at rank 1 they blocked the step from 1 to 2,
  // at rank 2 they allow it.
  Parts(kTank, 2);
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ItemDetail/AddValue"), "+540");
  ui.Click("StartLevelUpButton/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_RANKUP>());
  ui.Receive(TSM_VEHICLE_ERROR{.error = 1082});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("LevelUpButton")) << "the preview closes after the server has refused";

  ui.Click("LevelUpButton");
  ui.Step(0.5);
  Update(kCar, 3);
  EXPECT_TRUE(ui.Shown("CancleLevelUpButton")) << "updates of other vehicles are ignored";
  Update(kTank, 2);
  // Must be checked before the next step, as the scale is above 1 only while the animation runs.
  EXPECT_GT(ui.Find("RankSucess")->LocalScale().x, 1.0f) << "the praise shrinks into its place";
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("LevelUpButton")) << "hidden during the celebration";
  // A click on the effect ends the celebration early. Tests that don't click wait five seconds
  // instead.
  ui.Click("VehicleRankEffect");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("LevelUpButton"), "Upgrade to 3");
  EXPECT_GT(ui.Find("WeaponView")->Get<engine::ScrollView>()->Offset().x, 0) << "shows the slot that rank 2 unlocks";
  Update(kTank, 5);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("LevelUpButton"));
  ui.Click("AddFightingButton");
  EXPECT_FALSE(ui.Sent<TCM_VEHICLE_UNBATTLELIST>()) << "the last vehicle must stay in the battle list";
  EXPECT_EQ(ui.Problems(), "");
}

// New players go on with their best vehicle, later ones with the one that they have chosen.
TEST_F(GaragePage, ABetterVehicleIsSelectedForNewPlayers) {
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  // The limit lies between the two ranks: at 4 the tank stays selected, at 3 the raised car takes
  // its place.
  for (const std::uint32_t militaryRank : {4u, 3u}) {
    GlobalDatas::Datas().SetMilitaryrank(militaryRank);
    Update(kTank, 1);
    // The second round finds the car at rank 2 from the first one. The list puts both vehicles
    // back to rank 1, and the tank is selected again.
    ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kTank, 1), Record(kCar, 1)}});
    SelectedVehicle::Ins().Select(vehicles.Of(kTank));
    Rich();
    Parts(kCar, 2);
    Show(kCar);
    ui.Click("LevelUpButton");
    ui.Step(0.5);
    Update(kCar, 2);
    EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(kTank)) << "not before the celebration is over";
    ui.Step(5);
    EXPECT_EQ(SelectedVehicle::Ins().Get()->Id(), int(militaryRank > 3 ? kTank : kCar));
  }
}

TEST_F(GaragePage, ContinuesWithTheNextPartThatCanBeRaised) {
  Rich();
  Parts(kTank, 1);
  Show(kTank);
  ui.Click("PartsItem#1");
  ui.Step(0.5);
  const std::string first = ui.Text("PartRD/TitleLabel");
  TSM_BASEPART_UPDATE update;
  // Part 1 is now ahead of the vehicle, and parts 2 to 4 are still at rank 1. The panel therefore
  // has somewhere to go, but only after a moment in which the player sees the result.
  update.Part.Make() = {.PartStdID = kTank * 10 + 1, .Rank = 2};
  ui.Receive(update);
  EXPECT_EQ(ui.Text("PartRD/TitleLabel"), first) << "the panel first shows the part's new values";
  EXPECT_TRUE(ui.Shown("PartsItem#1/SelectSprite"));
  ui.Step(1);
  EXPECT_NE(ui.Text("PartRD/TitleLabel"), first);
  EXPECT_FALSE(ui.Shown("PartsItem#1/SelectSprite"));
  EXPECT_TRUE(ui.Shown("PartsItem#2/SelectSprite")) << "the marked part is the one in the panel";
  Parts(kTank, 2);
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("PartRD")) << "closes, since the vehicle itself is next";
}

// The player lacks silver for a vehicle, and goes on from its page to a task: "upgrade a vehicle".
TEST_F(GaragePage, OpensAnewWithTheSelectedVehicle) {
  Show(kCar);
  const std::string looked = ui.Text("TweenLeft/VehicleName");
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  // Without a vehicle given, the page has to take the selected one, not kCar, which was looked at
  // last.
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>();
  ui.Step(1);
  EXPECT_NE(ui.Text("TweenLeft/VehicleName"), looked);
}

// Who looks at a vehicle without the panels, and follows an invitation, may come back to another one.
TEST_F(GaragePage, OpensAnewWithItsPanels) {
  Show(kTank);
  ui.Click("ViewButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("TweenLeft/VehicleName"));
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  // The earlier visit, with its panels hidden, is still below the other screen when the page is
  // asked for again. Its hidden state must not carry over to the new vehicle.
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, vehicles.Of(kCar));
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("TweenLeft/VehicleName"));
  EXPECT_FALSE(ui.Shown("CanleViewButton"));
}

TEST_F(GaragePage, ShowsAPartThatHasRisenWhileTheConnectionWasLost) {
  Parts(kTank, 1);
  Show(kTank);
  ui.Click("PartsItem#1");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PartRD/WhyLabel"));
  // After a reconnection whole lists arrive instead of single updates, and the open panel has to
  // follow them as well. With the part at 2 and the vehicle at 1, it must now explain why the part
  // can't go on.
  ui.Receive(TSM_BASEPART_LIST{.Part = {{.PartStdID = kTank * 10 + 1, .Rank = 2}}});
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kTank, 1)}});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("PartRD/WhyLabel")) << "the vehicle itself is next";
}

TEST_F(GaragePage, ComesBackToThePartThatThePlayerLeftToShopFor) {
  const auto shops = [&] {
    UISubsystem::PushUIPlugin<RechargeUILogic>();
    ui.Step(1);
    UISubsystem::PopUIPlugin();
    ui.Step(1);
  };
  Parts(kTank, 1);
  Show(kTank);
  ui.Click("PartsItem#2");
  ui.Step(0.5);
  const std::string part = ui.Text("PartRD/TitleLabel");
  // Two trips, because a remembered part that is used up by the first return would be missing on
  // the second.
  for (int trip = 1; trip <= 2; ++trip) {
    SCOPED_TRACE(trip);
    shops();
    ASSERT_TRUE(ui.Shown("PartRD"));
    EXPECT_EQ(ui.Text("PartRD/TitleLabel"), part);
    EXPECT_TRUE(ui.Shown("PartsItem#2/SelectSprite"));
  }
  ui.Click("PartRD/CloseButton");
  ui.Step(0.5);
  // Closing the panel must also make the page forget the part, or this return would open it again.
  shops();
  EXPECT_FALSE(ui.Shown("PartRD")) << "it was closed";
  EXPECT_EQ(ui.Problems(), "");
}

// The vehicle stays the same object when the player gets it.
TEST_F(GaragePage, ResearchesANewVehicle) {
  Rich();
  const auto car = vehicles.Of(kCar);
  EXPECT_FALSE(car->IsOwn() || car->VehicleRankLevIsUpgrade()) << "needs a higher military rank";
  GlobalDatas::Datas().SetMilitaryrank(3);
  // The same object gives another answer now, so it looks at the military rank when asked and
  // keeps no old result.
  EXPECT_TRUE(car->VehicleRankLevIsUpgrade());
  Show(kCar);
  ui.Click("LevelUpButton");  // its parts come first
  ui.Step(0.5);
  ui.Click("PartRD/UpgradeButton");
  const auto asked = ui.Sent<TCM_BASEPART_RANKUP>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->PartStdID, kCar * 10 + 1);
  // Rank 1 is enough for the parts of a vehicle that isn't owned yet. That is again one rank
  // ahead, and the panel closes because no part is left to raise.
  Parts(kCar, 1);
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("PartRD")) << "closes, since the vehicle itself is next";
  EXPECT_TRUE(car->VehicleRankLevAllContionEnough());
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  ui.Click("StartLevelUpButton/UpgradeButton");
  // The button is the one that sends TCM_VEHICLE_RANKUP for an owned vehicle. For a new one it has
  // to ask for the unlocking.
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_UNLOCK>());
  TSM_VEHICLE_ADD added;
  added.Vehicle.Make() = Record(kCar, 1);
  ui.Receive(added);
  EXPECT_TRUE(ui.Shown("VehicleRankEffect")) << "not every server sends an update, too";
  // The message that some servers send in addition must neither undo the new state nor disturb the
  // celebration that has begun.
  Update(kCar, 1);
  ui.Step(5);
  EXPECT_TRUE(car->IsOwn());
  EXPECT_EQ(vehicles.GetVehicleById(kCar), car);
  EXPECT_EQ(ui.Text("LevelUpButton"), "Upgrade to 2");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(GaragePage, SellsAVehicleForGoldOnceARankAllowsIt) {
  constexpr std::uint32_t kOriole = 110050, kLentOriole = 110069;
  ui.Pay(CurrencyType_Gold, 5000);
  FunctionUnlockManager::Init(4);
  Show(kOriole);
  ui.Receive(TSM_VEHICLE_DISCOUNT{.VehicleID = kOriole, .Discount = 8000});
  // The discount is counted in ten thousandths of the price that remains: 1800 * 8000 / 10000 =
  // 1440. The old price stays visible, struck through.
  EXPECT_EQ(ui.Text("LevelUpButton/NeedcurrentyLabel"), "[s]1800[/s] 1440");
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DialogFrame"));
  // At rank 4 the price is shown, but the click leads to no dialog. The page is opened again after
  // the change to 5, so that it starts with the new state.
  FunctionUnlockManager::Init(5);
  Show(kOriole);
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  ui.Click("DialogFrame/OKButton");
  EXPECT_TRUE(ui.Sent<TCM_VEHICLE_BUY>());
  TSM_VEHICLE_ADD lent;
  lent.Vehicle.Make() = Record(kLentOriole, 1);
  ui.Receive(lent);
  Show(kLentOriole);
  EXPECT_FALSE(ui.Shown("AddFightingButton")) << "players find lent vehicles only in the list that it changes";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(GaragePage, GoesOnShowingTheHighestRank) {
  Show(kTank);
  const std::string now = ui.Text("TweenLeft/GradeLabel");
  ui.Click("TweenLeft/FullLevButton");
  ui.Step(0.5);
  const std::string highest = ui.Text("TweenLeft/GradeLabel");
  EXPECT_NE(highest, now);
  // The amount doesn't matter. The payment is there to make the page fill itself again, which
  // could put the present values back in place of the highest ones.
  ui.Pay(CurrencyType_Silver, 700);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("TweenLeft/GradeLabel"), highest) << "although the page has been filled again";
  ui.Click("LevelUpButton");
  ui.Step(0.5);
  ui.Click("CancleLevelUpButton");
  ui.Step(0.5);
  // Closing the preview of an upgrade ends the view of the highest rank, too, and the present
  // grade returns.
  EXPECT_EQ(ui.Text("TweenLeft/GradeLabel"), now);
}

// Such as one whose payment is confirmed late. What is bought here is celebrated here.
TEST_F(GaragePage, PresentsAVehicleThatArrivesFromElsewhere) {
  constexpr std::uint32_t kOriole = 110050;
  const auto arrives = [this] {
    TSM_VEHICLE_ADD added;
    added.Vehicle.Make() = Record(kOriole, 1);
    ui.Receive(added);
    ui.Step(1);
  };
  Show(kOriole);
  arrives();
  EXPECT_FALSE(UISubsystem::IsTop<WonVehicleUILogic>());
  EXPECT_TRUE(ui.Shown("RankSucess"));
  // Takes the vehicle away again, so that its second arrival counts as new. This time the page
  // shows another vehicle, and the separate screen has to present it.
  ui.Receive(TSM_VEHICLE_DEL{.VehicleID = kOriole});
  Show(kTank);
  arrives();
  EXPECT_TRUE(UISubsystem::IsTop<WonVehicleUILogic>());
}

TEST_F(GaragePage, CelebratesAPurchaseThatTheServerHadListedBefore) {
  constexpr std::uint32_t kOriole = 110050;
  // Oriole is listed without IsGet, so it is known but not owned. The purchase then comes as an
  // update instead of TSM_VEHICLE_ADD, and the page must notice that the ownership has changed.
  ui.Receive(TSM_VEHICLE_LIST{.Vehicle = {Record(kTank, 1), {.VehicleStdID = kOriole}}});
  Show(kOriole);
  EXPECT_FALSE(ui.Shown("RankSucess"));
  Update(kOriole, 1);
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("RankSucess"));
}

TEST_F(GaragePage, LeadsToTheVehicleFromWhichOneIsMade) {
  Show(kCastellan);
  EXPECT_EQ(ui.Text("BecomesButton"), "Made from Warden");
  ui.Click("BecomesButton");
  ui.Step(1);
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Warden");
  EXPECT_EQ(ui.Problems(), "");
}

// The id belongs to a single weapon, while the kind is shared by equal ones. Slot 0 means that the
// weapon isn't mounted anywhere.
stEquip Weapon(std::string id, std::uint32_t kind, std::uint32_t slot, std::uint32_t level = 1) {
  stEquip equip;
  equip.EquipID = std::move(id);
  equip.EquipStdID = kind;
  equip.Rank = 1;
  equip.Level = level;
  equip.EquipSlotStdID = slot;
  return equip;
}

TEST_F(GaragePage, MountsAnotherWeapon) {
  constexpr std::uint32_t kSlot = kTank * 100 + 1;
  Update(kTank, 3);
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Weapon("1", 20001, kSlot)}});
  Show(kTank);
  ui.Click("WeaponSlotItem#1");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("EquipUpgrade/ChangeButton")) << "there is no other weapon";
  // Five spare weapons make two rows: 23001 alone, and the two of kind 20001 together. Kinds 20002
  // and 20003 don't fit this slot and must not appear.
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Weapon("2", 23001, 0), Weapon("3", 20002, 0), Weapon("4", 20003, 0),
                                      Weapon("5", 20001, 0), Weapon("6", 20001, 0)}});
  TSM_EQUIP_UPDATE update;
  // Raises the mounted gun to level 2, which later tells it apart from the spare ones of the same
  // kind at level 1.
  update.Equip.Make() = Weapon("1", 20001, kSlot, 2);
  ui.Receive(update);
  ui.Click("EquipUpgrade/ChangeButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("WeaponItem#2/EquipName"), "76 mm gun × 2") << "equal weapons share a row";
  EXPECT_FALSE(ui.Shown("WeaponItem#3")) << "neither another vehicle's gun nor a machine gun fits";
  const std::string damage = ui.Text("WeaponList/WeaponItem/PropertyValue");
  ui.Click("WeaponList/WeaponItem/ChangeButton");
  const auto asked = ui.Sent<TCM_REPLACE_EQUIP>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->EquipID, "2");
  EXPECT_EQ(asked->EquipSlotStdID, kSlot);
  // The exchange is answered by two updates. Between them the slot is empty while its panel is
  // open, and the panel must then show the new gun.
  update.Equip.Make() = Weapon("1", 20001, 0, 2);
  ui.Receive(update);
  update.Equip.Make() = Weapon("2", 23001, kSlot);
  ui.Receive(update);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("EquipUpgrade/PropertyValue"), damage) << "the list shows its own value";
  EXPECT_EQ(ui.Text("EquipUpgrade/AddValue"), "+25");
  EXPECT_EQ(ui.Text("WeaponList/Stars"), "1-star, rank 1, level 2") << "the replaced gun";
  EXPECT_EQ(ui.Problems(), "");
}

// PICTURES=/tmp/a build/quick/tests/test_garage --gtest_filter=GaragePage.LooksGood Also for a slot that a higher rank
// unlocks.
TEST_F(GaragePage, ExplainsASlotWhileItIsPressed) {
  Show(kTank);
  bool received = false;
  const auto look = [&] { received |= ui.Shown("OthertipsFrame/InfoLabel"); };
  // The explanation is gone once the slot is released, so looking after Hold would be too late.
  // The check runs at the end of every frame and remembers whether the label was ever visible.
  engine::Engine::Current().At(engine::Phase::FrameEnd, look);
  ui.Hold("WeaponSlotItem#4", 0.6);
  EXPECT_TRUE(received);
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("OthertipsFrame/InfoLabel"));
}

TEST_F(GaragePage, NamesASignWhileTheMouseRestsOnIt) {
  const auto rest = [&](bool rests) {
    const auto sign = ui.Find("CompareButton");
    // Calls the listener directly, as the engine would when the mouse comes to rest on the sign or
    // leaves it.
    UIEventListener::Get(sign)->onTooltip(sign, rests);
    ui.Step(0.5);
  };
  ui.Pictures("garage-sign", [&] {
    Show(kTank);
    rest(true);
  });
  Show(kTank);
  rest(true);
  EXPECT_EQ(ui.Text("OthertipsFrame/ItemName"), "Compare");
  rest(false);
  EXPECT_FALSE(ui.Shown("OthertipsFrame/ItemName"));
  rest(true);
  ui.Click("CompareButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("OthertipsFrame/ItemName")) << "another screen covers it";
}

TEST_F(GaragePage, ComparesTheSameVehicleAfterAnotherScreen) {
  Show(kCar);
  ui.Click("CompareButton");
  ui.Step(0.5);
  const std::string compared = ui.Text("vehicle1/VehicleNameLabel");
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_EQ(ui.Text("vehicle1/VehicleNameLabel"), compared) << "not the selected one";
}

TEST_F(GaragePage, ShowsWhenAVehicleCanBeSharedAgain) {
  Update(kTank, 4);
  Show(kTank);
  const auto wait = [&] { return ui.Find("ShareButton/WaitSprite")->Get<engine::Sprite>()->fillAmount; };
  EXPECT_EQ(wait(), 0);
  ui.Click("ShareButton");
  ui.Step(5);
  // Half of the circle is left after 5 seconds, which makes a wait of about 10. One second beyond
  // that, at 11, it must be empty.
  EXPECT_NEAR(wait(), 0.5, 0.1);
  ui.Step(6);
  EXPECT_EQ(wait(), 0);
}

TEST_F(GaragePage, ShowsAnotherPlayersVehicleWithItsCrew) {
  using namespace PROTO_SHARE;
  constexpr std::uint32_t kGun = 20001, kCommander = 1;
  const auto show = [&] {
    UISubsystem::ClearAllUI();
    TSM_VEHICLE_RANK_SHARE message{.RoleID = "7"};
    auto& info = message.vehicle_info.Make();
    info.Vehicle.Make() = {.VehicleStdID = kBulwark, .Rank = 5};
    info.Equip.push_back({.EquipStdID = kGun, .Rank = 3, .Level = 4, .EquipSlotStdID = kBulwark * 100 + 1});
    for (std::uint32_t part = 1; part <= 4; ++part) info.Part.push_back({.PartStdID = kBulwark * 10 + part, .Rank = 3});
    info.Paint = {{.stdID = 1103, .paintType = 1}, {.stdID = 99, .paintType = 1}, {.stdID = 1501, .paintType = 5}};
    const auto crew = GetMetaDataMap<StdMember>();
    // Takes the first four fitting members from the table instead of fixed ids, so the test
    // doesn't depend on which rows there are.
    for (const StdMember& member : crew)
      if (member.ship_type == 1 && info.Member.size() < 4)
        info.Member.push_back({.MemberID = std::uint32_t(member.memberid), .MemberLevel = 12, .MemberRank = 3});
    info.Commander.push_back({.CommanderID = kCommander, .CommanderLevel = 9, .CommanderRank = 3, .CommanderType = 1});
    ui.Receive(std::move(message));
    ui.Step(1);
  };
  ui.Pictures("garage-other", show);
  // The two counts are added for the text: 11 + 1 = 12 vehicles. The name is found under the id
  // "7", the RoleID of the message.
  const PROTO_ROLEABSTRACT::stRoleAbstract ann{
      .RoleName = "Ann", .Level = 20, .vip_level = 3, .razi_count = 11, .artillery_count = 1};
  OtherRoles::Ins().AddRoleAbstract("7", &ann);
  show();
  EXPECT_EQ(ui.Text("ToastFrame"), "Ann’s vehicle · Brigadier · VIP 3 · Vehicles: 12");
  EXPECT_EQ(ui.Text("TweenLeft/VehicleName"), "Bulwark");
  EXPECT_EQ(ui.Text("Paint1103/PaintName"), "Meadow") << "paints without a row are left out";
  EXPECT_TRUE(DepotVehicleDatas::Ins().GetCurDepotVehicle()->GetVehicleVisual()->Painted().IsUsingTheme());
  EXPECT_TRUE(ui.Shown("CommanderItem"));
  EXPECT_EQ(ui.Text("PublicItem#4/MemberLev"), "12");
  EXPECT_FALSE(ui.Shown("WeaponSlotItem#1/MaskSprite"));
  EXPECT_TRUE(ui.Shown("WeaponSlotItem#2/MaskSprite")) << "a slot without a weapon";
  EXPECT_FALSE(ui.Shown("VehicleParts"));
  EXPECT_FALSE(ui.Shown("LevelUpButton"));
  EXPECT_FALSE(ui.Shown("VsRemouldButton")) << "it would convert the player's own Bulwark";
  // The other player's vehicle must leave nothing behind: the parts come back and the commander
  // disappears.
  Show(kTank);
  EXPECT_TRUE(ui.Shown("VehicleParts")) << "shows the player's own vehicle again";
  EXPECT_FALSE(ui.Shown("CommanderItem"));
}

TEST_F(GaragePage, LooksGood) {
  GlobalDatas::Datas().SetMilitaryrank(10);
  FunctionUnlockManager::Init(10);
  Parts(kTank, 1);
  ui.Pay(CurrencyType_Silver, 9000);
  // Has to come before Rich, while the 9000 silver are all that the player has. Each scene calls
  // Show first and so doesn't depend on the one before.
  ui.Pictures("garage-poor", [&] { Show(kTank); });
  Rich();
  ui.Pictures("garage-together", [&] {
    Show(kTank);
    ui.Click("OnKeyLevelUpButton");
  });
  ui.Pictures("garage-blocked", [&] {
    Show(kTank);
    ui.Click("LevelUpButton");
  });
  ui.Pictures("garage-research", [&] {
    Show(kCar);
    ui.Click("PartsItem#2");
  });
  ui.Have(1001, 12);
  // One gun in each of two slots and two spare ones, so that the picture of the weapons has both a
  // mounted gun and a list to choose from.
  ui.Receive(TSM_EQUIP_LIST{.Equip = {Weapon("1", 20001, kTank * 100 + 1, 3), Weapon("5", 20003, kTank * 100 + 2, 5),
                                      Weapon("2", 23001, 0), Weapon("3", 20001, 0)}});
  ui.Pictures("garage-made", [&] { Show(kCastellan); });
  ui.Pictures("garage-gun", [&] {
    Show(kTank);
    ui.Click("WeaponSlotItem#1");
    ui.Step(0.5);
    ui.Click("EquipUpgrade/ChangeButton");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
