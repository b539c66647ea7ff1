/*
 * Loads assets by path through ResourceSubsystem, where downloads win over the game's own files.
 * Requests wait in a queue that is worked off frame by frame, so the tests ask, step the game and
 * compare a log of the answers in their order of arrival. What is cached is answered inside the
 * call. A failure calls back too, with nothing, and mustn't block later requests.
 */
#include "resources/ResourceSubsystem.h"

#include "core/event/TimerSubsystem.h"
#include "core/util/AssetLoads.h"
#include "engine/scene.h"
#include "engine/workers.h"
#include "tests/core/TestGame.h"
#include "tests/engine/HttpServer.h"
#include "tests/resources/GameFiles.h"

#include <gtest/gtest.h>
#include <algorithm>

namespace {

using engine::TextAsset;

struct Resources : testing::Test {
  TestGame game{{Subsystem<ResourceSubsystem>("ResourceSubsystem"), Subsystem<TimerSubsystem>("TimerSubsystem")}};
  GameFiles files;
  std::string log;

  Resources() { engine::Module<engine::Workers>().waits = true; }
  void Ask(const std::string& path) {
    ResourceSubsystem::LoadResourceAsyn<TextAsset>(
        path, [this](std::shared_ptr<TextAsset> text) { log += text ? text->text + " " : "none "; });
  }
  // Runs the frames, then hands out the answers and empties the log, so that each check sees only
  // what is new.
  std::string Log(int frames = 0) {
    while (frames-- > 0) game.Step();
    return std::exchange(log, {});
  }
};

TEST_F(Resources, ComeFromDownloadsThenFromTheGame) {
  files.Write("Texts/a.txt", "own-a");
  files.Write("Texts/b.txt", "own-b");
  files.Open();
  GameFiles::WriteBundle("Texts/b", TextAsset::kKind, "Texts/b.txt", "new-b");
  GameFiles::WriteBundle("Texts/b", engine::Material::kKind, "Texts/b.material.json", R"({"queue": 3000})");
  Ask("Texts/a");
  Ask("Texts/b");
  Ask("Texts/c");
  Ask("");
  Ask("../../Texts/a");
  // One of the five requests is answered before a frame has passed. The others take up to two
  // frames, and the downloaded new-b is used instead of own-b.
  EXPECT_EQ(Log(), "none ");
  EXPECT_EQ(Log(2), "own-a none none new-b ");
  // Upper and lower case don't matter in a path, not even for the cache.
  Ask("texts/A");
  EXPECT_EQ(Log(), "own-a ") << "cached";

  // The other bundle with this path is used, although the text was requested first.
  game.manager.GetSubsystem<ResourceSubsystem>()->ClearCachedResourceTemplate();
  const auto material = ResourceSubsystem::LoadResourceSync<engine::Material>("Texts/b");
  ASSERT_TRUE(material);
  EXPECT_EQ(material->queue, 3000);
  testing::internal::CaptureStderr();
  Ask("Texts/b");
  EXPECT_EQ(Log(), "none ") << "a path refers to only one asset at a time";
  EXPECT_NE(testing::internal::GetCapturedStderr().find("Texts/b"), std::string::npos);
}

TEST_F(Resources, AreFoundInDownloadsByAllLayers) {
  files.Write("Texts/a.txt", "own-a");
  files.Open();
  GameFiles::WriteBundle("Texts/b", TextAsset::kKind, "Texts/b.txt", "new-b");
  EXPECT_TRUE(AssetLoads::Exists<TextAsset>("Texts/a"));
  EXPECT_TRUE(AssetLoads::Exists<TextAsset>("Texts/b"));
  EXPECT_FALSE(AssetLoads::Exists<TextAsset>("Texts/c"));
  const auto text = AssetLoads::Load<TextAsset>("Texts/b");
  ASSERT_TRUE(text);
  EXPECT_EQ(text->text, "new-b");
}

TEST_F(Resources, DamagedDownloadsEndInNothing) {
  GameFiles::WriteBundle("Texts/b", TextAsset::kKind, "Texts/b.txt", "new", true);
  GameFiles::WriteBundle("Levels/x", engine::kSceneKind, "Scenes/x.scene.json", "{}", true);
  testing::internal::CaptureStderr();
  Ask("Texts/b");
  ResourceSubsystem::LoadSceneAsyn("Levels/x", [this](const auto& bundle) { log += bundle ? "scene " : "no scene "; });
  EXPECT_EQ(Log(2), "none no scene ");
  EXPECT_NE(testing::internal::GetCapturedStderr().find("b.txt.asset"), std::string::npos);
  EXPECT_FALSE(game.manager.GetSubsystem<ResourceSubsystem>()->IsAsynLoadingResource());
}

// Callbacks may load more, even the asset that has just failed. An exception in a callback doesn't affect the others.
TEST_F(Resources, AreLoadedOnceForAllCallers) {
  int again = 0;
  ResourceSubsystem::LoadResourceAsyn<TextAsset>("Nowhere", [&](std::shared_ptr<TextAsset>) {
    ResourceSubsystem::LoadResourceAsyn<TextAsset>("Nowhere", [&](std::shared_ptr<TextAsset>) { ++again; });
    throw std::runtime_error("careless");
  });
  Ask("Nowhere");
  testing::internal::CaptureStderr();
  EXPECT_EQ(Log(1), "none ");
  EXPECT_NE(testing::internal::GetCapturedStderr().find("careless"), std::string::npos);
  // The request made inside the callback isn't answered in the same round, so a callback that
  // keeps asking for a missing asset can't loop within one frame.
  EXPECT_EQ(again, 0);
  Log(1);
  EXPECT_EQ(again, 1);
}

TEST_F(Resources, ThatAreMissingMayArriveLater) {
  // This miss mustn't be remembered, or the bundle written next wouldn't be found.
  EXPECT_FALSE(ResourceSubsystem::LoadResourceSync<TextAsset>("Texts/b"));
  GameFiles::WriteBundle("Texts/b", TextAsset::kKind, "Texts/b.txt", "new");
  EXPECT_TRUE(ResourceSubsystem::LoadResourceSync<TextAsset>("Texts/b"));

  int calls = 0;  // also for a load that fails immediately
  testing::internal::CaptureStderr();
  // The text is cached by now, so the callback runs inside this call, and its exception has to be
  // caught there.
  ResourceSubsystem::LoadResourceAsyn<TextAsset>("Texts/b", [&](std::shared_ptr<TextAsset>) {
    ++calls;
    throw std::runtime_error("careless");
  });
  EXPECT_NE(testing::internal::GetCapturedStderr().find("careless"), std::string::npos);
  EXPECT_EQ(calls, 1);
}

TEST_F(Resources, LoadAFewAtATimeInOrder) {
  std::string wanted;
  for (int i = 0; i < 70; ++i) {
    files.Write("Many/" + std::to_string(i) + ".txt", std::to_string(i));
    wanted += std::to_string(i) + " ";
  }
  files.Open();
  for (int i = 0; i < 70; ++i) Ask("Many/" + std::to_string(i));
  // Each answer ends in one blank, so counting blanks counts answers. The 70 files must be no
  // fewer than MAX_LOAD_COUNT, and four frames must be enough for all of them.
  const std::string first = Log(1), all = first + Log(3);
  EXPECT_EQ(std::ranges::count(first, ' '), ResourceSubsystem::MAX_LOAD_COUNT);
  EXPECT_EQ(all, wanted);
}

TEST_F(Resources, CopiesAreOnlyMadeForLivingOwners) {
  files.Write("Crate.node.json", R"({"name": "Crate"})");
  files.Open();
  const auto count = [] { return engine::Engine::Current().activeScene->roots.size(); };
  const auto before = count();
  Ref<engine::Node> crate;
  auto gone = std::make_unique<Tracked>();
  // The owner is gone before the asset arrives, so the callback mustn't run and no copy may appear
  // in the scene.
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Crate", {*gone, [](Ref<engine::Node>) { FAIL(); }});
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Crate", [&](Ref<engine::Node> made) { crate = made; });
  constexpr std::size_t kLate = 5;  // come at any time within two seconds
  for (std::size_t i = 0; i < kLate; ++i)
    ResourceSubsystem::LoadResourceInstanceAsyn(2, "Crate", [&](Ref<engine::Node>) { log += "."; });
  gone.reset();
  const std::size_t soon = Log(1).size();
  EXPECT_LT(soon, kLate);
  ASSERT_TRUE(crate);
  EXPECT_EQ(crate->name, "Crate");
  // The 1 is the crate without a delay, and soon counts the delayed ones that came early. A copy
  // for the dead owner would make it one more.
  EXPECT_EQ(count(), before + 1 + soon);
  game.Step(2);
  // After two more seconds the rest has come: if 1 was early, 4 dots are in the log now.
  EXPECT_EQ(soon + Log().size(), kLate);
}

// Even if it is loaded: a vehicle asks for its weapons while it is still being created.
TEST_F(Resources, ADelayedCopyComesInALaterFrame) {
  files.Write("Crate.node.json", R"({"name": "Crate"})");
  files.Open();
  ASSERT_TRUE(ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>("Crate"));
  // The template is cached, but the delay still rules out an answer inside the call.
  ResourceSubsystem::LoadResourceInstanceAsyn(0.01f, "Crate", [&](Ref<engine::Node>) { log += "here "; });
  EXPECT_EQ(Log(), "");
  game.Step(0.1);
  EXPECT_EQ(Log(), "here ");
}

TEST_F(Resources, InputComesBackByItself) {
  std::string received;
  game.manager.GetSubsystem<ResourceSubsystem>()->OnCanTriggerEvent = [&](bool on) { received += on ? "on " : "off "; };
  game.Step(0.1);
  received.clear();
  ResourceSubsystem::UpdateCanTriggerEvent(false);
  // Nothing here switches input on again; the subsystem does so itself, between 5.9 and 6.1
  // seconds after it went off.
  game.Step(5.9);
  EXPECT_EQ(received, "off ");
  game.Step(0.2);
  EXPECT_EQ(received, "off on ");
}

TEST_F(Resources, PackagedBundlesAreListed) {
  const auto folder = files.folder / "packaged";
  GameUtil::CheckFolder(folder / "Version.txt");
  // Only the part before the first bar names an asset, and its endings are cut: Texts/a.txt.asset
  // becomes Texts/a. A line with nothing before .asset must do no harm, and one without that
  // ending isn't listed.
  GameUtil::SaveStringToFile(folder / "Version.txt",
                             "Texts/a.txt.asset|3.0|a.asset\nDatas/rules.asset.asset\n.asset\nnothing\n");
  GameFiles::WriteBundle("Texts/a", TextAsset::kKind, "Texts/a.txt", "packaged", false, folder);
  AssetBundleManager bundles(folder);
  EXPECT_EQ(bundles.GetResourceAsyncType("Texts/a", TextAsset::kKind), ABStreaming);
  EXPECT_EQ(bundles.GetResourceAsyncType("Datas/rules", engine::kAnyAsset), ABStreaming);
  EXPECT_EQ(bundles.GetResourceAsyncType("nothing", TextAsset::kKind), ResObj);
  const auto text = std::dynamic_pointer_cast<TextAsset>(bundles.SyncLoadAssetBundle("Texts/a", TextAsset::kKind));
  ASSERT_TRUE(text);
  EXPECT_EQ(text->text, "packaged");
}

}  // namespace
