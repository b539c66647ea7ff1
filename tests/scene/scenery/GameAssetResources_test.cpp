/*
 * Checks how scenery assets are identified, how packed positions are decoded and how a map's
 * resource file turns into lookups and view distances. The map fixture writes and opens its files
 * before it names the map, so that the first lookup finds them. An asset's hash is the key of that
 * lookup: the number expected for "abc" is also the one searched for later.
 */
#include "scene/scenery/GameAssetResources.h"

#include "scene/SceneSubsystem.h"
#include "scene/scenery/GameGlobalSetting.h"
#include "tests/resources/GameFiles.h"
#include "tests/scene/SceneTest.h"

namespace {

TEST(AssetInfo, IsNamedByAHash) {
  AssetInfo asset;
  EXPECT_EQ(asset.AssetGUID(), 371857150);
  asset.AssetID = "abc";
  EXPECT_EQ(asset.AssetGUID(), 1099313834);
}

TEST(GameAssetLayerItems, ReturnThePositionsOfObjects) {
  GameAssetLayerItems items;
  // 14 means position 1 with digit 4, which gives a res of 8; 3 means position 0. 999 means
  // position 99, but the cell has just two.
  items.Index = {14, 3, 999};
  GameAssetLayerCell cell;
  cell.Xs = {0, 16383};
  cell.Ys = {0, -16383};
  cell.Zs = cell.SXY = cell.SZ = {0, 150};
  // Angles are stored in the same scale as positions, 16383 for 1000, and lose their fraction:
  // 5898 / 16.383 is just above 360, while 5897 gives 359.9 and thus 359.
  cell.RX = {5897, 5898};
  cell.RY = cell.RZ = {0, 0};
  const auto second = items.WPosition(0, cell);
  EXPECT_NEAR(second.position.x, 1000, 0.01f);
  EXPECT_NEAR(second.position.y, -1000, 0.01f);
  EXPECT_EQ(second.scaleXY, 1.5f);
  EXPECT_EQ(second.angleX, 360);
  EXPECT_EQ(second.res, 8);
  EXPECT_EQ(items.WPosition(1, cell).angleX, 359);
  EXPECT_EQ(items.WPosition(2, cell).position, engine::Vec3{}) << "the index is out of range";
}

struct MapResources : SceneTest {
  MapResources() {
    files.Write("InsAssetRes/GameAssetRes_Valley.data.json",
                R"({"mGameAssets": ["Stones"], "GlobalViewDistance": 100, "LOD1DistanceParameters": [30, 50, 70, 0]})");
    files.Write("Stones.data.json", R"({"Type": 2, "Assets": [{"AssetID": "0-x"}, {"AssetID": "abc"}]})");
    files.Open();
    SceneSubsystem::SetTargetLoadingScene("Valley");
  }
  GameFiles files;
};

TEST_F(MapResources, BelongToTheMapThatIsLoaded) {
  const auto [asset, set] = GameAssetResources::GetGameAssetInfo(1099313834);
  ASSERT_TRUE(asset && set);
  EXPECT_EQ(asset->AssetID, "abc");
  EXPECT_EQ(set->Type, Asset_Object);
  EXPECT_FALSE(GameAssetResources::GetGameAssetInfo(5).asset);

  // A new target alone doesn't drop the loaded resources; they stay until ResetResource. After
  // that nothing is found, because no file was written for Desert.
  SceneSubsystem::SetTargetLoadingScene("Desert");
  EXPECT_TRUE(GameAssetResources::Manager());
  GameAssetResources::ResetResource();
  EXPECT_FALSE(GameAssetResources::Manager());
}

TEST_F(MapResources, DefineTheViewDistanceOfScenery) {
  auto& setting = GameGlobalSetting::Ins();
  EXPECT_EQ(setting.LOD1Distance2[Asset_Tree], 0);
  setting.UpdateGlobalParameters();
  // Distances are kept squared: 30, 50 and 70 become 900, 2500 and 4900. The fourth parameter
  // isn't part of the result.
  EXPECT_EQ(setting.LOD1Distance2, (GameGlobalSetting::ByKind{900, 2500, 4900}));
  EXPECT_EQ(setting.GlobalViewDistance2, 10000);
}

}  // namespace
