/*
 * Compares the tree's answers with those of a plain search and checks its growth, shrinking and
 * handling of duplicates. Searches take a condition on boxes instead of a region, and a set of
 * objects that were already found. The tree applies the condition to the objects' own boxes, so
 * being inside a node isn't enough.
 */
#include "scene/terrain/BoundsOctree.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

using engine::Bounds;
using engine::Vec3;

Bounds Box(Vec3 center, float half = 1) { return {center - engine::kOne * half, center + engine::kOne * half}; }

std::set<int> Find(const BoundsOctree<int>& tree, const Bounds& where) {
  std::vector<int> found;
  std::unordered_set<int> known;
  tree.GetColliding(found, known, [&](const Bounds& box) { return box.Touches(where); });
  return {found.begin(), found.end()};
}

// The results must equal those of a linear search, however objects are added and removed.
TEST(BoundsOctree, FindsTheSameAsALinearSearch) {
  BoundsOctree<int> tree(50, {}, 5, 1.2f);
  std::map<int, Bounds> all;
  std::mt19937 random(1);
  const auto point = [&](float reach) {
    const auto next = [&] { return std::uniform_real_distribution<float>(-reach, reach)(random); };
    return Vec3{next(), next(), next()};
  };
  for (int id = 0; id < 600; ++id) {
    // The first 300 objects crowd near the centre, while the others reach up to 400 away and make
    // the tree grow from 50. Half sizes go from 0.1 to 6.1.
    all[id] = Box(point(id < 300 ? 30 : 400), 0.1f + float(id % 7));
    tree.Add(id, all[id]);
  }
  for (int round = 0; round < 2; ++round) {
    for (int i = 0; i < 50; ++i) {
      const Bounds where = Box(point(200), 30);
      std::set<int> expected;
      for (const auto& [id, box] : all)
        if (box.Touches(where)) expected.insert(id);
      EXPECT_EQ(Find(tree, where), expected);
    }
    // The loop's step erases the object just removed from the map, as id is already one further.
    // The first round removes 580 objects; in the second they are gone, and Remove must return
    // false.
    for (int id = 20; id < 600; ++id, all.erase(id - 1)) EXPECT_EQ(tree.Remove(id), round == 0);
  }
  EXPECT_EQ(tree.Count, 20);
}

TEST(BoundsOctree, GrowsTowardsOutsideObjects) {
  BoundsOctree<int> tree(10, {}, 1, 1);
  tree.Add(1, Box({}));
  tree.Add(2, Box({12, 0, 0}));
  // The box reaches from 11 to 13, outside of -5 to 5. The tree doubles its size towards it and
  // keeps its other side: -5 to 15.
  EXPECT_EQ(tree.GetMaxBounds().max.x, 15);
  EXPECT_EQ(tree.GetMaxBounds().min.x, -5);
  tree.Remove(2);
  EXPECT_EQ(tree.GetMaxBounds().Size().x, 10) << "shrinks back to its original size";
  // No reasonable growth reaches this place, so the object is refused and not counted.
  EXPECT_FALSE(tree.Add(3, Box({1e30f, 0, 0})));
  EXPECT_EQ(tree.Count, 1);
}

TEST(BoundsOctree, ReturnsEachObjectOnce) {
  BoundsOctree<int> tree(10, {}, 1, 1);
  for (int i = 0; i < 3; ++i) tree.Add(7, Box({float(i), 0, 0}));
  std::vector<int> found;
  std::unordered_set<int> known;
  const auto everything = [](const Bounds&) { return true; };
  tree.GetColliding(found, known, everything);
  tree.GetColliding(found, known, everything);
  // Three boxes belong to 7, yet it is listed once. The second search adds nothing, because known
  // still holds it.
  EXPECT_EQ(found, std::vector{7});
  EXPECT_TRUE(tree.IsColliding([](const Bounds& box) { return box.Holds({1, 0, 0}); }));
  EXPECT_FALSE(tree.IsColliding([](const Bounds& box) { return box.Holds({4, 4, 4}); }));
}

}  // namespace
