/*
 * Drives the currency bar, the check whether the player can pay, the bar that leads back and the
 * flying trails on a real stack of screens. The tests change balances directly in GlobalDatas or
 * by a server message through Receive, let time pass with Step, and then read texts, visibility
 * and the top screen by name. Balances and the guide's step lie in shared singletons, so the
 * fixture's constructor sets the ones that the bar starts from before each test. Where a click
 * should open a screen, a Step comes before the check.
 */
#include "state/economy/CurrencyMessages.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/input.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/economy/Prices.h"
#include "state/lobby/GuideDatas.h"
#include "state/match/MatchDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/currency/TitleUILogic.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/offers/Paying.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

class GoodsSourceUILogic;
class RechargeUILogic;
class SilverUILogic;

namespace {

using namespace PROTO_ITEMPACK;

// Never defined: they only serve as keys for kScreenType. Home is the bottom of the stack, Above
// is pushed over other screens.
struct Home;
struct Above;

// A lobby whose player has some money.
struct CurrencyTest : testing::Test {
  // The order counts: the processor of currency messages must be registered before Receive is
  // used, and the screens must be known before Home is pushed. The first test relies on 1200 gold
  // and 345 silver.
  CurrencyTest() {
    lobby.RegisteStageEvents(CurrencyMessages());
    GlobalDatas::Datas().Gold = 1200;
    GlobalDatas::Datas().Silver = 345;
    // While the guide runs, the bar ignores clicks, which would spoil the tests that open shops.
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
    AddEmptyScreens({&kScreenType<Home>, &kScreenType<Above>, &kScreenType<RechargeUILogic>,
                     &kScreenType<SilverUILogic>, &kScreenType<GoodsSourceUILogic>});
    UISubsystem::PushUIPlugin<Home>();
    ui.Step();
  }
  // Takes the way of a server message, through the processor that the constructor registered. The
  // value is the new balance, not a difference: 2200 after 1200 makes the bar show 2200.
  void Receive(std::uint32_t type, std::uint32_t value) {
    EventSubsystem::ProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ROLE, PROTO_ROLE::SM_CURRENCY_UPDATE,
                                                      PROTO_ROLE::TSM_CURRENCY_UPDATE{.type = type, .value = value}));
  }
  UiRig ui;
  IStageEventProcessor lobby;
};

TEST_F(CurrencyTest, TheBarFollowsTheBalances) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  // 2003 is the id of an item and not a CurrencyType constant; the list may mix both. Cells stand
  // in the order of the list, so gold is "CurrencyItem#2".
  bar.ReloadDatas({CurrencyType_Silver, CurrencyType_Gold, 2003});
  EXPECT_EQ(ui.Text("CurrencyItem/Count"), "345");
  EXPECT_EQ(ui.Text("CurrencyItem#2/Count"), "1200");
  Receive(CurrencyType_Gold, 2200);
  // The count rolls: after 0.2 s it is somewhere between 1200 and 2200, and after 0.7 s in all it
  // has arrived.
  ui.Step(0.2);
  const std::string rolling = ui.Text("CurrencyItem#2/Count");
  EXPECT_GT(std::stoi(rolling), 1200);
  EXPECT_LT(std::stoi(rolling), 2200);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("CurrencyItem#2/Count"), "2200");

  // Large balances are shortened. Below that, the bar counts down, and not from 0.
  Receive(CurrencyType_Gold, 1'500'000);
  ui.Step(0.2);
  Receive(CurrencyType_Gold, 900'000);
  ui.Step(0.2);
  // std::stoi stops at the first character that isn't a digit, so a shortened text such as 1.5M
  // would be read as 1 and fail here.
  EXPECT_GT(std::stoi(ui.Text("CurrencyItem#2/Count")), 900'000);

  // A shorter list hides the cells left over, and the bar no longer finds an icon for gold. Army
  // money can't be bought, hence no plus sign.
  bar.ReloadDatas({CurrencyType_ArmyMoney});
  EXPECT_FALSE(ui.Shown("CurrencyItem#2"));
  EXPECT_FALSE(bar.GetIconTrans(CurrencyType_Gold));
  EXPECT_TRUE(bar.GetIconTrans(CurrencyType_ArmyMoney));
  EXPECT_FALSE(ui.Shown("CurrencyItem/PlusSign"));
  EXPECT_EQ(ui.Problems(), "");
}

// 28 is a currency that our game doesn't have.
TEST_F(CurrencyTest, OtherGamesCurrenciesHaveThePictureOfTheirItem) {
  // The row ties currency 28 to item 2003; the other tables remain those of the game. Declared
  // before the bar, the changed table is still there when the bar is destroyed.
  const TestTables tables({{&StdCurrencyType::kClass, "id item_id\n28 2003\n"}}, TestTables::Others::OfTheGame);
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  bar.ReloadDatas({28});
  EXPECT_TRUE(ui.Shown("CurrencyItem/IconTexture"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(CurrencyTest, AScreensOwnBalancesTakeThePlaceOfFuelFirst) {
  using Types = std::vector<std::int32_t>;
  // What the test calls fuel is the balance of CurrencyType_Medals.
  constexpr std::int32_t kFuel = CurrencyType_Medals, kSilver = CurrencyType_Silver, kGold = CurrencyType_Gold,
                         kGuild = CurrencyType_ArmyMoney, kBlack = CurrencyType_BlackGold, kTicket = 2003;
  EXPECT_EQ(PlayerCurrencyUI::Usual(), Types({kFuel, kSilver, kGold}));
  // One currency of the screen still fits beside the usual three, which makes four.
  EXPECT_EQ(PlayerCurrencyUI::Usual({kGuild}), Types({kGuild, kFuel, kSilver, kGold}));
  // The repeated ticket counts once. Two own currencies and the usual three would be five, so fuel
  // gives way and four remain.
  EXPECT_EQ(PlayerCurrencyUI::Usual({kTicket, kGuild, kTicket}), Types({kTicket, kGuild, kSilver, kGold}));
  // Silver is among the usual ones already and isn't listed twice.
  EXPECT_EQ(PlayerCurrencyUI::Usual({kSilver}), Types({kFuel, kSilver, kGold}));
  EXPECT_EQ(PlayerCurrencyUI::Usual({kBlack}), Types({kFuel, kSilver, kGold})) << "the player can't buy any";
  Receive(kBlack, 5);
  ui.Step();
  // With a balance of 5 the same call does list it, but at the end and not in front like the
  // others. Together with the guild's money it pushes fuel out again.
  EXPECT_EQ(PlayerCurrencyUI::Usual({kBlack}), Types({kFuel, kSilver, kGold, kBlack}));
  EXPECT_EQ(PlayerCurrencyUI::Usual({kBlack, kGuild}), Types({kGuild, kSilver, kGold, kBlack}));
}

TEST_F(CurrencyTest, AClickOpensTheShopUnlessTheScreenHandlesIt) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  int asked = 0;
  bar.ReloadDatas({CurrencyType_Silver, CurrencyType_Gold});
  // The handler belongs to silver alone: a click on silver counts and opens nothing, while gold
  // goes on leading to its shop.
  bar.SetClickCallback(CurrencyType_Silver, [&] { ++asked; });
  ui.Click("CurrencyItem");
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(UISubsystem::IsTop<Home>());
  GuideDatas::Ins().ServerSyncGuideStep = 0;
  ui.Click("CurrencyItem#2");
  EXPECT_TRUE(UISubsystem::IsTop<Home>()) << "during the guide a click does nothing";
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  ui.Click("CurrencyItem#2");
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<RechargeUILogic>());
  // The shop must be gone before the bar is clicked again, or the next check couldn't tell which
  // click opened what.
  UISubsystem::CloseUI(UISubsystem::GetTopUI());
  ui.Step(1);

  // Without its handler silver opens its shop like gold, and the old handler isn't called again,
  // so asked stays 1.
  bar.ClearClickCallback();
  ui.Click("CurrencyItem");
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<SilverUILogic>());
  EXPECT_EQ(asked, 1);
}

TEST_F(CurrencyTest, WhoCantPaySeesWhereTheMoneyComesFrom) {
  // The fixture gives 345 silver, so 346 is one too many. Silver is sold, so its shop opens and
  // not the list of sources.
  EXPECT_FALSE(CanPayOrShowSources({{MoneyItem(CurrencyType_Silver), 346}}));
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<SilverUILogic>());
  EXPECT_FALSE(CanPayOrShowSources({{999'999, 1}})) << "the tables don't have this item";
  ui.Step();
  EXPECT_FALSE(UISubsystem::IsTop<GoodsSourceUILogic>());
  EXPECT_FALSE(CanPayOrShowSources({{MoneyItem(CurrencyType_ArmyMoney), 5}}));  // not sold, but explained
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<GoodsSourceUILogic>());
}

// The shop's tabs show different currencies in the same places.
TEST_F(CurrencyTest, WhatCanBeBoughtDoesntDependOnWhatWasShownBefore) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  // Both lists use the same first cell. Army money hides its plus sign, and silver must bring back
  // the sign as well as the click.
  bar.ReloadDatas({CurrencyType_ArmyMoney});
  EXPECT_FALSE(ui.Shown("CurrencyItem/PlusSign"));
  bar.ReloadDatas({CurrencyType_Silver});
  EXPECT_TRUE(ui.Shown("CurrencyItem/PlusSign"));
  ui.Click("CurrencyItem");
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<SilverUILogic>());
}

TEST_F(CurrencyTest, TheTipHasAllDigits) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  // Set without a message, so it has to be there before ReloadDatas reads it.
  GlobalDatas::Datas().Silver = 12345678;
  bar.ReloadDatas({CurrencyType_Silver});
  EXPECT_NE(ui.Text("CurrencyItem/Count"), "12345678");
  const engine::Vec2 finger = engine::ToScreen(*ui.Find("CurrencyItem"));
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Began, finger);
  ui.Step(0.4);
  EXPECT_THAT(ui.Text("ItemDesc"), testing::HasSubstr("12345678"));
  // Ends the touch, so that the shared input module isn't left with a finger that is still down.
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Ended, finger);
}

TEST_F(CurrencyTest, ReadingTheTipIsNoClick) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  bar.ReloadDatas({CurrencyType_Silver});
  // Letting go after a long press must not count as a click. The short click below shows that the
  // cell still answers afterwards.
  ui.Hold("CurrencyItem", 1);
  ui.Step();
  EXPECT_FALSE(UISubsystem::IsTop<SilverUILogic>());
  ui.Click("CurrencyItem");
  ui.Step();
  EXPECT_TRUE(UISubsystem::IsTop<SilverUILogic>());
}

// Otherwise nothing explains it in the bar, and nothing happens when the player can't pay.
TEST_F(CurrencyTest, EveryMoneyHasAName) {
  // CurrencyOf gives 0 for items that aren't money, and these are skipped. For the others the way
  // back, from the currency's row to the item, must end at the same item.
  for (const StdItem& item : GetMetaDataMap<StdItem>())
    if (const std::uint32_t money = CurrencyOf(&item)) {
      const auto* row = GetMetaData<StdCurrencyType>(money);
      ASSERT_TRUE(row) << money;
      EXPECT_EQ(row->item_id, item.id);
      // A text equal to its own key would mean that no translation was found.
      EXPECT_NE(L(row->item_name), row->item_name);
    }
}

TEST_F(CurrencyTest, FuelGlowsOnlyWhenTheTankIsFull) {
  PlayerCurrencyUI bar(ui.Make("CurrencyBar"));
  GlobalDatas::Datas().Medals = 60;
  bar.ReloadDatas({CurrencyType_Medals});
  const auto ink = [&] { return ui.Find("CurrencyItem/Count")->Get<engine::Label>()->color; };
  const engine::Color plain = ink();
  // The bar notices the new maximum at once, without ReloadDatas or Step: 60 of 60 is full. One
  // unit less, the 59 below, takes the glow away.
  MatchDatas::Ins().UpdateFuelInfo({.FuelMax = 60});
  EXPECT_NE(ink(), plain);
  Receive(CurrencyType_Medals, 59);
  ui.Step();
  EXPECT_EQ(ink(), plain);
}

TEST_F(CurrencyTest, TheTopBarLeadsBackOnce) {
  struct Top : TitleUILogic {};
  Top top;
  // A screen between Home and Above makes a double step visible: if the second tap closed one more
  // screen, Home would be on top at the end.
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  UISubsystem::PushUIPlugin<Above>();
  ui.Step(0.5);
  top.Init(UISubsystem::GetTopUI(), ui.Make("TitleUILogic"), {});
  top.Titlestr = "Silver";
  top.ShowUI({});
  EXPECT_EQ(ui.Text("TitleLabel"), "Silver");
  int quits = 0;
  TitleUILogic::Events::Ins().OnMainuiquit = [&] { ++quits; };
  // With CanBack set, the click is only reported and the screen stays open.
  top.CanBack = true;
  ui.Click("BackButton");
  EXPECT_TRUE(UISubsystem::IsTop<Above>());
  top.CanBack = false;
  top.OnBackClick({});
  top.OnBackClick({});  // a second tap before the screen has closed
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<RechargeUILogic>());
  // One report comes from the click with CanBack, the other from the two taps after it. Three
  // would mean that the second tap was taken as well.
  EXPECT_EQ(quits, 2);
}

// ---- trails

struct TrailTest : CurrencyTest {
  static constexpr const char *kGold = "razi_ui_TaskFrame_huobituowei_jintiao",
                              *kSilver = "razi_ui_TaskFrame_huobituowei_chaopiao";
  // Starts a trail from the lower left to the upper right and runs one frame, so that its object
  // can be found.
  void Fly(std::int32_t currency, int index = 0) {
    TrailingUILogic::PlayTrailingAnimation({-300, -200, 0}, {500, 300, 0}, currency, index);
    ui.Step();
  }
  // Counts the objects there are, not the trails still flying, because a finished trail leaves its
  // object for the next one. Without a frame nothing has flown yet, which gives 0.
  std::size_t Flights() const {
    const auto frame = UISubsystem::GetUI<TrailingUILogic>();
    return frame ? frame->GetGameObject()->Children().size() - 1 : 0;  // without the template
  }
};

TEST_F(TrailTest, FlyFromPlaceToPlaceAndEnd) {
  Fly(CurrencyType_Gold);
  EXPECT_TRUE(ui.Find(kGold));
  EXPECT_FALSE(ui.Find(kSilver));
  EXPECT_NEAR(ui.Find(kGold)->Position().x, -300, 60);
  // The trail arrives within 0.6 s, rests at its goal for a moment and is gone after 0.85 s.
  ui.Step(0.6);
  EXPECT_NEAR(ui.Find(kGold)->Position().x, 500, 1);
  ui.Step(0.25);
  EXPECT_FALSE(ui.Find(kGold));
  Fly(CurrencyType_Silver);
  EXPECT_EQ(Flights(), 1u) << "the object of the first trail is reused";
  // Index 0 is still flying, so this one needs an object of its own.
  Fly(CurrencyType_Silver, 1);
  EXPECT_EQ(Flights(), 2u);
}

TEST_F(TrailTest, EndWhenTheScreenCloses) {
  UISubsystem::PushUIPlugin<Above>();
  ui.Step(0.5);
  Fly(CurrencyType_Gold);
  EXPECT_TRUE(ui.Find(kGold));
  // No Step follows: the trail has to vanish together with the screen, not a frame later.
  UISubsystem::CloseUI(UISubsystem::GetTopUI());
  EXPECT_FALSE(ui.Find(kGold));
}

TEST_F(TrailTest, AStoppedTrailDoesntEndTheNextOne) {
  Fly(CurrencyType_Gold);
  ui.Step(0.5);
  TrailingUILogic::StopTrailingAnimation();
  EXPECT_FALSE(ui.Find(kGold));
  Fly(CurrencyType_Gold);
  // 1 s after the first start the stopped trail would long have ended, but the second is only 0.5
  // s old. An end left over from the first would hide it here.
  ui.Step(0.5);
  EXPECT_TRUE(ui.Find(kGold));
}

}  // namespace
