#pragma once

#include "battle/visual/GroundLine.h"
#include "core/state/RunDatas.h"
#include "engine/node.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <memory>
#include <vector>

enum class EArenaFlagState { Normal, Friend, Enemy };

// A circle that the sides fight for, with its flag in the scene. The server says who captures and who holds it.
class ArenaFlag : public Tracked {
public:
  static constexpr int kNobody = -1;
  ArenaFlag(int Index, const PROTO_ARENA_LOGIC::TCircle& circle);

  const int ArenaFlagIndex;
  const int WinScroe;  // points that take it
  const int BuffId;    // of StdBattleEffect, for the side that holds it; 0: none
  const float FlagRadius;
  const engine::Vec3 Position;  // on the ground

  int Camp = kNobody;        // the side that captures it, else the one that holds it
  int OccupyCamp = kNobody;  // the side that holds it
  int OccupyPoint = 0;       // of the capture
  bool Paused = false;       // vehicles of both sides are in the circle

  float Prograss() const;  // of the capture, 0 … 1
  bool IsHeld() const { return Camp != kNobody && Camp == OccupyCamp && OccupyPoint == 0; }
  float Distance() const;                             // from what the camera looks at, seen from above
  void UpdateFlagOccupyState(EArenaFlagState state);  // the colour of its cloth

private:
  void OnModel(Ref<engine::Node> model);
  void UpdateColor();
  Ref<engine::Node> mArenaFlagObj;
  GroundLine mCircle{GroundLine::Plain, 0.45f};
  EArenaFlagState mFlagState = EArenaFlagState::Normal;
};

// All flags of the running battle, by their index.
struct ArenaFlags : RunDatas<ArenaFlags> {
  std::vector<std::unique_ptr<ArenaFlag>> all;
  void Make(const std::vector<PROTO_ARENA_LOGIC::TCircle>& circles);  // only flags that don't exist yet
  void Update(const PROTO_ARENA_LOGIC::TSM_OCCUPY_POINT& point);
};
