/*
 * Keeps a thing on the terrain, with its renderers and a ring, and decides whether the local
 * player sees it; the functions after the class find vehicles and report hits for ground weapons.
 * Two switches are kept apart: visible_ covers model and ring, model_ the model alone, and
 * ApplyVisible() combines them. Lay() turns both on, so hide things after it, not before.
 */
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
  if (model) model->Collect(renders_, engine::Include::All);
}

void GroundThing::Lay(Vec3 pos, float ring) {
  pos_ = GameUtil::GetTerrainPos(pos, 0, false);
  radius_ = ring;
  ring_.SetColor(SkillColors::CDGreen);
  visible_ = model_ = true;
  // Called directly, since the setters do nothing when their flag is unchanged, and the ring may
  // have moved or changed its size.
  ApplyVisible();
}

void GroundThing::SetVisible(bool visible) {
  if (std::exchange(visible_, visible) != visible) ApplyVisible();
}
void GroundThing::ShowModel(bool shown) {
  if (std::exchange(model_, shown) != shown) ApplyVisible();
}
void GroundThing::ApplyVisible() {
  for (const auto& renderer : renders_)
    if (renderer) renderer->SetEnabled(visible_ && model_);
  // The ring ignores model_, so it can stay when the model is hidden. A radius of 0 means no ring.
  if (visible_ && radius_ > 0)
    ring_.Ring(pos_, radius_);
  else
    ring_.Hide();
}

// Returns true only when an enemy's thing changes from hidden to seen. One that is in sight right
// after Lay() doesn't count, because Lay() has already made it visible.
bool GroundThing::ShowToPlayer(const VehicleBase& owner, float sight, bool fromAbove) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return false;
  const bool team = owner.IsTeam(*player);
  ring_.SetColor(team ? SkillColors::CDGreen : SkillColors::CDOrange);
  const bool seen =
      team || player->IsFreeView || ((fromAbove || !player->IsHelicopter()) && DistanceTo(*player) <= sight);
  const bool appears = seen && !visible_ && !team;
  SetVisible(seen);
  return appears;
}

// Knows no owner, so team-mates must come within sight like everyone else.
void GroundThing::ShowFrom(float sight, engine::Color ring) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!player) return;
  ring_.SetColor(ring);
  SetVisible(player->IsFreeView || (!player->IsHelicopter() && DistanceTo(*player) <= sight));
}

float GroundThing::DistanceTo(const VehicleBase& vehicle) const {
  return GameUtil::DistanceWithoutY(pos_, vehicle.GetPosition());
}

// The radius is exclusive and ignores height; counts() is asked last, only about living vehicles
// within it.
std::vector<Ref<VehicleBase>> VehiclesNear(Vec3 place, float radius,
                                           const std::function<bool(const VehicleBase&)>& counts) {
  std::vector<Ref<VehicleBase>> near;
  const Battlefield* arena = Battlefield::Now();
  if (!arena) return near;
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (!vehicle->IsDie() && !vehicle->IsLookBattleMode &&
        GameUtil::DistanceWithoutY(place, vehicle->GetPosition()) < radius && counts(*vehicle))
      near.emplace_back(vehicle.get());
  // Nearest first, so callers can take the front one. At equal distance the arena's order stays.
  std::ranges::stable_sort(near, {},
                           [place](const auto& one) { return GameUtil::DistanceWithoutY(place, one->GetPosition()); });
  return near;
}

bool IsReachable(Vec3 ground, Vec3 from) {
  constexpr auto kBorder = engine::Layers(GameActor::LAYER_BORDER);
  constexpr auto kStopsVehicles = kBorder | engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_NO_MOVEABLE);
  constexpr float kRoom = 1.5f;  // metres
  constexpr Vec3 kOver{0, 2, 0};
  // Room for one is enough, as a single obstacle already rules the place out. The sphere's lowest
  // point is 0.5 m above the ground (2 - 1.5), so lower things don't count. On the way there only
  // the border matters.
  std::array<Ref<engine::Collider>, 1> met;
  return !engine::Linecast(from + kOver, ground + kOver, kBorder) &&
         engine::OverlapSphere(ground + kOver, kRoom, kStopsVehicles, met) == 0;
}

// With no vehicles it still sends the trap's number, just without hits.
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
