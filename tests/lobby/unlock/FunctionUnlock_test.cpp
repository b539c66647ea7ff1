/*
 * Tests what a rise in rank does to the main screen: rank screens come first, one for each rank,
 * then the introduction of new functions, and then their buttons. The fixture starts at rank 1
 * with three buttons that functions unlock, and the tests send level updates or push screens
 * themselves. Time passes only through steps of the rig. Much of the state is in singletons such
 * as GlobalDatas, MainEntrances and FunctionUnlockManager, so the fixture sets it again before
 * each test.
 */
#include "core/state/GlobalDatas.h"
#include "engine/input.h"
#include "engine/ui/touch.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/ranks/MilitaryUpUILogic.h"
#include "lobby/unlock/FunctionUnlockPromptUILogic.h"
#include "lobby/unlock/FunctionUnlockUILogic.h"
#include "lobby/unlock/NewFunctions.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/lobby/GuideDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

class MadeUpUILogic;

namespace {

struct UnlockTest : testing::Test {
  PlayerRig ui;
  UnlockTest() {
    // MadeUpUILogic is only declared here. An empty screen takes its place, so that the buttons
    // have something to open and tests have something to cover the main screen with.
    AddEmptyScreens({&kScreenType<MadeUpUILogic>});
    GlobalDatas::Datas().Uid = "7";
    GlobalDatas::Datas().SetMilitaryrank(1);
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
    MainEntrances& main = MainEntrances::Ins();
    // The entrances outlive a test, so those that an earlier one added have to go first.
    main.Clear();
    main.Panel<FunctionUnlockPromptUILogic>("UnlockInfo");
    int order = 0;
    for (const auto& [name, function] : {std::pair("FriendButton", FunctionType::Friend),
                                         {"ShopButton", FunctionType::GoldStore},
                                         {"SkillButton", FunctionType::Skill}})
      main.Add({.name = name,
                .order = ++order,
                .text = "ID_Friend",
                .function = function,
                .open = Opens<MadeUpUILogic>(),
                .marksNew = true});
    // This has to be the same rank as in GlobalDatas above, since the tests count promotions from
    // it.
    FunctionUnlockManager::Init(1);
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Step(0.6);
  }
  // Taps through the screens of a promotion until `good` is true.
  template <class F> bool Until(F good) {
    // At most 200 steps of 0.1 make 20 seconds of game time. The condition is checked before each
    // tap, so a screen that it waits for isn't tapped away first.
    for (int i = 0; i < 200 && !good(); ++i) {
      if (ui.Shown("CloseHint")) ui.Click("Mask");
      ui.Step(0.1);
    }
    return good();
  }
};

TEST_F(UnlockTest, TheHeldLineNamesTheNextRank) {
  // The touch begins and doesn't end, so the finger still rests on the line during the step below.
  // A click would be over too soon to count as holding.
  engine::Module<engine::Input>().FeedTouch(0, engine::TouchPhase::Began,
                                            engine::ToScreen(*ui.Find("UnlockInfoParent")));
  ui.Step(0.4);
  EXPECT_EQ(ui.Text("ItemName"), "Private");
  ui.Picture("next-rank");
}

TEST_F(UnlockTest, TheLineAlsoNamesFunctionsOfOtherScreens) {
  // The only row is function 89, which opens at rank 6 and is announced from rank 5. At rank 5 the
  // line therefore has to name it, though no button of the main screen belongs to it.
  const TestTables tables({{&StdFunctionOpen::kClass, "ID level start_push_level\n89 6 5\n"}},
                          TestTables::Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(5);
  ui.Step(0.1);
  EXPECT_TRUE(ui.Text("UnlockLabel").ends_with("Blueprints")) << ui.Text("UnlockLabel");
}

// Whether all of it fits doesn't depend on what it said before.
TEST_F(UnlockTest, TheLineSaysTheSameEachTimeTheScreenOpens) {
  // Function 29 opens at rank 10 and is announced from rank 9, the rank set below.
  const TestTables tables({{&StdFunctionOpen::kClass, "ID level start_push_level\n29 10 9\n"}},
                          TestTables::Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(9);
  std::set<std::string> said;
  for (int time = 0; time < 3; ++time) {
    ui.Step(0.3);
    // The set keeps equal texts once, so after three openings a single entry means that the line
    // never changed.
    said.insert(ui.Text("UnlockLabel"));
    UISubsystem::PushUIPlugin<MadeUpUILogic>();
    ui.Step(0.3);
    UISubsystem::PopUIPlugin();
  }
  EXPECT_EQ(said, std::set<std::string>{"research of Mallet"});
}

TEST_F(UnlockTest, TheLineLeavesNoGapWhenNothingIsLeftToUnlock) {
  ASSERT_TRUE(ui.Shown("UnlockInfoParent"));
  // The menu's place is measured while the line is still there. Without the line it has to have a
  // greater y, or an empty strip would remain.
  const float before = ui.Find("RootMenuGrid")->LocalPosition().y;
  GlobalDatas::Datas().SetMilitaryrank(20);
  ui.Step(0.5);
  ASSERT_FALSE(ui.Shown("UnlockInfoParent"));
  EXPECT_GT(ui.Find("RootMenuGrid")->LocalPosition().y, before);
}

TEST_F(UnlockTest, APromotionShowsItsRanksThenTheUnlockedFunctions) {
  EXPECT_EQ(ui.Text("UnlockLabel"), "brings Bulwark, unlocks Friends");
  EXPECT_FALSE(ui.Shown("FriendButton"));
  // From rank 1 to 3 there are two ranks to show: Private for rank 2 and Private First Class for
  // rank 3. One message has to bring up both, in this order.
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 3});
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<MilitaryUpUILogic>());
  EXPECT_EQ(ui.Text("MilitaryName"), "Private");
  ASSERT_TRUE(Until([&] { return ui.Shown("MilitaryName") && ui.Text("MilitaryName") == "Private First Class"; }));
  // Function 17 comes with rank 2, but it stays locked as long as rank screens are shown.
  EXPECT_FALSE(FunctionUnlockManager::QueryFunctionUnlockState(17));
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<FunctionUnlockUILogic>(); }));
  EXPECT_TRUE(ui.Shown("ShopButton"));  // unlocks without an animation
  // This one has to wait for its own animation, so it is still hidden when the introduction
  // begins.
  EXPECT_FALSE(ui.Shown("SkillButton"));
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
  ui.Step(0.5);
  for (const char* button : {"FriendButton", "ShopButton", "SkillButton"}) {
    EXPECT_TRUE(ui.Shown(button)) << button;
    // Each new function carries a mark until it is opened for the first time.
    EXPECT_TRUE(ui.Shown(std::string(button) + "/FunctionState")) << button;
    // The animation changes the size of the buttons, and they have to end at their normal one.
    EXPECT_EQ(ui.Find(button)->LocalScale().x, 1) << button;
  }
  ui.Click("FriendButton");
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<MadeUpUILogic>());
  // Opening the screen was enough to take the mark away.
  EXPECT_FALSE(FunctionUnlockManager::QueryRedPointState(FunctionType::Friend));

  // The state is the same after the next login.
  FunctionUnlockManager::Clear();
  // Starting again at rank 3 finds the functions unlocked without any animation. That the mark
  // stays away shows that opening the screen was remembered outside of what Clear removes.
  FunctionUnlockManager::Init(3);
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(27));
  EXPECT_FALSE(FunctionUnlockManager::QueryRedPointState(FunctionType::Friend));
}

TEST_F(UnlockTest, ATapEndsTheIntroductionOfNewFunctions) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 3});
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<FunctionUnlockUILogic>(); }));
  ui.Step(0.5);
  // The tap comes while the introduction is running. The 0.3 seconds after it are all the time
  // there is, so the remaining functions can't be introduced one by one and still have to get
  // their buttons.
  ui.Click("FunctionUnlockFrame/Cover");
  ui.Step(0.3);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  for (const char* button : {"FriendButton", "ShopButton", "SkillButton"}) EXPECT_TRUE(ui.Shown(button)) << button;
}

TEST_F(UnlockTest, RewardsThatWaitComeAfterTheLastRank) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 3});
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<MilitaryUpUILogic>());
  // The reward arrives while the first of two ranks is on the screen. If it were shown in the
  // pause between them, nothing would be left for ShowNext below, which would then return false.
  ObtainedEarlier::Ins().Add(std::make_shared<ObtainItemData>());
  ASSERT_TRUE(Until([&] { return ui.Shown("MilitaryName") && ui.Text("MilitaryName") == "Private First Class"; }));
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext()) << "they came between two ranks";
}

TEST_F(UnlockTest, OnlyAHigherRankIsAPromotion) {
  // Rank 1 is the rank that the fixture starts with, so this message changes nothing.
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 1});
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
}

// A battle can begin at any time during a promotion.
TEST_F(UnlockTest, ABattleDuringAPromotionOnlyInterruptsIt) {
  // The text is read only if the rank screen is on top, as other screens needn't have such a
  // label.
  const auto shows = [&](const char* rank) {
    return UISubsystem::IsTop<MilitaryUpUILogic>() && ui.Text("MilitaryName") == rank;
  };
  // Does to the screens what a battle does: all of them go, nothing of the promotion may come back
  // for two seconds, and then the main screen opens anew.
  const auto fight = [&] {
    UISubsystem::ClearAllUI();
    ui.Step(2);
    EXPECT_FALSE(UISubsystem::GetUI<MilitaryUpUILogic>()) << "covers the battle";
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Step(0.6);
  };
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 3});
  ui.Step(0.5);
  ASSERT_TRUE(shows("Private"));
  fight();
  // Nobody had closed the first rank before the battle, so it is shown again and not skipped.
  ASSERT_TRUE(shows("Private"));
  ASSERT_TRUE(Until([&] { return UISubsystem::IsTop<DepotMainUILogic>(); }));  // the pause before the next rank
  fight();
  // This time the first rank had been closed, so the promotion goes on with the second.
  ASSERT_TRUE(shows("Private First Class"));
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<FunctionUnlockUILogic>(); }));
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
  for (const char* button : {"FriendButton", "ShopButton", "SkillButton"}) EXPECT_TRUE(ui.Shown(button)) << button;
}

// Rewards that came during the battle would cover the button that flies to its place.
TEST_F(UnlockTest, RewardsWaitForTheEndOfAPromotion) {
  bool shown = false, unlocked = false;
  // Looks at the lock at the very moment when the reward is shown. A check after the loop could
  // pass even if the reward had come first and the function later.
  ObtainEvents::Ins().show = [&](std::shared_ptr<ObtainItemData>) {
    shown = true;
    unlocked = FunctionUnlockManager::QueryFunctionUnlockState(17);
  };
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 2});
  ObtainedEarlier::Ins().Add(ObtainItemData::CreatObtainItemData());
  ASSERT_TRUE(Until([&] { return shown; }));
  EXPECT_TRUE(unlocked);
}

// The server doesn't repeat the promotion itself.
TEST_F(UnlockTest, APromotionWhileTheConnectionWasLostIsShownAfterwards) {
  PROTO_ROLE::TSM_ROLE_INFO again;
  // The role has the fixture's own Id, but rank 2 where the client still knows rank 1. This
  // difference alone has to start the promotion.
  again.RoleInfo.Make() = {.Id = "7", .Level = 2, .NoviceGuidanceIndex = GuideDatas::kEnd};
  ui.Receive(std::move(again));
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<MilitaryUpUILogic>());
  EXPECT_EQ(ui.Text("MilitaryName"), "Private");
}

TEST_F(UnlockTest, LeavingEarlyUnlocksAllFunctions) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 2});
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<FunctionUnlockUILogic>(); }));
  // All screens go while the introduction is still running, so the end of its animation can't be
  // what unlocks the function.
  UISubsystem::PopAllUI();
  ui.Step(0.2);
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(17));
}

TEST_F(UnlockTest, ACoveringScreenEndsTheAnimation) {
  ui.Receive(PROTO_ROLE::TSM_LEVEL_UPDATE{.level = 2});
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<FunctionUnlockUILogic>(); }));
  UISubsystem::PushUIPlugin<MadeUpUILogic>();
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<MadeUpUILogic>());
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(17));
  // Under the covering screen there has to be the main screen, not an introduction that stopped
  // halfway.
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
}

// A copy of the whole carousel would begin with another event.
TEST_F(UnlockTest, AnEventFliesToItsPageAlone) {
  MainEntrances& main = MainEntrances::Ins();
  const Opening open = Opens<MadeUpUILogic>();
  // This event has no function to unlock. It is here only as the one that must not fly along with
  // the other.
  main.Add({.name = "TrophyButton", .place = MainPlace::Events, .text = "ID_Rank", .open = open, .page = 31});
  main.Add({.name = "TreasureButton",
            .place = MainPlace::Events,
            .text = "ID_OP_Treasure",
            .function = FunctionType::Treasure,
            .open = open,
            .page = 16});
  // The introduction is opened directly, without a promotion. The animation starts in the
  // callback, because it needs the screen to exist.
  UISubsystem::PushUIPlugin<FunctionUnlockUILogic>([](const Ref<FunctionUnlockUILogic>& shown) {
    shown->PlayUnlockAnimation({GetMetaData<StdFunctionOpen>(int(FunctionType::Treasure))});
  });
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("HighlightParent/TreasureButton"));
  EXPECT_FALSE(ui.Shown("HighlightParent/TrophyButton"));
  ui.Picture("event-flies");
  ASSERT_TRUE(Until([] { return UISubsystem::IsTop<DepotMainUILogic>(); }));
  // Once it has landed, the button is at its normal size on its page of the carousel.
  EXPECT_EQ(ui.Find("PageGrid/TreasureButton")->LocalScale().x, 1);
}

TEST_F(UnlockTest, FunctionsWaitForTheEndOfTheGuide) {
  // The check for rank 2 runs to its end, but function 17 stays locked until the end of the guide
  // is reported as well.
  FunctionUnlockManager::StartCheckUnlock(2, false);
  FunctionUnlockManager::CheckUnlockComplete(false);
  EXPECT_FALSE(FunctionUnlockManager::QueryFunctionUnlockState(17));
  FunctionUnlockManager::GuideUnlockComplete(true);
  EXPECT_TRUE(FunctionUnlockManager::QueryFunctionUnlockState(17));
}

TEST_F(UnlockTest, Pictures) {
  ui.Pictures("rank-up", [] {
    GlobalDatas::Datas().MilitaryUpStart = 5;
    UISubsystem::PushUIPlugin<MilitaryUpUILogic>();
  });
  ui.Pictures("rank-up-rewards", [this] {
    GlobalDatas::Datas().MilitaryUpStart = 17;  // without a new vehicle
    UISubsystem::PushUIPlugin<MilitaryUpUILogic>();
    ui.Step(0.6);
  });
  for (const FunctionType type : {FunctionType::Friend, FunctionType::Commander})  // as its button, and by its name
    ui.Pictures("unlock-" + std::to_string(int(type)), [&] {
      GlobalDatas::Datas().MilitaryUpStart = 0;  // no promotion covers the main screen
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      ui.Step(0.6);
      UISubsystem::PushUIPlugin<FunctionUnlockUILogic>([type](const Ref<FunctionUnlockUILogic>& shown) {
        // The row comes from the game's own table by its ID, so both kinds of introduction are
        // started in the same way.
        shown->PlayUnlockAnimation({GetMetaData<StdFunctionOpen>(int(type))});
      });
    });
}

}  // namespace
