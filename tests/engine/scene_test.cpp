/*
 * Checks loading scenes from files: what a switch removes, when nodes wake, how failures show and
 * which requests a switch cancels. The fixture writes a small set of assets, with one scene that
 * is cut off in the middle. LoadScene only starts the work, so the tests step the engine until the
 * load is no longer in the Loading state and then look at the scenes and nodes. Herald components
 * write to a shared string whether they could see the rest of their scene.
 */
#include "engine/scene.h"

#include "engine/render/renderer.h"
#include "engine/render/settings.h"
#include "engine/workers.h"
#include "tests/engine/assets/files.h"

namespace engine {
namespace {

// Outside the fixture, because the loader creates the components that write to it. The fixture
// empties it for each test.
std::string sWoke;

struct Herald : Component {
  static constexpr std::string_view kName = "Herald";
  Ref<engine::Node> friendNode;
  static void Describe(auto& v) { v("friend", &Herald::friendNode); }
  // "knows " needs both the reference and the node itself, so all nodes of a scene must exist and
  // be linked before the first one wakes.
  void OnAwake() override { sWoke += friendNode && Find("Tree") ? "knows " : "alone "; }
};

struct Scenes : AssetTest {
  Scenes() {
    sWoke.clear();
    RegisterComponent<Herald>();
    RegisterRenderComponents();
    Write("Tree.obj", "v 0 0 0\nv 0 0 1\nv 1 0 0\nf 1 2 3\n");
    Write("Bark.material.json", R"({"properties": {"_Color": "#806040"}})");
    Write("Tree.node.json", R"({"components": {"MeshRenderer": {"mesh": "Tree", "materials": ["Bark"]}}})");
    // Herald comes before the Tree that it refers to, so the reference cannot be resolved while
    // reading from top to bottom. The two trees use the same node file, one of them inactive.
    Write("Scenes/Wood.scene.json", R"({
      "surroundings": {"fogStart": 42, "sun": [1, 0, 0], "lightmaps": [""]},
      "nodes": [{"name": "Herald", "components": {"Herald": {"friend": "Tree"}}},
                {"use": "Tree", "pos": [5, 0, 0]}, {"use": "Tree", "name": "Other", "active": false}]})");
    Write("Scenes/Clearing.scene.json", R"({"nodes": []})");
    Write("Scenes/Cut.scene.json", "{\"nodes\": [");
    Open();
  }
};

TEST_F(Scenes, ReplaceAllButPersistentNodesAndReportWhenTheyAreLoaded) {
  const Ref<Node> old = Node::New("old"), kept = Node::New("kept");
  KeepForever(*kept);
  std::string received;
  // Notes whether the new nodes can already be found when the event is raised. A second event
  // would make the text longer.
  OnSceneLoaded() += [&](Scene& scene, LoadMode) { received += scene.name + (Find("Tree") ? "+" : "-"); };
  const auto load = LoadScene("Wood", LoadMode::Single);
  ASSERT_TRUE(load);
  // The old nodes stay until the new scene is ready.
  EXPECT_TRUE(old);
  float progress = 0;
  ASSERT_TRUE(StepUntil([&] {
    // Progress may pause between steps but must not go back.
    EXPECT_GE(load->Progress(), progress);
    progress = load->Progress();
    return load->Current() != SceneLoad::State::Loading;
  }));
  EXPECT_EQ(load->Current(), SceneLoad::State::Done);
  EXPECT_EQ(load->Progress(), 1);
  EXPECT_EQ(received, "Wood+");
  EXPECT_EQ(sWoke, "knows ");
  EXPECT_FALSE(old);
  EXPECT_TRUE(kept);
  EXPECT_EQ(engine.activeScene, FindScene("Wood"));
  EXPECT_EQ(SceneSurroundings().fogStart, 42);
  ASSERT_EQ(engine.activeScene->roots.size(), 3u);
  const auto tree = engine.activeScene->roots[1]->Get<MeshRenderer>();
  const auto other = engine.activeScene->roots[2]->Get<MeshRenderer>();
  EXPECT_EQ(tree->Node().Position(), (Vec3{5, 0, 0}));
  // Compares pointers: both uses of the tree share one mesh, and below one material, and do not
  // load copies.
  EXPECT_EQ(tree->mesh, other->mesh);
  EXPECT_EQ(tree->SharedMaterial(), other->SharedMaterial());
  EXPECT_EQ(tree->SharedMaterial()->name, "Bark");
}

TEST_F(Scenes, AddThemselvesOrFailButNeverStaySilent) {
  const Ref<Node> old = Node::New("old");
  Scene* const first = engine.activeScene;
  // An unknown name is refused at once with null. A broken file is only noticed while loading, so
  // its request is accepted and ends as Failed.
  EXPECT_FALSE(LoadScene("Nowhere", LoadMode::Single));
  testing::internal::CaptureStderr();
  const auto wood = LoadScene("Wood", LoadMode::Additive), cut = LoadScene("Cut", LoadMode::Single);
  const auto ended = [](const auto& load) { return load->Current() != SceneLoad::State::Loading; };
  ASSERT_TRUE(StepUntil([&] { return ended(wood) && ended(cut); }));
  EXPECT_NE(testing::internal::GetCapturedStderr().find("Cut.scene.json"), std::string::npos);
  EXPECT_EQ(cut->Current(), SceneLoad::State::Failed);
  // A switch that fails removes nothing. The active scene also stays, since loading Wood
  // additively does not change it.
  EXPECT_TRUE(old);
  EXPECT_EQ(engine.activeScene, first);
  SetActiveScene(*FindScene("Wood"));
  // New nodes go into the active scene.
  EXPECT_EQ(Node::New()->Scene()->name, "Wood");
}

// A large scene that arrives after the next switch must not appear in the new scene.
TEST_F(Scenes, ThatWereRequestedBeforeASwitchAreDropped) {
  Module<Workers>().waits = true;
  const auto slow = LoadScene("Wood", LoadMode::Additive), quick = LoadScene("Clearing", LoadMode::Single),
             after = LoadScene("Wood", LoadMode::Additive);
  ASSERT_TRUE(StepUntil([&] { return after->Current() != SceneLoad::State::Loading; }));
  // Its file is fine, but it was requested before the switch to Clearing and so is given up. The
  // same scene requested after the switch is loaded.
  EXPECT_EQ(slow->Current(), SceneLoad::State::Failed);
  EXPECT_EQ(quick->Current(), SceneLoad::State::Done);
  EXPECT_EQ(after->Current(), SceneLoad::State::Done);
  // Clearing and the later Wood.
  EXPECT_EQ(engine.scenes.size(), 2u);
}

}  // namespace
}  // namespace engine
