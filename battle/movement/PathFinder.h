#pragma once

#include "engine/math/types.h"
#include "engine/physics/query.h"
#include "rules/battle/WayGrid.h"
#include "scene/GameActor.h"

#include <optional>
#include <span>
#include <vector>

// Finds ways on the map of the current scene, which it measures.
//
//   const std::vector<Vec3> way = PathFinder::OfBattle().Find(from, to, others);  // points to drive over
class PathFinder final : public WayGrid {
public:
  // What vehicles can't drive into.
  static constexpr engine::LayerMask kObstacles =
      engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE, GameActor::LAYER_BORDER,
                     GameActor::LAYER_BUNKER_BROKEN_BUFF);

  static const PathFinder& OfBattle();  // created on first use
  PathFinder();

  // Another vehicle: its position and direction.
  struct Vehicle {
    engine::Vec3 place, heading;
  };
  std::vector<engine::Vec3> Find(engine::Vec3 from, engine::Vec3 to, std::span<const Vehicle> others) const;

  bool IsFree(engine::Vec3 at) const { return WayGrid::IsFree({at.x, at.z}); }
  bool IsNarrow(engine::Vec3 at) const { return WayGrid::IsNarrow({at.x, at.z}); }
  std::vector<float> RoomAlong(std::span<const engine::Vec3> way) const;  // metres beside a vehicle, at each point
  bool Fits(MapSpot at, MapSpot along) const override;

private:
  void Measure();
  void FindPassages();
  std::optional<Passage> PassageIn(int cell) const;
  void ExtendPassage(int cell, MapSpot along);
  std::vector<int> Exits(MapSpot from) const override;
};
