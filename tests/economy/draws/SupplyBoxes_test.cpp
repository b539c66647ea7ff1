// The screen of the supply boxes, with a real server.
#include "core/util/TimeText.h"
#include "economy/draws/boxes/LotteryUILogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "localserver/activities/Activities.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "ui/UISubsystem.h"

namespace supply_boxes_test {

using namespace localserver;

// One long visit in which each part builds on the state that the part before left: the gold buys
// the boxes, the boxes are opened, and the won vehicle changes what the screen says about a second
// one.
TEST(SupplyBoxes, ThePlayerBuysAndOpensBoxesThenTheHallShowsTheirOwnVehicleAgain) {
  LobbyRig rig;
  rig.Login("Ann");
  rig.World().lobby.Do("gold", [&] {
    rig.Player().SetLevel(20);
    // The gold is given without a display, because the window for new items would otherwise cover
    // the hall. The boxes are on sale for three days, written in seconds.
    rig.Player().Give({2001, 5000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    rig.World().lobby.Part<Activities>().Start("boxes", 3 * 86400);
  });
  rig.Step(1);
  UISubsystem::PopAllUI();
  rig.Step(0.5);
  rig.Step(3);
  // The screen puts its prizes in the place of the player's vehicle in the hall. This id is kept
  // to prove both the exchange and, after closing, the return.
  const auto own = DepotVehicleDatas::Ins().GetCurDepotVehicle()->Vehicle;
  UISubsystem::PushUIPlugin<LotteryUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("VehicleItem#3"); }));
  rig.Step(6);
  rig.Picture("boxes");
  EXPECT_NE(DepotVehicleDatas::Ins().GetCurDepotVehicle()->Vehicle, own);
  rig.Click("BuyLotteryBoxButton#3/Button");
  // The purchase takes a way through the server, so the test waits for the count instead of a
  // fixed time. Ten boxes arrive, and each of the two openings below takes one: 10, 9, 8.
  ASSERT_TRUE(rig.Until([&] { return LotteryServerData::Ins().BoxCount(1) == 10; }));
  rig.Step(0.3);
  rig.Picture("boxes-bought");
  rig.Step(1);
  rig.Click("LotteryButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LiteObtainItemFrame"); }));
  rig.Step(1);
  rig.Picture("boxes-opened");
  rig.Click("LiteObtainItemFrame/CloseButton");
  rig.Step(1);
  EXPECT_EQ(LotteryServerData::Ins().BoxCount(1), 9u);
  rig.Click("LotteryButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LiteObtainItemFrame"); }));
  rig.Step(1);
  rig.Click("LiteObtainItemFrame/CloseButton");
  rig.Step(1);
  EXPECT_EQ(LotteryServerData::Ins().BoxCount(1), 8u);
  // The vehicle comes straight from Give, so the test needn't open boxes until it turns up. Unlike
  // the gold, it is given with its display, and that is what the next lines wait for.
  rig.World().lobby.Do("the great prize", [&] { rig.Player().Give({4050, 1}); });
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(1);
  // Two windows lie over each other's path: the list of new items has to be closed before the
  // frame with the won vehicle can be.
  rig.Click("ObtainItemFrame/BGSpriteButton");
  rig.Step(1.5);
  rig.Picture("boxes-won");
  rig.Click("WonVehicleFrame/Mask");
  rig.Step(2);
  rig.Picture("boxes-after");
  EXPECT_EQ(rig.Text("SecondOne"), "Another one brings 600 Gold");
  rig.Click("VehicleItem#2");
  rig.Step(3);
  rig.Picture("boxes-paint");
  // Asks for the current vehicle at every call, since each click on a prize may put another one in
  // the hall. A vehicle kept from before the click would answer for the wrong prize.
  const auto painted = [] {
    return DepotVehicleDatas::Ins().GetCurDepotVehicle()->GetVehicleVisual()->Painted().IsUsingTheme();
  };
  // The paint may take longer than the three seconds above, hence the wait. The opposite check
  // below needs none, because it asks about a vehicle that must not be painted.
  EXPECT_TRUE(rig.Until(painted));
  rig.Click("VehicleItem#1");
  rig.Step(3);
  EXPECT_FALSE(painted()) << "the vehicle is another prize, without the paint";
  rig.Click("VehicleItem#3");
  rig.Step(1);
  rig.Picture("boxes-goods");
  rig.Click("CloseButton");
  rig.Step(1);
  EXPECT_EQ(DepotVehicleDatas::Ins().GetCurDepotVehicle()->Vehicle, own);

  // A new login closes all screens, also while goods stand in the hall instead of a vehicle.
  UISubsystem::PushUIPlugin<LotteryUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("VehicleItem#3"); }));
  rig.Click("VehicleItem#3");
  rig.Step(1);
  // The screen is closed from outside here and not by its own button, while the third prize shows
  // goods. The hall must still get both the vehicle and the ammunition beside it back.
  UISubsystem::PopAllUI();
  rig.Step(1);
  EXPECT_EQ(DepotVehicleDatas::Ins().GetCurDepotVehicle()->Vehicle, own);
  const auto ammunition = engine::Find("CamTarget/BulletPos");  // stands beside a vehicle that can be seen
  EXPECT_TRUE(ammunition && ammunition->Active() && !ammunition->Children().empty());
}

TEST(SupplyBoxes, OtherServersLetPlayersOpenThemAfterTheSale) {
  using namespace PROTO_LOTTERY;
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(1'935'000'000);
  UISubsystem::PushUIPlugin<LotteryUILogic>();
  ui.Step(0.6);
  constexpr std::uint32_t kGoods = 6;
  // The sale ended long before the server time set above, but the player still has 3 boxes. The
  // button must depend on the boxes and not on the dates.
  TLotteryItem pool{.lottery_id = kGoods, .max_count = 200, .box_count = {3}, .begin_time = 1, .end_time = 2};
  ui.Receive(TSM_LOTTERY_RESULT{.item_list = {pool}});
  ui.Step(1);
  // Drops what the screen sent while it opened, so that the check sees the effect of the click.
  ui.sent.clear();
  ui.Click("LotteryButton");
  EXPECT_TRUE(ui.Sent<TCM_OPEN_REQUEST>());
}

TEST(SupplyBoxes, ALongSaleEndsOnADate) {
  using namespace PROTO_LOTTERY;
  PlayerRig ui;
  constexpr std::int64_t kNow = 1'935'000'000;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  UISubsystem::PushUIPlugin<LotteryUILogic>();
  ui.Step(0.6);
  // Takes both dates as days from now, negative ones being past. The sum still fits 32 bits: 500
  // days are 43,200,000 seconds, which makes 1,978,200,000.
  const auto state = [&ui](std::int64_t begins, std::int64_t ends) {
    ui.Receive(TSM_LOTTERY_RESULT{.item_list = {{.lottery_id = 6,
                                                 .max_count = 200,
                                                 .begin_time = std::uint32_t(kNow + begins * Clock::kDay),
                                                 .end_time = std::uint32_t(kNow + ends * Clock::kDay)}}});
    ui.Step(1.1);
    return ui.Text("LotteryStateContent");
  };
  EXPECT_EQ(state(-1, 500), "Ends on " + GameUtil::DateText(kNow + 500 * Clock::kDay));
  EXPECT_EQ(state(100, 500), "Begins on " + GameUtil::DateText(kNow + 100 * Clock::kDay));
  // The end is written as a date at 500 days and as a remaining time at 50, so the change lies
  // somewhere between them.
  EXPECT_TRUE(state(-1, 50).starts_with("Ends in ")) << state(-1, 50);
}

}  // namespace supply_boxes_test
