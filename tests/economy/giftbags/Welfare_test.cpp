// Permanent offers, gifts that players put together, and rewards for members of the game hall.
#include "economy/bluevip/BlueDiamondUILogic.h"
#include "economy/bluevip/BlueVipDatas.h"
#include "economy/giftbags/GiftOfChoiceUILogic.h"
#include "economy/giftbags/LifeCardLogic.h"
#include "economy/giftbags/SubscriptionUILogic.h"
#include "economy/giftbags/WelfareUILogic.h"
#include "economy/store/NewStoreLeftTabsUILogic.h"
#include "engine/platform.h"
#include "lobby/main/MainEntrances.h"
#include "platform/SDKChannelManager.h"
#include "platform/halls/LaunchValues.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_SUBSCRIBE.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/giftbags/WelfarePops.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using PROTO_CARD::TCARD;
using PROTO_CHARGE::TCM_CREATE_ORDER;

// The fixture fills the shop with cards, a membership, a gift of choice and blue diamond offers,
// then sends the list of cards. Each test adds the messages of its own feature, opens the screen
// and checks both its texts and the requests that clicks send. Most of the tests go on sending
// messages while the screen is open, because it has to follow the new state. The last two tests
// open no screen: they check when a card may be offered by itself, which depends on saved flags,
// on the shop and on the player's number.
struct WelfareScreens : testing::Test {
  PlayerRig ui;
  // Read once, so that the times in all messages of a test are relative to the same moment even if
  // the real clock ticks on.
  const std::int64_t now = Clock::UnixTime();

  WelfareScreens() {
    SDKChannelManager::InitSDK();
    GlobalDatas::Datas().SetCurServerTime(now);
    GlobalDatas::Datas().SetMilitaryrank(12);
    // Flags for the offers are kept under this number. Two tests switch to 8 and 9 to get a player
    // apart from this one.
    GlobalDatas::Datas().RoleNumID = 7;
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 240);
    PROTO_CHARGE::TSM_CHARGE_ITEM shop{.PlayMoney = PROTO_CHARGE::TPlayMoney{2301, 3000, std::uint32_t(now + 900'000)}};
    // Each tag also serves as the item's ID, so an order can be compared with the tag directly.
    // All items start with First set; a test below sends one without it to stand for an earlier
    // purchase.
    for (const auto& [tag, cents] : {std::pair(Cards::kMonth, 999u),
                                     {Cards::kVehicle, 1999u},
                                     {Cards::kWeapons, 2999u},
                                     {Cards::kBestWeapons, 4999u},
                                     {"dingyue", 499u},
                                     {"choice.2", 499u},
                                     {"bluevip.month", 199u},
                                     {"bluevip.year", 1499u},
                                     {"bluevip.luxury", 299u}})
      shop.Items.push_back({.ItemID = tag,
                            .ItemName = "ID_Subscription",
                            .PriceType = "USD",
                            .Price = cents,
                            .First = true,
                            .activity_tag = tag});
    ui.Receive(std::move(shop));
    Receive(false);
  }
  // Sends all four cards again, so a test can switch ownership on and off. Only the vehicle card
  // is ever marked as bought, whatever the argument; the other three remain for sale.
  void Receive(bool owned) {
    PROTO_CARD::TSM_CARD_LIST cards;
    for (const char* name : {Cards::kMonth, Cards::kVehicle, Cards::kWeapons, Cards::kBestWeapons})
      cards.List.push_back({.cardname = name,
                            .isbuy = owned && name == Cards::kVehicle,
                            .cardtype = PROTO_CARD::ECARDTYPE_FOREVER,
                            .itemimmediately = {{2001, 100}},
                            .itemeveryday = {{2001, 2}},
                            .describe = "ID_CardText_yueka"});
    ui.Receive(std::move(cards));
  }
  template <class Screen> void Open(Param param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>(nullptr, param);
    ui.Step(0.6);
  }
};

TEST_F(WelfareScreens, OffersAreBoughtAndClaimedInTheirPlaces) {
  Receive(true);
  ui.Pictures("welfare", [&] { Open<WelfareUILogic>(); });
  Open<WelfareUILogic>();
  EXPECT_EQ(ui.Text("WelfareItem#4/TitleLab"), "Lifetime card I") << "also if the player owns it";
  ui.sent.clear();
  // Owning the card turns its entry from an offer into a claim, so this click asks for the reward
  // and creates no order.
  ui.Click("WelfareItem#4/GetButton");
  EXPECT_EQ(ui.Sent<PROTO_CARD::TCM_GET_CARD_REWARD>()->cardname, Cards::kVehicle);
  ui.Click("WelfareItem#1/BuyButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, Cards::kMonth);
  ui.Click("WelfareItem#4/TitleLab");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<LifeCardLogic>());
  // The details of the first card lie on top now, so the list is opened again before the next
  // entry is clicked.
  Open<WelfareUILogic>();
  EXPECT_EQ(ui.Text("WelfareItem#5/TitleLab"), "Lifetime card II");
  ui.Click("WelfareItem#5/TitleLab");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<EquipLifeCardUILogic>());
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(WelfareScreens, OwnersOfACardsVehicleReadWhatTheyGetInstead) {
  // This card names the text for owners but still hands out 4050 itself, and had is empty. The
  // screen is expected to show the usual text in that case.
  PROTO_CARD::TSM_CARD_LIST offer{
      .List = {{.cardname = Cards::kVehicle, .itemimmediately = {{4050, 1}}, .describe = "ID_CardText_68_Owner"}}};
  ui.Receive(offer);
  Open<WelfareUILogic>();
  EXPECT_EQ(ui.Text("WelfareItem#4/Content1Lab"), L("ID_CardText_68zhongshengka"));
  // Moves the vehicle into had and puts 680 of item 2001 in its place, in one step. Only with this
  // replacement does the text for owners apply.
  offer.List[0].had = std::exchange(offer.List[0].itemimmediately, {{2001, 680}});
  ui.Receive(offer);
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("WelfareItem#4/Content1Lab"), L("ID_CardText_68_Owner"));
}

TEST_F(WelfareScreens, AMembershipPaysEachDay) {
  using namespace PROTO_SUBSCRIBE;
  ui.Pictures("membership", [&] { Open<SubscriptionUILogic>(); });
  Open<SubscriptionUILogic>();
  ui.sent.clear();
  ui.Click("BuyButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Sent<TCM_CREATE_ORDER>()) << "they accept its terms first";
  EXPECT_EQ(ui.Text("BigDiaLogFrame/DiaLogDesLab"), L("ID_Subscriptionhelp"));
  ui.Pictures("membership terms", [&] {
    Open<SubscriptionUILogic>();
    ui.Click("BuyButton");
  });
  // The first click left the terms open. Starting over makes sure that the accepted dialog belongs
  // to this purchase.
  Open<SubscriptionUILogic>();
  ui.Click("BuyButton");
  ui.Step(0.5);
  ui.Click("BigDiaLogFrame/OKButton");
  ui.Step(0.5);
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "dingyue");
  // A running membership: it ends in 20 days, and a dailyReward of 0 means that today's reward is
  // still there to claim.
  TSubscribeRewardInfo info{
      .subuscribeId = 1, .expireTime = std::uint64_t(now + 20 * 86400), .subuscribeCount = 1, .dailyReward = 0};
  ui.Receive(TSM_SUBSCRIBE_LIST{.list = {info}});
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("Maiden"));
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_SUBSCRIBE_GETREWARD>()->subuscribeId, 1u);
  // The same record with dailyReward at 1 is how the server confirms the claim; the button changes
  // with it and not with the click.
  info.dailyReward = 1;
  TSM_SUBSCRIBE_REWARD message;
  message.list.Make() = info;
  ui.Receive(message);
  EXPECT_EQ(ui.Text("GetButton"), "Claimed");
  EXPECT_EQ(ui.Problems(), "");
  // This record ended nine seconds ago and has no claimed reward. If the screen took the first
  // record of the list instead of the current one, the button wouldn't say that the reward is
  // claimed.
  const TSubscribeRewardInfo earlier{.subuscribeId = 1, .expireTime = std::uint64_t(now - 9), .subuscribeCount = 1};
  ui.Receive(TSM_SUBSCRIBE_LIST{.list = {earlier, info}});
  EXPECT_EQ(ui.Text("GetButton"), "Claimed") << "other servers send a record for each purchase";
}

TEST_F(WelfareScreens, AnAnnouncedGiftOfChoiceSaysWhenItsEventBegins) {
  using namespace PROTO_SELECT_PACKET;
  // The largest 32-bit value, used as an end time that stands for no end at all.
  constexpr std::uint32_t kNever = 4'294'967'295;
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{
      .activities = {
          {.activity_id = 2701, .start_time = std::uint32_t(now + 900), .end_time = kNever, .show_end_time = kNever}}});
  ui.Receive(TSM_PACKET_LIST{.packet_list = {{.id = 1, .activity_id = 2701}}});
  Open<NewStoreNamespace::NewStoreLeftTabsUILogic>(400000);
  // The event begins 900 seconds after the login, which is 15 minutes. The text is compared only
  // up to the first digit of the minutes, so both 00:15 and 00:14 pass when a second goes by.
  EXPECT_TRUE(ui.Text("Countdown/Left").starts_with("Opens in 00:1")) << ui.Text("Countdown/Left");
  // One second past the start, so the countdown to the beginning is over and only an end could
  // still be counted down.
  GlobalDatas::Datas().SetCurServerTime(now + 901);
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("Countdown")) << "it has no end";
}

TEST_F(WelfareScreens, AGiftOfChoiceHasOneItemOfEachGroup) {
  using namespace PROTO_SELECT_PACKET;
  // Only the first gift has been bought count times; the second stays at 0 and can be bought
  // throughout.
  const auto list = [](std::uint32_t count) {
    return TSM_PACKET_LIST{
        .packet_list = {{.id = 1, .count = count, .activity_id = 2701}, {.id = 2, .activity_id = 2701}}};
  };
  // Without a start time the event has already begun. The end lies far ahead but still fits into
  // 32 bits.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{
      .activities = {{.activity_id = 2701, .end_time = 4'000'000'000, .show_end_time = 4'000'000'000}}});
  ui.Receive(list(0));
  ui.Pictures("choice", [&] {
    Open<NewStoreNamespace::NewStoreLeftTabsUILogic>(400000);
    ui.Click("GroupRow#1/Award#2/Tile");
  });
  Open<NewStoreNamespace::NewStoreLeftTabsUILogic>(400000);
  ui.sent.clear();
  ui.Click("BuyButton");
  // Nothing is chosen yet, so the click must not lead to a purchase.
  EXPECT_FALSE(ui.Sent<TCM_PACKET_BUY>());
  // The second tile is in the same group as the first and replaces it. Three clicks therefore fill
  // only two of the three groups.
  for (const char* tile : {"GroupRow#1/Award#1/Tile", "GroupRow#1/Award#2/Tile", "GroupRow#2/Award#1/Tile"}) {
    ui.Click(tile);
    ui.Step(0.2);
  }
  // Covers the store with another screen and uncovers it again, which must not lose the choice.
  UISubsystem::PushUIPlugin<WelfareUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("Tip"), "Take one thing of each group: 2 of 3") << "also after a look at another screen";
  ui.Click("GroupRow#3/Award#2/Tile");  // a crate, which has a sign to look into it
  ui.Step(0.5);
  // The click on the crate has to select it and leave the store on top; looking inside is left to
  // the sign checked next.
  EXPECT_TRUE(UISubsystem::IsTop<NewStoreNamespace::NewStoreLeftTabsUILogic>());
  EXPECT_TRUE(ui.Shown("GroupRow#3/Award#2/PreviewItem"));
  // Replaces the crate as the choice of the third group, so the request below must not contain it.
  ui.Click("GroupRow#3/Award#4/Tile");
  ui.Step(0.2);
  ui.Click("BuyButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto request = ui.Sent<TCM_PACKET_BUY>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->packet_id, 1u);
  // The last two digits are the group and the place in it: 112 is the second award of group 1, 121
  // the first of group 2 and 134 the fourth of group 3. The replaced awards are absent, and the
  // order follows the groups.
  EXPECT_EQ(request->item_idx, (std::vector<std::uint32_t>{112, 121, 134}));
  // The higher count is the server's answer to the purchase. It empties the choice, though this
  // gift can be bought again.
  ui.Receive(list(1));
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("Tip"), "Take one thing of each group: 0 of 3") << "the next one is chosen again";
  // With a count of 3 the first gift is used up and moves behind the second, so the tabs change
  // places.
  ui.Receive(list(3));
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("TabItem#1"), "Large gift") << "gifts that can't be bought any more come last";
  // Ends on the second tab, which now holds the used-up gift; the checks below are about that one.
  for (const char* gift : {"TabItem#1", "TabItem#2"}) {
    ui.Click(gift);
    ui.Step(0.2);
  }
  EXPECT_EQ(ui.Text("BuyButton"), L("ID_OP_Bought"));
  EXPECT_EQ(ui.Text("Tip"), "") << "there is nothing left to choose";
  // Both lists arrive empty while the store is open, so the page has to cope with losing the gift
  // it shows.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{});
  ui.Receive(TSM_PACKET_LIST{});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("GroupRow#1")) << "the event is over";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(WelfareScreens, MembersOfTheHallTakeTheirPackages) {
  using namespace PROTO_TENCENTBLUEVIP;
  EXPECT_FALSE(BlueVipDatas::HasEdition());
  // The record lists packages already taken. Package 21 is in it and is therefore missing from the
  // request that claims all at once.
  ui.Receive(BlueVip::State{.is_blue_vip = true, .is_blue_year_vip = true, .blue_vip_level = 3, .record = {21}});
  ui.Pictures("blue diamond", [&] { Open<BlueDiamondUILogic>(); });
  // The bar separates the key from its text. The row is read before the screen opens again, and
  // the blank inside the key belongs to it.
  StringMessageLoc::ReadCdnDatas("ID_BlueVip_ Privilege_Des|Members get more silver, too.");
  Open<BlueDiamondUILogic>();
  ui.Picture("blue diamond with privileges");
  EXPECT_EQ(ui.Text("Privileges"), "Members get more silver, too.");
  ui.sent.clear();
  ui.Click("OneKeyButton");
  EXPECT_EQ(ui.Sent<TCM_TENCENTBLUEVIP_GETAWARD>()->id, (std::vector<std::uint32_t>{3, 11, 31, 32}));
  // An empty state makes the player a non-member again while the screen is open, before the offer
  // for a month is clicked.
  ui.Receive(BlueVip::State{});
  ui.Click("MonthButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "bluevip.month");
  std::string page;
  // Replaces the opening of a browser with a function that notes the address. The comma expression
  // stores it and then returns true, as if the page had opened.
  engine::Module<engine::Desktop>().openAddress = [&page](const std::string& address) { return page = address, true; };
  ui.Click("Tiplabel");
  EXPECT_EQ(page, "") << "nobody has named one";
  LaunchValues::Ins().values["MEMBERS_PAGE"] = "https://hall.example/members";
  ui.Click("Tiplabel");
  // The screen adds its own query to the page that the launch values name.
  EXPECT_EQ(page, "https://hall.example/members?ADTAG=VIP.WEB.pvrn");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(WelfareScreens, ACardIsOfferedOnceToPlayersWhoNeedIt) {
  using namespace WelfarePops;
  // No flag is saved yet, so there is no reason to offer the card. Saving the flag gives it one
  // turn, and the first successful call uses that up.
  EXPECT_FALSE(TakeTurn(Cards::kMonth));
  SaveState(kOpenedFuel);
  EXPECT_TRUE(TakeTurn(Cards::kMonth));
  EXPECT_FALSE(TakeTurn(Cards::kMonth));
  Receive(true);
  SaveState(kTriedVehicle);
  // This refused call uses up the turn as well: the card stays away below even when the player no
  // longer owns it.
  EXPECT_FALSE(TakeTurn(Cards::kVehicle)) << "the player already owns the card";
  Receive(false);
  EXPECT_FALSE(TakeTurn(Cards::kVehicle)) << "the card was already offered";
  SaveState(kSawWeaponDetails);
  // The flag was saved for player 7, so player 8 must not see it. Going back to 7 finds it again,
  // which shows that the refused call cost the other player nothing.
  GlobalDatas::Datas().RoleNumID = 8;
  EXPECT_FALSE(TakeTurn(Cards::kWeapons)) << "flags are stored per player";
  GlobalDatas::Datas().RoleNumID = 7;
  EXPECT_TRUE(TakeTurn(Cards::kWeapons));
  GlobalDatas::Datas().RoleNumID = 8;
  SaveState(kOpenedFuel);
  // The item lacks First, unlike those of the fixture. That alone has to stop the offer, since the
  // flag for player 8 has just been saved.
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = Cards::kMonth, .activity_tag = Cards::kMonth}}});
  EXPECT_FALSE(TakeTurn(Cards::kMonth)) << "the player has had it, and knows it";
}

TEST_F(WelfareScreens, ACardThatOpenedAfterTheLoginDoesNotOpenAgain) {
  using PROTO_CHARGE::TSM_CHARGE_ITEM, PROTO_CHARGE::TOffer;
  // A number that the other tests don't use, so none of their flags can decide the outcome.
  GlobalDatas::Datas().RoleNumID = 9;
  WelfarePops::SaveState(WelfarePops::kOpenedFuel);
  // Looks for an entry that is an offer, may come later and is due. The order matters: due is
  // asked only of entries that pass the first two conditions.
  const auto opens = [] {
    return std::ranges::any_of(MainEntrances::Ins().Greetings(),
                               [](const MainGreeting& one) { return one.offer && one.later && one.due(); });
  };
  // Here the shop message says that the login itself has opened the month card. The saved flag
  // must not open it a second time.
  ui.Receive(TSM_CHARGE_ITEM{.Offer = TOffer{std::uint32_t(FunctionType::MonthCard)}});
  EXPECT_FALSE(opens());
  // An empty offer stands for a login that opened nothing, so the flag saved at the start still
  // counts.
  ui.Receive(TSM_CHARGE_ITEM{.Offer = TOffer{}});
  EXPECT_TRUE(opens()) << "after a later login";
}

}  // namespace
