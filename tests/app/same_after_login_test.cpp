// Whatever the game has learnt while the player was playing, it also knows after a new login, and the other way round.
// All stores are empty then, and the server sends everything again; so a screen that shows something else was stale, or
// the login leaves something out. After a login to a server that keeps to the protocol and does no more (SparseServer),
// nothing but our extensions may be missing; with lists that are five times as long, everything can still be read and
// tapped. SCREEN=VipUILogic tests one screen alone.
#include "core/setting/GamePrefs.h"
#include "platform/SDKChannelManager.h"
#include "tests/rig/LongLists.h"
#include "tests/rig/LookRig.h"
#include "ui/ScreenTable.h"

#include <cstdlib>
#include <functional>
#include <utility>
#include <vector>

class ChatMainUILogic;

namespace {

// Each test opens a part of the screens.
constexpr std::size_t kLoginShares = 16;

struct SameAfterLogin : testing::TestWithParam<std::size_t> {
  struct Shown {
    const ScreenType* type;
    ScreenLook look{};
    LookDifferences differences{};
  };
  // Learns what changes without a login.
  void LookAtAll() {
    for (Shown& one : screens) {
      ScreenLook now = rig.OpenFirst(*one.type);
      if (!one.look.empty()) one.differences.Learn(one.look, now);
      one.look = std::move(now);
    }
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

  LookRig rig;
  std::vector<Shown> screens;
};

TEST_P(SameAfterLogin, ScreensShowTheSame) {
  const char* one = std::getenv("SCREEN");
  const auto& all = ScreenTable::Ins().All();
  for (std::size_t i = one ? 0 : GetParam(); i < all.size(); i += one ? 1 : kLoginShares) {
    const ScreenType& type = *all[i].row.type;
    const ScreenWay* way = WayTo(type.name);
    if (one ? type.name != one : !all[i].path.starts_with("GuiPrefab/") || (way && !way->open)) continue;
    if (&type == &kScreenType<ChatMainUILogic>) continue;  // has the lines since the login
    screens.push_back({&type});
    screens.back().differences.Ignore("MainFrame/ChatFrame");  // so has the main screen's part of it
  }
  for (int time = 0; time < 2; ++time) LookAtAll();
  ASSERT_NO_FATAL_FAILURE(LogInAnew());
  for (auto& [type, before, differences] : screens) {
    ScreenLook now = rig.OpenFirst(*type);
    constexpr double kClocks = 61;  // s; until then all clocks have changed
    if (!differences.Same(before, now)) {
      const ScreenLook clocks = rig.Now(*type);
      rig.Step(kClocks);
      differences.Learn(clocks, rig.Now(*type));
      for (int time = 0; time < 2; ++time) differences.Learn(now, rig.OpenFirst(*type));
    }
    EXPECT_EQ(differences.Report(before, now), "") << type->name;
  }
  ASSERT_NO_FATAL_FAILURE(LogInAnew(SparseServer::New));
  for (auto& [type, before, differences] : screens)
    EXPECT_EQ(differences.Missing(before, rig.OpenFirst(*type)), "") << type->name << " on another server";
  ASSERT_NO_FATAL_FAILURE(LogInAnew(LongLists::New));
  for (const Shown& one : screens) {
    SCOPED_TRACE(Format("{0} with long lists", one.type->name));
    rig.OpenFirst(*one.type);
    rig.Picture(Format("long-{0}", one.type->name));
    const Ref<engine::Node> root = LookRig::RootOf(*one.type);
    if (!root) continue;
    ScreenChecks::Sizes(*root, ScreenChecks::Letters::MayShrink);
    ScreenChecks::Controls();
    ScreenChecks::Reachable(*root);
  }
}

INSTANTIATE_TEST_SUITE_P(, SameAfterLogin, testing::Range(std::size_t(0), kLoginShares));

}  // namespace
