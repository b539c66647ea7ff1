/*
 * Checks the hexagonal grid laid over a terrain, the levels of detail within one cell and the
 * assignment of scenery to cells. The grid is computed from the terrain's size alone, so those
 * tests need no scene. The cell test feeds one cell with camera positions and compares the level
 * for each kind of scenery. The last part runs the component on real ground, where switching the
 * node on builds the cells and switching it off clears them.
 */
#include "scene/terrain/HexagonTerrain.h"

#include "engine/terrain.h"
#include "scene/GameActor.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Vec3;

std::shared_ptr<engine::TerrainData> Flat(float width, float depth) {
  const auto data = std::make_shared<engine::TerrainData>();
  data->side = 2;
  data->size = {width, 10, depth};
  data->heights.resize(4);
  return data;
}

// The wanted extra width is split between both sides: 45 moves the lower bound to -22.5.
std::vector<HexagonCellInfo> Grid(float width, float depth, engine::Bounds& bounds, float more = 0) {
  return HexagonTerrainHelper::GenerateHexagonTerrainCells(*Flat(width, depth), {}, bounds, {more, 0, more}, {});
}

TEST(HexagonGrid, CoversTheGround) {
  // 512 and 513 lie on either side of a change of density: up to 512 the width is divided by 20,
  // which gives 25.6, above it by 42, which gives 12.2. IDs are the column followed by a row of
  // two digits, so "1115" is row 15 of column 11.
  const struct {
    float width, depth;
    std::size_t cells;
    float radius;
    const char* last;
  } cases[] = {{1000, 1000, 473, 1000 / 42.0f, "2122"},
               {513, 513, 473, 513 / 42.0f, "2122"},
               {512, 512, 116, 25.6f, "1111"},
               {400, 800, 158, 20, "1115"}};
  for (const auto& [width, depth, count, radius, last] : cases) {
    SCOPED_TRACE(width);
    engine::Bounds bounds;
    const auto cells = Grid(width, depth, bounds);
    ASSERT_EQ(cells.size(), count);
    EXPECT_EQ(cells.back().ID, last);
    EXPECT_NEAR(cells[0].HexagonInnerRadius, radius, 1e-4f);
    EXPECT_EQ(cells[0].ID, "101");
    EXPECT_EQ(cells[1].ID, "201") << "the next column";
    EXPECT_EQ(cells[0].Corners[2], (Vec3{0, 0, 0})) << "inside the ground";
    EXPECT_EQ(bounds.max, (Vec3{width, 10, depth}));
  }
}

TEST(HexagonGrid, EveryPlaceHasACellWhenItIsLaidWider) {
  engine::Bounds bounds;
  const auto cells = Grid(400, 400, bounds, 45);
  EXPECT_EQ(bounds.min.x, -22.5f);
  for (float x = 0; x <= 400; x += 8)
    for (float z = 0; z <= 400; z += 8)
      EXPECT_TRUE(std::ranges::any_of(cells, [&](const auto& cell) { return cell.Contains({x, 0, z}); }))
          << x << " " << z;
}

// ---- levels of detail of a cell

TEST(HexagonTerrainCell, UsesTheLevelOfDetailOfItsNearestCorner) {
  GameGlobalSetting setting;
  // These are squares: the first kind changes its level at 10 and vanishes after 20, the second
  // keeps its finest level up to 20 and then vanishes, the third changes at 30 and vanishes after
  // 40.
  setting.LOD0Distance2 = {100, 400, 900};
  setting.LOD1Distance2 = {400, 400, 1600};
  HexagonCellInfo info;
  info.HexagonInnerRadius = 10;
  info.Bound = {{-10, -10, -10}, {10, 10, 10}};
  info.Corners = {{{0, 0, 0}, {10, 0, 10}, {-10, 0, -10}, {10, 0, -10}, {-10, 0, 10}}};
  HexagonTerrainCell cell(info);
  // The nearest corner is (10, 0, 10), so a camera at x = 20 is 10 away and one at 20.1 just
  // beyond the first limit. The camera's height of 50 doesn't count, or nothing would be visible.
  const struct {
    float x;  // of the camera, 10 m north of the cell's centre
    HexagonTerrainCell::ViewLODs levels;
  } cases[] = {{0, {View_LOD0, View_LOD0, View_LOD0}},
               {20, {View_LOD0, View_LOD0, View_LOD0}},
               {20.1f, {View_LOD1, View_LOD0, View_LOD0}},
               {30, {View_LOD1, View_LOD0, View_LOD0}},
               {30.1f, {View_InVisible, View_InVisible, View_LOD0}},
               {50, {View_InVisible, View_InVisible, View_LOD1}},
               {50.1f, {View_InVisible, View_InVisible, View_InVisible}}};
  for (const auto& [x, levels] : cases) {
    CameraHelper sight;  // sees everything
    sight.CameraPosition = {x, 50, 10};
    // The third kind reaches furthest, so the cell as a whole is visible for as long as that kind
    // is.
    EXPECT_EQ(cell.UpdateVisibleHexagonCellLOD(sight, setting), levels[2] != View_InVisible) << x;
    EXPECT_EQ(cell.AssetViewLODs, levels) << x;
  }

  CameraHelper away;  // sees only x > 16, but trees may reach into the picture
  // The plane keeps what has x - 16 > 0, while the cell ends at x = 10. The first two kinds are
  // still shown, although the cell is 6 outside.
  away.FrustumPlanes[0] = {{1, 0, 0}, -16};
  EXPECT_TRUE(cell.UpdateVisibleHexagonCellLOD(away, setting));
  EXPECT_EQ(cell.AssetViewLODs, (HexagonTerrainCell::ViewLODs{View_LOD0, View_LOD0, View_InVisible}));
  EXPECT_FALSE(cell.SubChunks[1].Visible);
}

// ---- cells on the terrain of a scene

struct HexagonTerrains : SceneTest {
  HexagonTerrains() {
    auto trees = std::make_shared<GameAssetInstances>();
    GameAssetLayerCell known, unknown;
    known.ChunkID = "202";
    unknown.ChunkID = "9";
    // "202" is a cell of this grid and "9" isn't, so one entry finds its place and the other is
    // reported.
    known.ChunkAssetItems2 = unknown.ChunkAssetItems0 = {{.AssetGUID = 7, .Index = {0}}};
    trees->AssetChunks = {known, unknown};
    ground = Add("Ground", 0);
    ground->Add<engine::Terrain>()->SetData(Flat(400, 400));
    ground->SetActive(false);
    hexagons = ground->Add<HexagonTerrain>();
    hexagons->TreeDatas = trees;
    engine::onLog += hook;
  }
  // The callback holds this object's address, so it has to leave the log before the object goes.
  ~HexagonTerrains() override { engine::onLog -= hook; }
  Ref<engine::Node> ground;
  Ref<HexagonTerrain> hexagons;
  std::vector<std::string> received;
  const Callback<void(engine::LogLevel, const std::string&)> hook = [this](engine::LogLevel, const std::string& line) {
    received.push_back(line);
  };
};

TEST_F(HexagonTerrains, AssignSceneryToTheirCells) {
  // The second round shows that the cells are built anew, with the same messages and without
  // doubled instances.
  for (int round = 0; round < 2; ++round) {
    received.clear();
    ground->SetActive(true);
    // The first message says that there is no grass data, as only TreeDatas was set.
    EXPECT_EQ(received, (std::vector<std::string>{"没有草的数据", "Layer Instance Cell [9] NOT Exsit."}));
    EXPECT_EQ(ground->Layer(), GameActor::LAYER_TERRAIN);
    const HexagonTerrainCell* cell = hexagons->GetHexagonCell("202");
    ASSERT_TRUE(cell);
    // The inner radius is 400 / 20 = 20, so the second column is 40 from the first, which is
    // centred on the edge. Cells therefore reach 20 beyond the ground: -19 is inside and -21 is
    // not.
    EXPECT_EQ(cell->CellInfo.Posision, (Vec3{40, 0, 40}));
    ASSERT_EQ(cell->SubChunks[2].LayerInstances.size(), 1u);
    EXPECT_EQ(cell->SubChunks[2].LayerInstances[0].CachedLayerItems->AssetGUID, 7);
    EXPECT_FALSE(hexagons->GetHexagonCell("9"));
    EXPECT_TRUE(hexagons->ContantPoint({-19, 0, 419}));
    EXPECT_FALSE(hexagons->ContantPoint({-21, 0, 0}));

    ground->SetActive(false);
    EXPECT_TRUE(hexagons->Cells.empty());
  }
}

}  // namespace
