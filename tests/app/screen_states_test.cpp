// Screens as players meet them after a while: with a rich account, during events and sales, when something is sold out
// or used up, with a panel open. In each state everything must fit, and only what can be seen may react.
#include "base/Enum.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/PrefsType.h"
#include "engine/ui/shown.h"
#include "lobby/main/MainEntrances.h"
#include "localserver/economy/Charges.h"
#include "match/invitations/InvitUILogic.h"
#include "state/match/invitations/InvitManager.h"
#include "tests/rig/AllScreens.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>

// Brings a running game into states that a fresh account doesn't show, then puts the same set of
// layout checks over the screen at several widths. Open starts from an empty stack of screens, the
// test changes the state by clicks, cheats or an invitation, and Check measures and takes a
// picture. The plain tests each build one state; the parameterized ones go through the screens and
// the log-in offers once per language. Width, open screens and invitations stay as they are
// between steps, so the order of widths and the clean-up after an invitation matter.
class DepotMainUILogic;
class MonthCardUILogic;
class ShopMainUILogic;
class TaskChallengeUILogic;

namespace {

struct ScreenStates : testing::Test {
  explicit ScreenStates(const std::function<void()>& beforeStart = {}) : rig(0, {}, beforeStart) {}
  void Open(const ScreenType& screen, const Param& param = {}) {
    // What an earlier step left open would otherwise lie over the new screen and be measured with
    // it.
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin(screen, {}, param);
    rig.Step(1);
    rig.CloseReceived();
  }
  void SetWidth(int width) {
    engine::Module<engine::Screen>() = {width, 750};
    // The new size takes effect while the game runs, so a check right after the assignment would
    // still see the old layout.
    rig.Step(0.1);
  }
  void Check(const std::string& state) {
    const int width = engine::Module<engine::Screen>().width;
    SCOPED_TRACE(Format("{0}, {1}", state, width));
    // Without a top screen just the sizes are skipped; the other checks look at whatever is shown.
    if (const auto top = UISubsystem::GetTopUI(); top && top->GetGameObject())
      ScreenChecks::Sizes(*top->GetGameObject(), ScreenChecks::Letters::MayShrink);
    ScreenChecks::Controls();
    ScreenChecks::Badges();
    ScreenChecks::CoveredLetters();
    ScreenChecks::UnseenTouchAreas();
    ScreenChecks::GapsBetweenButtons();
    ScreenChecks::ListEnds();
    rig.Picture(Format("{0}-{1}", state, width));
  }
  void CheckAllWidths(const std::string& state) {
    // 1334 comes last, so the clicks that follow a call happen at that width.
    for (const int width : {1000, 1750, 1334}) {
      SetWidth(width);
      Check(state);
    }
  }
  void Invite(double seconds) {
    // The role ID "2" is also the key by which the invitation is deleted later.
    InvitManager::Ins().AddInvitMessage({.InvitationRoleID = "2", .StdModeID = 101, .Password = "", .MatchMode = 1});
    UISubsystem::GetUIPlugin<InvitUILogic>([](const Ref<InvitUILogic>& ui) { ui->ShowUI({}); });
    rig.Step(seconds);
  }
  void CheckInvitation(const std::string& state) {
    SCOPED_TRACE(state);
    // Without a flag this takes just the picture, so a test that depends on the flag has to assert
    // that it is shown.
    if (const Ref<engine::Node> flag = rig.Find("TeamFlag")) ScreenChecks::CoveredBy(*flag);
    rig.Picture(state);
  }
  AllScreens rig;
};

TEST_F(ScreenStates, ARefreshThatCostsGold) {
  Open(kScreenType<ShopMainUILogic>, std::string("1|3001"));
  CheckAllWidths("surplus, free");
  rig.Click("RefreshButton");
  // Waiting for the price keeps the second round of checks from measuring the free state again.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("RefreshPrice"); }));
  CheckAllWidths("surplus, for gold");
}

TEST_F(ScreenStates, ThePrizesOfADrawOverItsPage) {
  Open(kScreenType<ShopMainUILogic>, std::string("11|2002"));
  CheckAllWidths("draws");
  rig.Click("PictureButton");
  rig.Step(0.5);
  CheckAllWidths("prizes of a draw");
}

TEST_F(ScreenStates, CardsOnSale) {
  rig.World().lobby.Do("a sale", [&] {
    localserver::Player player = rig.Player();
    (*rig.World().lobby.FindCheat("run"))(player, {"carddiscount", "4000"});
  });
  // The sale has to reach the game before the page is opened.
  rig.Step(1);
  Open(kScreenType<MonthCardUILogic>);
  CheckAllWidths("cards on sale");
}

TEST_F(ScreenStates, ExchangesUsedUp) {
  Open(kScreenType<TaskChallengeUILogic>);
  for (int i = 0; i < 7; ++i) {
    rig.Click("ExchangeButton");
    rig.Step(1);
    // The frame with the obtained items would lie over the button that the next round clicks.
    if (rig.Shown("ObtainItemFrame")) rig.Click("ObtainItemFrame");
    rig.Step(1);
  }
  CheckAllWidths("exchanges used up");
}

TEST_F(ScreenStates, AnInvitationOverTheMainScreen) {
  Open(kScreenType<DepotMainUILogic>);
  constexpr double kFolded = 13;  // s
  Invite(kFolded);
  ASSERT_TRUE(rig.Shown("TeamFlag"));
  for (const int width : {1000, 1200, 1334, 1750}) {
    SetWidth(width);
    rig.Step(0.5);  // its rows get other widths, too
    CheckInvitation(Format("invitation, {0}", width));
  }
}

// All screens in each language. PICTURES=/tmp/a writes a screenshot of each.
struct ScreenStatesIn : ScreenStates, testing::WithParamInterface<SystemLanguage> {
  // The language counts from the start of the game on.
  ScreenStatesIn() : ScreenStates([] { GamePrefs::SetIntValue(PrefsType_SYSTEMLANGUAGE_KEY, Num(GetParam())); }) {}

  static bool IsOpen(const ScreenType& screen) {
    const Ref<UIBase> top = UISubsystem::GetTopUI();
    // The second condition accepts any panel open within the top screen, whichever type was asked
    // for.
    return AllScreens::IsOpen(screen) || (top && top->GetSubTopUI());  // some are part of another one
  }
  static bool IsInLobby(const ScreenType& screen) {  // where invitations come
    const std::string& path = ScreenTable::Ins().Find(screen)->path;
    return path.starts_with("GuiPrefab/") &&
           std::ranges::none_of(std::array{"Arena", "Login", "Guide"},
                                [&](auto part) { return path.find(part) != path.npos; });
  }
};

TEST_P(ScreenStatesIn, AllScreensDuringAllEvents) {
  // If the setting came too late, all the tests would pass in one and the same language.
  ASSERT_EQ(StringMessageLoc::GameLanguage(), GetParam());
  Open(kScreenType<DepotMainUILogic>);  // also shows what the player has received by now
  for (const int width : {1000, 1750}) {
    SetWidth(width);
    // Share 0 of 1 is the whole list.
    for (const ScreenType* type : AllScreens::Part(0, 1, AllScreens::kAll)) {
      rig.CloseAll();
      // A screen with a known way is opened as players do it, the others are pushed directly.
      WayTo(type->name) ? void(rig.OpenNext(*type)) : Open(*type);
      EXPECT_TRUE(IsOpen(*type)) << type->name
                                 << " hasn't opened: tests/rig/ScreenWays.h needs a line that says how players open it";
      const std::string state = Format("{0}-{1}", type->name, StringMessageLoc::LanguageName(GetParam()));
      Check(state);
      // Invitations are checked in the pass at 1000 only. Its inner loop goes to 1334 and ends at
      // 1000, which restores the width that the next screen of this pass expects.
      if (width != 1000 || !IsInLobby(*type)) continue;
      Invite(0.1);
      for (const int narrow : {1334, 1000}) {  // wider ones have more room
        SetWidth(narrow);
        CheckInvitation(Format("{0} with an invitation-{1}", state, narrow));
      }
      // Otherwise the invitation would still be there over the next screen.
      InvitManager::Ins().DelInvitMessage("2");
    }
  }
}

// They also have a checkbox then, and players who can't pay everything see when they get more money.
TEST_P(ScreenStatesIn, OffersThatOpenAfterALogin) {
  // The amount is negative, and Send passes the new state to the game; both must happen before the
  // offers are opened.
  rig.World().lobby.Do("earlier purchases", [&] {
    const localserver::Charges& charges = rig.World().lobby.Part<localserver::Charges>();
    charges.AddMoney(rig.Player(), -297);
    charges.Send(rig.Player());
  });
  Open(kScreenType<DepotMainUILogic>);  // also shows what the player has received by now
  for (const int width : {1000, 1750}) {
    SetWidth(width);
    for (const MainGreeting& greeting : MainEntrances::Ins().Greetings()) {
      // Greetings that sell nothing are left out here.
      if (!greeting.offer) continue;
      UISubsystem::ClearAllUI();
      greeting.open.run();
      rig.Step(1);
      Check(Format("{0} after a login-{1}", greeting.open.screen->name, StringMessageLoc::LanguageName(GetParam())));
    }
  }
}
// The last argument names the tests by language. GoogleTest needs these names to be unique and
// made of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(, ScreenStatesIn,
                         testing::Values(SystemLanguage::English, SystemLanguage::ChineseSimplified,
                                         SystemLanguage::ChineseTraditional, SystemLanguage::Russian,
                                         SystemLanguage::Spanish, SystemLanguage::Vietnamese,
                                         SystemLanguage::Indonesian, SystemLanguage::Thai),
                         [](const auto& info) { return StringMessageLoc::LanguageName(info.param); });

}  // namespace
