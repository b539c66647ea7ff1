/*
 * Turns a grid of heights into a shape for rays, spheres and blocks. The constructor fills in one
 * height range for each block of a quadtree, from the single squares upwards, and the queries only
 * read them. A ray starts at the smallest block around both its ends and descends through the
 * quarters it crosses to the two triangles of a square; each hit shortens the limit, which rules
 * out blocks further away. Volume queries descend from the whole terrain instead and leave the
 * exact tests to the base class.
 */
#include "engine/terrain.h"

#include "engine/physics/box_tree.h"
#include "engine/physics/surface.h"

#include <algorithm>
#include <bit>

namespace engine::physics {
namespace {

// The terrain as a quadtree of blocks, down to single grid squares. Each block knows its lowest and highest point, so
// that rays skip most of the terrain in a few steps.
class Ground final : public Surface {
public:
  // The number of cells has to be a power of two, because its trailing zero bits serve as its
  // logarithm: 8 cells give 3 levels.
  explicit Ground(std::shared_ptr<const TerrainData> data)
      : data_(std::move(data)), step_(data_->Step()), levels_(std::countr_zero(unsigned(data_->Cells()))) {
    // One entry for each block of all levels, 1 + 4 + 16 and so on. With 2 levels this is (64 - 1)
    // / 3 = 21.
    ranges_.resize(((std::size_t(4) << 2 * levels_) - 1) / 3);
    Measure(Whole());
  }

  Bounds Box() const override {
    const auto [low, high] = ranges_.front();
    return {{0, float(low) * step_.y, 0}, {data_->size.x, float(high) * step_.y, data_->size.z}};
  }

  std::optional<Contact> Cast(const Ray& ray, float limit) const override {
    Search search{ray, RayTest(ray), limit, {}};
    const Block start = Around(ray.origin, ray.At(limit));
    const float enter = search.test.Enter(BoxOf(start), limit);
    if (enter <= limit) Follow(start, enter, search);
    return search.found;
  }

protected:
  void Collect(const Bounds& area, std::vector<Triangle>& found) const override { Collect(Whole(), area, found); }

private:
  struct Block {
    std::size_t index;
    int level, x, z;  // 1 << level squares a side; x and z count blocks of this size
    Block Quarter(int i) const {
      // The quarters of block n have the indices 4n + 1 to 4n + 4, so no links are stored. Bit 0
      // of i picks the half in x, bit 1 the half in z: quarter 3 of the whole is index 4 at x = 1,
      // z = 1.
      return {4 * index + 1 + std::size_t(i), level - 1, 2 * x + (i & 1), 2 * z + (i >> 1)};
    }
  };
  struct Range {
    std::uint16_t low = TerrainData::kFull, high = 0;
    void Add(std::uint16_t height) {
      low = std::min(low, height);
      high = std::max(high, height);
    }
  };
  struct Search {
    Ray ray;
    RayTest test;
    float limit;
    std::optional<Contact> found;
  };

  Block Whole() const { return {0, levels_, 0, 0}; }

  Range Measure(const Block& block) {
    Range range;
    for (int i = 0; i < 4; ++i) {
      if (block.level == 0) {
        range.Add(data_->At(block.x + (i & 1), block.z + (i >> 1)));
      } else {
        const Range part = Measure(block.Quarter(i));
        range.Add(part.low);
        range.Add(part.high);
      }
    }
    return ranges_[block.index] = range;
  }

  // Coordinate of a grid line. The outermost lines are moved outwards a little, so that rays along the edge still hit.
  float Line(int number, float step) const {
    constexpr float kOff = 1e-3f;
    return float(number) * step + (number == 0 ? -kOff : number == data_->Cells() ? kOff : 0);
  }
  Bounds BoxOf(const Block& b) const {
    const Range range = ranges_[b.index];
    return {{Line(b.x << b.level, step_.x), float(range.low) * step_.y, Line(b.z << b.level, step_.z)},
            {Line((b.x + 1) << b.level, step_.x), float(range.high) * step_.y, Line((b.z + 1) << b.level, step_.z)}};
  }

  // The smallest block that contains both points: a good start, since most rays are short or vertical.
  Block Around(Vec3 a, Vec3 b) const {
    constexpr float kMargin = 1e-3f;  // grid squares; more than rounding errors
    const auto square = [&](float at, float step, float margin) {
      // Clamping gives points beyond the terrain the nearest square at its edge, so the indices
      // stay valid.
      return int(Clamp(at / step + margin, 0.0f, float(data_->Cells() - 1)));
    };
    const Vec3 low = Min(a, b), high = Max(a, b);
    const int x = square(low.x, step_.x, -kMargin), z = square(low.z, step_.z, -kMargin);
    // The highest bit set here is the highest level at which the two ends fall into different
    // halves. Squares 4 and 7 in x, with the same z, give 4 ^ 7 = 3, so the descent stops at level
    // 2, at the block of squares 4 to 7.
    const int apart = (x ^ square(high.x, step_.x, kMargin)) | (z ^ square(high.z, step_.z, kMargin));
    Block block = Whole();
    while (block.level > 0 && !(apart >> (block.level - 1))) {
      const int below = block.level - 1;
      block = block.Quarter((x >> below & 1) | (z >> below & 1) << 1);
    }
    return block;
  }

  std::array<Triangle, 2> Halves(const Block& b) const {
    const Vec3 low = data_->Point(b.x, b.z), high = data_->Point(b.x + 1, b.z + 1);
    // Both halves share the diagonal from low to high, and their corners are ordered so that
    // Across() points upwards.
    return {Triangle{low, high, data_->Point(b.x + 1, b.z)}, Triangle{low, data_->Point(b.x, b.z + 1), high}};
  }

  // The box tests of a block's quarters share their planes.
  void Follow(const Block& block, float enter, Search& search) const {
    if (block.level == 0) return Test(block, enter, search);
    const RayTest& test = search.test;
    // The three grid lines that bound the quarters along one axis, as distances along the ray.
    const auto cuts = [&](int first, float step, float origin, float inverse) {
      const auto cut = [&](int i) { return (Line((first + i) << (block.level - 1), step) - origin) * inverse; };
      return std::array{cut(0), cut(1), cut(2)};
    };
    const auto x = cuts(2 * block.x, step_.x, test.origin.x, test.inverse.x);
    const auto z = cuts(2 * block.z, step_.z, test.origin.z, test.inverse.z);
    // Turns the order of the quarters so that the one the ray comes from is first and the one
    // furthest along is last. A ray towards -x and +z gives 1, and so the order 1, 0, 3, 2.
    const int nearest = (test.inverse.x < 0) | (test.inverse.z < 0) << 1;
    for (int i = 0; i < 4; ++i) {
      const Block quarter = block.Quarter(i ^ nearest);
      const std::size_t right = quarter.x & 1, up = quarter.z & 1;
      const Range range = ranges_[quarter.index];
      // The limit is read anew for each quarter, because a hit in an earlier one may have
      // shortened it.
      RaySpan span{0, search.limit};
      span.Clip(x[right], x[right + 1]);
      span.Clip(z[up], z[up + 1]);
      span.Clip((float(range.low) * step_.y - test.origin.y) * test.inverse.y,
                (float(range.high) * step_.y - test.origin.y) * test.inverse.y);
      if (span.near <= span.far) Follow(quarter, span.near, search);
    }
  }

  void Test(const Block& square, float enter, Search& search) const {
    for (const Triangle& half : Halves(square)) {
      // A miss is infinity and stays so, which fails both comparisons below as long as the limit
      // is finite.
      const float distance = std::max(physics::Cast(half, search.ray), enter);
      // A surface exactly at the limit still counts if nothing was found before; of later ties the
      // first triangle stays.
      if (distance < search.limit || (distance == search.limit && !search.found)) {
        search.limit = distance;
        search.found = Contact{distance, Unit(half.Across())};
      }
    }
  }

  void Collect(const Block& block, const Bounds& area, std::vector<Triangle>& found) const {
    if (!BoxOf(block).Touches(area)) return;
    if (block.level > 0) {
      for (int i = 0; i < 4; ++i) Collect(block.Quarter(i), area, found);
      return;
    }
    for (const Triangle& half : Halves(block)) found.push_back(half);
  }

  std::shared_ptr<const TerrainData> data_;
  Vec3 step_;
  int levels_;
  std::vector<Range> ranges_;
};

}  // namespace

std::shared_ptr<const Shape> TerrainShape(std::shared_ptr<const TerrainData> data) {
  return std::make_shared<Ground>(std::move(data));
}

}  // namespace engine::physics
