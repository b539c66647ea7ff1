#pragma once

#include "engine/math/types.h"
#include "engine/physics/query.h"

#include <span>
#include <vector>

// How vehicles get about a map: a grid of the running scene, which knows houses, water and steep ground.
//
//   const std::vector<Vec3> way = Ways::OfBattle().Find(from, to, others);  // points to drive over
class Ways {
public:
  static const Ways& OfBattle();  // made when it is first asked for

  // A rectangle of the ground; `obstacles` are what vehicles can't drive into.
  Ways(engine::Vec3 low, engine::Vec3 high, engine::LayerMask obstacles);

  // Begins at `from`. It goes round places where others stand if it can. Ends beside a goal that nobody can reach, and is
  // empty when there is no way at all.
  std::vector<engine::Vec3> Find(engine::Vec3 from, engine::Vec3 to, std::span<const engine::Vec3> others) const;

  bool IsFree(engine::Vec3 at) const;  // a vehicle can stand there

private:
  static constexpr float kCell = 4;  // metres

  int Cell(engine::Vec3 at) const;
  engine::Vec3 Middle(int cell) const;
  template <class F> void ForNear(int cell, int reach, F&& call) const;
  void Measure(engine::LayerMask obstacles);
  int FreeNear(int cell) const;
  bool IsOpen(engine::Vec3 a, engine::Vec3 b, std::span<const engine::Vec3> others) const;
  std::vector<int> Search(int start, int end, std::span<const engine::Vec3> others) const;

  engine::Vec3 low_;
  int width_, depth_;           // cells
  std::vector<char> free_;      // by cell
  std::vector<float> height_;   // of the ground
  std::vector<float> room_;     // cells to the next obstacle, at most kRoom
};
