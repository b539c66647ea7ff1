// Red dots are only useful while there are few of them.
#include "base/Format.h"
#include "engine/input_script.h"
#include "lobby/main/DepotMainUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "tests/rig/LobbyRig.h"

#include <algorithm>

namespace {

// The result holds views of the entrances' names, not copies. A hidden or locked entrance is left
// out even when IsRed() is true, since the player can't act on its dot.
std::vector<std::string_view> RedButtons() {
  std::vector<std::string_view> red;
  for (const auto& one : MainEntrances::Ins().All())
    if (MainEntrances::IsShown(*one) && !MainEntrances::IsLocked(*one) && MainEntrances::IsRed(*one))
      red.push_back(one->name);
  return red;
}

// Puts a space before each name, so two names give " A B" and an empty list gives "". The messages
// therefore have no space of their own before it.
std::string Names(const std::vector<std::string_view>& buttons) {
  std::string all;
  for (const std::string_view one : buttons) all += Format(" {0}", one);
  return all;
}

// A player who has had this rank for a long time, with everything that it unlocks.
void MakePlayer(LobbyRig& rig, const std::string& name, const std::string& rank) {
  // This runs before rig.Login(), so the player already has a role and the rank when the lobby
  // opens. The role has to exist before the rank cheat is applied to it.
  rig.World().lobby.Do("a veteran", [&] {
    localserver::Player player =
        rig.World().lobby.Of(rig.World().lobby.Part<localserver::Accounts>().Login(name, "secret of " + name));
    rig.World().lobby.CreateRole(player, name);
    (*rig.World().lobby.FindCheat("rank"))(player, {rank});
  });
}

void BackToTheHall(LobbyRig& rig) {
  // Gives up after ten presses, about seven seconds, so a screen that ignores Escape can't hang
  // the test. Callers have to check for themselves whether the hall was reached.
  for (int i = 0; i < 10 && !UISubsystem::IsTop<DepotMainUILogic>(); ++i) {
    engine::PlayInput("key escape tap");
    rig.Step(0.7);
  }
}

// These leave the screen or enter a team.
constexpr std::string_view kLeaves[] = {"MoreGameButton", "DriveButton", "QuitButton"};

// The parameter is the rank as text, in the form that the cheat takes.
struct RedDots : testing::TestWithParam<const char*> {};

TEST_P(RedDots, FewAreLeftOnceThePlayerHasLooked) {
  constexpr std::size_t kMost = 5;
  LobbyRig rig;
  MakePlayer(rig, "Ann", GetParam());
  rig.Login("Ann");
  rig.Step(2);
  BackToTheHall(rig);
  const auto before = RedButtons();
  std::printf("rank %s: %zu at first:%s\n", GetParam(), before.size(), Names(before).c_str());
  // Counts dots that are reminders, or that are red only for being new. An entrance that is new
  // and whose red() also holds isn't counted. The function is optional, so it is tested before the
  // call.
  EXPECT_LE(std::ranges::count_if(before,
                                  [](std::string_view name) {
                                    const MainEntrance* one = MainEntrances::Ins().Find(name);
                                    return one->reminds || (one->marksNew && !(one->red && one->red()));
                                  }),
            3)
      << "these take turns";
  for (const auto& one : MainEntrances::Ins().All()) {
    if (std::ranges::count(kLeaves, one->name) || !MainEntrances::IsShown(*one) || MainEntrances::IsLocked(*one))
      continue;
    MainEntrances::Open(*one);
    rig.Step(1);
    BackToTheHall(rig);
    // Stops at the entrance whose screen wouldn't close. Otherwise the next ones would be opened
    // from the wrong screen and the final count would mean nothing.
    ASSERT_TRUE(UISubsystem::IsTop<DepotMainUILogic>()) << one->name;
  }
  const auto left = RedButtons();
  std::printf("rank %s: %zu are left:%s\n", GetParam(), left.size(), Names(left).c_str());
  EXPECT_LE(left.size(), kMost) << "too many red dots on the main screen:" << Names(left)
                                << ". Dots that can wait have `.reminds = true` (lobby/main/MainEntrances.h)";
}

// Buttons of the screen's own layout have to bring their dot themselves.
TEST(MainScreenDots, HaveAPlaceInTheLayout) {
  LobbyRig rig;
  rig.Login("Ann");
  const Ref<UIBase> main = UISubsystem::GetUI<DepotMainUILogic>();
  ASSERT_TRUE(main);
  for (const auto& one : MainEntrances::Ins().All()) {
    if (one->place != MainPlace::Own || !one->red) continue;
    const Ref<engine::Node> button = engine::FindBelow(*main->GetGameObject(), one->name);
    // The button has to exist before the search below it, which dereferences it.
    ASSERT_TRUE(button) << one->name;
    EXPECT_TRUE(engine::FindBelow(*button, "FunctionState")) << one->name;
  }
}

INSTANTIATE_TEST_SUITE_P(, RedDots, testing::Values("5", "12", "26"),
                         [](const auto& test) { return Format("AtRank{0}", test.param); });

}  // namespace
