/*
 * Shows the capture circles of a battle and keeps their state. A flag draws its ring at once,
 * while its model is loaded in the background and takes on the current colour when it arrives.
 * Server messages change the camps and points; the colour follows separately, through
 * UpdateFlagOccupyState.
 */
#include "battle/arena/ArenaFlag.h"

#include "battle/visual/SideColors.h"
#include "core/util/Ground.h"
#include "resources/ResourceSubsystem.h"
#include "scene/BattleRoot.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

ArenaFlag::ArenaFlag(int Index, const PROTO_ARENA_LOGIC::TCircle& circle)
    : ArenaFlagIndex(Index),
      WinScroe(int(circle.needPoint)),
      BuffId(int(circle.appendBuffID)),
      FlagRadius(circle.r),
      Position(GroundLine::OnWater(GameUtil::GetTerrainPos(GameUtil::ToGamePos(*circle.pos), 0, false))) {
  mCircle.SetColor(EnvorimentSetter::GetFlagCircleColor());
  mCircle.Ring(Position, FlagRadius);
  ResourceSubsystem::LoadResourceInstanceAsyn(0, "Vehicles/Common/ArenaFlag", {this, &ArenaFlag::OnModel});
}

void ArenaFlag::OnModel(Ref<engine::Node> model) {
  if (!model) return;
  mArenaFlagObj = model;
  model->SetParent(BattleRoot(), engine::Keep::World);
  model->SetPosition(Position);
  // The state may have changed during loading, when there was no cloth to colour yet.
  UpdateColor();
}

void ArenaFlag::UpdateFlagOccupyState(EArenaFlagState state) {
  if (std::exchange(mFlagState, state) != state) UpdateColor();
}

void ArenaFlag::UpdateColor() {
  const engine::Color color = mFlagState == EArenaFlagState::Friend  ? kFriendColor
                              : mFlagState == EArenaFlagState::Enemy ? kEnemyColor
                                                                     : engine::Color{1, 1, 1, 1};
  mCircle.SetColor(mFlagState == EArenaFlagState::Normal ? EnvorimentSetter::GetFlagCircleColor() : color);
  const Ref<engine::Node> cloth = mArenaFlagObj ? engine::FindBelow(*mArenaFlagObj, "Flag") : nullptr;
  const auto renderer = cloth ? cloth->Get<engine::Renderer>() : nullptr;
  if (!renderer) return;
  constexpr float kBright = 1.7f;  // recognizable from far away and against the light
  renderer->SetProperty("_Color", engine::Vec4{color.r * kBright, color.g * kBright, color.b * kBright, 1});
}

// The lower limit of 1 avoids a division by zero; 30 points of 120 give 0.25.
float ArenaFlag::Prograss() const { return std::clamp(float(OccupyPoint) / float(std::max(1, WinScroe)), 0.f, 1.f); }

float ArenaFlag::Distance() const {
  return GameUtil::DistanceWithoutY(Position, CameraView::Ins().CameraTargetPosition);
}

// Starts behind the existing flags, so a repeated list adds nothing and known flags keep their
// state. The index of a flag equals its place in `all`, which Update relies on.
void ArenaFlags::Make(const std::vector<PROTO_ARENA_LOGIC::TCircle>& circles) {
  for (std::size_t i = all.size(); i < circles.size(); ++i)
    all.push_back(std::make_unique<ArenaFlag>(int(i), circles[i]));
}

void ArenaFlags::Update(const PROTO_ARENA_LOGIC::TSM_OCCUPY_POINT& point) {
  if (point.circleIndex >= all.size()) return;
  ArenaFlag& flag = *all[point.circleIndex];
  flag.OccupyCamp = int(point.occupyCamp);
  // Without a capturing side, the holder takes its place: `occupyCamp` 1, `currentCamp` -1 and 0
  // points give `Camp` 1, and IsHeld is true. `OccupyCamp` must be set before this.
  flag.Camp = int(point.currentCamp) == ArenaFlag::kNobody ? flag.OccupyCamp : int(point.currentCamp);
  flag.OccupyPoint = int(point.currentPoint);
  flag.Paused = point.paused;
}
