// The screens of the war of the camps, with a made-up server.
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RANK.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "rules/social/CampRules.h"
#include "social/guild/campwar/WarCampEnterUILogin.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "tests/rig/PlayerRig.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace PROTO_CAMPMANEUVER;
using namespace PROTO_CMD_TYPE;

// The fixture for a war that runs: it began a day ago, ends in five days and is hidden in seven.
// Tests move it with Put, choose the camp with Belong, and change scores and ranking with Points
// and Players.
struct CampScreens : testing::Test {
  CampScreens() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(12);
    // The clock has to be set before Put, which counts its days from it.
    GlobalDatas::Datas().SetCurServerTime(1'935'000'000);
    Put(-1, 5, 7);
  }
  // Days from now until the war begins, ends, and is hidden.
  void Put(int begins, int ends, int hides) {
    // The extra 7000 s, or 1:56:40, keep the times off whole days. Minus one day is therefore
    // 79400 s ago, and five days ahead shows as "5 d 01:56:40".
    const auto at = [](int days) { return std::uint32_t(GlobalDatas::Datas().CurServerTime() + days * 86400 + 7000); };
    ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {{.activity_id = 1400,
                                                                 .start_time = at(begins),
                                                                 .end_time = at(ends),
                                                                 .show_start_time = at(-9),
                                                                 .show_end_time = at(hides),
                                                                 .activity_name = "ID_Camp_Activity",
                                                                 .description = "ID_Camp_ActivityText",
                                                                 .activity_type = 14,
                                                                 .tab_hide = 1}}});
  }
  // Camp 0 means that the player hasn't joined yet. RaisesAlways lets pennants be donated during
  // the whole war; tests for other servers send the message without it.
  void Belong(std::uint32_t camp) { ui.Receive(TSM_CAMP_ID{.ID = camp, .BuyItemDay = 2, .RaisesAlways = true}); }
  void Points(std::vector<std::uint32_t> points, std::uint32_t own = 0) {
    ui.Receive(TSM_CAMP_INTEGRAL{.Integral = std::move(points)});
    ui.Receive(TSM_CAMP_INTEGRAL_OWN{.Integral = own});
  }
  // Ranks count players, at most 50, since 500 - 10 * i is unsigned and would wrap beyond that.
  // The fifth is the player, role "1", with 450 points; the others have the id i + 1. Odd ranks
  // belong to camp 1 and even ones to camp 2.
  void Players(std::uint32_t count) {
    constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸", "Marta"};
    PROTO_RANK::TSM_RANK_RESULT message{
        .rank_id = 106, .rank_idx = count > 4 ? 5u : 0u, .rank_value = count > 4 ? 450u : 0u};
    for (std::uint32_t i = 1; i <= count; ++i) {
      const std::string id = std::to_string(i == 5 ? 1 : i + 1);
      message.player_list.push_back({.role_id = id, .rank_value = 500 - 10 * i, .rank_idx = i});
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = id, .Time = 0};
      who.Abstract.Make() = {
          .RoleName = kNames[i % 6], .online = 1, .Level = 12, .camp = 2 - i % 2};  // none in the third camp
      ui.Receive(std::move(who));
    }
    ui.Receive(std::move(message));
  }
  void Open() {
    UISubsystem::PushUIPlugin<WarCampEnterUILogin>();
    ui.Step(0.6);
  }
  // Takes all recorded messages away while it looks, so the next question concerns just what is
  // sent after this one. It compares commands, which also finds messages without data.
  bool Asked(std::uint32_t command) {
    const auto all = std::exchange(ui.sent, {});
    return std::ranges::any_of(all, [&](const MessageObject& one) { return one.Is(CMD_TYPE_CAMPMANEUVER, command); });
  }
  PlayerRig ui;
};

TEST_F(CampScreens, ALightRunsOverTheCampsAndStopsAtThePlayersCamp) {
  for (const std::uint32_t camp : {1u, 2u, 3u}) {
    // The camp is taken away again, so that every round begins with the choice of a camp.
    Belong(0);
    Open();
    ASSERT_TRUE(ui.Shown("SubJoinUI"));
    ui.sent.clear();
    ui.Click("JoinButton");
    EXPECT_TRUE(Asked(CM_JOIN_CAMP));
    Belong(camp);
    const auto& mayShow = ItemPackEvents::Ins().CheckIsCanShowObtainItemDialog;
    EXPECT_FALSE(mayShow(nullptr)) << "received items wait for the animation";
    // The light stops later for a higher camp: the look comes after 1.0, 1.15 and 1.3 s. At that
    // moment the player's camp alone must be lit.
    ui.Step(0.85 + 0.15 * camp);
    for (std::uint32_t i = 1; i <= 3; ++i) EXPECT_EQ(ui.Shown(Format("Camp{0}/HighLight", i)), i == camp) << camp;
    ui.Step(3);
    EXPECT_TRUE(ui.Shown("SubMainUI"));
    EXPECT_TRUE(ui.Shown("SubMainUI/CampIcon"));
    EXPECT_FALSE(ui.Shown("SubJoinUI") || ui.Shown("TMarkSub") || ui.Shown("MoveCamp"));
    EXPECT_EQ(ui.Text("CampLabel"), CampDatas::Name(camp));
    UISubsystem::ClearAllUI();
  }
}

TEST_F(CampScreens, LeavingDuringTheAnimationKeepsTheCamp) {
  Belong(0);
  Open();
  Belong(2);
  ui.Step(0.5);
  // The screen is closed 0.5 s into the animation. Opened again, it has to show the camp at once
  // and not repeat the animation.
  UISubsystem::PopUIPlugin();
  ui.Step(3);
  Open();
  EXPECT_TRUE(ui.Shown("SubMainUI"));
  EXPECT_FALSE(ui.Shown("TMarkSub"));
}

TEST_F(CampScreens, PennantsAreDonatedOrInTheLastDaysBought) {
  Belong(2);
  Points({800, 400, 0});
  Open();
  EXPECT_FALSE(ui.Shown("InfoItem2/Actions"));
  ui.Have(Pennant::kItem, 4);
  // Without RaisesAlways the pennants have to wait for the last two days, and the war still has
  // five to go. Belong sets the flag and brings the buttons.
  ui.Receive(TSM_CAMP_ID{.ID = 2, .BuyItemDay = 2});
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("InfoItem2/Actions")) << "other servers only take them in the last days";
  Belong(2);
  EXPECT_TRUE(ui.Shown("InfoItem2/Actions"));
  EXPECT_FALSE(ui.Shown("InfoItem1/Actions"));
  // Four pennants at 10 points each. This is also the step from 400 to 440 in the server's answer
  // below.
  EXPECT_EQ(ui.Text("InfoItem2/AddToIntegral"), "+40 points");
  ui.Click("InfoItem2/AddButton");
  ui.Step(0.3);
  ui.sent.clear();
  ui.Click("DonateDialog/OKButton");
  EXPECT_EQ(ui.Sent<TCM_INTEGRAL_BUY_INTEGRAL>()->ItemCount, 4u);
  ui.Step(0.3);
  // Until the server removes the four pennants they still seem to be there, and a second dialog
  // would donate them twice.
  ui.Click("InfoItem2/AddButton");
  EXPECT_FALSE(ui.Shown("DonateDialog")) << "the server hasn't taken these four yet";
  ui.Receive(PROTO_ITEMPACK::TSM_ITEMPACK_DEL{.ItemID = Pennant::kItem});
  Points({800, 440, 0}, 40);
  EXPECT_EQ(ui.Text("InfoItem2/IntegralLabel"), "440");
  EXPECT_EQ(ui.Text("PersonalList/ValueLabel"), "40");
  EXPECT_FALSE(ui.Shown("InfoItem2/Actions"));

  // The end is now a day and 7000 s away, within the two days for buying. With no pennants left,
  // the same button opens the shop instead of the donation.
  Put(-6, 1, 3);
  Belong(2);
  ui.Click("InfoItem2/AddButton");
  ui.Step(0.3);
  // Raises the number from one to two, at 10 gold each. The price is paid into the balance before
  // the purchase is confirmed.
  ui.Click("BuyItemsDialog/AddButton");
  EXPECT_EQ(ui.Text("BuyItemsDialog/Price"), "20");
  ui.sent.clear();
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 20);
  ui.Step(0.7);
  ui.Click("BuyItemsDialog/OKButton");
  EXPECT_EQ(ui.Sent<TCM_INTEGRAL_BUY_ITEM>()->ItemCount, 2u);
  ui.Receive(PROTO_ITEMPACK::TSM_ITEMPACK_COLLECT_END{.type = PROTO_ITEMPACK::emItemShowType_None});
  ui.Click("InfoItem2/AddButton");
  ui.Step(1.1);
  EXPECT_TRUE(ui.Shown("BuyItemsDialog"));

  // The end has passed while the dialog is open, so it has to close by itself.
  Put(-8, -1, 1);
  ui.Step(1.1);
  EXPECT_FALSE(ui.Shown("BuyItemsDialog")) << "the war is over";
  EXPECT_TRUE(ui.Text("MarkLabel").find("Blue Anchor") != std::string::npos) << ui.Text("MarkLabel");
  EXPECT_FALSE(ui.Shown("InfoItem2/Actions"));
  // The difference is the missing flag again: with RaisesAlways the actions end with the war,
  // without it they last until the war is hidden.
  ui.Receive(TSM_CAMP_ID{.ID = 2, .BuyItemDay = 2});
  EXPECT_TRUE(ui.Shown("InfoItem2/Actions")) << "other servers sell pennants until the result is hidden";
  Put(-9, -3, -1);
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("WarCampFrame")) << "the war has ended, so its screen closes";
}

TEST_F(CampScreens, AWarInWhichNobodyTookPartPromisesNoPrizes) {
  Belong(2);
  Points({0, 0, 0});
  Open();
  // An empty ranking. The same label invites to begin while the war runs and states the result
  // once it is over.
  Players(0);
  EXPECT_EQ(ui.Text("NobodyLabel"), "Nobody has raised a pennant yet. Be the first!");
  Put(-8, -1, 1);
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("MarkLabel"));
  EXPECT_EQ(ui.Text("NobodyLabel"), "Nobody took part.");
}

TEST_F(CampScreens, NobodyIsAskedToJoinAWarThatIsOver) {
  Belong(2);
  Open();
  // The war ends first and the camp is lost afterwards. The screen must close then instead of
  // offering a choice of camps.
  Put(-8, -1, 1);
  Belong(0);
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("WarCampFrame"));
}

TEST_F(CampScreens, ServersMayStillListTheWarBefore) {
  PROTO_ACTIVITY::TSM_ACTIVITY_LIST list;
  // The wars last five days each: from -35 to -30, from 25 to 30, and from -3 to 2. The one that
  // covers today is last, so taking the first of this type would be wrong.
  for (const int ends : {-30, 30, 2}) {
    const auto end = std::uint32_t(GlobalDatas::Datas().CurServerTime() + ends * 86400);
    list.activities.push_back({.start_time = end - 5 * 86400, .end_time = end, .activity_type = 14, .tab_hide = 1});
  }
  ui.Receive(std::move(list));
  EXPECT_EQ(CampDatas::PhaseNow(), CampDatas::Phase::Running);
}

TEST_F(CampScreens, TheBarsOfAllCampsAreEquallyLong) {
  Belong(1);
  Points({12450, 8020, 9999});
  Open();
  const auto length = [this](int camp) {
    return ui.Find(Format("InfoItem{0}/ProgressBar", camp))->Get<engine::Widget>()->size.x;
  };
  const float whole = length(1);
  EXPECT_EQ(length(2), whole);
  ui.Have(Pennant::kItem, 4);
  ui.Step(0.3);
  // A button appears just in the player's own row, but the bars of all three rows shrink alike;
  // otherwise equal scores would have unequal bars.
  EXPECT_LT(length(1), whole) << "the button needs room";
  EXPECT_EQ(length(2), length(1));
  EXPECT_EQ(length(3), length(1));
}

TEST_F(CampScreens, SayInDaysWhenTheWarEnds) {
  Belong(1);
  Open();
  // The seconds are left out of the comparison, because opening the screen takes some time.
  EXPECT_THAT(ui.Text("RefreshTime"), testing::StartsWith("5 d 01:56:"));
}

TEST_F(CampScreens, TheBestPlayerOfEachCampIsNamed) {
  Belong(1);
  Open();
  Players(6);
  // Rank 1 is in camp 1 and rank 2 in camp 2. None of the six is in the third camp, which shows a
  // dash.
  EXPECT_EQ(ui.Text("InfoItem1/Commander"), "Best: Okafor");
  EXPECT_EQ(ui.Text("InfoItem2/Commander"), "Best: Lindqvist");
  EXPECT_EQ(ui.Text("InfoItem3/Commander"), "Best: -");
}

TEST_F(CampScreens, LookGood) {
  // Zero players means a war without points. Zero pennants gives none, but doesn't take earlier
  // ones away.
  const auto show = [&](const char* name, std::uint32_t camp, std::uint32_t players, std::uint32_t pennants,
                        const char* button) {
    UISubsystem::ClearAllUI();
    ui.Pictures(name, [&] {
      Belong(camp);
      Open();
      Points(players ? std::vector<std::uint32_t>{12450, 8020, 9999} : std::vector<std::uint32_t>{0, 0, 0},
             players ? 450 : 0);
      Players(players);
      if (pennants) ui.Have(Pennant::kItem, pennants);
      if (button) ui.Click(button);
    });
  };
  show("camp-join", 0, 0, 0, nullptr);
  show("camp-new", 2, 0, 0, nullptr);
  show("camp-war", 1, 40, 12, nullptr);
  show("camp-raise", 1, 40, 12, "InfoItem1/AddButton");
  show("camp-prizes", 3, 40, 12, "RewardButton");
  // The twelve pennants of the pictures before have to go and the last days have to begin, or the
  // button would open the donation and not the shop.
  ui.Receive(PROTO_ITEMPACK::TSM_ITEMPACK_DEL{.ItemID = Pennant::kItem});
  Put(-6, 1, 3);
  show("camp-buy", 3, 40, 0, "InfoItem3/AddButton");
  Put(-8, -1, 1);
  show("camp-over", 3, 40, 0, nullptr);
  show("camp-nobody", 2, 0, 0, nullptr);
}

}  // namespace
