#pragma once

#include "rules/battle/MapSpot.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Finds ways on a map: a grid with houses, water and steep ground, and the centre lines of bridges and other narrow
// places, which vehicles pass one after the other. The game measures it in the scene (battle/movement/PathFinder.h).
// Its server, which loads no scenes, reads what the build has measured (tools/waygen).
class WayGrid {
public:
  static constexpr float kCell = 4;  // metres
  virtual ~WayGrid() = default;
  static std::optional<WayGrid> Read(std::string_view text);  // nothing if it is damaged
  std::string Write() const;

  // Another vehicle: its position and direction.
  struct Other {
    MapSpot place, heading;
  };
  // The points to drive over, from `from`. It avoids places with other vehicles if possible. It ends near a goal that
  // can't be reached, and is empty if there is no way at all.
  std::vector<MapSpot> Find(MapSpot from, MapSpot to, std::span<const Other> others = {}) const;

  bool IsFree(MapSpot at) const;       // there is room for a vehicle
  bool IsNarrow(MapSpot at) const;     // on a bridge, or between walls: too narrow to turn round
  MapSpot FreeNear(MapSpot at) const;  // the same place if it is free
  float Height(MapSpot at) const;      // at which vehicles drive there

protected:
  static constexpr float kRoom = 3;    // cells; obstacles farther away don't matter
  static constexpr float kLineUp = 5;  // metres before a passage where vehicles line up with it

  // A cell between two walls: vehicles fit through it along the walls, in the middle between them.
  struct Passage {
    MapSpot place, along;
    bool outside = false;                        // straight before its end, where there is no wall any more
    bool roomBehind = false, roomAhead = false;  // vehicles fit at the points where they line up with it
  };

  WayGrid(MapSpot low, int width, int depth);
  void MeasureRoom();  // when everything else is known

  // What only a scene can answer. Without one, paths have some more bends.
  virtual bool Fits(MapSpot /*at*/, MapSpot /*along*/) const { return false; }  // the widest vehicle
  // Where paths leave a blocked cell, in which a vehicle stands that touches an obstacle; empty: anywhere.
  virtual std::vector<int> Exits(MapSpot /*from*/) const { return {}; }

  int Cell(MapSpot at) const;
  MapSpot Middle(int cell) const;
  MapSpot PlaceIn(int cell) const;  // where vehicles pass through it
  const Passage* At(int cell) const { return passage_[cell] ? &passages_[passage_[cell] - 1u] : nullptr; }
  void AddPassage(int cell, const Passage& passage);
  template <class F> void ForNear(int cell, int reach, F&& call) const {
    const int x = cell % width_, z = cell / width_;
    for (int b = std::max(0, z - reach); b <= std::min(depth_ - 1, z + reach); ++b)
      for (int a = std::max(0, x - reach); a <= std::min(width_ - 1, x + reach); ++a)
        if (a != x || b != z) call(b * width_ + a, std::sqrt(float((a - x) * (a - x) + (b - z) * (b - z))));
  }

  // Whether paths lead diagonally past the corners of blocked cells. Drivers who see the scene notice what they touch.
  bool cutsCorners_ = false;
  MapSpot low_;
  int width_, depth_;                   // cells
  std::vector<char> free_;              // by cell
  std::vector<float> height_;           // of the ground
  std::vector<float> room_;             // cells to the next obstacle, at most kRoom
  std::vector<std::uint16_t> passage_;  // one more than its number in passages_; 0: none
  std::vector<Passage> passages_;

private:
  bool Joined(int a, int b) const;
  bool CutsCorner(int a, int b) const;
  static bool IsInLine(MapSpot at, const Passage& passage);
  std::optional<MapSpot> LineUp(int from, int to) const;
  bool IsStraight(std::span<const int> cells, std::span<const Other> others) const;
  int FreeCellNear(int cell) const;
  static bool IsClear(MapSpot a, MapSpot b, std::span<const Other> others);
  bool IsOpen(MapSpot a, MapSpot b, std::span<const Other> others) const;
  bool IsSpared(MapSpot a, MapSpot between, MapSpot b, std::span<const Other> others) const;
  std::vector<int> Search(int start, std::span<const int> exits, int end, std::span<const Other> others) const;
};
