// The capsule machine's screen, with a real server.
#include "economy/draws/capsules/CapsuleToyUILogic.h"
#include "economy/shop/ShopMainUILogic.h"
#include "localserver/activities/Activities.h"
#include "rules/economy/CapsuleRules.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/UISubsystem.h"

#include <string>
#include <utility>

// Named only as the argument of IsTop below, so a declaration does instead of its header.
class VehicleUpgradeUILogic;

namespace capsules_test {

using namespace localserver;

// Waits for the window with new items and clicks it away, again and again, since several windows
// may come in a row. If none comes, the expectation fails and the loop is skipped.
void CloseNewItems(LobbyRig& rig) {
  const auto has = [&] { return rig.Shown("ObtainItemFrame"); };
  EXPECT_TRUE(rig.Until(has));
  for (; has(); rig.Step(1)) {
    rig.Step(1);
    rig.Click("ObtainItemFrame/BGSpriteButton");
    // HasFailure looks at the whole test so far. Without this return, a window that can't be
    // closed would keep the loop running forever.
    if (testing::Test::HasFailure()) return;
  }
}

// The event begins. At the first visit, the screen explains itself.
void OpenMachine(LobbyRig& rig) {
  rig.World().lobby.Do("capsules", [&] { rig.World().lobby.Part<Activities>().Start("capsules", 3 * 86400); });
  rig.Step(1);
  UISubsystem::PopAllUI();
  rig.Step(1);
  UISubsystem::PushUIPlugin<CapsuleToyUILogic>();
  // Returns with the help still open, so callers must close it before they use the machine.
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("HelpPanel"); }));
  rig.Step(0.5);
}

TEST(Capsules, ThePlayerDrawsUntilTheRoundEndsAndGetsItsReward) {
  LobbyRig rig;
  rig.Login("Ann");
  // The tickets are given without a window, so the first one that CloseNewItems meets is that of
  // the first visit.
  rig.World().lobby.Do("tickets", [&] {
    rig.Player().SetLevel(30);
    rig.Player().Give({CapsuleRules::TicketItem(), 900}, {.show = PROTO_ITEMPACK::emItemShowType_None});
  });
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  OpenMachine(rig);
  rig.Picture("capsules-help");
  rig.Click("HelpPanel/RightPageButton");
  rig.Step(0.5);
  rig.Picture("capsules-help-2");
  rig.Click("HelpPanel/CloseButton");
  CloseNewItems(rig);  // the window with the three tickets
  rig.Picture("capsules");
  const auto advertised = [&] { return rig.Text("AdLabel"); };
  const std::string first = advertised();
  EXPECT_TRUE(rig.Until([&] { return advertised() != first; })) << "the pages turn by themselves";
  const std::string second = advertised();
  rig.Step(0.5);
  rig.Hold("AdLabel", 6);
  EXPECT_EQ(advertised(), second) << "the player holds this page";
  rig.Click("LookButton");
  rig.Step(1);
  rig.Picture("capsules-prize");
  EXPECT_FALSE(UISubsystem::IsTop<CapsuleToyUILogic>()) << "the advertised prize is shown";
  UISubsystem::BackUI();
  rig.Step(0.5);
  rig.Click("CurrencyItem#1");
  rig.Step(0.5);
  rig.Picture("capsules-tickets");
  EXPECT_TRUE(rig.Shown("Pack#3/BuyButton"));
  rig.Click("PayPanel/CloseButton");
  rig.Step(0.5);
  rig.Click("StarGroup/Level#6/Award");
  rig.Step(1);
  EXPECT_TRUE(rig.Shown("BoxPreviewFrame"));
  EXPECT_FALSE(rig.Shown("ChoiceItemFrame")) << "the crate is one of the rewards in the first window";
  rig.Click("BoxPreviewFrame/CloseButton");
  rig.Step(0.5);
  // What the capsules bring isn't fixed here, so the test plays until it has stopped a round, seen
  // a game over and chosen a reward. The limit of 200 passes ends it if one of these never
  // happens.
  bool stopped = false, ended = false, chosen = false;
  for (int rounds = 0; !(stopped && ended && chosen); ++rounds) {
    ASSERT_LT(rounds, 200);
    ASSERT_FALSE(HasFailure());
    // Read before the click, because the server's answer changes it. With 3 stars and no stop so
    // far, the round is stopped and paid, and the next pass starts from 0. Later rounds with 3
    // stars are played on, or 7 could not be reached.
    const int before = datas.StarNum;
    if (before > 2 && !stopped) {
      rig.Picture("capsules-round");
      rig.Click("StopButton");
      rig.Step(0.5);
      if (rig.Shown("DialogCheckFrame")) rig.Click("DialogCheckFrame/OKButton");
      stopped = true;
    } else {
      rig.Click(before >= CapsuleRules::kSafeFrom ? "ProtectButton" : "OrdiButton");
      rig.Step(0.8);
      // After 0.8 seconds datas already has the result, but the buttons must stay held while the
      // capsule is on its way. The further 1.5 seconds let the animation end before the next
      // click.
      EXPECT_TRUE(HeldButton::Is(*rig.Find("OrdiButton"))) << "the player hasn't seen this capsule yet";
      rig.Picture(datas.IsGameOver ? "capsules-other" : "capsules-same");
      rig.Step(1.5);
    }
    // Seven stars bring a choice of rewards. It must be confirmed here, before the last block of
    // the loop waits for the reward's window.
    if (datas.StarNum == 7) {
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("ChoiceItem"); }));
      rig.Step(0.5);
      rig.Click("Reward#4/Item");
      rig.Step(0.3);
      rig.Picture("capsules-choice");
      rig.Click("ConfirmButton");
      chosen = true;
    }
    if (datas.IsGameOver) ended = true;
    // StarNum may not be 0 yet when a reward is due, so MustClaim is asked too. CloseNewItems
    // demands a window in both cases, and the next round has to start from 0.
    if (!datas.StarNum || datas.MustClaim()) {
      CloseNewItems(rig);
      EXPECT_EQ(datas.StarNum, 0);
    }
  }
}

TEST(Capsules, MissingTicketsLeadToTheShopThatSellsThem) {
  LobbyRig rig;
  rig.Login("Ann", 20);
  OpenMachine(rig);
  rig.Click("HelpPanel/CloseButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(1);
  rig.Click("ObtainItemFrame/BGSpriteButton");
  // Pays exactly what the bag holds, so that not even the tickets of the first visit remain.
  rig.World().lobby.Do("no tickets", [&] {
    const std::uint32_t ticket = CapsuleRules::TicketItem();
    rig.Player().Pay({ticket, rig.Player().Count(ticket)});
  });
  rig.Step(1);
  CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  EXPECT_FALSE(datas.Waits());
  datas.StarNum = 7;
  // An end time of 1 is long past, and exchange keeps the real one. Only the client's data change;
  // both values are put back before the click, which needs an open machine and no reward waiting.
  const std::uint64_t end = std::exchange(datas.ActivityEndTime, 1);
  EXPECT_TRUE(datas.Waits()) << "the machine is closed, but the player can still choose the last round's reward";
  datas.StarNum = 0;
  datas.ActivityEndTime = end;
  rig.Click("OrdiButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("sourceItem_0"); }));
  rig.Step(0.5);
  rig.Click("sourceItem_0");
  // A visible screen alone would not prove that the shop lists any goods.
  EXPECT_TRUE(rig.Until([&] { return UISubsystem::IsVisible<ShopMainUILogic>() && rig.Shown("CommonItem"); }));
  rig.Picture("capsules-shop");
}

TEST(Capsules, WhoLeavesWhileTheMachinePaysCanPlayAgain) {
  World::Options slow;
  // Answers take a while on this line, which leaves time to go away between the click and the
  // payment.
  slow.lobby.line.delay = 0.3;
  LobbyRig rig(slow);
  rig.Login("Ann", 30);
  OpenMachine(rig);
  rig.Click("HelpPanel/CloseButton");
  CloseNewItems(rig);
  const CapsuleToyUIManager& datas = CapsuleToyUIManager::Ins();
  rig.Click("OrdiButton");
  ASSERT_TRUE(rig.Until([&] { return datas.StarNum > 0; }));
  rig.Step(3);
  rig.Click("StopButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("DialogCheckFrame"); }));
  rig.Step(0.5);
  // Shown is asked first because the result of Find is dereferenced.
  const auto held = [&](const char* button) { return rig.Shown(button) && HeldButton::Is(*rig.Find(button)); };
  rig.Click("DialogCheckFrame/OKButton");
  ASSERT_TRUE(rig.Until([&] { return held("StopButton"); }));
  // StopButton is still held, so the player leaves before the payment is finished. The reward's
  // window must come without the machine's screen, and the screen opened next must not start with
  // held buttons.
  UISubsystem::PopAllUI();
  CloseNewItems(rig);
  EXPECT_EQ(datas.StarNum, 0);
  UISubsystem::PushUIPlugin<CapsuleToyUILogic>();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("OrdiButton"); }));
  EXPECT_FALSE(held("OrdiButton"));
}

TEST(Capsules, AnAdvertisementCanBeAboutAVehicleOrNothing) {
  LobbyRig rig;
  rig.Login("Ann", 30);
  // Only the advertisements are replaced, and before the machine opens, so that it reads these
  // rows. The first leads to the vehicle screen. The second has the SkipID 99, which no item has,
  // so LookButton goes away once the page turns.
  const TestTables tables({{&StdCapsuletoysAdvertising::kClass,
                            "ID StdCapsuletoysid resource Skip Skiptapy SkipID Rank\n"
                            "1 1 ID_Capsules_Ad1 1 1 110050 1\n2 1 ID_Capsules_Ad2 1 3 99 2\n"}},
                          TestTables::Others::OfTheGame);
  OpenMachine(rig);
  rig.Click("HelpPanel/CloseButton");
  CloseNewItems(rig);
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("LookButton"); }));
  rig.Click("LookButton");
  EXPECT_TRUE(rig.Until([] { return UISubsystem::IsTop<VehicleUpgradeUILogic>(); }));
  UISubsystem::BackUI();
  EXPECT_TRUE(rig.Until([&] { return !rig.Shown("LookButton"); })) << "there is no such item";
}

TEST(Capsules, OtherServersGoOnAfterASafeCapsuleOfAnotherColour) {
  using namespace PROTO_GASHAPON;
  // The test itself plays the server here, through Receive. The time 100 lies between the event's
  // begin at 1 and its end at 900, so the machine is open.
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(100);
  ui.Receive(TSM_ACTIVITY_INFO{.BeginTime = 1, .RewardTime = 900, .EndTIme = 900, .ActivityID = 1});
  const stOneGashapon green{.color = 4, .star = 1}, blue{.color = 7, .star = 2};
  TSM_GASHAPON_INFO round{.StarLevel = 3, .BonusLeftCount = 2, .LastGashaponInfo = green, .CurGashaponInfo = green};
  ui.Receive(round);
  ui.Have(CapsuleRules::TicketItem(), 9);
  UISubsystem::PushUIPlugin<CapsuleToyUILogic>();
  ui.Step(0.6);
  ui.Click("HelpPanel/CloseButton");
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("ChanceNote"), "Safe capsules left: 2") << "and not what our own server does";
  ui.Click("ProtectButton");
  // Another colour with StarLevel still at 3 means that the safe capsule has saved the round. The
  // window must therefore keep colour 4 of green and not take colour 7 of blue.
  round.CurGashaponInfo = blue;
  ui.Receive(round);
  ui.Step(0.8);
  EXPECT_TRUE(ui.Shown("Result")) << "the player has paid for it";
  EXPECT_EQ(CapsuleToyUIManager::Ins().Window(), green.color);
  round.BonusLeftCount = 0;
  ui.Receive(round);
  ui.Step(3);
  EXPECT_TRUE(ui.Shown("ProtectButton")) << "servers needn't count them";
  // A count of 0 left the button in place; the first round is what hides it.
  round.IsFirstRound = true;
  ui.Receive(round);
  EXPECT_FALSE(ui.Shown("ProtectButton"));
}

}  // namespace capsules_test
