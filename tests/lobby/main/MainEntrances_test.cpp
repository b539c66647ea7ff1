/*
 * Tests the main screen through MainEntrances, the shared registry whose records become buttons,
 * modes, event pages, offers and greetings. Many tests clear the registry, add made-up records,
 * open the screen with Show and then change variables that the records' callbacks read. A Step
 * must usually follow such a change, because the screen asks the callbacks again only as time
 * passes. Other tests keep the game's own records and give their screens empty ones to open, to
 * check icons, room and layout.
 */
#include "lobby/main/MainEntrances.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "engine/input.h"
#include "engine/ui/skin.h"
#include "engine/ui/touch.h"
#include "lobby/main/Arrival.h"
#include "lobby/main/DepotMainUILogic.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/rankings/ActivityRankingManager.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/rows_guide.h"
#include "tables/rows_match.h"
#include "tables/rows_ranking.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/Countdown.h"

#include <gtest/gtest.h>

#include <set>

// A declaration is enough, since kScreenType, Opens and PushUIPlugin only take these classes as
// template arguments. UnwrittenUILogic gets no screen in these tests, which is what its button's
// test relies on.
class ActivityRankingUILogic;
class ChallengeActivityUILogic;
class MadeUpUILogic;
class OtherUILogic;
class UnwrittenUILogic;
class WarCampEnterUILogin;

// One that leaves the main screen visible.
struct MadeUpWindowUILogic : EmptyScreen {
  bool IsHidePreUI() const override { return false; }
};

namespace {

// Its box and its layout are made up, too.
struct MadeUpPanel : Screen {
  // The text is set here and not in the layout, so a test that finds "Hello" knows that the panel
  // was loaded.
  void ReloadDatas() override { UpdateLabel("Words", "Hello"); }
};

// Gives each test a player of rank 1, small tables and two empty screens. Members are built in the
// order of their declaration, so the rig exists before the tables are put in place and the rank is
// set.
struct MainScreenTest : testing::Test {
  PlayerRig ui;
  // Two functions open at rank 3 and one at rank 5. The tests rely on this: at rank 3, Friend and
  // ArmyGroup are open while Team is still locked.
  TestTables tables{{{&StdFunctionOpen::kClass, "ID level unlock_type\n17 3 2\n21 3 1\n22 5 0\n"},
                     {&StdRoleInfo::kClass,
                      "rank exp rankname\n1 100 Recruit\n2 100 Private\n3 100 Corporal\n4 100 Four\n5 100 Five\n"
                      "6 100 Captain\n"}}};
  bool red = false;
  int opened = 0;
  std::string greeted;
  MainScreenTest() {
    // Makes both classes screens that can be pushed, so a test can tell by IsTop which one an
    // entrance has opened.
    AddEmptyScreens({&kScreenType<MadeUpUILogic>, &kScreenType<OtherUILogic>});
    GlobalDatas::Datas().SetMilitaryrank(1);
  }
  void Show() {
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    // Gives the screen time to open, since the tests look at it or click right after Show.
    ui.Step(0.6);
  }
};

// Rank 1 and rank 3 are compared on the same open screen. A locked function either leaves its
// button visible with a lock, as for Friend, or removes it, as for ArmyGroup.
TEST_F(MainScreenTest, ARecordMakesAButtonWithALockAndARedDot) {
  MainEntrances::Ins().Add({.name = "MadeUpButton",
                            .text = "ID_Friend",
                            .function = FunctionType::Friend,
                            .open = Opens<MadeUpUILogic>(),
                            .red = [this] { return red; }});
  MainEntrances::Ins().Add(
      {.name = "HiddenButton", .function = FunctionType::ArmyGroup, .open = Opens<MadeUpUILogic>()});
  // It has no function that could lock it, but its class has no screen either. The button must
  // therefore stay away even after the rank has risen, or a click would lead nowhere.
  MainEntrances::Ins().Add({.name = "UnwrittenButton", .open = Opens<UnwrittenUILogic>()});
  MainEntrances::Ins().Add({.name = "EventButton",
                            .place = MainPlace::Events,
                            .function = FunctionType::Team,
                            .open = Opens<MadeUpUILogic>()});
  Show();
  EXPECT_FALSE(ui.Shown("EventButton")) << "whatever its row says about buttons";
  // From here on a red dot is due, but the lock takes precedence: the dot may appear only once the
  // function is open.
  red = true;
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MadeUpButton/Lock"));
  EXPECT_FALSE(ui.Shown("MadeUpButton/FunctionState"));
  EXPECT_FALSE(ui.Shown("HiddenButton"));
  ui.Click("MadeUpButton");
  ui.Step(0.2);
  // A click on a locked button explains itself in a toast and leaves the main screen on top.
  EXPECT_TRUE(ui.Shown("ToastFrame"));
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());

  // The screen isn't opened again, so its buttons have to follow the rank while they are visible.
  GlobalDatas::Datas().SetMilitaryrank(3);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("MadeUpButton/Lock"));
  EXPECT_TRUE(ui.Shown("MadeUpButton/FunctionState"));
  EXPECT_TRUE(ui.Shown("HiddenButton"));
  EXPECT_FALSE(ui.Shown("UnwrittenButton"));
  ui.Click("MadeUpButton");
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<MadeUpUILogic>());
}

// In the middle, it would have half a button on both sides.
TEST_F(MainScreenTest, TheRowOfEventsBeginsWithTheRedDotThatItScrollsTo) {
  // On this 4:3 screen the row has to move: four events stand before Event5, so without scrolling
  // it would be far from the left edge.
  engine::Module<engine::Screen>() = {1000, 750};
  MainEntrances::Ins().Clear();
  for (const char* name : {"Event1", "Event2", "Event3", "Event4", "Event5", "Event6", "Event7", "Event8"})
    MainEntrances::Ins().Add(
        {.name = name, .place = MainPlace::Events, .open = Opens<MadeUpUILogic>(), .red = [this, name] {
           return red && name == std::string_view("Event5");
         }});
  Show();
  // Set after Show, so the row has to scroll while it is already open, not just start at the right
  // place.
  red = true;
  ui.Step(2);
  // Measures in screen coordinates, so that the event and the view can be compared although they
  // have different parents.
  const auto left = [this](const char* name) {
    return ScreenChecks::OnScreen(*ui.Find(name)->Get<engine::Widget>()).x;
  };
  EXPECT_NEAR(left("Event5"), left("EventView"), 1);
}

TEST_F(MainScreenTest, PlayButtonStartsTheOnlyModeOrAsksForOne) {
  MainEntrances::Ins().Clear();
  // `opened` is a tally: a mode adds 1 and the way back to the team adds 10. The final 12 thus
  // means two modes and one return, and a click that starts nothing leaves the number as it was.
  const auto count = [this] { ++opened; };
  MainEntrances::Ins().Add({.name = "AloneButton", .place = MainPlace::Modes, .order = 1, .open = {.run = count}});
  MainEntrances::Ins().Add({.name = "FriendsButton",
                            .place = MainPlace::Modes,
                            .order = 2,
                            .function = FunctionType::Friend,
                            .open = {.run = count}});
  MainEntrances::Ins().Add({.name = "LockedButton",
                            .place = MainPlace::Modes,
                            .order = 3,
                            .function = FunctionType::Team,
                            .open = {.run = count}});
  bool inTeam = false;
  // While `due` returns true, this record takes over the play button, both its text and what a
  // click does.
  MainEntrances::Ins().Return({.text = "ID_Friend", .due = [&] { return inTeam; }, .open = [this] { opened += 10; }});
  Show();
  // At rank 1 both Friend and Team are locked, so AloneButton is the only mode left and starts
  // without a list.
  ui.Click("PlayButton");
  EXPECT_EQ(opened, 1);

  // Now two modes are open, so the play button shows the list instead of starting one. The locked
  // mode is listed too, but a click on it neither counts nor closes the list.
  GlobalDatas::Datas().SetMilitaryrank(3);
  ui.Click("PlayButton");
  ui.Step(0.5);
  ui.Click("LockedButton");
  ui.Step(0.5);
  EXPECT_EQ(opened, 1);
  ui.Click("FriendsButton");  // still there
  ui.Step(0.5);
  EXPECT_EQ(opened, 2);
  EXPECT_FALSE(ui.Shown("FriendsButton"));

  ui.Click("PlayButton");
  ui.Step(0.5);
  // A tap outside the buttons closes the list and starts nothing, so the tally stays at 2.
  ui.Tap({500, 300});  // beside the buttons
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("FriendsButton"));
  EXPECT_EQ(opened, 2);

  ui.Click("PlayButton");
  // The player joins a team while the list is open. The list has to close by itself, since the
  // play button now leads back to the team.
  inTeam = true;
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("FriendsButton"));
  EXPECT_EQ(ui.Text("PlayButton"), "Friends");
  ui.Click("PlayButton");
  EXPECT_EQ(opened, 12);
}

// A reminder's red dot disappears once the player has opened the entrance.
TEST_F(MainScreenTest, AReminderDisappearsOnceThePlayerHasOpenedIt) {
  MainEntrances::Ins().Clear();
  // The callback returns a number, not just yes or no. A reminder compares it with the number at
  // the player's last visit: after a visit at 1, a 1 stays quiet and a 2 shows the dot.
  int chances = 1;
  MainEntrances::Ins().Add({.name = "MadeUpButton",
                            .text = "ID_Friend",
                            .open = Opens<MadeUpUILogic>(),
                            .red = [&] { return chances; },
                            .reminds = true});
  Show();
  EXPECT_TRUE(ui.Shown("MadeUpButton/FunctionState"));
  ui.Click("MadeUpButton");
  ui.Step(0.5);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("MadeUpButton/FunctionState"));
  chances = 2;
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MadeUpButton/FunctionState")) << "more things are waiting than before";

  ui.Click("MadeUpButton");
  ui.Step(0.5);
  // The number falls while the window is open, so the one to remember is 1, taken at closing. If
  // the 2 from the opening were kept, the next 2 would look like nothing new.
  chances = 1;  // the player takes one of them
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("MadeUpButton/FunctionState"));
  chances = 2;
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MadeUpButton/FunctionState")) << "a new thing is waiting";
}

// What waits behind such a window may be on further screens.
TEST_F(MainScreenTest, AReminderCountsWhatIsLeftWhenItsWindowCloses) {
  const ScreenType& window = kScreenType<MadeUpWindowUILogic>;
  // Registered before the empty screen below, so that a push creates this class, whose IsHidePreUI
  // keeps the main screen visible behind the window.
  ScreenTable::Ins().Add({&window, [] { return std::unique_ptr<UIBase>(std::make_unique<MadeUpWindowUILogic>()); }},
                         Format("GuiPrefab/{0}", window.name));
  AddEmptyScreens({&window});  // only its layout, since the first row of a class counts
  MainEntrances::Ins().Clear();
  int chances = 2;
  MainEntrances::Ins().Add({.name = "MadeUpButton",
                            .text = "ID_Friend",
                            .open = Opens<MadeUpWindowUILogic>(),
                            .red = [&] { return chances; },
                            .reminds = true});
  Show();
  ui.Click("MadeUpButton");
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<MadeUpWindowUILogic>());
  // The main screen stays visible under the window, so it can't take its own return to view as the
  // sign that the visit is over.
  ASSERT_TRUE(ui.Shown("MadeUpButton"));
  // The number goes from 2 to 1 to 0 while a further screen covers the window. Each time only that
  // further screen closes, and the visit goes on. When the window itself closes, 0 must be
  // remembered, so that a later 1 counts as new.
  for (const int left : {1, 0}) {  // the player takes both
    UISubsystem::PushUIPlugin<OtherUILogic>();
    ui.Step(0.5);
    chances = left;
    UISubsystem::PopUIPlugin();
    ui.Step(0.5);
  }
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  ASSERT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  EXPECT_FALSE(ui.Shown("MadeUpButton/FunctionState"));
  chances = 1;
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("MadeUpButton/FunctionState")) << "a new thing is waiting";
}

// Follows the tally again: the mode from the list makes 1, the direct return makes 11, and the
// same mode by way of MoreModes makes 12.
TEST_F(MainScreenTest, TheNextBattleIsOneClickAway) {
  MainEntrances::Ins().Clear();
  MainEntrances::Ins().Add({.name = "AloneButton", .place = MainPlace::Modes, .open = {.run = [this] { ++opened; }}});
  // Does nothing when clicked. It is there because a single mode would start at once, without the
  // list that this test needs.
  MainEntrances::Ins().Add({.name = "TeamButton", .place = MainPlace::Modes, .open = {.run = [] {}}});
  bool again = false;
  // With `modes` set, the play button goes straight to the next battle, but MoreModes still leads
  // to the list of all modes.
  MainEntrances::Ins().Return(
      {.modes = true, .text = "ID_EnterGame", .due = [&] { return again; }, .open = [this] { opened += 10; }});
  Show();
  ui.Click("PlayButton");
  ui.Step(0.5);
  ui.Click("AloneButton");
  EXPECT_EQ(opened, 1);
  again = true;
  ui.Step(0.5);
  ui.Click("PlayButton");
  EXPECT_EQ(opened, 11);
  ui.Click("MoreModes");
  ui.Step(0.5);
  ui.Click("AloneButton");
  EXPECT_EQ(opened, 12);
}

// Entrances in the place Own need no icon. For the others the skin must have a picture under
// "main." and the name, such as "main.PlayButton" for an entrance called PlayButton.
bool HasIcon(const MainEntrance& entrance) {
  return entrance.place == MainPlace::Own || engine::Module<engine::Skin>().Has(Format("main.{0}", entrance.name));
}

TEST_F(MainScreenTest, EachEntranceHasAPageOrAnIcon) {
  // Replaces the fixture's small tables, which have no activity pages to look up. The path is
  // relative, so the test has to run from the folder that contains build.
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));  // the game's own
  for (const auto& entrance : MainEntrances::Ins().All())
    EXPECT_TRUE(HasIcon(*entrance) || ActivityPageUILogic::Has(*entrance))
        << entrance->name << " needs a row in StdActivityPage, or a line in data/ui/<folder>/skin.txt";
}

// Screenshots: with all buttons, and as a new player sees it.
TEST_F(MainScreenTest, HoldsAllButtons) {
  for (const auto& entrance : MainEntrances::Ins().All()) {
    // Entrances that only run a function have no screen to fill in and keep their own condition.
    if (!entrance->open.screen) continue;
    AddEmptyScreens({entrance->open.screen});
    const bool isEvent = entrance->page && entrance->place == MainPlace::Events;  // a page of the carousel
    // Without its condition, a button no longer depends on the state of the game. Pages of the
    // carousel keep theirs, since they aren't buttons of their own. All() gives out const records,
    // hence the cast, which changes the registry's own record.
    if (!isEvent) const_cast<MainEntrance&>(*entrance).shown = nullptr;
  }
  // The last rank in the fixture's table, and above the levels of all three functions there, so
  // none of them is locked.
  GlobalDatas::Datas().SetMilitaryrank(6);
  GlobalDatas::Datas().Name = "Steel Fox of 7";
  GlobalDatas::Datas().Silver = 12345678;
  GlobalDatas::Datas().Exp = 60;
  ui.Pictures("main", [&] {
    Show();
    // Each visible offer adds 1. Offers are only counted, since not all of them have to fit; modes
    // are left out because they appear only after a click on the play button.
    int offers = 0;
    for (const auto& entrance : MainEntrances::Ins().All()) {
      if (entrance->place == MainPlace::Offers) {
        offers += ui.Shown(entrance->name);
      } else if (entrance->place != MainPlace::Modes && MainEntrances::IsShown(*entrance)) {
        EXPECT_TRUE(ui.Shown(entrance->name)) << entrance->name;
      }
    }
    EXPECT_EQ(offers, 3) << "they have only one line";
  });
  EXPECT_EQ(ui.Problems(), "");
}

// Events appear and end by themselves, each as a page with the remaining time.
TEST_F(MainScreenTest, EventsTurnInTheCarousel) {
  // Theorder puts 103 first, then 101 and 102. The offers 18 and 19 share the last place, so
  // something else has to choose between them.
  TestTables pages{{{&StdActivityPage::kClass,
                     "ID activity_id Theorder IsOffer\n1 101 2 0\n2 102 3 0\n3 103 1 0\n4 18 4 1\n5 19 4 1\n"}}};
  constexpr std::int64_t kNow = 1700000000;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  // The `shown` callbacks look into this set, so taking a number out ends that event.
  std::set<int> held{101, 102, 103, 18, 19};
  bool rewardWaits = false;
  constexpr std::pair<int, const char*> kPages[] = {
      {101, "OneButton"}, {102, "TwoButton"}, {103, "ThreeButton"}, {18, "LateOffer"}, {19, "EarlyOffer"}};
  MainEntrances::Ins().Clear();
  // The lambdas copy the page number, because the loop's own variable is gone by the time the
  // screen calls them. The set and the flags are used through references, so the test can change
  // them later.
  for (const auto& [page, name] : kPages)
    MainEntrances::Ins().Add({.name = name,
                              .place = MainPlace::Events,
                              .text = "ID_Friend",
                              .function = page == 102 ? FunctionType::Friend : FunctionType::None,
                              .open = {.run = [this, page = page] { opened = page; }},
                              .shown = [&held, page = page] { return held.contains(page); },
                              .red = [&, page = page] { return page == 18 ? rewardWaits : red && page == 101; },
                              .tick =
                                  [page = page](const auto& cell) {
                                    // Switches the bubble on for page 103 but doesn't switch it
                                    // off for the others. If the carousel hands the same cell to
                                    // another page, the carousel has to clear it.
                                    if (page == 103)
                                      UISetters::UpdateActive(UIBinding::GetUIGameObject(cell, "BubbleTip"), true);
                                  },
                              .page = page,
                              .ends = [page = page] { return kNow + (page == 18 ? 7200 : 3600); }});
  // TwoButton belongs to Friend, which is still locked at the fixture's rank 1.
  GlobalDatas::Datas().SetMilitaryrank(3);
  Show();
  // Asks for the list of pages directly, without the drawn carousel, so a change of `rewardWaits`
  // counts at once and needs no Step.
  const auto order = [] {
    std::string names;
    for (const auto& page : ActivityPageUILogic::Open()) names += std::string(page.entrance->name) + " ";
    return names;
  };
  EXPECT_EQ(order(), "ThreeButton OneButton TwoButton EarlyOffer ") << "of the offers, only the one that ends first";
  rewardWaits = true;
  EXPECT_EQ(order(), "ThreeButton OneButton TwoButton LateOffer ") << "unless a reward waits at another one";
  rewardWaits = false;
  // Finds the page in front by tapping the middle of the carousel, as its click writes its number
  // to `opened`. The number is reset to 0 on reading, so a tap that hits nothing can't repeat the
  // previous answer.
  const auto inFront = [&] {
    const auto carousel = ui.Find("ActivityPage");
    const engine::Rect area = carousel->Get<engine::Widget>()->Area();
    ui.Tap(engine::ToScreen(*carousel, {area.x + area.width / 2, area.y + area.height / 2}));
    ui.Step(0.1);
    return std::exchange(opened, 0);
  };
  EXPECT_EQ(inFront(), 103);
  EXPECT_FALSE(ui.Shown("ThreeButton/ItemNew")) << "the player has looked at it";
  EXPECT_TRUE(ui.Shown("OneButton/ItemNew"));
  // This event has reached its end_time but is still displayed for another hour, which makes its
  // page no longer new. The event added below has an end_time still ahead, and that is enough to
  // make the page new again.
  PROTO_ACTIVITY::TSM_ACTIVITY_LIST events{.activities = {{.end_time = kNow, .show_end_time = kNow + 3600}}};
  ui.Receive(events);
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("OneButton/ItemNew")) << "only rewards can still be claimed there";
  events.activities.push_back({.end_time = kNow + 3600, .show_end_time = kNow + 7200});
  ui.Receive(events);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("OneButton/ItemNew")) << "it runs until the other event disappears";
  red = true;
  EXPECT_FALSE(ActivityPageUILogic::IsInFront(ui.Find("OneButton")));
  // Nothing is clicked here: time alone has to bring the page with the red dot to the front.
  ui.Step(6);
  EXPECT_EQ(inFront(), 101);
  EXPECT_TRUE(ActivityPageUILogic::IsInFront(ui.Find("OneButton")));
  EXPECT_TRUE(ui.Shown("OneButton/ItemRedPoint"));
  // The page ends 3600 seconds after kNow. Some seconds have passed since then, so less than a
  // full hour remains and the text begins with 59 minutes.
  EXPECT_TRUE(ui.Text("OneButton/ItemTimeText").starts_with("59min"));
  const auto hall = RefCast<DepotMainUILogic>(UISubsystem::GetTopUI());
  EXPECT_TRUE(hall->ButtonOf(FunctionType::Friend)) << "newly unlocked functions fly there";
  ui.Step(1.5);
  EXPECT_EQ(inFront(), 102);
  // Ends 102, the page in front, and both offers at once. The carousel has to move on to a page
  // that still exists.
  held = {103, 101};
  ui.Step(1.5);
  EXPECT_EQ(inFront(), 101) << "the last remaining page";
  EXPECT_TRUE(ui.Shown("ThreeButton/BubbleTip"));
  // Now 103 ends, whose bubble was switched on. The page that remains mustn't show that bubble,
  // even if it gets the same cell.
  held = {101};
  ui.Step(1.5);
  EXPECT_FALSE(ui.Shown("OneButton/BubbleTip")) << "that was the other event's";
  held = {103};
  ui.Step(1.5);
  EXPECT_EQ(inFront(), 103);
  // With no page left, the whole carousel disappears instead of staying as an empty frame.
  held.clear();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ActivityPage"));
}

// Doesn't use the fixture, so its short table of functions doesn't decide here what is locked.
TEST(MainMenu, HasRoomAtEveryRank) {
  PlayerRig ui;
  // An entrance whose screen is missing stays hidden and would make the count too low.
  for (const auto& entrance : MainEntrances::Ins().All())
    if (entrance->open.screen) AddEmptyScreens({entrance->open.screen});
  // The menu itself isn't opened: the entrances for it are counted by the same IsShown that the
  // tests above use, at each rank from 1 to 20. A new menu entrance that would be the thirteenth
  // at some rank fails here.
  for (std::uint32_t rank = 1; rank <= 20; ++rank) {
    GlobalDatas::Datas().SetMilitaryrank(rank);
    EXPECT_LE(std::ranges::count_if(
                  MainEntrances::Ins().All(),
                  [](const auto& one) { return one->place == MainPlace::Menu && MainEntrances::IsShown(*one); }),
              12)
        << "rank " << rank;
  }
}

// Also takes screenshots.
TEST_F(MainScreenTest, ModesStandAboveThePlayButton) {
  for (const auto& entrance : MainEntrances::Ins().All())
    if (entrance->open.screen && entrance->place == MainPlace::Modes) AddEmptyScreens({entrance->open.screen});
  GlobalDatas::Datas().SetMilitaryrank(6);
  ui.Pictures("modes", [&] {
    Show();
    ui.Click("PlayButton");
    ui.Step(0.5);
    // Greater y is higher on the screen, so the mode buttons must have a larger y than the play
    // button.
    const auto center = [&](const char* name) { return ui.Find(name)->Position(); };
    EXPECT_LT(center("MoreGameButton").x, center("RoomGameButton").x);
    EXPECT_GT(center("RoomGameButton").y, center("PlayButton").y);
    EXPECT_LT(center("RoomGameButton").x, center("PlayButton").x + 200);
  });
}

TEST_F(MainScreenTest, GreetingsComeOneAfterTheOther) {
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  MainEntrances::Ins().Clear();
  // Holds the names of the greetings that are due; each record looks for its own name in it.
  // "never" is missing for the whole test, and "last" is added on the way.
  std::string due = "first offer other";
  const auto greet = [&](int order, std::string name, bool offer) {
    MainEntrances::Ins().Greet({.order = order,
                                .due = [&due, name] { return due.find(name) != due.npos; },
                                .open = OpensBy<MadeUpUILogic>([this, name] {
                                  greeted += name + " ";
                                  UISubsystem::PushUIPlugin<MadeUpUILogic>();
                                }),
                                .offer = offer});
  };
  // Not added in the order of their numbers, so the numbers have to decide: first (1), offer (3),
  // last (5). "other" (4) is due as well, but it is a second offer after one has been shown, so it
  // must be left out.
  greet(3, "offer", true);
  greet(4, "other", true);
  greet(5, "last", false);
  greet(1, "first", false);
  greet(2, "never", false);
  Show();
  ui.Step(3);
  EXPECT_EQ(greeted, "first ");
  EXPECT_FALSE(Arrival::Ins().InSight()) << "the greeting covers the main screen";
  // A screen that the player opens from a greeting is closed before the next greeting appears.
  UISubsystem::PushUIPlugin<OtherUILogic>();
  ui.Step(2);
  UISubsystem::PopUIPlugin();
  ui.Step(2);
  EXPECT_EQ(greeted, "first ");
  // Becomes due while the first greeting is still open, so the conditions have to be asked anew
  // after each greeting, not once on arrival.
  due += " last";
  UISubsystem::PopUIPlugin();
  ui.Step(2);
  EXPECT_EQ(greeted, "first offer ");
  UISubsystem::PopUIPlugin();
  ui.Step(2);
  EXPECT_EQ(greeted, "first offer last ");
  UISubsystem::PopUIPlugin();
  // No greeting is left: "never" isn't due and "other" is held back, so the main screen stays on
  // top.
  ui.Step(3);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  EXPECT_TRUE(Arrival::Ins().InSight());
}

TEST_F(MainScreenTest, ANewWeeksEventReplacesTheLastOne) {
  TestTables pages{{{&StdActivityPage::kClass, "ID activity_id Theorder\n1 36 1\n"}}};
  constexpr std::uint32_t kNow = 1700000000, kDay = 86400;
  GlobalDatas::Datas().SetMilitaryrank(12);
  GlobalDatas::Datas().SetCurServerTime(kNow);
  const auto event = [](std::uint32_t id, std::uint32_t begin, std::uint32_t end, const char* name) {
    return PROTO_ACTIVITY::TACTIVITY{.activity_id = id,
                                     .start_time = begin,
                                     .end_time = end,
                                     .show_start_time = begin,
                                     .show_end_time = end,
                                     .activity_name = name,
                                     .page_type = PROTO_ACTIVITY::EPAGE_TIME_LIMIT,
                                     .sort = 100 - id};
  };
  // Both events run at kNow: the first began eight days ago and ends tomorrow, the second began
  // yesterday. The page has to take the title of the one that began later, although the first
  // isn't over.
  ActivityDatas::Ins().AddActivityList({event(1, kNow - 8 * kDay, kNow + kDay, "ID_Act_DriveGoods"),
                                        event(2, kNow - kDay, kNow + 6 * kDay, "ID_Act_Sale")});
  Show();
  EXPECT_EQ(ui.Text("WeekEventButton/ItemTitleText"), L("ID_Act_Sale"));
}

TEST_F(MainScreenTest, TheChallengeGoesThroughItsPhases) {
  TestTables pages{{{&StdActivityPage::kClass, "ID activity_id Theorder\n1 33 1\n"}}};
  AddEmptyScreens({&kScreenType<ChallengeActivityUILogic>});
  const std::int64_t start = 1700000000;
  auto& challenge = ChallengeActivityManger::Ins();
  challenge.BeginTime = start + 100;
  challenge.RewardTime = start + 200;
  challenge.EndTIme = start + 300;
  Show();
  std::string titles;
  // The times lie between the limits at 100, 200 and 300: before the beginning, during the trials,
  // during the rewards, and after the end, when the page must be gone.
  for (const int now : {50, 150, 250, 350}) {
    GlobalDatas::Datas().SetCurServerTime(start + now);
    ui.Step(0.5);
    titles += ui.Shown("ADButton") ? ui.Text("ADButton/ItemTitleText") + "|" : "gone";
    // Only the first phase is clicked, because the page is already visible then but must not open
    // anything yet.
    if (now != 50) continue;
    ui.Click("ADButton");
    ui.Step(0.5);
    EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>()) << "the challenge hasn't begun";
  }
  EXPECT_EQ(titles, "Trials in|Trials|Trial rewards|gone");
}

TEST_F(MainScreenTest, TheChallengeLendsItsVehicleInItsFirstDays) {
  // The 100 in StdOther lies between the two times checked: 50 seconds after the beginning the
  // page still offers the drive, at 150 it only names the vehicle from StdVehicle.
  TestTables pages{{{&StdActivityPage::kClass, "ID activity_id Theorder\n1 33 1\n"},
                    {&StdOther::kClass, "ID type_int\n37 100\n"},
                    {&StdVehicle::kClass, "id name\n7 Oriole\n"}}};
  AddEmptyScreens({&kScreenType<ChallengeActivityUILogic>});
  const std::int64_t start = 1700000000;
  auto& challenge = ChallengeActivityManger::Ins();
  challenge.BeginTime = start;
  // Both limits are far behind the times checked, so only the length of the loan can change the
  // text.
  challenge.RewardTime = challenge.EndTIme = start + 1000;
  challenge.PermanentStdVehicleID = 7;
  Show();
  std::string tips;
  for (const int now : {50, 150}) {
    GlobalDatas::Datas().SetCurServerTime(start + now);
    ui.Step(0.5);
    tips += ui.Text("ADButton/BubbleTipLabel") + "|";
  }
  EXPECT_EQ(tips, "Drive it for a day|Oriole|");
}

// An announced event's page counts down to its beginning, which mustn't look like its end.
TEST_F(MainScreenTest, PagesSayWhetherTheirEventRuns) {
  TestTables pages{{{&StdActivityPage::kClass, "ID activity_id Theorder\n1 31 1\n2 32 2\n"}}};
  AddEmptyScreens({&kScreenType<ActivityRankingUILogic>, &kScreenType<WarCampEnterUILogin>});
  constexpr std::uint32_t kStart = 1700000000, kCampWar = 14;
  // Displayed from 0 to 300 after kStart but running only from 100 to 200, so there is a time
  // before and a time after the event in which its page is visible. The contest below gets the
  // same four times.
  const PROTO_ACTIVITY::TACTIVITY war{.activity_id = 1400,
                                      .start_time = kStart + 100,
                                      .end_time = kStart + 200,
                                      .show_start_time = kStart,
                                      .show_end_time = kStart + 300,
                                      .activity_type = kCampWar,
                                      .tab_hide = 1};
  ActivityDatas::Ins().AddActivityList({war});
  ActivityRankingManager::Ins().contest = {.begin_time = war.start_time,
                                           .end_time = war.end_time,
                                           .show_start_time = war.show_start_time,
                                           .show_end_time = war.show_end_time};
  // The second camp has the most points, 30, so it is the one that the page must name as the
  // winner after the war.
  CampDatas::Ins().mCampIntegrals = {10, 30, 20};
  std::string contests, wars;
  Show();
  // At 50 the contest begins in 100 - 50 = 50 seconds, at 150 it ends in 200 - 150 = 50 seconds.
  // The countdown reads "50s" both times, so only the bubble "Opens in" tells the two apart.
  for (const int now : {50, 150, 250}) {
    GlobalDatas::Datas().SetCurServerTime(kStart + now);
    ui.Step(0.5);
    contests += ui.Shown("TrophyButton/BubbleTip") ? ui.Text("TrophyButton/BubbleTipLabel") + "|" : "";
    contests += ui.Text("TrophyButton/ItemTimeText") + "|";
    wars += ui.Text("CampWarButton/ItemTitleText") + "|";
  }
  EXPECT_EQ(contests, "Opens in 50\u00a0s|50s|50s|Ended|");
  EXPECT_EQ(wars, "Camp war in|Camp war|Red Flame has won|");
  ActivityRankingManager::Ins().contest.end_time = std::uint32_t(Countdown::kNever);
  ActivityRankingManager::Ins().contest.show_end_time = std::uint32_t(Countdown::kNever);
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("TrophyButton/ItemTime")) << "it has no end";
}

TEST_F(MainScreenTest, ShowsBonusesForTheNextBattle) {
  using namespace PROTO_DOUBLE_REWARD;
  TestTables cards{{{&StdDouble::kClass, "ID describe\n1 Silver\n2 Drops\n"}}};
  Show();
  EXPECT_FALSE(ui.Shown("DoubleRewardTips/BG"));
  // Both bonuses share one line, which shows one at a time and moves on to the next after some
  // seconds. The second one therefore has no item of its own until a click on BG unfolds the list.
  ui.Receive(TSM_DOUBLE_REWARD{.double_list = {{.card_id = 1, .count = 3}, {.card_id = 2, .count = 5}}});
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("doubleRewardTipLab"), "Silver");
  ui.Step(5.5);
  EXPECT_EQ(ui.Text("doubleRewardTipLab") + " " + ui.Text("doubleRewardCount"), "Drops 5 left");
  EXPECT_FALSE(ui.Shown("doubleRewardItem#2"));
  EXPECT_TRUE(ui.Shown("DoubleRewardTips/Select")) << "there are more";
  ui.Click("BG");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("doubleRewardItem#2/doubleRewardTipLab"), "Drops");
  // An empty list replaces the previous one, so the bonuses must disappear and not wait for new
  // ones.
  ui.Receive(TSM_DOUBLE_REWARD{});
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("doubleRewardItem"));
}

TEST_F(MainScreenTest, HidesWhileThePlayerLooksAtTheirVehicle) {
  Show();
  ui.Click("ShowUserVehicleButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("PlayButton")) << "the guide needs the button";
  // The same click hides the parts only now that the guide has reached its end, since it no longer
  // has to point at them.
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  ui.Click("ShowUserVehicleButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("PlayButton"));
  EXPECT_FALSE(ui.Shown("UserNameLabel"));
  ui.Click("ShowUserVehicleButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("PlayButton"));
  ui.Click("ShowUserVehicleButton");
  ui.Step(0.5);
  UISubsystem::BackUI(true);
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("PlayButton")) << "the Back key returns, too";
  // No Step follows the click, so the other screen arrives while the parts are still being hidden.
  // They have to be back when it closes.
  ui.Click("ShowUserVehicleButton");
  UISubsystem::PushUIPlugin<OtherUILogic>();  // another screen restores all parts
  ui.Step(1);
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("PlayButton"));
}

// It would cover the screen that the click opens.
TEST_F(MainScreenTest, AClickHidesTheButtonsExplanation) {
  MainEntrances::Ins().Clear();
  MainEntrances::Ins().Add(
      {.name = "MadeUpButton", .text = "ID_Friend", .open = {.run = [this] { ++opened; }}, .hint = [] {
         return "Members get a gift each day";
       }});
  Show();
  // Moves the pointer onto the button without pressing it, which is what brings up the hint.
  engine::Module<engine::Input>().FeedMouse(engine::ToScreen(*ui.Find("MadeUpButton")));
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("MainHint"));
  ui.Click("MadeUpButton");
  EXPECT_EQ(opened, 1);
  EXPECT_FALSE(ui.Shown("MainHint"));
}

TEST_F(MainScreenTest, APanelFillsItsBox) {
  // The layout has to be stored under the name that kScreenType gives the panel, and before Show,
  // which builds the main screen with its panels.
  engine::Module<engine::Layouts>().Put(std::string(kScreenType<MadeUpPanel>.name),
                                        "MadeUpPanel box fill\n  Words label\n");
  MainEntrances::Ins().Panel<MadeUpPanel>("VehiclePropertys");
  Show();
  EXPECT_EQ(ui.Text("Words"), "Hello");
}

}  // namespace
