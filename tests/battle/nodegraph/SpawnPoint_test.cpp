/*
 * Checks how spawn points are found by name and which places they give. AddPoint makes points in
 * the scene, the manager finds them, and GetSpawnPos picks a place according to the spawn method.
 */
#include "battle/nodegraph/SpawnPoint.h"

#include "tests/scene/SceneTest.h"

namespace {

using engine::Vec3;

struct SpawnPointTest : SceneTest {
  static Ref<SpawnPoint> AddPoint(const char* name, Vec3 at) {
    const auto node = engine::Node::New();
    // Inactive until name and position are set, so that nothing that happens on activation sees a
    // half-made point.
    node->SetActive(false);
    node->SetPosition(at);
    const auto point = node->Add<SpawnPoint>();
    point->SpawnPointName = name;
    node->SetActive(true);
    return point;
  }
};

TEST_F(SpawnPointTest, IsFoundByName) {
  // Spaces and case don't count, so both have the same name. The earlier point wins, and the later
  // one takes over once that is destroyed.
  const auto village = AddPoint(" Village", {}), again = AddPoint("village", {5, 0, 0});
  for (const char* name : {"village", "VILLAGE", " Village\n"})
    EXPECT_EQ(SpawnPointManager::GetSpawnPointByName(name, true), village) << name;
  EXPECT_FALSE(SpawnPointManager::GetSpawnPointByName("Bridge", true));
  engine::DestroyNow(&village->Node());
  EXPECT_EQ(SpawnPointManager::GetSpawnPointByName("Village", true), again);
}

TEST_F(SpawnPointTest, GivesPlacesInItsRange) {
  const Vec3 at{100, 5, 100};
  const auto point = AddPoint("Range", at);
  float furthest = 0;
  for (const bool ball : {false, true}) {
    point->bAs3D = ball;
    bool level = true;
    constexpr int kPlaces = 300;
    Vec3 middle;
    for (int i = 0; i < kPlaces; ++i) {
      const Vec3 place = point->GetSpawnPos();
      middle += place * (1.f / kPlaces);
      furthest = std::max(furthest, Distance(place, at));
      level &= place.y == at.y;
    }
    EXPECT_NE(level, ball);
    // Places spread evenly over a disc of radius 10 have a mean that strays by about 7 / √300 =
    // 0.4, so 1.2 leaves room for chance.
    EXPECT_LT(Distance(middle, at), 1.2f) << "one side of a map would be nearer to its places";
    EXPECT_LE(furthest, 10.001f);
    EXPECT_GT(furthest, 8);
  }
  point->SetSpawnMethod(0);
  EXPECT_EQ(point->GetSpawnPos(), at);
  point->SetSpawnMethod(2);
  EXPECT_EQ(point->GetSpawnPos(), Vec3{});
  // An unknown number falls back to random places in the range.
  point->SetSpawnMethod(7);
  EXPECT_EQ(point->SpawnMethod, SpawnPoint::SpawnType::RandomPosInRange);
}

}  // namespace
