// The screens that sell cards and claim their rewards.
#include "economy/giftbags/LifeCardLogic.h"
#include "economy/recharge/RechargeUILogic.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "state/economy/giftbags/CardDatas.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_CARD;
using namespace PROTO_CMD_TYPE;
using PROTO_CHARGE::TCM_CREATE_ORDER;
using PROTO_CHARGE::TSM_CHARGE_ITEM;

// Sells five cards and keeps a copy of the server's list. A test changes a card in that copy and
// sends it with Update, so changes add up over the test just as on a server.
struct CardScreens : testing::Test {
  PlayerRig ui;
  // One moment for the whole test: the server time and all end dates count from it, so a card of
  // ten days has exactly ten left.
  const std::int64_t now = Clock::UnixTime();
  TSM_CARD_LIST cards;

  CardScreens() {
    SDKChannelManager::InitSDK();
    GlobalDatas::Datas().SetCurServerTime(now);
    GlobalDatas::Datas().SetMilitaryrank(12);
    TSM_CHARGE_ITEM shop{.PlayMoney = PROTO_CHARGE::TPlayMoney{2301, 3000, std::uint32_t(now + 11 * 86400 + 1000)}};
    const struct {
      const char* tag;
      std::uint32_t cents, gold;
    } kPrices[] = {{Cards::kMonth, 999, 100},
                   {Cards::kSecondMonth, 1499, 200},
                   {Cards::kVehicle, 1999, 0},
                   {Cards::kWeapons, 2999, 0},
                   {Cards::kBestWeapons, 4999, 0}};
    // The tag is also the id of the item, which lets the tests compare an order with the card's
    // name. Permanent cards are listed with 0 gold here, since theirs is among their items.
    for (const auto& one : kPrices)
      shop.Items.push_back({.ItemID = one.tag,
                            .ItemName = "ID_Wel_MonthCard",
                            .PriceType = "USD",
                            .Price = one.cents,
                            .Diamond = one.gold,
                            .RewardDiamond = one.gold,
                            .activity_tag = one.tag});
    ui.Receive(std::move(shop));
    const auto card = [](const char* name, ECARDTYPE type, std::vector<TItem> daily, std::vector<TItem> first = {},
                         std::vector<std::uint32_t> sets = {}) {
      return TCARD{.cardname = name,
                   .choosebox = sets,
                   .cardtype = type,
                   .itemimmediately = first,
                   .itemeveryday = daily,
                   .describe = std::string("ID_CardText_") + name};
    };
    // The order matters: Card, Update and Buy count from 0, so 0 and 1 are the month cards, 2 is
    // the vehicle and 3 and 4 are the weapons. Lists on the screens count from 1, which makes card
    // 0 the first item there.
    cards.List = {card(Cards::kMonth, ECARDTYPE_MONTH, {{2001, 5}, {2002, 1000}}),
                  card(Cards::kSecondMonth, ECARDTYPE_MONTH, {{2001, 10}, {2003, 10}}),
                  card(Cards::kVehicle, ECARDTYPE_FOREVER, {{2001, 2}}, {{4050, 1}}),
                  card(Cards::kWeapons, ECARDTYPE_FOREVER, {{2001, 3}}, {{2001, 300}}, {1, 2, 3}),
                  card(Cards::kBestWeapons, ECARDTYPE_FOREVER, {{2001, 4}}, {{2001, 300}}, {4, 5, 6})};
    ui.Receive(cards);
    ui.Receive(TSM_DOUBLE_CARD_REWARD_INFO{.reward_items = {{2001, 200}}, .get_status = ECARDTYPE_Cant});
  }
  TCARD& Card(std::size_t place) { return cards.List[place]; }
  void Update(std::size_t place) {
    TSM_CARD_UPDATE update;
    update.card.Make() = Card(place);
    ui.Receive(std::move(update));
    ui.Step(0.3);
  }
  // Without days the end date stays 0, as for a permanent card. Two days give now + 172800. Other
  // fields keep their values, such as a reward that was claimed before.
  void Buy(std::size_t place, int days = 0) {
    Card(place).isbuy = true;
    Card(place).cardduetime = days ? std::uint32_t(now + days * 86400) : 0;
    Update(place);
  }
  template <class Screen> void Open(Param param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>(nullptr, param);
    ui.Step(0.6);
  }
};

TEST_F(CardScreens, AMonthIsBoughtClaimedAndRenewed) {
  ui.Pictures("month card", [&] { Open<WelfareMonthCard>(1); });
  Open<WelfareMonthCard>();
  EXPECT_FALSE(ui.Shown("Toggle")) << "only shown if the screen opened by itself";
  ui.sent.clear();
  ui.Click("BuyButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, Cards::kMonth);
  // With ten days left the card can't be renewed yet, so the buy button must be hidden further
  // down.
  Buy(0, 10);
  EXPECT_EQ(ui.Text("TermOfValidity"), "Days left: 10");
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_GET_CARD_REWARD>()->cardname, Cards::kMonth);
  Card(0).isAwardToday = true;
  Update(0);
  EXPECT_EQ(ui.Text("GetButton"), "Claimed");
  EXPECT_FALSE(ui.Shown("BuyButton"));
  // The same card with two days left. The reward of the day stays claimed, but now the button for
  // another month returns.
  Buy(0, 2);
  EXPECT_TRUE(ui.Shown("BuyButton")) << "the card can be renewed in its last days";
  EXPECT_EQ(ui.Text("Warning"), "It ends soon. Another month begins when this one is over.");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CardScreens, OnlyMonthCardsEnd) {
  // The card ends at this very moment and says that it is a month card. The two checks differ in
  // nothing but the name, so the name has to decide whether it can end.
  TCARD card{
      .cardname = Cards::kVehicle, .isbuy = true, .cardtype = ECARDTYPE_MONTH, .cardduetime = std::uint32_t(now)};
  EXPECT_FALSE(CardDatas::Ins().CanBuy(card)) << "other servers fill in any date and type";
  card.cardname = Cards::kMonth;
  EXPECT_TRUE(CardDatas::Ins().CanBuy(card));
}

TEST_F(CardScreens, PermanentCardsHaveTheirGoldAmongTheItems) {
  // The same 300 gold now comes twice, with the price and among the card's items at once. The
  // screen must show it one time, so there is no second entry.
  ui.Receive(TSM_CHARGE_ITEM{.Items = {{.ItemID = Cards::kWeapons,
                                        .PriceType = "USD",
                                        .Price = 2999,
                                        .Diamond = 300,
                                        .RewardDiamond = 300,
                                        .activity_tag = Cards::kWeapons}}});
  Open<EquipLifeCardUILogic>();
  EXPECT_TRUE(ui.Shown("Now#1"));
  EXPECT_FALSE(ui.Shown("Now#2")) << "servers may name the same gold with the price";
}

TEST_F(CardScreens, BothMonthCardsGiveABonusTogether) {
  // One card of two isn't enough, and the fixture has already sent that the bonus can't be
  // claimed. The click below must send nothing until the server says otherwise.
  Buy(0, 12);
  ui.Pictures("month cards", [&] { Open<MonthCardUILogic>(); });
  Open<MonthCardUILogic>();
  ui.sent.clear();
  ui.Click("GetAwardBtn");
  EXPECT_TRUE(ui.sent.empty());
  ui.Receive(TSM_DOUBLE_CARD_REWARD_INFO{.reward_items = {{2001, 200}}, .get_status = ECARDTYPE_CanGet});
  ui.Click("GetAwardBtn");
  ASSERT_FALSE(ui.sent.empty());
  // The claim is checked by its two command numbers and must be the latest message sent.
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_CARD, CM_GET_DOUBLE_CARD_REWARD));
  // This message carries no items. The screen has to keep those it knows, or the bonus would
  // vanish after the claim.
  ui.Receive(TSM_DOUBLE_CARD_REWARD_INFO{.get_status = ECARDTYPE_AlreadyGet});
  EXPECT_TRUE(ui.Shown("GetAwardBtn")) << "the items are still the same";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CardScreens, AVehicleIsTriedBeforeItIsBought) {
  using namespace PROTO_FLASHSALEGIFT;
  ui.Pictures("vehicle card", [&] { Open<LifeCardLogic>(); });
  Open<LifeCardLogic>();
  EXPECT_EQ(ui.Text("VehicleName"), "Oriole");
  ui.Click("TryOutBtn");
  EXPECT_EQ(ui.Sent<TCM_TASK_REWARD>()->ID, Cards::kVehicle);
  // The answer names the card, and that ends the trial offer. The click alone doesn't hide the
  // button.
  ui.Receive(TSM_TASK_REWARD{.reward_list = {{.ID = Cards::kVehicle, .reward_type = emTaskRewardType_Gift2}}});
  EXPECT_FALSE(ui.Shown("TryOutBtn"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CardScreens, OneSetOfWeaponsIsChosenOnce) {
  ui.Pictures("weapons card", [&] { Open<EquipLifeCardUILogic>(); });
  ui.Pictures("weapons", [&] {
    Open<Welfare198LifeCardUILogic>();
    ui.Click("Set#1/LookButton");
  });
  Open<EquipLifeCardUILogic>();
  ui.Click("Set#2/LookButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("PreTitle"), "For helicopters: contents");
  EXPECT_EQ(ui.Text("ChoiceButton"), "OK");
  // Without the card this button just closes the window, so no choice is sent.
  ui.Click("ChoiceButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PreTitle")) << "only owners of the card can choose";
  Buy(3);
  ui.sent.clear();
  ui.Click("Set#2/LookButton");
  ui.Step(0.5);
  ui.Click("ChoiceButton");
  ui.Step(0.5);
  // The choice is final, so the screen asks once more. The request follows this confirmation.
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto request = ui.Sent<TCM_GET_CHOOSE_REWARD>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->cardname, Cards::kWeapons);
  EXPECT_EQ(request->rewardid, 2u);
  // Plays the server's answer: the chosen set is stored in the card. From then on the window
  // offers no choice, and the set is lit up.
  Card(3).choosedboxid = 2;
  Update(3);
  EXPECT_EQ(ui.Text("ChoiceButton"), "OK");
  EXPECT_TRUE(ui.Shown("Set#2/Light"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CardScreens, TheRechargeScreenSellsThemToo) {
  // One month card that runs out and one permanent card, so the list shows both kinds of owned
  // cards beside those for sale.
  Buy(0, 12);
  Buy(2);
  ui.Pictures("cards", [&] {
    Open<RechargeUILogic>();
    ui.Click("CardTab");
  });
  Open<RechargeUILogic>();
  ui.Click("CardTab");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("CardItem#1/BuyCard"), "Owned");
  // The 200 gold comes from the price list and not from the card, whose own items are the daily
  // ones.
  EXPECT_EQ(ui.Text("CardItem#2/AtOnce"), "200 gold at once");
  ui.sent.clear();
  ui.Click("CardItem#2/BuyCard");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, Cards::kSecondMonth);
  // A click on the name leads to the card's own screen and buys nothing.
  ui.Click("CardItem#3/CardName");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<LifeCardLogic>());
  EXPECT_EQ(ui.Problems(), "");
}

// The reward needs no choice, so the game claims it until the server confirms it.
TEST_F(CardScreens, TheFirstPaymentIsRewardedByItself) {
  ui.sent.clear();
  // The card is bought and has a single set, 7, so there is nothing to choose. No click comes
  // before the request below.
  TCARD first{.cardname = Cards::kFirstPayment, .isbuy = true, .choosebox = {7}, .cardtype = ECARDTYPE_NORMAL};
  ui.Receive(TSM_CARD_LIST{.List = {first}});
  EXPECT_EQ(ui.Sent<TCM_GET_CHOOSE_REWARD>()->rewardid, 7u);
  // The server confirms the reward. The first request has already been taken out of the list, so
  // one found now would be a repeated claim.
  first.isfirstReward = true;
  TSM_CARD_UPDATE update;
  update.card.Make() = first;
  ui.Receive(update);
  EXPECT_FALSE(ui.Sent<TCM_GET_CHOOSE_REWARD>());
}

}  // namespace
