#pragma once

#include "engine/math/types.h"
#include "engine/physics/query.h"

#include <optional>
#include <span>
#include <vector>

// Finds ways on a map: a grid of the current scene with houses, water and steep ground, and the centre lines of bridges
// and other narrow places, which vehicles pass one after the other.
//
//   const std::vector<Vec3> way = PathFinder::OfBattle().Find(from, to, others);  // points to drive over
class PathFinder {
public:
  static const PathFinder& OfBattle();  // created on first use

  // A rectangle of the ground; `obstacles` are what vehicles can't drive into.
  PathFinder(engine::Vec3 low, engine::Vec3 high, engine::LayerMask obstacles);

  // Another vehicle: its position and direction.
  struct Other {
    engine::Vec3 place, heading;
  };
  // Begins at `from`. It avoids places with other vehicles if possible. It ends near a goal that can't be reached, and
  // is empty if there is no way at all.
  std::vector<engine::Vec3> Find(engine::Vec3 from, engine::Vec3 to, std::span<const Other> others) const;

  bool IsFree(engine::Vec3 at) const;    // there is room for a vehicle
  bool IsNarrow(engine::Vec3 at) const;  // on a bridge, or between walls: too narrow to turn round
  std::vector<float> RoomAlong(std::span<const engine::Vec3> way) const;  // metres beside a vehicle, at each point

private:
  static constexpr float kCell = 4;  // metres

  // A cell between two walls: vehicles fit through it along the walls, in the middle between them.
  struct Passage {
    engine::Vec3 place, along;
    bool outside = false;  // straight before its end, where there is no wall any more
  };

  int Cell(engine::Vec3 at) const;
  engine::Vec3 Middle(int cell) const;
  engine::Vec3 PlaceIn(int cell) const;  // where vehicles pass through it
  template <class F> void ForNear(int cell, int reach, F&& call) const;
  void Measure();
  void FindPassages();
  std::optional<Passage> PassageIn(int cell) const;
  void ExtendPassage(int cell, engine::Vec3 along);
  bool Fits(engine::Vec3 at, engine::Vec3 along) const;
  const Passage* At(int cell) const { return passage_[cell] ? &passages_[passage_[cell] - 1u] : nullptr; }
  bool Joined(int a, int b) const;
  static bool IsInLine(engine::Vec3 at, const Passage& passage);
  std::optional<engine::Vec3> LineUp(int from, int to) const;
  bool IsStraight(std::span<const int> cells, std::span<const Other> others) const;
  int FreeNear(int cell) const;
  std::vector<int> Exits(engine::Vec3 from) const;
  static bool IsClear(engine::Vec3 a, engine::Vec3 b, std::span<const Other> others);
  bool IsOpen(engine::Vec3 a, engine::Vec3 b, std::span<const Other> others) const;
  bool IsSpared(engine::Vec3 a, engine::Vec3 between, engine::Vec3 b, std::span<const Other> others) const;
  std::vector<int> Search(int start, std::span<const int> exits, int end, std::span<const Other> others) const;

  engine::Vec3 low_;
  int width_, depth_;                   // cells
  std::vector<char> free_;              // by cell
  std::vector<float> height_;           // of the ground
  std::vector<float> room_;             // cells to the next obstacle, at most kRoom
  std::vector<std::uint16_t> passage_;  // one more than its number in passages_; 0: none
  std::vector<Passage> passages_;
  engine::LayerMask obstacles_;
};
