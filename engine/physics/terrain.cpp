#include "engine/terrain.h"

#include "engine/physics/box_tree.h"
#include "engine/physics/surface.h"

#include <algorithm>

namespace engine::physics {
namespace {

// The ground in blocks of 1, 2, 4, … squares a side, each with its lowest and highest point.
class Ground final : public Surface {
public:
  explicit Ground(std::shared_ptr<const TerrainData> data) : data_(std::move(data)), step_(data_->Step()) {
    const int cells = data_->Cells();
    levels_.push_back({});  // single squares are read from the heights
    for (int level = 1; cells >> level > 0; ++level) {
      const int count = cells >> level;
      std::vector<Range> ranges(std::size_t(count * count));
      for (int z = 0; z < count; ++z)
        for (int x = 0; x < count; ++x)
          for (int i = 0; i < 4; ++i)
            ranges[std::size_t(z * count + x)].Add(RangeOf({level - 1, 2 * x + i % 2, 2 * z + i / 2}));
      levels_.push_back(std::move(ranges));
    }
  }

  Bounds Box() const override { return BoxOf(Whole(), 0); }

  std::optional<Contact> Cast(const Ray& ray, float limit) const override {
    Search search{ray, RayTest(ray), limit, {}};
    // Most rays are short or go straight down: start at the smallest block that holds them.
    const Vec3 low = Min(ray.origin, ray.At(limit)) - kOne * kSeam, high = Max(ray.origin, ray.At(limit)) + kOne * kSeam;
    Block block = Whole();
    const int x = Square(low.x / step_.x), z = Square(low.z / step_.z);
    const int apart = (x ^ Square(high.x / step_.x)) | (z ^ Square(high.z / step_.z));
    for (block.level = 0; apart >> block.level; ++block.level) {}
    block.x = x >> block.level;
    block.z = z >> block.level;
    Follow(block, search);
    return search.found;
  }

protected:
  void Collect(const Bounds& area, std::vector<Triangle>& found) const override { Collect(Whole(), area, found); }

private:
  struct Block {
    int level, x, z;
    Block Child(int i) const { return {level - 1, 2 * x + i % 2, 2 * z + i / 2}; }
  };
  struct Range {
    std::uint16_t low = TerrainData::kFull, high = 0;
    void Add(Range other) { low = std::min(low, other.low), high = std::max(high, other.high); }
  };
  struct Search {
    Ray ray;
    RayTest test;
    float limit;
    std::optional<Contact> found;
  };
  static constexpr float kSeam = 1e-3f;  // metres by which blocks overlap, so that rounding opens no gap

  Block Whole() const { return {int(levels_.size()) - 1, 0, 0}; }
  int Square(float at) const { return int(Clamp(at, 0.0f, float(data_->Cells() - 1))); }

  Range RangeOf(Block b) const {
    if (b.level > 0) return levels_[std::size_t(b.level)][std::size_t(b.z * (data_->Cells() >> b.level) + b.x)];
    const auto [low, high] = std::minmax({data_->At(b.x, b.z), data_->At(b.x + 1, b.z), data_->At(b.x, b.z + 1),
                                          data_->At(b.x + 1, b.z + 1)});
    return {low, high};
  }
  Bounds BoxOf(Block b, float margin) const {
    const Range range = RangeOf(b);
    const Vec3 low{float(b.x << b.level), float(range.low), float(b.z << b.level)};
    const Vec3 high{float((b.x + 1) << b.level), float(range.high), float((b.z + 1) << b.level)};
    return Bounds{Scale(low, step_), Scale(high, step_)}.Grown(margin);
  }
  std::array<Triangle, 2> Halves(Block b) const {
    const Vec3 low = data_->Point(b.x, b.z), high = data_->Point(b.x + 1, b.z + 1);
    return {Triangle{low, high, data_->Point(b.x + 1, b.z)}, Triangle{low, data_->Point(b.x, b.z + 1), high}};
  }

  void Follow(Block block, Search& search) const {
    const float enter = search.test.Enter(BoxOf(block, kSeam), search.limit);
    if (!(enter <= search.limit)) return;
    if (block.level > 0) {
      const int nearest = (search.ray.direction.x < 0) + 2 * (search.ray.direction.z < 0);
      for (int i = 0; i < 4; ++i) Follow(block.Child(i ^ nearest), search);
      return;
    }
    for (const Triangle& half : Halves(block)) {
      const float distance = std::max(physics::Cast(half, search.ray), enter);
      if (distance < search.limit || (distance == search.limit && !search.found)) {
        search.limit = distance;
        search.found = Contact{distance, Unit(half.Across())};
      }
    }
  }

  void Collect(Block block, const Bounds& area, std::vector<Triangle>& found) const {
    if (!BoxOf(block, 0).Touches(area)) return;
    if (block.level > 0) {
      for (int i = 0; i < 4; ++i) Collect(block.Child(i), area, found);
      return;
    }
    for (const Triangle& half : Halves(block)) found.push_back(half);
  }

  std::shared_ptr<const TerrainData> data_;
  Vec3 step_;
  std::vector<std::vector<Range>> levels_;
};

}  // namespace

std::shared_ptr<const Shape> TerrainShape(std::shared_ptr<const TerrainData> data) {
  return std::make_shared<Ground>(std::move(data));
}

}  // namespace engine::physics
