/*
 * Drives the screen of the vehicle factories with made-up server messages and taps, and checks
 * what it shows and sends back. Begin supplies the list of factories, Show opens the screen on it,
 * and Find plays the answer to a search. The messages have to come first where a test expects the
 * screen to open with their state. Finds are animated, so the tests let time pass before they look
 * at the outcome. Later tests reach the screen from other ones, count waiting orders and exchange
 * pieces for a vehicle.
 */
#include "engine/ui/label.h"
#include "engine/ui/touch_router.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <utility>

// The screens are only named as template arguments here, so declarations are enough and their
// headers aren't needed.
class DepotMainUILogic;
class StorageUILogic;
class VehicleFactoryUILogic;
class VehicleUpgradeUILogic;

namespace factory_test {

using namespace PROTO_VEHICLE_FACTORY;

struct FactoryPage : testing::Test {
  PlayerRig ui;
  // Describes factory 1. With status 0 the order hasn't begun and one is still available; any
  // other status means that it is under way and none is left.
  static TFACTORY Order(std::vector<std::uint32_t> parts, std::uint32_t status = 1) {
    return {.factory_id = 1,
            .collocted_parts = std::move(parts),
            .order_status = status,
            .order_count = status ? 0u : 1u,
            .salvage_count = 1};
  }
  // Factory 2 has an order left whatever is passed for factory 1. With an idle factory 1 that
  // makes two orders in all.
  void Begin(TFACTORY factory) {
    ui.Receive(TSM_VEHICLEFACTORY{
        .factory_list = {std::move(factory), {.factory_id = 2, .order_count = 1, .salvage_count = 1}},
        .salvage_count_free = 3});
  }
  // The last of the parts is reported as the new one: Find({1, 3, 4, 6, 5}) brings part 5 to an
  // order that already had the other four. Two kinds of items come with it, and the free searches
  // go down from the 3 of Begin to 2.
  void Find(std::vector<std::uint32_t> parts) {
    TSM_FACTORY_UPDATE update{.salvage_count_free = 2};
    // Has to be read before the vector is moved into the order.
    const std::uint32_t last = parts.back();
    update.factory.Make() = Order(std::move(parts));
    update.factory.Make().salvage_list = {
        {.item_count = 1, .vehicle_idx = last}, {.item_id = 1000, .item_count = 3}, {.item_id = 1001, .item_count = 2}};
    ui.Receive(update);
  }
  // Clearing first builds the page anew from the current state, even if one is already open.
  void Show() {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<VehicleFactoryUILogic>();
    ui.Step(0.5);
  }
};

TEST_F(FactoryPage, AClawBringsEachPartToItsPlace) {
  Begin(Order({}, 0));
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 50000);
  Show();
  ui.Click("StartButton");
  EXPECT_TRUE(ui.Sent<TCM_SALVAGE_ORDER_BEGIN>());
  TSM_FACTORY_UPDATE begun;
  begun.factory.Make() = Order({});
  ui.Receive(begun);
  // Part 5 is left out, so that the next find has a place to fill.
  Begin(Order({1, 3, 4, 6}));
  ui.Step(0.2);
  ui.Click("FindButton/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_SALVAGE_REQUEST>());
  ui.Step(2.5);
  ui.Click("FindButton/UpgradeButton");
  // This relies on Sent reporting a message only once: the request of the first tap was already
  // taken by the check above.
  EXPECT_FALSE(ui.Sent<TCM_SALVAGE_REQUEST>()) << "a second tap before a slow answer";
  Find({1, 3, 4, 6, 5});
  // The part is known from the message at once, but its module stays hidden until the claw has
  // delivered it. The mask covers the page in the meantime.
  EXPECT_TRUE(ui.Shown("Mask"));
  EXPECT_FALSE(ui.Shown("module5"));
  if (std::getenv("PICTURES"))
    for (int i = 0; i < 9; ++i) {
      ui.Step(0.45);
      ui.Picture(Format("claw-{0}", i));
    }
  ui.Step(5);
  EXPECT_TRUE(ui.Shown("module5"));
  EXPECT_FALSE(ui.Shown("Mask"));
  EXPECT_FALSE(ui.Shown("Claw"));
  // Now all six parts are there, so the end of the animation also ends the order, without a tap.
  Find({1, 2, 3, 4, 5, 6});
  ui.Step(7);
  EXPECT_TRUE(ui.Sent<TCM_SALVAGE_ORDER_END>()) << "the order is finished automatically";
  Find({1, 2, 3, 4, 5, 6});
  ui.Step(1);
  // Closes the page one second into the animation. What would have followed at its end must not
  // happen any more, but the find has to be kept for a later display.
  UISubsystem::ClearAllUI();
  ui.Step(9);
  EXPECT_FALSE(ui.Sent<TCM_SALVAGE_ORDER_END>()) << "not after the screen was closed";
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext()) << "the player hasn't seen what was found";
  EXPECT_EQ(ui.Problems(), "");
  Begin(Order({1, 3, 4, 5}));
  ui.Have(3954, 135);
  ui.Pictures("factory", [&] { Show(); });
}

// Our server's searches always find one part.
TEST_F(FactoryPage, OnlyAllPartsCompleteAVehicle) {
  Begin(Order({1, 2, 3, 4, 5}));
  Show();
  TSM_FACTORY_UPDATE update;
  update.factory.Make() = Order({1, 2, 3, 4, 5});
  update.factory.Make().salvage_list = {{.item_id = 1000, .item_count = 3}};
  ui.Receive(update);
  bool complete = false;
  // Looks every 0.1 seconds for 4 seconds, because a sign that comes and goes would be missed by a
  // single check at the end.
  for (int i = 0; i < 40; ++i) {
    ui.Step(0.1);
    complete |= ui.Shown("Complete");
  }
  EXPECT_FALSE(complete) << "only items were found";
  update.factory.Make() = Order({1, 2, 3, 4, 5, 6});
  // Parts 5 and 6 arrive in one message. Both have to be worked off before the order, now with six
  // parts, is ended.
  update.factory.Make().salvage_list = {{.item_count = 1, .vehicle_idx = 5}, {.item_count = 1, .vehicle_idx = 6}};
  ui.Receive(update);
  ui.Step(10);
  EXPECT_TRUE(ui.Sent<TCM_SALVAGE_ORDER_END>()) << "two parts were found at once";
}

TEST_F(FactoryPage, APartThatThePictureLacksIsNotMounted) {
  Begin(Order({1}));
  Show();
  TSM_FACTORY_UPDATE update;
  update.factory.Make() = Order({1});
  // The orders in these tests have parts 1 to 6, so there is no place for a 7. The animation still
  // has to finish and take its mask away.
  update.factory.Make().salvage_list = {{.item_count = 1, .vehicle_idx = 7}};
  ui.Receive(update);
  ui.Step(10);
  EXPECT_FALSE(ui.Shown("Mask")) << "it would hold back the player's taps";
}

TEST_F(FactoryPage, ASearchCostsWhatTheRecordOfItsFactorySays) {
  // The records have counts of 2 and 4, the list as a whole has 9. The price follows the selected
  // record: 4000 for factory 1 and 8000 after the tap on factory 2. The 9 is the same for both and
  // couldn't explain the difference.
  ui.Receive(TSM_VEHICLEFACTORY{.factory_list = {{.factory_id = 1, .order_status = 1, .salvage_count = 2},
                                                 {.factory_id = 2, .order_status = 1, .salvage_count = 4}},
                                .salvage_count = 9});
  Show();
  const auto price = [] { return VehicleFactoryManager::Ins().GetConsume().front().count; };
  EXPECT_EQ(price(), 4000);
  ui.Click("GroupItem#2");
  EXPECT_EQ(price(), 8000);
}

TEST_F(FactoryPage, ShowsAFindThoughThePlayerLooksAtAnotherFactory) {
  Begin(Order({1, 3}));
  Show();
  ui.Click("FindButton/UpgradeButton");
  ui.Click("GroupItem#2");
  EXPECT_EQ(VehicleFactoryManager::Ins().mCurrentFactoryId, 2u);
  // The answer is for factory 1, while factory 2 is selected. It must be presented all the same,
  // or the player would never see what the search brought.
  Find({1, 3, 5});
  EXPECT_TRUE(ui.Shown("Mask"));
  ui.Step(7);
  EXPECT_TRUE(ui.Shown("module5"));
}

TEST_F(FactoryPage, IsReachedFromTheMainScreen) {
  GlobalDatas::Datas().SetMilitaryrank(12);
  // The unlocks are set up for the same rank as the player's data, as the way to the factory leads
  // through screens of the lobby.
  FunctionUnlockManager::Init(12);
  Begin(Order({}, 0));
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Step(2);
  ui.Click("ActiveMaterialButton");
  ui.Step(0.5);
  ui.Picture("supplies");
  // The supplies are siblings with the same inner names, so the factory is recognized by its text.
  // The 2 is the sum of one order for each factory of Begin.
  const std::span<engine::Node* const> supplies = ui.Find("Supply")->Parent()->Children();
  const auto factory = std::ranges::find_if(supplies, [](const engine::Node* supply) {
    return engine::FindBelow(*supply, "Left")->Get<engine::Label>()->Text() == "Orders left: 2";
  });
  ASSERT_NE(factory, supplies.end());
  // The search starts at the supply that was found, which makes sure that the button is the one of
  // this entry.
  engine::Module<engine::TouchRouter>().Press(*engine::FindBelow(**factory, "EnterButton"));
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleFactoryUILogic>());
}

TEST_F(FactoryPage, AVehicleLeadsToItsOwnFactory) {
  constexpr std::uint32_t kCranefly = 110055;
  constexpr int kUnlocks = 17;  // the rank
  GlobalDatas::Datas().SetMilitaryrank(12);
  FunctionUnlockManager::Init(12);
  // Only factory 1 is in this list. The vehicle belongs to factory 2, so the button must not open
  // the page for the wrong one.
  ui.Receive(TSM_VEHICLEFACTORY{.factory_list = {Order({}, 0)}});
  UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, VehicleDatas::Ins().Of(kCranefly));
  ui.Step(1);
  ui.Click("BecomesButton");
  ui.Step(1);
  EXPECT_FALSE(UISubsystem::IsTop<VehicleFactoryUILogic>()) << "so far there is only the one for another vehicle";
  GlobalDatas::Datas().SetMilitaryrank(kUnlocks);
  // Brings factory 2 into the list. The same button now opens the page and also selects that
  // factory.
  Begin(Order({}, 0));
  ui.Click("BecomesButton");
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleFactoryUILogic>());
  EXPECT_EQ(VehicleFactoryManager::Ins().mCurrentFactoryId, 2u);
}

TEST_F(FactoryPage, PiecesLeadToTheirFactory) {
  constexpr std::uint32_t kPiecesOfCranefly = 3955;
  GlobalDatas::Datas().SetMilitaryrank(20);
  FunctionUnlockManager::Init(20);
  Begin(Order({}, 0));
  // A few pieces are enough, since the way from the storage depends on their kind and not on a
  // full set.
  ui.Have(kPiecesOfCranefly, 3);
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  ui.Click("StuffButton");
  ui.Step(0.3);
  ui.Click("ItemItem");
  ui.Step(0.6);
  ui.Click("StuffSellDialogFrame/GotoButton");
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<VehicleFactoryUILogic>());
  EXPECT_EQ(VehicleFactoryManager::Ins().mCurrentFactoryId, 2u);
}

TEST_F(FactoryPage, ACompleteOrderRemindsWhoeverHasLeftTooEarly) {
  const auto waiting = [this](std::vector<std::uint32_t> parts) {
    // The list names no free searches, so an unfinished order gives no reason for a reminder. With
    // part 6 the order is complete and counts without any search.
    ui.Receive(TSM_VEHICLEFACTORY{.factory_list = {Order(std::move(parts))}});
    return VehicleFactoryManager::Ins().CountWaiting();
  };
  EXPECT_EQ(waiting({1, 2, 3, 4, 5}), 0) << "no free search is left";
  EXPECT_EQ(waiting({1, 2, 3, 4, 5, 6}), 1);
}

TEST_F(FactoryPage, EnoughPiecesAreAVehicle) {
  Begin(Order({}, 0));
  // 300 pieces suffice for the exchange, whereas the 135 of the first test belong to an unfinished
  // vehicle. The start button then sends an exchange instead of beginning an order.
  ui.Have(3954, 300);
  Show();
  EXPECT_TRUE(ui.Shown("module6")) << "the vehicle is complete, though this order has found nothing yet";
  ui.Click("StartButton");
  EXPECT_TRUE(ui.Sent<PROTO_EXCHANGE::TCM_EXCHANGE>());
  ui.Step(0.5);
  ui.Click("StartButton");
  EXPECT_FALSE(ui.Sent<PROTO_EXCHANGE::TCM_EXCHANGE>()) << "a second tap before the answer";
  EXPECT_EQ(ui.Problems(), "");
}

// Other games have factories whose pieces aren't exchanged, and servers that open one without a new list.
TEST_F(FactoryPage, WorksWithoutPieces) {
  auto& row = const_cast<StdFactory&>(*GetMetaData<StdFactory>(3));
  const int before = std::exchange(row.needpiece, 0);
  Begin(Order({}, 0));
  TSM_FACTORY_UPDATE opened;
  // Factory 3 isn't in the list of Begin and arrives only with this update. The page has to offer
  // it without a tap on a factory, as the id in the request shows.
  opened.factory.Make() = {.factory_id = 3, .order_count = 1, .salvage_count = 1};
  ui.Receive(opened);
  Show();
  ui.Click("StartButton");
  const auto begins = ui.Sent<TCM_SALVAGE_ORDER_BEGIN>();
  ASSERT_TRUE(begins);
  EXPECT_EQ(begins->factory_id, 3u);
  row.needpiece = before;
}

}  // namespace factory_test
