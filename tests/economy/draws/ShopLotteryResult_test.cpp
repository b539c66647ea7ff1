// The result screen of the shop's draws, card by card.
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "economy/draws/result/ShopLotteryResultUI.h"
#include "engine/render/camera.h"
#include "engine/scene.h"
#include "lobby/showroom/ChestStage.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/row_names.h"
#include "tests/rig/PlayerRig.h"

// The tests use this type just as a template argument and touch none of its members, so its name
// is enough here.
class ShopMainUILogic;

namespace shop_lottery_result_test {

using namespace PROTO_SHOP;
// Ten() counts up from kPiece, so its nine pieces take the ids 40101 to 40109. kRarePiece, 40110,
// lies just behind them and can't come up in a plain draw.
constexpr std::uint32_t kRoom = 2005, kOne = 41, kTen = 42, kPiece = 40101, kVehicle = 4045, kRarePiece = 40110;

struct ShopLotteryResult : testing::Test {
  // Runs before each test: the player gets the gold to draw again and the shop its two lotteries.
  // The result screen reads price and share from this message, so it has to arrive before
  // OpenShop.
  ShopLotteryResult() {
    GlobalDatas::Datas().SetMilitaryrank(20);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 5000);
    TSM_SHOP_LOTTERY5 shop{.shop_id = kRoom};
    for (const auto& [id, share] : {std::pair(kOne, 10000u), std::pair(kTen, 9000u)})
      shop.lottery_list.push_back({.shop_id = kRoom, .id = id, .last_count = 99, .discount = share});
    ui.Receive(std::move(shop));
  }
  // The second number in the string is kRoom, the shop whose results the tests send. The 0.6
  // seconds give the screen time to open before a result arrives on top of it.
  void OpenShop() {
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::string("1|2005"));
    ui.Step(0.6);
  }
  // Nine pieces and, unless special is 0, one more prize. Ten(kRoom, 0) therefore holds nine cards
  // and no vehicle, which the tests use where a plain draw is needed. The lottery is kTen in both
  // cases, and so drawing again must ask for kTen.
  static TSM_LOTTERY_RESULT Ten(std::uint32_t shop, std::uint32_t special) {
    TSM_LOTTERY_RESULT result{.shop_id = shop, .lottery_id = kTen};
    for (int i = 0; i < 9; ++i) result.item_list.push_back({.std_id = kPiece + std::uint32_t(i), .count = 1});
    if (special) result.item_list.push_back({.std_id = special, .count = 1});
    return result;
  }
  bool IsOpen() { return UISubsystem::IsVisible<ShopLotteryResultUI>(); }
  // Projects a point half a unit above the chest's position through the camera of the chest's own
  // stage, because Tap expects a place on the screen. Without a chest it returns silently, so a
  // test that depends on the tap has to check its effect.
  void TapChest() {
    const auto chest = engine::Find("baoxiang");
    if (!chest) return;
    const auto camera = engine::Find("Baoxiangdiaoluo/Main Camera")->Get<engine::Camera>();
    const auto pixel = camera->WorldToScreen(chest->Position() + engine::Vec3{0, 0.5f, 0});
    ui.Tap({pixel.x, pixel.y});
  }
  PlayerRig ui;
};

TEST_F(ShopLotteryResult, CardsOpenOneByOneAndThePlayerMayDrawAgain) {
  ui.Pictures("draw-result", [&] {
    OpenShop();
    ui.Receive(Ten(kRoom, kPiece));
    ui.Step(3.5);
  });
  // Starts again from nothing, so that the times below count from a fresh result and not from the
  // one in the picture.
  UISubsystem::ClearAllUI();
  OpenShop();
  ui.Receive(Ten(kRoom, kPiece));
  ui.Step(1);
  ui.Tap({30, 600});  // too early: doesn't close the screen
  EXPECT_TRUE(IsOpen());
  // Four seconds after the result all ten cards are open, and the button with the price has
  // appeared.
  ui.Step(3);
  EXPECT_EQ(ui.Text("BuyButton/Price"), "450");
  ui.Click("BuyButton/Button");
  // Sent takes the request that it returns out of the list. That is why the same call can show
  // after the second click that nothing new was sent.
  const auto again = ui.Sent<TCM_LOTTERY_REQUEST>();
  ASSERT_TRUE(again);
  EXPECT_EQ(again->item_id, kTen);
  ui.Click("BuyButton/Button");
  EXPECT_FALSE(ui.Sent<TCM_LOTTERY_REQUEST>());  // a second click sends no second request
  // The answer arrives while the old cards are still on the screen. The screen must start over
  // with the new ones and hide the button until they are open, or the player could pay again
  // before seeing them.
  ui.Receive(Ten(kRoom, 0));
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("BuyButton"));
  ui.Step(4);
  ui.Click("CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(IsOpen());
  EXPECT_TRUE(UISubsystem::IsVisible<ShopMainUILogic>());
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(ShopLotteryResult, ARefusedDrawLeadsBackToTheShop) {
  constexpr std::uint32_t kStorageFull = 1098;
  OpenShop();
  ui.Receive(Ten(kRoom, 0));
  ui.Step(1);
  ui.Receive(TSM_SEND_ERROR{.error = kStorageFull});  // the cards are still opening: the player sees them all
  ui.Step(4);
  EXPECT_TRUE(IsOpen());
  // Now a request is waiting for its answer, unlike at the first error. The same error therefore
  // means that no cards will come, and the screen closes.
  ui.Click("BuyButton/Button");
  ui.Receive(TSM_SEND_ERROR{.error = kStorageFull});
  ui.Step(0.5);
  EXPECT_FALSE(IsOpen());
  EXPECT_TRUE(UISubsystem::IsVisible<ShopMainUILogic>());
}

TEST_F(ShopLotteryResult, TheFireworksOfALuckyDrawEnd) {
  OpenShop();
  ui.Receive(TSM_LOTTERY_UPDATE{.shop_id = kRoom, .is_lucky = true});
  // This update leaves is_lucky unset, but it names another shop. If the screen took it for its
  // own, the luck of kRoom would be lost and no confetti would fly.
  ui.Receive(TSM_LOTTERY_UPDATE{.shop_id = 2001});  // about other draws
  ui.Receive(Ten(kRoom, 0));
  ui.Step(1.5);
  EXPECT_TRUE(ui.Shown("Confetti"));
  // By now 5.5 seconds have passed since the result: the button is there and the confetti has to
  // be gone.
  ui.Step(4);
  EXPECT_TRUE(ui.Shown("BuyButton"));
  EXPECT_FALSE(ui.Shown("Confetti"));
}

TEST_F(ShopLotteryResult, WhatALostConnectionHidesIsShownLater) {
  OpenShop();
  ui.Receive(Ten(kRoom, kPiece));
  ui.Step(4);
  UISubsystem::ClearAllUI();
  EXPECT_FALSE(ObtainedEarlier::Ins().ShowNext()) << "the player has seen all cards";
  OpenShop();
  ui.Receive(Ten(kRoom, kPiece));
  // After 0.2 seconds most cards are still closed. ShowNext returns true here because something is
  // left to show, while after the 4 seconds above it returned false.
  ui.Step(0.2);
  UISubsystem::ClearAllUI();
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext());
}

TEST_F(ShopLotteryResult, AWonVehicleTurnsOnTheStageAndTheCardsWaitForIt) {
  for (const auto& [name, item] : {std::pair("draw-vehicle", kVehicle), {"draw-rare", kRarePiece}})
    ui.Pictures(name, [&] {
      OpenShop();
      ui.Receive(TSM_LOTTERY_RESULT{.item_list = {{.std_id = item, .count = 1}}, .shop_id = kRoom, .lottery_id = kOne});
      ui.Step(2.4);
    });
  UISubsystem::ClearAllUI();
  OpenShop();
  TSM_LOTTERY_RESULT result{.item_list = {{.std_id = kVehicle, .count = 1}}, .shop_id = kRoom, .lottery_id = kTen};
  // Three plain cards join the vehicle. They make it visible whether the others wait: while the
  // vehicle's title is shown, RewardTip, which belongs to the finished screen, must stay hidden.
  for (int i = 0; i < 3; ++i) result.item_list.push_back({.std_id = kPiece, .count = 1});
  ui.Receive(result);
  ui.Step(4);  // long enough for the vehicle's card, which may come at any position
  EXPECT_TRUE(ui.Shown("TitleLabel"));
  EXPECT_FALSE(ui.Shown("RewardTip"));
  ui.Step(6);
  EXPECT_TRUE(ui.Shown("RewardTip"));
  EXPECT_TRUE(ui.Shown("BuyButton"));
}

TEST_F(ShopLotteryResult, TheTapThatSkipsAVehicleDoesntCloseTheScreen) {
  OpenShop();
  ui.Receive(TSM_LOTTERY_RESULT{.item_list = {{.std_id = kVehicle, .count = 1}}, .shop_id = kRoom, .lottery_id = kOne});
  ui.Step(2.4);
  ASSERT_TRUE(ui.Shown("GetVehicle/TitleLabel"));
  // Up to 20 taps, 0.1 seconds apart, at the very place where a later tap closes the screen. The
  // loop ends as soon as the button appears, so no tap is left over that could close the finished
  // screen.
  for (int i = 0; i < 20 && !ui.Shown("BuyButton"); ++i) {  // taps count as soon as the vehicle has loaded
    ui.Tap({30, 600});
    ui.Step(0.1);
  }
  // Closing takes a moment too. Without this wait the screen could still count as open although
  // the last tap had closed it.
  ui.Step(0.5);
  EXPECT_TRUE(IsOpen());
  EXPECT_TRUE(ui.Shown("BuyButton"));
  ui.Tap({30, 600});
  ui.Step(0.5);
  EXPECT_FALSE(IsOpen());
}

// Other servers needn't name the prize that is guaranteed when it is full.
TEST_F(ShopLotteryResult, TheLuckMeterOnlyNeedsItsNumbers) {
  constexpr std::uint32_t kVehicles = 5;
  // The message gives the luck, 3 of 10, but no prize for the full meter. The panel must appear
  // with these numbers alone.
  ui.Receive(TSM_SHOP_LOTTERY2{.shop_id = DrawShopId::Materials,
                               .lottery_list = {{.shop_id = DrawShopId::Materials,
                                                 .id = kVehicles,
                                                 .last_count = 9,
                                                 .price = 60,
                                                 .luck = 3,
                                                 .drop_circle = 10}}});
  OpenShop();
  ui.Receive(TSM_LOTTERY_RESULT{
      .item_list = {{.std_id = kPiece, .count = 1}}, .shop_id = DrawShopId::Materials, .lottery_id = kVehicles});
  ui.Step(0.6);
  // Results of the materials' draw begin with a chest, and the cards come after the tap on it.
  TapChest();
  ui.Step(6);
  EXPECT_TRUE(ui.Shown("LuckPanel"));
}

// The search for a battle covers the screen when the captain of the player's team begins it.
TEST_F(ShopLotteryResult, TheNameOfAWonVehicleLeavesWithIt) {
  OpenShop();
  ui.Receive(TSM_LOTTERY_RESULT{.item_list = {{.std_id = kVehicle, .count = 1}}, .shop_id = kRoom, .lottery_id = kOne});
  ui.Step(2.4);
  EXPECT_TRUE(ui.Shown("GetVehicle/TitleLabel"));
  // Closes the screen from outside while the vehicle's name is shown, so the steps that normally
  // end the vehicle's part don't run.
  UISubsystem::CloseUI(UISubsystem::GetUI<ShopLotteryResultUI>());
  ui.Step(0.5);
  // This draw has no vehicle. A title that is visible now could only be left from the draw before.
  ui.Receive(Ten(kRoom, 0));
  ui.Step(1);
  EXPECT_TRUE(IsOpen());
  EXPECT_FALSE(ui.Shown("GetVehicle/TitleLabel"));
}

TEST_F(ShopLotteryResult, CanBeClosedAtAnyMoment) {
  OpenShop();
  // The delays after the tap reach from the opening of the chest to the cards and the vehicle. The
  // shop isn't opened anew between the rounds, so whatever one round leaves behind meets the next.
  for (const double seconds : {0.1, 0.6, 0.9, 1.3, 2.0, 3.0}) {
    ui.Receive(Ten(DrawShopId::Materials, kVehicle));
    ui.Step(0.6);
    TapChest();
    ui.Step(seconds);
    UISubsystem::CloseUI(UISubsystem::GetUI<ShopLotteryResultUI>());
    ui.Step(0.5);
    EXPECT_FALSE(IsOpen()) << seconds;
    EXPECT_FALSE(engine::Find("Baoxiangdiaoluo")) << seconds;
    // Something that was still loading when the screen closed could put the stage back afterwards,
    // so the test looks for it again five seconds later.
    ui.Step(5);
    EXPECT_FALSE(engine::Find("Baoxiangdiaoluo")) << seconds;
  }
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace shop_lottery_result_test
