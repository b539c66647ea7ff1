// Every screen of the lobby also works with a server that keeps to the protocol and does no more (SparseServer): it
// shows the same things as with our own, and each of its buttons ends its wait. SCREEN=ShopMainUILogic tests one
// screen.
#include "engine/ui/shown.h"
#include "net/wait/AnswerWait.h"
#include "state/activities/tasks/DailyTasks.h"
#include "tables/rows_task.h"
#include "tests/rig/AllButtons.h"

#include <algorithm>
#include <map>
#include <memory>
#include <numeric>
#include <set>
#include <string>
#include <vector>

namespace {

using enum SparseServer::Kind;

constexpr std::size_t kParts = 24;  // each test opens some screens

// What players see: how many objects with a text or picture each screen has, by their path. Cells of a list have the
// same one.
using Objects = std::map<std::string, int>;

// Countdowns to the end of an event need its id, and so do the tags "New" of its first day.
bool NeedsEvent(const engine::Node& node) {
  return ScreenChecks::LookOf(node).ends_with("tag") || node.name == "ItemTime" ||
         std::ranges::count_if(node.Children(), [](const engine::Node* child) {
           return child->name == "Clock" || child->name == "Left";
         }) == 2;
}

Objects Seen() {
  Objects all;
  for (const engine::ShownWidget& one : engine::ShownWidgets()) {
    const engine::Node& node = one.widget->Node();
    const auto label = node.Get<engine::Label>();
    if (one.alpha > 0 && !NeedsEvent(node) && !(node.Parent() && NeedsEvent(*node.Parent())) &&
        (node.Get<engine::Sprite>() || (label && !label->Text().empty())))
      ++all[ScreenChecks::PathOf(node)];
  }
  return all;
}

std::map<std::string, Objects> SeenOnScreens(SparseServer::Kind server, std::size_t part) {
  std::map<std::string, Objects> all;
  AllButtons rig({.filter = SparseServer::Of(server)});
  rig.ForEachScreen(part, kParts, [&](const ScreenType& type) {
    rig.Step(3);
    all[std::string(type.name)] = Seen();
  });
  return all;
}
// Some windows show nothing but an extension, and say after a while that this server doesn't have it.
bool SaysWhatIsMissing(const Objects& objects) {
  return std::ranges::any_of(objects, [](const auto& one) { return one.first.ends_with("/NoNumbers"); });
}
int Sum(const Objects& objects) {
  return std::accumulate(objects.begin(), objects.end(), 0, [](int sum, const auto& one) { return sum + one.second; });
}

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

TEST_P(SparseServers, FillTheSameScreens) {
  // Without the protocol's extensions some things are missing, but nothing else may be.
  auto own = SeenOnScreens(None, GetParam()), plain = SeenOnScreens(Plain, GetParam()),
       sparse = SeenOnScreens(Sparse, GetParam());
  for (const auto& [screen, objects] : own)
    EXPECT_TRUE(SaysWhatIsMissing(plain[screen]) || Sum(plain[screen]) >= Sum(objects) / 2)
        << screen << " is nearly empty without extensions";
  for (const auto& [screen, objects] : plain) {
    std::string missing;
    for (const auto& [path, count] : objects)
      if (sparse[screen][path] < count) missing += Format("\n  {0}: {1} of {2}", path, sparse[screen][path], count);
    EXPECT_EQ(missing.substr(0, 800), "") << screen << " shows less";
  }
}

TEST_P(SparseServers, AnswerEachButton) {
  AllButtons rig({.filter = SparseServer::Of(Sparse)});
  rig.ForEachButton(GetParam(), kParts, [&](const AllButtons::Way& way) {
    rig.Tap(way.taps.back());
    rig.Step(2);
    EXPECT_EQ(Held(), "") << way.name << ": still waits for an answer";
  });
}

// Our own server says that yesterday's tasks are over, others don't.
TEST(SparseServer, TheTasksOfTheDayChangeAtMidnight) {
  std::map<SparseServer::Kind, std::vector<std::string>> seen;
  for (const auto kind : {None, Sparse}) {
    LobbyRig rig({.lobby = {.filter = SparseServer::Of(kind)}});
    rig.Login("Ann", 10);
    const auto note = [&] {
      std::string ids;
      for (const StdTaskDaily* row : DailyTasks::Ins().Shown()) ids += Format("{0} ", row->protoID);
      seen[kind].push_back(ids);
    };
    note();
    for (int day = 0; day < 3; ++day) {
      rig.clock.Advance(Clock::kDay);
      rig.Step(5);
      note();
    }
    EXPECT_NE(seen[kind][0], seen[kind][1]);
  }
  EXPECT_EQ(seen[Sparse], seen[None]);
}

INSTANTIATE_TEST_SUITE_P(, SparseServers, testing::Range(std::size_t(0), kParts));

}  // namespace
