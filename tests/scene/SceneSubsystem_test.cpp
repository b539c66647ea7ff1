/*
 * Switches between small scenes and checks what is reported, what is destroyed and what survives
 * on the way. The callback of a switch and the scene events all append to one string, so a single
 * comparison covers their order, number and scene names. Nothing moves until a test steps the
 * game, which lets it stop halfway through a switch or start another one there.
 */
#include "scene/SceneSubsystem.h"

#include "core/event/EventSubsystem.h"
#include "core/event/TimerSubsystem.h"
#include "engine/render/renderer.h"
#include "resources/ResourceSubsystem.h"
#include "scene/GameActor.h"
#include "tests/resources/GameFiles.h"
#include "tests/rig/Tables.h"
#include "tests/scene/SceneTest.h"

namespace {

struct Switching : SceneTest {
  Switching()
      : SceneTest({Subsystem<EventSubsystem>("EventSubsystem"), Subsystem<ResourceSubsystem>("ResourceSubsystem"),
                   Subsystem<TimerSubsystem>("TimerSubsystem"), Subsystem<SceneSubsystem>("SceneSubsystem")}) {
    files.Write("Bark.material.json", R"({"properties": {"_Color": "#806040"}})");
    files.Write("Tree.node.json", R"({"components": {"MeshRenderer": {"materials": ["Bark"]}}})");
    // Wood uses Tree, which uses Bark, so loading this scene also loads a node file and a
    // material.
    files.Write("Scenes/Wood.scene.json",
                R"({"nodes": [{"use": "Tree"}, {"name": "Eye", "components": {"Camera": {}}}]})");
    files.Write("Scenes/Field.scene.json", R"({"nodes": [{"name": "Barn"}]})");
    // Ends after its first brace and can't be parsed, for the test of failures.
    files.Write("Scenes/Cut.scene.json", "{");
    files.Open();
    for (const MsgCommand command : {MsgCmd_Scene_Load, MsgCmd_Scene_Finished, MsgCmd_Scene_Failded})
      EventSubsystem::RegisterEventFunc(MsgType_Scene, command, [this, command](const MessageObject& msg) {
        // Adds the command's number and the scene's name: a load that succeeds gives "0Wood 2Wood
        // ", one that fails gives "0Cut 3Cut ".
        received += std::to_string(int(command)) + msg.Obj.Text() + " ";
      });
  }
  void Switch(std::string_view scene, bool fade = false) {
    SceneSubsystem::AsyncSwitchScene(scene, [this] { received += "in "; }, fade);
  }
  void StepUntil(std::string_view word) {
    // Gives up quietly after 200 steps, which are 20 seconds of game time, and leaves it to the
    // caller's next check to fail. A word that is already there ends the wait at once, so tests
    // clear the string before they wait for the same word again.
    for (int i = 0; i < 200 && received.find(word) == received.npos; ++i) game.Step(0.1);
  }

  GameFiles files;
  std::string received;
};

TEST_F(Switching, LeadsThroughTheLoadingScene) {
  const auto old = engine::Node::New("old");
  bool rang = false;
  game.manager.GetSubsystem<TimerSubsystem>()->RegisteTime(1, [&] { rang = true; });
  Switch("Wood");
  // Stops between the two halves of the switch: the old scene is gone and the loading scene is
  // there, but the event for loading Wood hasn't been sent.
  StepUntil("in");
  EXPECT_EQ(received, "in ");
  EXPECT_FALSE(old);
  EXPECT_TRUE(GameActor::GetCachedLoadingUICamera());
  StepUntil("2");
  EXPECT_EQ(received, "in 0Wood 2Wood ");
  EXPECT_EQ(engine::Engine::Current().activeScene->name, "Wood");
  EXPECT_TRUE(engine::Find("Tree"));
  EXPECT_FALSE(engine::Find("SceneLoading"));
  EXPECT_FALSE(rang) << "timers end with their scene";

  // Unused assets are unloaded on the way to the next scene.
  const std::weak_ptr<engine::Asset> bark = engine::assets::Load<engine::Material>("Bark");
  EXPECT_FALSE(bark.expired());
  received.clear();
  Switch("Field");
  StepUntil("2");
  EXPECT_TRUE(bark.expired());
}

TEST_F(Switching, ReportsWhenTheSceneCantBeLoaded) {
  testing::internal::CaptureStderr();
  // Three ways to fail: Nowhere has no file, Cut is incomplete JSON, and Torn is found only as a
  // bundle. Each still passes through the loading scene and announces its load before it reports
  // the failure.
  for (const char* scene : {"Nowhere", "Cut", "Torn"}) {
    GameFiles::WriteBundle("Assets/Scenes/Levels/Torn/Torn", engine::kSceneKind, "Scenes/Torn.scene.json", "{}", true);
    received.clear();
    Switch(scene);
    StepUntil("3");
    EXPECT_EQ(received, "in 0" + std::string(scene) + " 3" + scene + " ");
  }
  EXPECT_NE(testing::internal::GetCapturedStderr().find("[Scene Loading] Scene Load Failed : Torn"), std::string::npos);
}

TEST_F(Switching, PrefersDownloadedScenes) {
  // The scene Field now exists twice, and the different names of the barns tell which one was
  // loaded.
  GameFiles::WriteBundle("Assets/Scenes/Levels/Field/Field", engine::kSceneKind, "Scenes/Field.scene.json",
                         R"({"nodes": [{"name": "New barn"}]})");
  Switch("Field");
  StepUntil("2");
  EXPECT_TRUE(engine::Find("New barn"));
  EXPECT_FALSE(engine::Find("Barn"));
}

TEST_F(Switching, WaitsForTheFadeOut) {
  const auto old = engine::Node::New("old");
  for (int i = 0; i < 8; ++i) game.Step(0.01);
  Switch("Field", true);
  // These 0.2 seconds are shorter than the fade, so the old scene must still be there, together
  // with the node that darkens it.
  for (int i = 0; i < 20; ++i) game.Step(0.01);
  EXPECT_TRUE(old);
  EXPECT_TRUE(engine::Find("_CameraFadeInOut_"));
  StepUntil("2");
  EXPECT_EQ(received, "in 0Field 2Field ");
  EXPECT_FALSE(engine::Find("_CameraFadeInOut_"));

  // A switch that doesn't wait overtakes it.
  received.clear();
  // The first switch is still fading when the second one starts. It must vanish completely:
  // neither its callback nor its events may appear, so there is one "in" and no "Field".
  Switch("Field", true);
  game.Step(0.01);
  Switch("Wood");
  StepUntil("2");
  EXPECT_EQ(received, "in 0Wood 2Wood ");
}

// A hundred switches, each started at another moment of the one before, while closed screens still wait for loads of
// all kinds. The sanitizers find accesses to destroyed objects; the test checks that nothing that arrives late appears
// in the last scene.
TEST_F(Switching, AHundredTimesWithLoadsInFlight) {
  // A reference to the workers' own flag. If true, loads finish within their frame; if false, they
  // can arrive frames later, which is the case this test is after.
  bool& waits = engine::Module<engine::Workers>().waits;
  struct Screen : Tracked {
    int trees = 0;
    void OnTree(Ref<engine::Node>) { ++trees; }
    void OnBark(std::shared_ptr<engine::Material>) { ++trees; }
  };
  for (int i = 0; i < 100; ++i) {
    // Lives for one turn of the loop, so up to 80 loads can still be under way when it is
    // destroyed. Their callbacks must not reach it after that.
    Screen screen;
    for (int load = 0; load < 40; ++load) {
      // Every fourth load asks for a name from "Tree0" to "Tree99", for which there is no file, so
      // failed loads are in flight as well.
      const std::string path = load % 4 ? "Tree" : "Tree" + std::to_string(i);  // some don't exist
      ResourceSubsystem::LoadResourceInstanceAsyn(load % 3 ? 0 : 0.3f, path, {&screen, &Screen::OnTree});
      ResourceSubsystem::LoadResourceAsyn<engine::Material>("Bark", {&screen, &Screen::OnBark});
    }
    // False in every fourth turn, when i is a multiple of 4.
    waits = i % 4;  // sometimes the threads are slower than the frames
    if (i % 2) game.Step(0.1);
    Switch(i % 2 ? "Wood" : "Field", i % 3 == 0);
    // Between 0 and 30 frames. As 7 and 31 have no common factor, any 31 turns in a row use each
    // number once; i = 5 gives 35 % 31 = 4. With 0 the next switch follows without a frame in
    // between.
    for (int frame = i * 7 % 31; frame > 0; --frame) game.Step(0.1);
  }
  // The last switch runs with loads that finish in their frame, so that its outcome doesn't depend
  // on the threads.
  waits = true;
  received.clear();
  Switch("Field");
  StepUntil("2");
  EXPECT_EQ(received, "in 0Field 2Field ");
  const auto& engine = engine::Engine::Current();
  ASSERT_EQ(engine.scenes.size(), 2u);
  // Field has just the barn as its root. A Tree that arrived late would be a second one.
  for (const auto& scene : engine.scenes) EXPECT_EQ(scene->roots.size(), 1u) << scene->name;
  EXPECT_FALSE(game.manager.GetSubsystem<ResourceSubsystem>()->IsAsynLoadingResource());
}

TEST_F(Switching, TheLobbyFollowsTheTheme) {
  UseTables();
  EXPECT_EQ(SceneSubsystem::DepotSceneName(), "cheku_xin");
  // The result says whether the theme changed: false for an unknown one and also for the one
  // already set. A refused theme leaves the current one in place.
  EXPECT_FALSE(SceneSubsystem::SetDeportThemeID(39999)) << "the tables have no such theme";
  EXPECT_TRUE(SceneSubsystem::SetDeportThemeID(40001));
  EXPECT_FALSE(SceneSubsystem::SetDeportThemeID(40001)) << "this theme is already active";
  EXPECT_EQ(SceneSubsystem::DepotSceneName(), "cheku_sulian");
  // The index is looked up for the given theme, not for the active one, which is still 40001. An
  // unknown theme gives 2.
  EXPECT_EQ(SceneSubsystem::GetDeportThemeIndex(40006), 7u);
  EXPECT_EQ(SceneSubsystem::GetDeportThemeIndex(39999), 2u);
}

}  // namespace
