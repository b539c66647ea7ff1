// Whatever the game has learnt while the player was playing and buying, it also knows after a new login, and the other
// way round.
// All stores are empty then, and the server sends everything again; so a screen that shows something else was stale, or
// the login leaves something out. After a login to a server that keeps to the protocol and does no more (SparseServer),
// nothing but our extensions may be missing; with lists that are five times as long, everything can still be read and
// tapped.
#include "core/setting/GamePrefs.h"
#include "net/session/NetSession.h"
#include "platform/SDKChannelManager.h"
#include "tests/rig/LongLists.h"
#include "tests/rig/ScreenActions.h"
#include "tests/rig/ScreenLooks.h"

#include <functional>
#include <utility>
#include <vector>

class ChatMainUILogic;

namespace {

// Each test opens a part of the screens.
constexpr std::size_t kLoginShares = 16;

// What the game remembers until the next login, and no longer, and what changes by itself.
constexpr const char* kUntilLogin[] = {
    "MainFrame/ChatFrame",               // lines of the chat
    "TimedBagNewFrame/Both",             // bags that the player has bought
    "PveModeBattleRaceFrame/Page",       // the vehicle that they chose there
    "CarnivalFrame/PageBody/Body/Days",  // red dots of offers that they have looked at
    "CarnivalFrame/PageBody/Body/Room/TabView",
    "MainFrame/Tips/DoubleRewardTips",  // shows one reward after another
};

struct SameAfterLogin : testing::TestWithParam<std::size_t> {
  struct Shown {
    const ScreenType* type;
    ScreenLook look{};
    LookDifferences differences{};
  };
  // Learns what changes without a login.
  void LookAtAll() {
    for (Shown& one : screens) {
      ScreenLook now = screen_looks::OpenFirst(rig, *one.type);
      if (!one.look.empty()) one.differences.Learn(one.look, now);
      one.look = std::move(now);
    }
  }
  void LearnClocks(const ScreenType& type, LookDifferences& differences) {
    constexpr double kClocks = 61;  // s; until then all clocks have changed
    const ScreenLook clocks = screen_looks::Now(type);
    rig.Step(kClocks);
    differences.Learn(clocks, screen_looks::Now(type));
  }
  void LogInAnew(std::function<localserver::MessageFilter()> server = {}) {
    rig.filter = std::move(server);
    const int selected = GamePrefs::GetIntValue(PrefsTyp_SelectVehicleID);
    SDKChannelManager::Logout();
    ASSERT_TRUE(rig.Until([] { return StageSubsystem::CurStateType() == StageType_Login; }));
    GamePrefs::SetIntValue(PrefsTyp_SelectVehicleID, selected);  // forgotten on purpose: others may log in now
    rig.Leave();
    rig.Step(3);
  }

  AllScreens rig;
  std::vector<Shown> screens;
};

TEST_P(SameAfterLogin, ScreensShowTheSame) {
  for (const ScreenType* type : AllScreens::Part(GetParam(), kLoginShares)) {
    if (type == &kScreenType<ChatMainUILogic>) continue;  // has the lines since the login
    screens.push_back({type});
    for (const char* path : kUntilLogin) screens.back().differences.Ignore(path);
  }
  ScreenActions actions(rig);
  for (const Shown& one : screens) actions.UseAll(*one.type);
  for (int time = 0; time < 2; ++time) LookAtAll();
  ASSERT_NO_FATAL_FAILURE(LogInAnew());
  for (auto& [type, before, differences] : screens) {
    ScreenLook now = screen_looks::OpenFirst(rig, *type);
    if (!differences.Same(before, now)) {
      LearnClocks(*type, differences);
      for (int time = 0; time < 2; ++time) differences.Learn(now, screen_looks::OpenFirst(rig, *type));
    }
    EXPECT_EQ(differences.Report(before, now), "") << type->name;
  }
  ASSERT_NO_FATAL_FAILURE(LogInAnew(SparseServer::New));
  for (auto& [type, before, differences] : screens) {
    const ScreenLook now = screen_looks::OpenFirst(rig, *type);
    if (!differences.Missing(before, now).empty()) LearnClocks(*type, differences);
    EXPECT_EQ(differences.Missing(before, now), "") << type->name << " on another server";
  }
  NetTap::Ins().received = {};  // doesn't check what messages mean any more: the longer lists have invented ids
  ASSERT_NO_FATAL_FAILURE(LogInAnew(LongLists::New));
  for (const Shown& one : screens) {
    SCOPED_TRACE(Format("{0} with long lists", one.type->name));
    screen_looks::OpenFirst(rig, *one.type);
    rig.Picture(Format("long-{0}", one.type->name));
    const Ref<engine::Node> root = screen_looks::RootOf(*one.type);
    if (!root) continue;
    ScreenChecks::Sizes(*root, ScreenChecks::Letters::MayShrink);
    ScreenChecks::Controls();
    ScreenChecks::Reachable(*root);
  }
}

INSTANTIATE_TEST_SUITE_P(, SameAfterLogin, testing::Range(std::size_t(0), kLoginShares));

}  // namespace
