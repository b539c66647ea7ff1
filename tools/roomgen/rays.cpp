/*
 * Finds triangles along a ray with a tree of boxes. The constructor orders the triangle numbers so
 * that each box covers a contiguous range of them, and halves the ranges until they are small.
 * Nearest and Clear share one walk through the tree and differ in what they do with a hit. Queries
 * change no members, so threads can share a scene.
 */
#include "tools/roomgen/rays.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace roomgen {
namespace {

constexpr std::uint32_t kLeaf = 4;

float Axis(Vec3 v, int axis) { return axis == 0 ? v.x : axis == 1 ? v.y : v.z; }
Vec3 Low(Vec3 a, Vec3 b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
Vec3 High(Vec3 a, Vec3 b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }

}  // namespace

RayScene::RayScene(std::vector<std::array<Vec3, 3>> triangles)
    : triangles_(std::move(triangles)), order_(triangles_.size()) {
  std::iota(order_.begin(), order_.end(), 0u);
  if (!order_.empty()) Build(0, std::uint32_t(order_.size()));
}

// Needs a count of at least 1. The first child directly follows its parent in boxes_; the index of
// the second is stored in the parent's first, with count 0 as the mark of an inner box.
std::uint32_t RayScene::Build(std::uint32_t first, std::uint32_t count) {
  const auto index = std::uint32_t(boxes_.size());
  Box box{triangles_[order_[first]][0], triangles_[order_[first]][0], first, count};
  for (std::uint32_t i = first; i < first + count; ++i)
    for (const Vec3 corner : triangles_[order_[i]]) {
      box.low = Low(box.low, corner);
      box.high = High(box.high, corner);
    }
  boxes_.push_back(box);
  if (count <= kLeaf) return index;
  const Vec3 size = box.high - box.low;
  const int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
  // The sum of the corners is three times the centre, which is enough for comparing.
  const auto middle = [&](std::uint32_t t) {
    return Axis(triangles_[t][0], axis) + Axis(triangles_[t][1], axis) + Axis(triangles_[t][2], axis);
  };
  const std::uint32_t half = count / 2;
  const auto begin = order_.begin() + first;
  // Halving by number leaves neither side empty, even if all centres coincide, and keeps the tree
  // shallow enough for the stack in Walk.
  std::nth_element(begin, begin + half, begin + count,
                   [&](std::uint32_t a, std::uint32_t b) { return middle(a) < middle(b); });
  Build(first, half);
  const std::uint32_t second = Build(first + half, count - half);
  // Set through the index, since building the children has grown boxes_ and may have moved it.
  boxes_[index].first = second;
  boxes_[index].count = 0;
  return index;
}

// Calls `meet` with each triangle that is closer than `most`. `meet` may lower `most`, and returns true to stop.
template <class F> void RayScene::Walk(Vec3 from, Vec3 way, float& most, const F& meet) const {
  if (boxes_.empty()) return;
  const Vec3 inverse{1 / way.x, 1 / way.y, 1 / way.z};
  std::uint32_t stack[64] = {0};
  for (int left = 1; left > 0;) {
    const std::uint32_t at = stack[--left];
    const Box& box = boxes_[at];
    float near = 0, far = most;
    for (int axis = 0; axis < 3; ++axis) {
      const float a = (Axis(box.low, axis) - Axis(from, axis)) * Axis(inverse, axis);
      const float b = (Axis(box.high, axis) - Axis(from, axis)) * Axis(inverse, axis);
      near = std::max(near, std::min(a, b));
      far = std::min(far, std::max(a, b));
    }
    if (!(near <= far)) continue;
    if (box.count == 0) {
      stack[left++] = at + 1;
      stack[left++] = box.first;
      continue;
    }
    for (std::uint32_t i = box.first; i < box.first + box.count; ++i) {
      const auto& [a, b, c] = triangles_[order_[i]];
      const Vec3 ab = b - a, ac = c - a, p = Cross(way, ac);
      const float area = Dot(ab, p);
      if (std::fabs(area) < 1e-9f) continue;
      const Vec3 s = from - a, q = Cross(s, ab);
      // u and v are the weights of corners b and c, and distance counts in lengths of way. The
      // sign of area isn't tested, so triangles are hit from both sides.
      const float u = Dot(s, p) / area, v = Dot(way, q) / area, distance = Dot(ac, q) / area;
      if (u >= 0 && v >= 0 && u + v <= 1 && distance > 0 && distance < most && meet(order_[i], distance)) return;
    }
  }
}

RayScene::Hit RayScene::Nearest(Vec3 from, Vec3 way, float most) const {
  // Without a hit, the result is triangle 0 at the distance limit, which callers compare with.
  Hit hit{0, most};
  Walk(from, way, most, [&](std::uint32_t triangle, float distance) {
    // Lowering the limit also lets Walk skip boxes beyond this hit.
    hit = {triangle, most = distance};
    return false;
  });
  return hit;
}

bool RayScene::Clear(Vec3 from, Vec3 to) const {
  // The direction isn't normalised, so distance 1 is the end point itself.
  constexpr float kShort = 0.999f;  // excludes the surface at the end
  bool clear = true;
  float most = kShort;
  Walk(from, to - from, most, [&](std::uint32_t, float) {
    clear = false;
    return true;
  });
  return clear;
}

}  // namespace roomgen
