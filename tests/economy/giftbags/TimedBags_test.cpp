// Gift bags that are offered for a limited time.
#include "economy/giftbags/TimedBagUILogic.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CHARGE.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_FLASHSALEGIFT;
using namespace PROTO_ITEMPACK;

// The fixture builds bags and feeds them to TimedBagDatas through the list, add and delete
// messages of the server. Some tests ask that data directly which bags a place offers; others open
// a screen and read what it shows of the same data. Time passes only in part by itself: tests move
// the server's clock forward to let bags expire, then step the UI so that an open screen can
// react. A delete message stands for a completed purchase, while a list marked as whole replaces
// what was there.
struct TimedBags : testing::Test {
  PlayerRig ui;
  TimedBagDatas& bags = TimedBagDatas::Ins();

  TimedBags() {
    SDKChannelManager::InitSDK();
    GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime());
    GlobalDatas::Datas().SetMilitaryrank(9);
    // Enough for bag 2 only at its reduced price: it costs 192 after the discount but 320 before.
    ui.Pay(CurrencyType_Gold, 240);
    PROTO_CHARGE::TSM_CHARGE_ITEM shop{.PlayMoney = PROTO_CHARGE::TPlayMoney{2301, 3000, 0}};
    // The first element names std::pair and so fixes the type of the list; the braces after it are
    // converted to that type. Only bags 1, 3 and 31 get a price in the shop.
    for (const auto& [tag, cents] : {std::pair("bag.1", 499u), {"bag.3", 1999u}, {"bag.31", 199u}})
      shop.Items.push_back(
          {.ItemID = tag, .ItemName = "ID_Bag_1", .PriceType = "USD", .Price = cents, .activity_tag = tag});
    ui.Receive(std::move(shop));
  }
  // The first item becomes the main one and the rest the others, so the list must not be empty. A
  // bag without gold is sold for money through its tag, such as "bag.3"; with gold it gets a
  // currency, an amount and a discount instead.
  static TGiftInfo Bag(std::uint32_t id, std::vector<PROTO_FLASHSALEGIFT::TItem> items, std::uint32_t gold = 0,
                       std::uint32_t seconds = 9000) {
    // The order falls as the ID rises, while the begin time rises with it: bag 1 has 99 and 1, bag
    // 3 has 97 and 3. A higher ID thus means a newer bag. IDs must stay at or below 100, or the
    // unsigned subtraction wraps.
    TGiftInfo bag{.ID = id,
                  .Theorder = 100 - id,
                  .OtherItem = {items.begin() + 1, items.end()},
                  .CurrencyType = gold ? std::uint32_t(CurrencyType_Gold) : 0,
                  .CurrencyCount = gold,
                  .Discount = gold ? 6000u : 0,
                  .SurplusTime = seconds,
                  .RMBID = Format("bag.{0}", id),
                  .BeginTime = id,
                  .OpenGiftType = id > 30 ? 5u : 0};
    bag.MainItem.Make() = items[0];
    return bag;
  }
  // Tests pick bags by index, so all[1] must stay bag 2 and all[2] bag 3. The durations differ on
  // purpose for the expiry tests: bag 31 lasts 1000 seconds, bag 3 lasts 100,000 and the others
  // 9000.
  const std::vector<TGiftInfo> all = {
      Bag(1, {{1003, 2}, {1002, 6}, {1001, 20}}),  Bag(2, {{5304, 1}, {5305, 1}, {1003, 2}, {1001, 20}}, 320),
      Bag(3, {{4051, 1}, {1001, 20}}, 0, 100'000), Bag(21, {{3101, 2}, {2021, 10}}),
      Bag(31, {{1002, 4}, {1001, 12}}, 0, 1000),   Bag(33, {{5303, 1}, {1001, 8}})};
  template <class Screen> void Open(Param param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>(nullptr, param);
    ui.Step(0.6);
  }
};

TEST_F(TimedBags, EachBagIsOfferedInItsPlaceUntilItExpires) {
  ui.Receive(TSM_GIFT_LIST{.list = all});
  const auto ids = [this](BagPlace place) {
    std::string text;
    for (const TimedBag& bag : bags.ToBuy(place)) text += std::to_string(bag.Id()) + " ";
    return text;
  };
  EXPECT_EQ(ids(BagPlace::Hall), "1 2 3 ");
  EXPECT_EQ(ids(BagPlace::Store), "21 ");
  EXPECT_EQ(ids(BagPlace::Newcomers), "31 33 ");
  // Bags from a list don't count as news; the one that comes with an add message further down
  // does.
  EXPECT_FALSE(bags.HasNews(BagPlace::Hall));
  ui.Receive(TSM_GIFT_DEL{.ID = 2});
  EXPECT_EQ(ids(BagPlace::Hall), "1 3 ");
  // A bought bag leaves the offers but can still be found, which lets a screen go on showing it as
  // bought.
  EXPECT_TRUE(bags.Find(2)->bought);
  ui.Receive(TSM_GIFT_ADD{.list = {all[1]}});
  EXPECT_EQ(ids(BagPlace::Hall), "1 2 3 ") << "the bag is offered again";
  EXPECT_TRUE(bags.HasNews(BagPlace::Hall));
  // Bags 1 and 2 last exactly 9000 seconds and so are over now, as are both bags for newcomers. Of
  // the hall's bags only 3 has time left.
  GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime() + 9000);
  EXPECT_EQ(ids(BagPlace::Hall), "3 ");
  EXPECT_EQ(bags.EndsFirst(BagPlace::Newcomers), nullptr);
  // As the list is whole, bag 3 disappears although it hasn't expired. The 9000 seconds of bag 99
  // count from this message, otherwise it would be over already.
  ui.Receive(TSM_GIFT_LIST{.list = {Bag(20, {{1003, 1}}), Bag(99, {{1003, 1}})}, .whole = true});
  EXPECT_EQ(ids(BagPlace::Hall), "");
  EXPECT_EQ(ids(BagPlace::Newcomers), "99 ") << "it needs no row";
  EXPECT_EQ(bags.Find(99)->Name(), "ID_Item_1003");
}

TEST_F(TimedBags, ABadgeSaysWhatABagForMoneySaves) {
  ui.Receive(TSM_GIFT_LIST{.list = all});
  Open<TimedBagUILogic>(1);
  // Bag() leaves Discount at 0 for a bag without gold, so this number can't come from that field.
  EXPECT_EQ(ui.Text("TagLabel"), "-72%");
}

TEST_F(TimedBags, TheHallSellsOneBagPerPage) {
  ui.Receive(TSM_GIFT_LIST{.list = all});
  ui.Pictures("bag", [&] { Open<TimedBagUILogic>(1); });
  ui.Pictures("bag for gold", [&] { Open<TimedBagUILogic>(2); });
  ui.Pictures("bag with a vehicle", [&] { Open<TimedBagUILogic>(); });
  Open<TyroLevelBagNewUILogic>();
  // Pushed directly, because Open would clear the screen that should lie beneath this one.
  UISubsystem::PushUIPlugin<TimedBagUILogic>();
  ui.Step(0.6);
  // Of the hall's bags, 3 has the latest begin time.
  EXPECT_EQ(ui.Text("Name"), "The Siskin") << "starts with the newest bag";
  ui.Click("TryOutButton");
  EXPECT_EQ(ui.Sent<TCM_TASK_REWARD>()->ID, "3");
  ui.Receive(TSM_TASK_REWARD{.reward_list = {{.ID = "3", .reward_type = emTaskRewardType_Gift1}}});
  EXPECT_FALSE(ui.Shown("TryOutButton"));
  ui.Click("LeftPageButton");
  ui.Step(1);
  // The discount counts in ten-thousandths of the price: 320 * 6000 / 10000 = 192.
  EXPECT_EQ(ui.Text("BuyButton/Price"), "192");
  ui.Click("BuyButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<TCM_GET>()->ID, 2u);
  // The purchase is complete only with this message. The page stays open and changes its button,
  // although the bag is no longer for sale.
  ui.Receive(TSM_GIFT_DEL{.ID = 2});
  EXPECT_EQ(ui.Text("BuyButton"), "Bought");
  ui.Receive(TSM_GIFT_LIST{.whole = true});
  ui.Step(2);
  EXPECT_FALSE(UISubsystem::IsTop<TimedBagUILogic>()) << "the screen closes without bags";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TimedBags, ABagThatExpiresGivesWayToTheNext) {
  ui.Receive(TSM_GIFT_LIST{.list = all});
  Open<TimedBagUILogic>(1);
  EXPECT_EQ(ui.Text("Name"), "Workshop bundle");
  GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime() + 9000);
  // No message tells the screen that time is up; it has to notice the new clock by itself while
  // the UI runs.
  ui.Step(1.5);
  EXPECT_EQ(ui.Text("Name"), "The Siskin");
}

TEST_F(TimedBags, ABoughtBagIsntTheFirstToBeSeen) {
  ui.Receive(TSM_GIFT_LIST{.list = {all[0], all[2]}});
  // Bag 3 is the newer of the two and would open first if it weren't bought.
  ui.Receive(TSM_GIFT_DEL{.ID = 3});
  Open<TimedBagUILogic>();
  EXPECT_EQ(ui.Text("Name"), "Workshop bundle");
}

TEST_F(TimedBags, ANewBagDoesntReplaceTheOneInView) {
  ui.Receive(TSM_GIFT_LIST{.list = {all[1], all[2]}});
  Open<TimedBagUILogic>(2);
  const std::string shown = ui.Text("Name");
  // Bag 1 takes a place to the left of the open page, which shifts the positions. The view has to
  // follow the bag and not its index.
  ui.Receive(TSM_GIFT_ADD{.list = {all[0]}});
  EXPECT_EQ(ui.Text("Name"), shown);
  ui.Click("LeftPageButton");
  ui.Step(1);
  EXPECT_EQ(ui.Text("Name"), "Workshop bundle");
}

TEST_F(TimedBags, NewcomersChooseFromAList) {
  ui.Receive(TSM_GIFT_LIST{.list = all});
  ui.Pictures("newcomers' bags", [&] { Open<TyroLevelBagNewUILogic>(); });
  Open<TyroLevelBagNewUILogic>();
  EXPECT_EQ(ui.Text("Window/Name"), "First steps");
  EXPECT_TRUE(ui.Shown("TabItem#2/NewMark"));
  ui.Click("TabItem#2");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("Window/Name"), "Machine gun bundle");
  EXPECT_FALSE(ui.Shown("TabItem#2/NewMark"));
  // Tap works with a position on the screen instead of a widget's name, so it also tests what lies
  // at that point.
  ui.Tap(engine::ToScreen(*ui.Find("TabItem#2")));
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("Window")) << "a tap on the selected one isn't beside the window";
  // This ends bag 31, the first tab, while bag 33 is selected. Bag 33 moves up to the first place
  // and must stay selected.
  GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime() + 1000);
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("TabItem#2")) << "the other bag has ended";
  EXPECT_EQ(ui.Text("Window/Name"), "Machine gun bundle");
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
