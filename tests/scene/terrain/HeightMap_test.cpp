/*
 * Compares heights sampled from a converted map with those of the terrain itself, and reads
 * another kind of map from bytes. Ground for the first part is built from a function of the
 * sample's indices and stands away from the origin, so that mistakes with offsets show. For the
 * second part Image writes the layout that the reader expects, with parameters that can make it
 * inconsistent.
 */
#include "scene/terrain/HeightMap.h"

#include "engine/terrain.h"
#include "tests/scene/SceneTest.h"

namespace {

using engine::Vec3;

struct Heights : SceneTest {
  static Ref<engine::Terrain> AddGround(int side, auto height) {
    const auto data = std::make_shared<engine::TerrainData>();
    data->side = side;
    data->size = {100, 50, 100};
    for (int z = 0; z < side; ++z)
      for (int x = 0; x < side; ++x) data->heights.push_back(std::uint16_t(height(x, z) * data->kFull));
    const auto ground = Add("Ground", 15, {1000, 3, 0})->Add<engine::Terrain>();
    ground->SetData(data);
    return ground;
  }
};

TEST_F(Heights, AreThoseOfTheTerrain) {
  // The largest sum is 10 + 12 = 22, so the heights stay below 1 and fit their range.
  const auto ground = AddGround(33, [](int x, int z) { return float(x * 7 % 11 + z * 5 % 13) / 24; });
  TerrainHeightMapIns map;
  map.SetupHeightmapHelper(*ground);
  for (float x = 0; x <= 100; x += 3.7f)
    for (float z = 0; z <= 100; z += 2.9f)
      EXPECT_NEAR(map.SampleHeight(1000 + x, 0, z), ground->Height({1000 + x, 0, z}), 0.01f);
  // The loops end at 99.9 and 98.6, so the far corner needs a check of its own.
  EXPECT_NEAR(map.SampleHeight(1100, 0, 100), ground->Height({1100, 0, 100}), 0.01f);
  EXPECT_EQ(map.SampleHeight(999, 8, 50), 8) << "outside of the map";
}

TEST_F(Heights, OfLargeTerrainsAreHalved) {
  TerrainHeightMapIns map;
  map.SetupHeightmapHelper(*AddGround(1025, [](int x, int) { return float(x) / 1024; }));
  // Every second sample is kept: 1024 / 2 + 1 = 513.
  EXPECT_EQ(map.HeightmapWidth, 513);
  EXPECT_EQ(map.Heights.size(), 513u * 513u);
  EXPECT_EQ(map.Heights.back(), 32766);
  EXPECT_NEAR(map.SampleHeight(1050, 0, 20), 25, 0.01f);
}

Bytes Image(int count, float cell = 2) {
  Bytes bytes(4);
  const auto add = [&](auto value) {
    for (const std::uint8_t byte : ByteUtil::Write(value)) bytes.push_back(byte);
  };
  add(2);
  for (const char c : {'a', 'b', '\0'}) bytes.push_back(std::uint8_t(c));
  add(4);
  add(4);
  for (const float value : {cell, 2.0f, 10.0f, 20.0f}) add(value);
  add(count);
  // The integer division makes x the slower index: four samples of 0, then four of 2, 4 and 6.
  for (int i = 0; i < count; ++i) add(float(i / 4) * 2);  // rises along x
  return bytes;
}

TEST(HeightMap, IsReadFromBytes) {
  const HeightMap map(Image(16));
  EXPECT_EQ(map.MD5Value, "ab");
  EXPECT_EQ(map.data.size(), 16u);
  // The map starts at (10, 20) with cells of 2, so x = 13 lies in the second cell. Heights rise by
  // 2 over a width of 2, which tilts the normal by 45 degrees. Four samples end at x = 16, so 17
  // and 9 are outside and give the upward normal.
  EXPECT_LT(Distance(map.GetNormal({13, 0, 23}), Normalize(Vec3{-1, 1, 0})), 1e-4f);
  EXPECT_EQ(map.GetNormal({17, 0, 23}), engine::kUp);
  EXPECT_EQ(map.GetNormal({9, 0, 23}), engine::kUp);
}

TEST(HeightMap, TakesNoDamagedBytes) {
  const Bytes whole = Image(16);
  for (std::size_t length = 0; length < whole.size(); ++length) {
    const HeightMap map(ByteView(whole).first(length));
    EXPECT_TRUE(map.data.empty() && map.MD5Value.empty()) << length;
  }
  // 15 heights are complete in themselves but don't fill 4 * 4 samples; a cell size of 0 is
  // refused as well.
  for (const HeightMap& map : {HeightMap(Image(15)), HeightMap(Image(16, 0))}) EXPECT_TRUE(map.data.empty());
}

}  // namespace
