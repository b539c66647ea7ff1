/*
 * Checks which vegetation instances reach the frame's draw list, by distance, by the settings and
 * while the ground comes and goes. The fixture writes a small map's files, opens them, names the
 * map as the target and only then gives the ground its rows of plants. The tests change one
 * condition, let frames pass and compare the number of instances per mesh. The last test opens a
 * real map instead and expects it to load without a single log line.
 */
#include "scene/scenery/AssetInstanceManager.h"

#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "scene/SceneSubsystem.h"
#include "scene/scenery/GrassLOD.h"
#include "scene/terrain/HexagonTerrain.h"
#include "tests/resources/GameFiles.h"
#include "tests/scene/scenery/SceneryTest.h"

namespace {

using engine::Vec3;

// Flat ground with a row of herbs and grass that leads away from the camera at its edge.
struct SmallScenery : SceneryTest {
  SmallScenery() : SceneryTest(400) {
    GameFiles files;
    for (const char* mesh : {"Herb", "HerbFar", "Tuft"})
      files.Write(std::string(mesh) + ".obj", "v 0 0 0\nv 0 1 0\nv 1 0 0\nf 1 2 3\n");
    files.Write("Leaf.material.json", R"({"shader": "TarskWar/TreeLeaf"})");
    files.Write("Herbs.data.json", R"({"Type": 1, "Assets": [
      {"AssetID": "0-Herbs", "AssetLOD": "Herb", "AssetLOD1": "HerbFar", "AssetMaterial": "Leaf"}]})");
    files.Write("Meadow.data.json", R"({"Assets": [
      {"AssetID": "0-Meadow", "AssetLOD": "Tuft", "AssetMaterial": "Leaf"}]})");
    files.Write("InsAssetRes/GameAssetRes_Valley.data.json", R"({"mGameAssets": ["Herbs", "Meadow"],
      "LOD0DistanceParameters": [50, 50, 50, 0], "LOD1DistanceParameters": [100, 100, 100, 0]})");
    files.Open();
    // The name selects GameAssetRes_Valley, which was written above and lists both asset sets.
    SceneSubsystem::SetTargetLoadingScene("Valley");
    GameActor::GetCachedCamera()->Node().SetPosition({200, 2, -1});

    ground = engine::Find("Ground");
    // The ground is off while the component is added, because cells take up their plants when it
    // becomes active. TreeDatas and GrassDatas must therefore be set before SetActive(true).
    ground->SetActive(false);
    const auto hexagons = ground->Add<HexagonTerrain>();
    hexagons->TreeDatas = Row("0-Herbs", 0);
    hexagons->GrassDatas = Row("0-Meadow", 2);  // 4 blades per position
    ground->SetActive(true);
  }

  // At x = 200 and z = 0, 5, 10, 15, 40, 45, …: the northern halves of the cells of column 5.
  static std::shared_ptr<GameAssetInstances> Row(const char* asset, int digit) {
    auto all = std::make_shared<GameAssetInstances>();
    for (int row = 0; row < 10; ++row) {
      GameAssetLayerCell cell;
      cell.ChunkID = std::to_string(601 + row);
      GameAssetLayerItems items{AssetGUIDOf(asset), {}};
      for (int i = 0; i < 4; ++i) {
        cell.Xs.push_back(std::int16_t(200 * P_FACTOR));
        cell.Zs.push_back(std::int16_t(float(row * 40 + i * 5) * P_FACTOR));
        cell.SXY.push_back(100);
        cell.SZ.push_back(200);
        // The last digit carries the density and the rest is the position's place in Xs and Zs: 32
        // means position 3 with digit 2.
        items.Index.push_back(std::int16_t(i * 10 + digit));
      }
      cell.ChunkAssetItems2 = {items};
      all->AssetChunks.push_back(cell);
    }
    return all;
  }

  // The number of instances per mesh in the next frame.
  std::map<std::string, std::uint32_t> Drawn() {
    for (int i = 0; i < 3; ++i) game.Step();
    std::map<std::string, std::uint32_t> drawn;
    // The shader's prefix selects the vegetation; both assets use Leaf, whose shader is
    // TarskWar/TreeLeaf.
    for (const engine::DrawItem& item : engine::CurrentFrame().items)
      if (item.mesh && item.material && item.material->shader.starts_with("TarskWar/Tree"))
        drawn[item.mesh->name] += item.instanceCount;
    // A mesh without instances has no entry, so an empty map means that no vegetation was drawn.
    return drawn;
  }
  using Counts = std::map<std::string, std::uint32_t>;
  Ref<engine::Node> ground;
};

TEST_F(SmallScenery, ThinsOutWithDistance) {
  const Counts drawn = Drawn();
  // The camera stands at z = -1. Herbs at z = 0, 5, 10, 15, 40 and 45 are within 50 of it and use
  // the first mesh; those at 50, 55, 80, 85, 90 and 95 are within 100 and use the second. The next
  // one, at 120, is too far away.
  EXPECT_EQ(drawn, (Counts{{"Herb", 6}, {"HerbFar", 6}, {"Tuft", 6 * 4}}))
      << "without a simpler mesh tufts aren't drawn far away";

  // The full height is 2, from SZ = 200, so 3 is above any first value. The comparison relies on
  // instances being listed from near to far, in the order in which Row creates them.
  float last = 3;
  for (const engine::DrawItem& item : engine::CurrentFrame().items)
    if (item.mesh && item.mesh->name.starts_with("Herb"))
      for (std::uint32_t i = 0; i < item.instanceCount; ++i) {
        const engine::Mat4& place = engine::CurrentFrame().instances[item.firstInstance + i];
        EXPECT_LE(place(1, 1), last) << "they grow instead of popping up";
        last = place(1, 1);
        EXPECT_NEAR(place(1, 1), 2 * place(0, 0), 1e-4f);
      }
  EXPECT_LT(last, 1);

  GameActor::GetCachedCamera()->Node().SetPosition({200, 2, 1000});
  EXPECT_EQ(Drawn(), Counts{});
}

TEST_F(SmallScenery, FollowsItsSwitches) {
  // The second map reads the first one, which works because declarators are initialized from left
  // to right.
  const Counts all = Drawn(), herbs{{"Herb", all.at("Herb")}, {"HerbFar", all.at("HerbFar")}};
  GameGlobalSetting& setting = GameGlobalSetting::Ins();
  setting.RenderVegetationGrass = false;
  EXPECT_EQ(Drawn(), herbs);
  setting.RenderVegetationTree = false;
  EXPECT_EQ(Drawn(), Counts{});
  setting.RenderVegetationGrass = setting.RenderVegetationTree = true;
  EXPECT_EQ(Drawn(), all);

  Add("Grass", 0)->Add<GrassLOD>();
  game.Step();
  GrassLOD::ShowGrass(false);
  EXPECT_EQ(Drawn(), herbs) << "hiding the grass affects both ways of drawing it";
}

// The ground disappears and returns while the worker thread may be using it.
TEST_F(SmallScenery, GroundMayVanishAtAnyTime) {
  const Counts all = Drawn();
  // The ground is on after rounds 0, 3, 6 and so on, and off after the two rounds that follow
  // each. The switch comes right after a step, with no wait for the worker.
  for (int i = 0; i < 50; ++i) {
    game.Step();
    ground->SetActive(i % 3 == 0);
  }
  ground->SetActive(false);
  EXPECT_EQ(Drawn(), Counts{});
  ground->SetActive(true);
  EXPECT_EQ(Drawn(), all);
}

// The game finds everything that the map's files name: cells, objects and components.
TEST_F(SceneTest, MapsHaveTheirSmallScenery) {
  std::string received;
  // The callback needs a name, since the same object is added to onLog and later removed. It
  // refers to a local string and must be gone before the test returns.
  const Callback<void(engine::LogLevel, const std::string&)> hook = [&](engine::LogLevel, const std::string& line) {
    received += line + "\n";
  };
  engine::onLog += hook;
  SceneSubsystem::SetTargetLoadingScene("ProvingGround");
  Open("ProvingGround");
  for (int i = 0; i < 3; ++i) game.Step();
  engine::onLog -= hook;
  EXPECT_EQ(received, "");

  std::map<std::string, std::uint32_t> drawn;
  for (const engine::DrawItem& item : engine::CurrentFrame().items)
    if (item.mesh) drawn[item.mesh->name] += item.instanceCount;
  EXPECT_GT(drawn["Tuft"], 100u);
}

}  // namespace
