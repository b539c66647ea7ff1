#include "battle/weapons/traps/GroundThing.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/util/Ground.h"
#include "engine/physics/query.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>
#include <array>

using engine::Vec3;

void GroundThing::Init(const Ref<engine::Node>& model) {
  if (model) model->Collect(mRenders, engine::Include::All);
}

void GroundThing::Lay(Vec3 pos, float ring) {
  mPos = GameUtil::GetTerrainPos(pos, 0, false);
  mRadius = ring;
  mRing.SetColor(SkillColors::CDGreen);
  bVisible = bModel = true;
  ApplyVisible();
}

void GroundThing::SetVisible(bool visible) {
  if (std::exchange(bVisible, visible) != visible) ApplyVisible();
}
void GroundThing::ShowModel(bool shown) {
  if (std::exchange(bModel, shown) != shown) ApplyVisible();
}
void GroundThing::ApplyVisible() {
  for (const auto& renderer : mRenders)
    if (renderer) renderer->SetEnabled(bVisible && bModel);
  if (bVisible && mRadius > 0)
    mRing.Ring(mPos, mRadius);
  else
    mRing.Hide();
}

bool GroundThing::ShowToPlayer(const VehicleBase& owner, float sight, bool fromAbove) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return false;
  const bool team = owner.IsTeam(*player);
  mRing.SetColor(team ? SkillColors::CDGreen : SkillColors::CDOrange);
  const bool seen =
      team || player->IsFreeView || ((fromAbove || !player->IsHelicopter()) && DistanceTo(*player) <= sight);
  const bool appears = seen && !bVisible && !team;
  SetVisible(seen);
  return appears;
}

void GroundThing::ShowFrom(float sight, engine::Color ring) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return;
  mRing.SetColor(ring);
  SetVisible(player->IsFreeView || (!player->IsHelicopter() && DistanceTo(*player) <= sight));
}

float GroundThing::DistanceTo(const VehicleBase& vehicle) const {
  return GameUtil::DistanceWithoutY(mPos, vehicle.GetPosition());
}

std::vector<Ref<VehicleBase>> VehiclesNear(Vec3 place, float radius,
                                           const std::function<bool(const VehicleBase&)>& counts) {
  std::vector<Ref<VehicleBase>> near;
  const Battlefield* arena = Battlefield::Now();
  if (!arena) return near;
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (!vehicle->IsDie() && !vehicle->IsLookBattleMode &&
        GameUtil::DistanceWithoutY(place, vehicle->GetPosition()) < radius && counts(*vehicle))
      near.emplace_back(vehicle.get());
  std::ranges::stable_sort(near, {},
                           [place](const auto& one) { return GameUtil::DistanceWithoutY(place, one->GetPosition()); });
  return near;
}

bool IsReachable(Vec3 ground, Vec3 from) {
  constexpr auto kBorder = engine::Layers(GameActor::LAYER_BORDER);
  constexpr auto kStopsVehicles = kBorder | engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE);
  constexpr float kRoom = 1.5f;  // metres
  constexpr Vec3 kOver{0, 2, 0};
  std::array<Ref<engine::Collider>, 1> met;
  return !engine::Linecast(from + kOver, ground + kOver, kBorder) &&
         engine::OverlapSphere(ground + kOver, kRoom, kStopsVehicles, met) == 0;
}

void ReportTriggered(BattleBulletBase& trap, Vec3 place, std::span<const Ref<VehicleBase>> vehicles, bool box) {
  PROTO_ARENA_LOGIC::TCM_TRIGGLE_TRAP report;
  report.trapID = std::uint32_t(trap.GetBulletGUID());
  for (const Ref<VehicleBase>& vehicle : vehicles) {
    vehicle->OnBeHitted(trap, MiddleOf(*vehicle));
    report.HitInfo.push_back(HurtFrom(vehicle, place).Info());
    report.HitInfo.back().scuffle = box;
  }
  NetSubsystem::Send(std::move(report));
}
