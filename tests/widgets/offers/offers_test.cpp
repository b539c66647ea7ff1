// Widgets for screens that sell or give something, or count down.
#include "engine/ui/arrange.h"
#include "engine/ui/layout.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CARD.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "tests/rig/PlayerRig.h"
#include "ui/Refreshing.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/GoodsView.h"
#include "widgets/offers/NotToday.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/VehicleIn.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ITEMPACK;
using namespace PROTO_CHARGE;

// Fixture for the tests of offers. Tracked is a base so that a test can hand *this to a widget
// along with its lambda, as every callback set here does.
struct Offers : testing::Test, Tracked {
  // The rig is a member, so it is already built when this body runs. From here on server time
  // matches the machine's clock, which Sell and the tests of a new day count from.
  Offers() { GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime()); }
  PlayerRig ui;
  // Gives the UI half a second after the click, so that what the press opens or closes is settled
  // before the next line looks for it.
  void Press(const char* name) {
    ui.Click(name);
    ui.Step(0.5);
  }
  // Puts one card for 999 cents on sale and sets the play money, also in cents: 998 reads as
  // $9.98. NextTime lies 11 days and 1000 seconds ahead, and a day that has begun counts as a
  // whole one, so the texts say "12 d".
  void Sell(std::uint32_t left) {
    ui.Receive(TSM_CHARGE_ITEM{
        .Items = {{.ItemType = 1,
                   .ItemID = "card",
                   .ItemName = "ID_BlackGold30",
                   .PriceType = "USD",
                   .Price = 999,
                   .activity_tag = "yueka"}},
        .PlayMoney =
            TPlayMoney{.Left = left, .Next = 3000, .NextTime = std::uint32_t(Clock::UnixTime() + 11 * 86400 + 1000)}});
  }
};

// One row is refilled three times. Returning to the first price shows that the button shrinks back
// to 210 and doesn't keep the width that three prices needed.
TEST_F(Offers, AButtonIsAsWideAsItsPrices) {
  const auto row = MakeCell<GoodsView>(ui.Make("GoodsRow"));
  const auto width = [&](Items price) {
    row->ShowGoods({.name = "Steel", .price = {.items = std::move(price)}});
    for (int i = 0; i < 2; ++i) {
      engine::ArrangeSoon(*row->GetItemObj());  // as its neighbours do when they change
      ui.Step();
    }
    return ui.Find("BuyButton")->Get<engine::Widget>()->size.x;
  };
  EXPECT_EQ(width({{1001, 5}}), 210);
  EXPECT_GT(width({{1001, 5000}, {1002, 6110}, {1003, 7000}}), 300);
  EXPECT_EQ(ui.Problems(), "");
  EXPECT_EQ(width({{1001, 5}}), 210);
}

TEST_F(Offers, APriceIsConfirmedAndPaidOnce) {
  const auto button = MakeCell<PriceButton>(ui.Make("PriceButton"));
  int paid = 0;
  // The request goes out through the button itself, which then takes no further press until an
  // answer is received. A callback that only counted would leave the button free at once.
  button->OnPay = {*this, [&] {
                     ++paid;
                     button->Send(PROTO_CARD::TCM_GET_CARD_REWARD{.cardname = "any request"});
                   }};
  const Price price{.items = {{2001, 60}}, .before = 80, .caption = "Buy", .question = "Sure?"};
  // One gold less than the price of 60, so the press must lead to the shop and not to the
  // question.
  ui.Pay(CurrencyType_Gold, 59);
  button->Show(price);
  ui.Step();
  EXPECT_EQ(ui.Text("Price"), "60");
  EXPECT_EQ(ui.Text("OldPrice"), "[s]80[/s]");
  Press("PriceButton");
  EXPECT_FALSE(ui.Shown("OKButton"));
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("RechargeFrame")) << "the shop for gold opens";
  UISubsystem::PopAllUI();
  ui.Step(0.5);
  ui.Pay(CurrencyType_Gold, 60);
  Press("PriceButton");
  Press("OKButton");
  EXPECT_EQ(paid, 1);
  Press("PriceButton");
  EXPECT_FALSE(ui.Shown("OKButton")) << "the first answer hasn't arrived";
  ui.Receive(PROTO_CARD::TSM_CARD_UPDATE{});
  // An empty price has no items and no question: the button reads "Free", carries the red point,
  // and the next press pays without an OK. The answer had to come first, or that press would have
  // been ignored.
  button->Show({});
  ui.Step();
  EXPECT_EQ(ui.Text("PriceButton"), "Free");
  EXPECT_TRUE(ui.Shown("RedPoint"));
  Press("PriceButton");
  EXPECT_EQ(paid, 2);
  // The free press has sent a request too, so it is answered before the button is shown as done.
  ui.Receive(PROTO_CARD::TSM_CARD_UPDATE{});
  button->ShowDone("Sold out");
  ui.Step();
  EXPECT_EQ(ui.Text("PriceButton"), "Sold out");
  EXPECT_FALSE(ui.Find("PriceButton")->Get<engine::Button>()->IsEnabled());
  EXPECT_EQ(ui.Problems(), "");
}

// Items with an amount of zero don't count. With nothing else the price is free; beside 5 of
// another item only the "5" is shown. A beforeText is struck out as it stands, like the number in
// before.
TEST_F(Offers, APriceOfNothingIsFree) {
  const auto button = MakeCell<PriceButton>(ui.Make("PriceButton"));
  button->Show({.items = {{2001, 0}}, .caption = "Draw × 1"});
  ui.Step();
  EXPECT_EQ(ui.Text("Price"), L("ID_ForFree"));
  button->Show({.items = {{2001, 0}, {2002, 5}}, .beforeText = "8 silver"});
  ui.Step();
  EXPECT_EQ(ui.Text("Price"), "5");
  EXPECT_EQ(ui.Text("OldPrice"), "[s]8 silver[/s]");
}

TEST_F(Offers, WhatEndsWhileItsQuestionIsOpenIsntPaid) {
  const auto button = MakeCell<PriceButton>(ui.Make("PriceButton"));
  int paid = 0;
  // Nothing is sent here, so the button never waits for an answer and each press can ask again.
  button->OnPay = {*this, [&] { ++paid; }};
  Price price{.items = {{2001, 60}}, .question = "Sure?"};
  ui.Pay(CurrencyType_Gold, 60);
  button->Show(price);
  Press("PriceButton");
  // The price changes while the question for the old one is still open. The OK must be judged by
  // the latest Show: it tells the reason in a toast and pays nothing.
  price.blocked = "It is over";
  button->Show(price);
  Press("OKButton");
  EXPECT_EQ(ui.Text("ToastFrame"), "It is over");
  price.blocked.clear();
  button->Show(price);
  Press("PriceButton");
  // An OK only counts for the period, goods and day that the question was asked for. If one of
  // them has changed, the OK opens the question anew, which is why the OKs below follow each other
  // without a press of the price button.
  price.period = 1;
  button->Show(price);
  Press("OKButton");
  EXPECT_EQ(paid, 0) << "the player is asked again for the next season's";
  price.goods = 2;
  button->Show(price);
  Press("OKButton");
  EXPECT_EQ(paid, 0) << "and for the offer that has taken its place";
  // Nothing has changed since the question was last asked, so this third OK is the one that pays.
  Press("OKButton");
  EXPECT_EQ(paid, 1);
  Press("PriceButton");
  // The offer stays the same but the server's day moves on. The first OK only asks again and the
  // second one pays, which brings the count to 2.
  GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime() + 86400);
  Press("OKButton");
  EXPECT_EQ(paid, 1) << "nor does a new day's offer count as agreed to";
  Press("OKButton");
  EXPECT_EQ(paid, 2);
}

TEST_F(Offers, PlayMoneyIsOrderedWhileThereIsEnough) {
  SDKChannelManager::InitSDK();
  const auto button = MakeCell<PriceButton>(ui.Make("PriceButton"));
  // The tag is looked up among the items that the server has sent. None have arrived yet, so the
  // button hides; after Sell the same tag finds the card and its price.
  button->Show({.tag = "yueka"});
  ui.Step();
  EXPECT_FALSE(ui.Shown("PriceButton")) << "there is no such offer";
  // One cent short of 999: the press must send no order and say what is missing.
  Sell(998);
  button->Show({.tag = "yueka"});
  ui.Step();
  EXPECT_EQ(ui.Text("Price"), "$9.99");
  // Forgets what was sent so far, so that the check below sees only what this press sends.
  ui.sent.clear();
  Press("PriceButton");
  EXPECT_FALSE(ui.Sent<TCM_CREATE_ORDER>());
  EXPECT_EQ(ui.Text("ToastFrame"), "You have $9.98. $30 more in 12 d");
  Sell(2301);
  ui.Step(3);
  Press("PriceButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "card");
  // The order has no answer yet, so a second press must not create another one. The dialog with
  // the price opens only when TSM_CHARGE_ORDER brings the order's ID.
  Press("PriceButton");
  EXPECT_FALSE(ui.Sent<TCM_CREATE_ORDER>());
  ui.Receive(TSM_CHARGE_ORDER{.OrderID = "7"});
  ui.Step(1);
  EXPECT_EQ(ui.Text("DialogDescTmp"), "Pay $9.99 for “30 black gold”?\nYou have $23.01. $30 more in 12 d");
}

TEST_F(Offers, ACountdownEndsOnce) {
  ui.Make("CountdownDigits");
  const auto digits = MakeCell<Countdown>(ui.Find("CountdownDigits"));
  const auto left = MakeCell<Countdown>(ui.Make("Countdown"));
  int ended = 0;
  // 90061 seconds are 86400 + 3600 + 60 + 1, which makes every part of "1 d 01:01:01" a one.
  const std::int64_t end = GlobalDatas::Datas().CurServerTime() + 90061;
  left->OnEnd = {*this, [&] {
                   ++ended;
                   // Until is called from within the countdown's own callback and must start it
                   // anew. The new end is more than a day away, so ended stays at 1 for the rest
                   // of the test.
                   left->Until(end);  // as a screen does when it is refilled
                 }};
  left->Until(end);
  digits->Until(end);
  ui.Step(1);
  EXPECT_EQ(ui.Text("Left"), "1 d 01:01:01");
  EXPECT_EQ(ui.Text("CDTimeDayParent/label2"), "1");
  left->Until(GlobalDatas::Datas().CurServerTime() + 2, "ID_ForFree");
  ui.Step(5);
  EXPECT_EQ(ended, 1);
  // Zero means that there is no end: the text hides.
  left->Until(0);
  EXPECT_FALSE(ui.Shown("Left"));
}

TEST_F(Offers, PagesTurnAndKeepTheirPlace) {
  engine::Module<engine::Layouts>().Put("Bags", R"(
Bags              box 500x300
  TweenPage       box 300x200
    ~ alpha 1..0 0.1 group=1
    ~ alpha 0..1 0.1 group=2
    ~ alpha 0..1 0.1 group=3
    Words         label fill
  LeftPageButton  button 60x60 at=-200,0
  RightPageButton button 60x60 at=200,0
  Dots            row x20 dock=b gap=10
    Dot           PageDot
)");
  const auto pages = MakeCell<PageTurner>(ui.Make("Bags"));
  std::string seen;
  pages->OnPage = {*this, [&](int page) { seen += std::to_string(page); }};
  pages->Show(3, 1);
  Press("RightPageButton");
  EXPECT_EQ(pages->Page(), 2);
  // Pages count from 0 and dots from 1, so page 2 of 3 is the last page and belongs to Dot#3.
  // Without isRing there is nothing to turn to from there.
  EXPECT_FALSE(ui.Shown("RightPageButton"));
  EXPECT_TRUE(ui.Shown("Dot#3/Chosen"));
  Press("LeftPageButton");
  Press("LeftPageButton");
  EXPECT_FALSE(ui.Shown("LeftPageButton"));
  pages->Show(3, 2);
  pages->Show(1);
  // OnPage is told of pages set by Show as well as of turns. Show(3, 1), one turn right and two
  // left give 1, 2, 1, 0; then Show(3, 2) and Show(1) give 2 and 0. A single page needs no dots.
  EXPECT_EQ(seen,
            "1210"
            "20");
  EXPECT_FALSE(ui.Shown("Dot#1"));
  // In a ring the ends are joined: right from page 2 leads to 0, and left from 0 back to 2.
  pages->isRing = true;
  pages->Show(3, 2);
  Press("RightPageButton");
  EXPECT_EQ(pages->Page(), 0);
  Press("LeftPageButton");
  EXPECT_EQ(pages->Page(), 2);
  ui.Step(0.5);
  Refreshing::Ins().returned = true;  // the player has just come back from another screen
  ui.Drag("TweenPage", {120, 0});
  EXPECT_EQ(pages->Page(), 1) << "the page before comes from the left";
  EXPECT_FALSE(Refreshing::Ins().returned) << "its lists begin at their start";
}

TEST_F(Offers, GoodsFillTheWidgetsThatTheLayoutHas) {
  constexpr std::uint32_t kKestrelItem = 4001;
  engine::Module<engine::Layouts>().Put("Bag", R"(
Bag                 box fill modal
  Window            Popup 960x560
    Title           label name=Name
    Body            row fill stretch gap=18
      Vehicle       col 330x stretch look=row pad=14,14 gap=8 center
        VehicleName label title
        Chart       VehicleChart
        DetailsButton button quiet 170x56 "=Look"
      Text          col fill stretch gap=10
        Tags        row x28 gap=8
          Tag       box 100x28 look=tag
            TagLabel label fill center size=16 bold
        Countdown   Countdown
        Words       label note x48 stretch left lines=2
        Items       row x96 gap=8
          Item      PublicItem 96x96
        Space       box fill
        Left        label note x24
        BuyButton   PriceButton x64 stretch
)");
  const Goods bag{.name = "A bag for the weekend",
                  .text = "It drives with you for three days.",
                  .items = {{kKestrelItem, 1}, {1001, 20}, {1003, 2}},
                  .tags = {"NEW"},
                  .price = {.items = {{2001, 60}}, .before = 100},
                  .until = GlobalDatas::Datas().CurServerTime() + 100'000,
                  .left = "1 left today"};
  std::shared_ptr<GoodsView> view;
  int bought = 0, ended = 0;
  const auto show = [&] {
    view = MakeCell<GoodsView>(ui.Make("Bag"));
    // Adds 1 only if the cell that is passed along holds the bag's data, so this checks the
    // argument as well as the call.
    view->OnBuy = {*this, [&](GoodsView& cell) { bought += cell.ItemDatas().name == bag.name; }};
    view->OnEnd = {*this, [&] { ++ended; }};
    view->ShowGoods(bag);
    const auto vehicle = MakeCell<VehicleIn>(ui.Find("Bag"));
    EXPECT_TRUE(vehicle->Show(kKestrelItem));
    // Only an item that stands for a vehicle yields one; 1001 is also in the bag but doesn't.
    EXPECT_FALSE(VehicleIn::Of(1001));
  };
  ui.Pay(CurrencyType_Gold, 60);
  show();
  ui.Step(0.5);
  ui.Picture("goods");
  EXPECT_EQ(ui.Text("VehicleName"), "Kestrel");
  // The bag brings a single tag of its own, and it comes second, behind another one that the view
  // puts first.
  EXPECT_EQ(ui.Text("Tag#2"), "NEW");
  EXPECT_TRUE(ui.Shown("Item#3"));
  // The price has no question and the 60 gold cover it, so one press buys.
  Press("BuyButton");
  EXPECT_EQ(bought, 1);
  Goods gone = bag;
  gone.done = "Bought";
  // The same view is refilled and keeps its callbacks. The new end passes within the three seconds
  // below and must be reported once, even though the goods are already bought.
  gone.until = GlobalDatas::Datas().CurServerTime() + 1;
  view->ShowGoods(gone);
  ui.Step(3);
  EXPECT_EQ(ui.Text("BuyButton"), "Bought");
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Offers, ClaimButtonsAndDontAskAgainToday) {
  const auto claim = MakeCell<ClaimButton>(ui.Make("ClaimButton"));
  int claimed = 0;
  claim->OnClaim = {*this, [&] { ++claimed; }};
  // Now has to come last: claimed is never reset, so it matches the comparison as 0, 0 and 1 only
  // in this order.
  for (const Claim state : {Claim::NotYet, Claim::Taken, Claim::Now}) {
    claim->Show(state);
    ui.Step();
    if (state != Claim::Taken) Press("ClaimButton");
    EXPECT_EQ(claimed, state == Claim::Now);
  }
  engine::Module<engine::Layouts>().Put("Again", "Again  toggle \"ID_TodayDontShow\"\n");
  const auto again = MakeCell<NotToday>(ui.Make("Again"));
  again->Show("PrefsType_Mine");
  Press("Again");
  EXPECT_TRUE(NotToday::IsSet("PrefsType_Mine"));
  EXPECT_FALSE(NotToday::IsSet("PrefsType_Other"));
  // The choice holds for the name it was made under and for the server's current day; one day
  // later the player is asked again.
  GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime() + 86400);
  EXPECT_FALSE(NotToday::IsSet("PrefsType_Mine"));
}

}  // namespace
