// The lobby also works with a server that keeps to the protocol and does no more (SparseServer). What the screens show
// there is compared in same_after_login_test.cpp.
#include "engine/ui/shown.h"
#include "net/wait/AnswerWait.h"
#include "state/activities/tasks/DailyTasks.h"
#include "tables/rows_task.h"
#include "tests/rig/AllScreens.h"

#include <set>
#include <string>
#include <vector>

namespace {

constexpr std::size_t kParts = 24;  // each test opens some screens

// The buttons that wait for an answer. What a request has changed may hide its button, which then comes back blocked.
std::string Held() {
  std::set<engine::Node*> roots;
  for (const engine::ShownWidget& one : engine::ShownWidgets()) roots.insert(&one.widget->Node().Root());
  std::vector<Ref<engine::Node>> nodes;
  for (const engine::Node* root : roots) engine::FindAllBelow(*root, "", nodes);
  std::string held;
  for (const Ref<engine::Node>& node : nodes)
    if (HeldButton::Is(*node)) held += " " + node->name;
  return held;
}

struct SparseServers : testing::TestWithParam<std::size_t> {};

TEST_P(SparseServers, AnswerEachButton) {
  AllScreens rig(0, SparseServer::New);
  rig.ForEachButton(GetParam(), kParts, [&](const AllScreens::Way& way) {
    rig.Tap(way.taps.back());
    rig.Step(2);
    EXPECT_EQ(Held(), "") << way.name << ": still waits for an answer";
  });
}

// Our own server says that yesterday's tasks are over, others don't.
TEST(SparseServer, TheTasksOfTheDayChangeAtMidnight) {
  std::vector<std::string> seen[2];
  for (const bool sparse : {false, true}) {
    LobbyRig rig;
    if (sparse) rig.filter = SparseServer::New;
    rig.Login("Ann", 10);
    const auto note = [&] {
      std::string ids;
      for (const StdTaskDaily* row : DailyTasks::Ins().Shown()) ids += Format("{0} ", row->protoID);
      seen[sparse].push_back(ids);
    };
    note();
    for (int day = 0; day < 3; ++day) {
      rig.clock.Advance(Clock::kDay);
      rig.Step(5);
      note();
    }
    EXPECT_NE(seen[sparse][0], seen[sparse][1]);
  }
  EXPECT_EQ(seen[true], seen[false]);
}

INSTANTIATE_TEST_SUITE_P(, SparseServers, testing::Range(std::size_t(0), kParts));

}  // namespace
