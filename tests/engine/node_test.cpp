/*
 * Follows nodes and components through activation, frames and destruction, and checks poses,
 * search, scenes and movement reports. Logger writes its hooks to the global sLog, which the
 * fixture clears and Taken() empties, so a comparison sees just what happened since the last one.
 */
#include "engine/engine.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

std::string sLog;

struct Logger : Component {
  static constexpr std::string_view kName = "Logger";
  void Say(const char* what) { sLog += name + what + " "; }
  void OnAwake() override { Say(".awake"); }
  void OnEnable() override { Say(".enable"); }
  void OnStart() override { Say(".start"); }
  void OnUpdate() override { Say(".update"); }
  void OnDisable() override { Say(".disable"); }
  void OnDestroy() override { Say(".destroy"); }
};

struct Nodes : testing::Test {
  Nodes() { sLog.clear(); }
  Engine engine;
};

std::string Taken() { return std::exchange(sLog, {}); }

TEST_F(Nodes, RunHooksInOrderOverALife) {
  Ref<Node> a = Node::New("a"), b = Node::New("b", a);
  // Under an inactive parent the component is added but not awakened. Activating a runs awake and
  // enable at once, while start waits for the next step.
  a->SetActive(false);
  Ref<Logger> logger = b->Add<Logger>();
  engine.Step(0.1);
  EXPECT_EQ(Taken(), "");
  a->SetActive(true);
  EXPECT_EQ(Taken(), "b.awake b.enable ");
  engine.Step(0.1);
  engine.Step(0.1);
  EXPECT_EQ(Taken(), "b.start b.update b.update ");
  logger->SetEnabled(false);
  engine.Step(0.1);
  logger->SetEnabled(true);
  EXPECT_EQ(Taken(), "b.disable b.enable ");
  // Destroy() is deferred: the references hold until the next step, which still updates b before
  // taking it away. DestroyNow() works at once.
  Destroy(a);
  EXPECT_TRUE(logger);
  engine.Step(0.1);
  EXPECT_EQ(Taken(), "b.update b.disable b.destroy ");
  EXPECT_FALSE(logger);
  EXPECT_FALSE(b);
}

TEST_F(Nodes, CanBeDestroyedByTheirOwnHooks) {
  struct Fatal : Component {
    void OnUpdate() override {
      // The component goes on running after its node is destroyed, so the object must stay
      // readable until its hook returns.
      DestroyNow(&Node());
      EXPECT_FALSE(Alive());
    }
    // Runs while the destruction is already under way, so DestroyNow() must bear a second call for
    // the same component.
    void OnDestroy() override { DestroyNow(this); }
  };
  struct Thrower : Component {
    void OnUpdate() override { throw std::runtime_error("expected by a test"); }
  };
  // A throwing hook must not stop the frame: c still gets both its updates.
  Node::New()->Add<Thrower>();
  Ref<Node> doomed = Node::New("doomed");
  doomed->Add<Fatal>();
  doomed->Add<Fatal>();
  Node::New("c")->Add<Logger>();
  engine.Step(0.1);
  engine.Step(0.1);
  EXPECT_FALSE(doomed);
  EXPECT_EQ(Taken(), "c.awake c.enable c.start c.update c.update ");
}

TEST_F(Nodes, KeepOrChangeTheirPoseWithANewParent) {
  Ref<Node> parent = Node::New("p");
  parent->SetLocalPose({10, 0, 0}, FromEuler({0, 90, 0}));
  parent->SetLocalScale({2, 2, 2});
  Ref<Node> child = Node::New("c");
  child->SetPosition({1, 2, 3});
  child->SetParent(parent);
  EXPECT_LT(Distance(child->Position(), {1, 2, 3}), 1e-4f);
  parent->SetPosition({11, 0, 0});
  EXPECT_LT(Distance(child->Position(), {2, 2, 3}), 1e-4f);
  child->SetLocalPosition({0, 0, 1});
  // Local (0, 0, 1) doubles to (0, 0, 2), turns to (2, 0, 0) and lands at 11 + 2 = 13.
  EXPECT_LT(Distance(child->Position(), {13, 0, 0}), 1e-4f);
  child->SetParent({}, Keep::Local);
  EXPECT_LT(Distance(child->Position(), {0, 0, 1}), 1e-4f);
  EXPECT_THROW(parent->SetParent(parent), std::logic_error);
}

TEST_F(Nodes, AreFoundByNameAndPath) {
  Ref<Node> tank = Node::New("Tank"), body = Node::New("Body", tank), hidden = Node::New("Turret", tank);
  Ref<Node> turret = Node::New("Turret", body);
  hidden->SetActive(false);
  // hidden is older and has the same name, but Find() skips inactive nodes. FindAllBelow()
  // includes them and matches parts of names.
  EXPECT_EQ(Find("Turret"), turret);
  EXPECT_EQ(Find("Tank/Body/Turret"), turret);
  EXPECT_EQ(FindBelow(*tank, "Body/Turret"), turret);
  EXPECT_FALSE(Find("Tank/Turret"));
  std::vector<Ref<Node>> all;
  FindAllBelow(*tank, "urr", all);
  EXPECT_EQ(all.size(), 2u);
}

TEST_F(Nodes, SleepInTemplatesAndSurviveWhenKept) {
  Ref<Node> model = Node::NewTemplate("model");
  model->Add<Logger>();
  EXPECT_FALSE(model->Active());
  engine.Step(0.1);
  EXPECT_EQ(Taken(), "");
  Ref<Node> kept = Node::New("kept"), left = Node::New("left");
  KeepForever(*kept);
  engine.Unload(*engine.activeScene);
  EXPECT_TRUE(kept);
  EXPECT_FALSE(left);
  DestroyNow(model);
}

TEST_F(Nodes, ReportWhichWatchedNodesMoved) {
  Ref<Node> a = Node::New("a"), b = Node::New("b", a);
  b->Watch();
  a->SetPosition({1, 0, 0});
  a->SetPosition({2, 0, 0});
  // Only the watched b is listed, and once, although it was its parent that moved, and twice.
  EXPECT_EQ(engine.TakeMoved(), std::vector<Node*>{b.get()});
  EXPECT_EQ(b->Position(), (Vec3{2, 0, 0}));
  a->SetPosition({3, 0, 0});
  EXPECT_EQ(engine.TakeMoved().size(), 1u);
}

}  // namespace
}  // namespace engine
