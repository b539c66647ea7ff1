// The shop's draws, from the tab to the items that the player receives.
#include "activities/supply/SilverUILogic.h"
#include "base/Format.h"
#include "economy/draws/capsules/CapsuleToyUILogic.h"
#include "economy/draws/lucky/LuckyDrawUILogic.h"
#include "economy/draws/medals/MedalLotteryUILogic.h"
#include "economy/draws/result/ShopLotteryResultUI.h"
#include "economy/draws/treasure/TreasureUILogic.h"
#include "economy/shop/ShopMainUILogic.h"
#include "engine/render/screen.h"
#include "localserver/activities/Activities.h"
#include "tables/rows_lottery.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/TestTables.h"

#include <algorithm>
#include <cstdlib>

namespace shop_draws_test {

// The item that pays for the ticket draws, one for each draw.
constexpr std::uint32_t kTicket = 705178;

// Every test gets its own rig and its own player. The rig is a member, so it exists before the
// constructor's body runs, although it is declared last.
struct ShopDraws : testing::Test {
  ShopDraws() {
    // The role, its rank and its purse are made on the server before the client logs in, so the
    // client starts with all of them and no window announces the gifts.
    rig.World().lobby.Do("a veteran", [&] {
      localserver::Player player =
          rig.World().lobby.Of(rig.World().lobby.Part<localserver::Accounts>().Login("Ann", "secret of Ann"));
      rig.World().lobby.CreateRole(player, "Ann");
      (*rig.World().lobby.FindCheat("rank"))(player, {"14"});
      // The first pair is written out because it gives the list its type; the others follow it.
      for (const auto& [item, count] : {std::pair(kGold, 5000), {kSilver, 500'000}, {kTicket, 30}})
        player.Give({item, count}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    });
    rig.Login("Ann");
  }
  // Clears the screens first, so that a result left from an earlier draw can't take the next
  // clicks. The tab holds numbers parted by bars, and a third one, as in "11|2002|4", goes to a
  // place within the page.
  void Open(const std::string& tab) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, tab);
    rig.Step(1);
  }
  // Takes pictures only if PICTURES is set, such as "supplies-1000", and otherwise returns at
  // once. With pictures, 0.3 seconds more go by, so no test may rely on the exact time around a
  // call. The last width, 1334, stays for the steps that follow.
  void See(const std::string& name) {
    if (!std::getenv("PICTURES")) return;
    for (const int width : {1000, 1750, 1334}) {
      engine::Module<engine::Screen>() = {width, 750};
      rig.Step(0.1);
      rig.Picture(Format("{0}-{1}", name, width));
    }
  }
  bool ShowsResult() { return UISubsystem::IsVisible<ShopLotteryResultUI>(); }
  LobbyRig rig;
};

TEST_F(ShopDraws, TheFirstSuppliesOfADayAreFreeAndTenComeAtOnce) {
  Open("11|2001");
  See("supplies");
  // Counted before the click, because a free draw must leave the silver as it was.
  const auto silver = rig.Player().Count(kSilver);
  rig.Click("TweenLeft/OneLotteryPanel/Button");
  EXPECT_TRUE(rig.Until([&] { return ShowsResult(); }));
  EXPECT_EQ(rig.Player().Count(kSilver), silver);
  // The buttons come later than the result itself, so they show that it has been presented to the
  // end.
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("BuyBtnGrid"); }));
  See("supplies-result");
  Open("11|2001");
  const auto gold = rig.Player().Count(kGold);
  rig.Click("TweenRight/TenLotteryPanel/Button");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("BuyBtnGrid"); }));
  // Ten draws cost 270 gold together: a purse of 5000 would be left with 4730. The comparison with
  // the earlier count doesn't depend on what the rank may have added.
  EXPECT_EQ(rig.Player().Count(kGold), gold - 270);
  See("ten-supplies");
}

TEST_F(ShopDraws, AWishIsGuaranteedAtTheThirtiethDraw) {
  // The tally is set on the server before the page opens. With 12 of 30 draws made, 18 remain,
  // which is the number in the text below.
  rig.World().lobby.Do("earlier draws", [&] { rig.Player().Tally("wish.progress.1", localserver::Period::Ever) = 12; });
  Open("11|2002");
  See("materials");
  rig.Click("WishListButton");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("WishProgressLabel"), "12/30") << "they count before the player wishes for something";
  See("wishes");
  rig.Click("Wish");
  rig.Step(1);
  See("wished");
  rig.Click("WishPanel/CloseButton");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("BuyItem#2/ProgressText"), "Within 18 draws: Machine gun");
  See("with-a-wish");
  rig.Click("PictureButton");
  rig.Step(0.5);
  See("details");
  Open("11|2002|4");
  See("tickets");
  rig.Click("ItemLotteryButton/Button");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("TapLabel"); })) << "the chest falls";
  See("chest");
  // One of the 30 tickets has paid for the chest.
  EXPECT_EQ(rig.Player().Count(kTicket), 29);
  Open("11|2004");
  See("plans");
}

TEST_F(ShopDraws, OtherServersCountTheLuckOfADrawApartFromItsWish) {
  // Gives one wish two drops instead of one, and only in this table. It has to be in place before
  // the page is opened.
  const TestTables tables({{&StdShopLotteryWishExtract::kClass, "drop_id dropitem_id1 dropitem_id2\n11 5503 5504\n"}},
                          TestTables::Others::OfTheGame);
  Open("11|2002");
  // The test writes to the client's data as another server's message would, then raises the event
  // itself, since the page redraws on that. The luck of 12 in a circle of 40 must not get into the
  // wish's progress, which stays 0/30.
  ShopLotteries::Ins().AddShopLottery(2002, {{.shop_id = 2002, .id = 6, .luck = 12, .drop_circle = 40}});
  ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
  rig.Step(0.3);
  rig.Click("WishListButton");
  rig.Step(0.5);
  EXPECT_EQ(rig.Text("WishProgressLabel"), "0/30");
  See("wish-for-several");
  // Hidden children of the grid are left out. Five visible cells for four wishes mean that a wish
  // with several items shows them all.
  EXPECT_EQ(std::ranges::count_if(rig.Find("PreviewGrid")->Children(), &engine::Node::ActiveSelf), 5)
      << "all items of the four wishes";
}

TEST_F(ShopDraws, OtherServersNeitherNameTheTicketsNorCountTheseDraws) {
  Open("11|2002|4");
  // Only the ids are set, so the other fields keep their defaults. The page must still show a
  // price of 1 and let the player draw.
  ShopLotteries::Ins().AddShopLottery(2002, {{.shop_id = 2002, .id = 51}, {.shop_id = 2002, .id = 52}});
  ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
  rig.Step(0.3);
  EXPECT_EQ(rig.Text("ItemLotteryButton/Price"), "1");
  rig.Click("ItemLotteryButton/Button");
  EXPECT_TRUE(rig.Until([&] { return ShowsResult(); }));
}

TEST_F(ShopDraws, OtherServersCountFreeDrawsByThemselvesAndTakeCoupons) {
  Open("11|2001");
  // The next free draw is 90 seconds away, so the page has to show the waiting time and a price.
  const auto next = std::uint32_t(GlobalDatas::Datas().CurServerTime() + 90);
  // The price of 1700 has the discount in it already. 8500 stands for 85%, so the old price is
  // 1700 / 0.85 = 2000, worked out from the message alone.
  ShopLotteries::Ins().AddShopLottery(2001, {{.shop_id = 2001,
                                              .id = 1,
                                              .recovry_time = next,
                                              .last_count = 9,
                                              .price = 1700,
                                              .discount = 8500,
                                              .discount_itemid = 1003}});
  ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate();
  rig.Step(0.3);
  EXPECT_TRUE(rig.Shown("OneLotteryPanel/NextFree"));
  EXPECT_EQ(rig.Text("OneLotteryPanel/Discounted"), "Coupon price");
  EXPECT_EQ(rig.Text("OneLotteryPanel/OldPrice"), "[s]2000[/s]") << "not the price in our table";
  See("coupon");
}

// ---- outside of the shop

TEST_F(ShopDraws, MedalsAreShownMixedAndOpenedBoxByBox) {
  UISubsystem::PushUIPlugin<SilverUILogic>();
  rig.Step(0.5);
  See("supply-centre");
  UISubsystem::ClearAllUI();
  rig.clock.Advance(7 * 86400.);  // to a board that costs silver
  // Gives the server and the client time to bring in the board of the new week; the assertion
  // below stops the test if it isn't the one wanted.
  rig.Step(60);
  ASSERT_EQ(MedalLotteryManager::Ins().all.front().expend_type, 1u);
  // Points into the manager's list, so the loop below sees each opened box as the server's answers
  // arrive. It isn't used once a second board has been added, as that may move the entries.
  const auto* board = &MedalLotteryManager::Ins().all.front();
  UISubsystem::PushUIPlugin<MedalLotteryUILogic>();
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("MaskTipsLab"); }));
  See("medals-shown");
  // A click on the mask ends the look at the prizes and starts the mixing. The mask stays until
  // the boxes lie closed, and only then can one be chosen.
  rig.Click("BgMask");
  rig.Step(0.5);
  See("medals-fly");
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("BgMask"); }));
  See("medals-closed");
  // Another screen covers the board and goes away again. That must not start the show with the
  // mask anew.
  UISubsystem::PushUIPlugin<SilverUILogic>();
  rig.Step(1);
  UISubsystem::PopUIPlugin();
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("BgMask")) << "back from buying silver, the boxes are still closed";
  rig.Click("BuyBtn");
  rig.Step(0.3);
  EXPECT_FALSE(rig.Shown("OKButton")) << "a box must be chosen first";
  // The number is both the box to click and the count expected afterwards: after ShowItem#2 the
  // list must hold 2. This works because no box was open before and they are taken in order.
  for (const std::size_t opened : {1u, 2u, 3u}) {
    rig.Click(Format("ShowItem#{0}/Box", opened));
    rig.Step(0.3);
    if (opened == 1) See("medals-question");
    rig.Click("OKButton");
    EXPECT_TRUE(rig.Until([&] { return board->box_list.size() == opened; }));
    rig.Step(0.6);
  }
  See("medals-open");
  UISubsystem::ClearAllUI();  // another server may send several boards
  // A copy of the first board, changed where the page must tell them apart: its own id and name,
  // no opened boxes, an unknown first item and no prize to identify.
  auto second = *board;
  second.medal_id += 1;
  second.activity_name = "A second board";
  second.lottery_count = 8;  // counts its boxes
  second.box_list.clear();
  second.item_list.front().item_id = 99'999'999;  // of a newer game
  for (auto& prize : second.item_list) prize.identify = 0;
  MedalLotteryManager::Ins().all.push_back(std::move(second));
  UISubsystem::PushUIPlugin<MedalLotteryUILogic>();
  rig.Step(1);
  See("medals-two-boards");
  EXPECT_TRUE(rig.Shown("IdentifyItem"));
  // The second tab must start its own show, although the boxes of the first board are open.
  rig.Click("CommonTabItem#2");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("MaskTipsLab"); })) << "its prizes are shown before they are mixed";
  EXPECT_FALSE(rig.Shown("ShowItem#1/PublicItem")) << "not an empty cell with all of its signs";
  EXPECT_TRUE(rig.Shown("BuyBtn/Prices")) << "each box costs silver";
  EXPECT_FALSE(rig.Shown("IdentifyItem")) << "that was the best prize of the first board";
  See("medals-second-board");
}

TEST_F(ShopDraws, PacksFillTheLuckyDraw) {
  auto& events = rig.World().lobby.Part<localserver::Activities>();
  // The event may be running already, and then it isn't started again.
  if (!events.Now("lucky")) rig.World().lobby.Do("the event", [&] { events.Start("lucky", 3600); });
  EXPECT_TRUE(rig.Until([] { return LuckyDrawDataManager::Ins().IsHaveLuckyInfo(); }));
  UISubsystem::PushUIPlugin<LuckyDrawUILogic>();
  rig.Step(0.5);
  See("lucky");
  // Four packs together fill the bar to 100. Each window has to be gone before the next purchase,
  // or it would take the click on BuyButton.
  for (int i = 0; i < 4; ++i) {
    rig.Click("BuyButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
    rig.Step(1.5);
    rig.Click("ObtainItemFrame");
    ASSERT_TRUE(rig.Until([&] { return !rig.Shown("ObtainItemFrame"); }));
    rig.Step(0.5);
  }
  EXPECT_EQ(rig.Text("LuckyValueProgress"), "100/100");
  See("lucky-full");
  rig.Click("LotteryBtn");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  See("lucky-drawn");
}

TEST_F(ShopDraws, TheLightStopsAtEachTreasure) {
  rig.World().lobby.Do("the event", [&] { rig.World().lobby.Part<localserver::Activities>().Start("treasure", 3600); });
  ASSERT_TRUE(rig.Until([] { return TreasureDataNewManager::IsShowTreasure(); }));
  rig.Step(1);
  See("hall");
  UISubsystem::PushUIPlugin<TreasureUILogic>();
  rig.Step(0.6);
  See("treasure");
  rig.Click("TenDraws/Button");
  // The mask covers the page while the light runs. One second later the items must still be
  // hidden, so that they don't give the result away.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MaskPanel"); }));
  rig.Step(1);
  EXPECT_FALSE(rig.Shown("ObtainItemFrame")) << "the light is on its way";
  See("treasure-runs");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(1);
  See("treasure-found");
  rig.Click("ObtainItemFrame");
  rig.Step(1);
  // Ten draws have brought 100 vouchers, which pay for the exchange below.
  EXPECT_EQ(rig.Text("VoucherLabel"), "100");
  See("treasure-box");
  rig.Click("ExchangeBtn");
  rig.Step(0.5);
  See("treasure-exchange");
  const auto parts = rig.Player().Count(kVehicleParts);
  rig.Click("ExchangeItem/BuyButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("CountControler"); }));
  // One click raises the count from 1 to 2, so the bag gains 2 parts. Both cost 64 vouchers
  // together, 32 each, and 100 - 64 leaves the 36 expected at the end.
  rig.Click("CountControler/AddButton");
  rig.Step(0.3);
  rig.Click("FunctionButton");
  // The bag is read on the server and the vouchers in the client's data, so both sides must have
  // settled the exchange.
  EXPECT_TRUE(rig.Until([&] { return rig.Player().Count(kVehicleParts) == parts + 2; }));
  EXPECT_TRUE(rig.Until([&] { return TreasureDataNewManager::Ins().GetTreasureData()->money == 36; }));
}

TEST_F(ShopDraws, TheBoardShowsWhatThePlayerHasWon) {
  rig.World().lobby.Do("the event",
                       [&] { rig.World().lobby.Part<localserver::Activities>().Start("treasure", 3600, 2); });
  ASSERT_TRUE(rig.Until([] { return TreasureDataNewManager::IsShowTreasure(); }));
  rig.Step(1);
  UISubsystem::PushUIPlugin<TreasureUILogic>();
  rig.Step(0.6);
  EXPECT_FALSE(rig.Shown("ItemGrid/OwnLabel"));
  const auto* best = TreasureDataNewManager::PrizesOf(*TreasureDataNewManager::Ins().GetTreasureData()).front();
  // The first prize goes straight into the bag, so the label doesn't depend on the luck of the
  // draw that follows.
  rig.World().lobby.Do("as if drawn",
                       [&] { rig.Player().Give({best->item, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None}); });
  rig.Click("OneDraw/Button");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(0.2);
  EXPECT_TRUE(rig.Shown("ItemGrid/OwnLabel"));
  See("treasure-owned");
}

TEST_F(ShopDraws, TheHuntSaysHowManyVouchersThePlayerHas) {
  rig.World().lobby.Do("the event", [&] { rig.World().lobby.Part<localserver::Activities>().Start("treasure", 3600); });
  ASSERT_TRUE(rig.Until([] { return TreasureDataNewManager::IsShowTreasure(); }));
  rig.Step(1);
  // Only the client's number is changed, and the server knows nothing of it. The test therefore
  // ends when the window for the count opens and buys nothing.
  TreasureDataNewManager::Ins().TreasureDataList.front().money = 100;  // other servers needn't keep them in the bag
  UISubsystem::PushUIPlugin<TreasureUILogic>();
  rig.Step(0.6);
  rig.Click("ExchangeBtn");
  rig.Step(0.5);
  rig.Click("ExchangeItem/BuyButton");
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("CountControler"); }));
}

TEST_F(ShopDraws, TreasureIsShownWhateverInterruptsTheLight) {
  rig.World().lobby.Do("the event", [&] { rig.World().lobby.Part<localserver::Activities>().Start("treasure", 3600); });
  ASSERT_TRUE(rig.Until([] { return TreasureDataNewManager::IsShowTreasure(); }));
  // Leaves the light running, with the mask up. A failed assertion in here ends only the lambda,
  // not the test.
  const auto draw = [&] {
    UISubsystem::PushUIPlugin<TreasureUILogic>();
    rig.Step(0.6);
    rig.Click("OneDraw/Button");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("MaskPanel"); }));
  };
  draw();
  // The Back key during the run keeps the screen open and goes straight to the items.
  UISubsystem::BackUI();
  rig.Step(1);
  EXPECT_TRUE(rig.Shown("ObtainItemFrame")) << "the Back key skips the animation";
  rig.Click("ObtainItemFrame");
  rig.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<TreasureUILogic>());
  UISubsystem::PopUIPlugin();
  rig.Step(1);
  draw();
  // This time the screen itself is removed during the run, so the items have to be shown without
  // it.
  UISubsystem::PopUIPlugin();
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); })) << "the main screen shows it";
}

TEST_F(ShopDraws, PagesOfEventsCloseWithTheirEvent) {
  // The type is chosen at run time here, so the pages are pushed and found by their ScreenType and
  // not by a template argument.
  constexpr std::pair<const char*, const ScreenType*> kPages[] = {{"treasure", &kScreenType<TreasureUILogic>},
                                                                  {"capsules", &kScreenType<CapsuleToyUILogic>}};
  for (const auto& [event, page] : kPages) {
    SCOPED_TRACE(event);
    rig.World().lobby.Do(event, [&] { rig.World().lobby.Part<localserver::Activities>().Start(event, 20); });
    rig.Step(1);
    UISubsystem::PushUIPlugin(*page, {}, {});
    rig.Step(1);
    EXPECT_TRUE(UISubsystem::GetUI(*page)->IsVisible());
    // The event lasts 20 seconds. The page is open after 2 of them and must have closed by itself
    // after 32.
    rig.Step(30);
    EXPECT_FALSE(UISubsystem::GetUI(*page)->IsVisible());
  }
}

TEST(JackpotBoard, LargePrizesTakeTheNextPlaceWhereTheyFit) {
  // Turns plain sizes into prizes and the places back into numbers, with -1 for a prize that found
  // no room.
  const auto places = [](std::vector<int> sizes) {
    std::vector<JackpotPrize> prizes;
    for (const int cells : sizes) prizes.push_back({1, 1, cells});
    std::vector<int> found;
    for (const auto& place : JackpotBoard::PlacesFor(prizes)) found.push_back(place.value_or(-1));
    return found;
  };
  // The places are counted row by row, four to a row. The large prize covers 0, 1, 4 and 5, so the
  // small ones get 2, 3 and then 6.
  EXPECT_EQ(places({4, 1, 1, 1}), (std::vector{0, 2, 3, 6}));
  // A prize of two cells doesn't fit into the last cell of the first row, so it goes to 4, and the
  // next small one fills the gap at 3.
  EXPECT_EQ(places({1, 1, 1, 2, 1}), (std::vector{0, 1, 2, 4, 3}));
  // Four large prizes cover all 16 cells, so nothing is left for the last one.
  EXPECT_EQ(places({4, 4, 4, 4, 1}), (std::vector{0, 2, 8, 10, -1}));
}

}  // namespace shop_draws_test
