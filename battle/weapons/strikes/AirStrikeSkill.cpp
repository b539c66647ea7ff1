/*
 * Runs an air strike from the server's trigger to the damage report. The trigger lays the area,
 * seeds the random numbers, notes the start time and lets the subclass send its aircraft, which
 * calls back when bombs leave it. Each callback picks landing places and fall times, so that the
 * bombs land near the end of the strike's total time. The bombs are only for show: a timer set at
 * the cast lists the vehicles in the area.
 */
#include "battle/weapons/strikes/AirStrikeSkill.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/strikes/Aircraft.h"
#include "battle/weapons/strikes/Bombs.h"
#include "core/app/GameManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "engine/assets/node_file.h"
#include "engine/math/trig.h"
#include "resources/ResourceSubsystem.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

void AirStrikeSkill::Init(const NewSkill& made) {
  AimedArea::Init(made);
  // so that the first strike doesn't have to load it
  ResourceSubsystem::LoadResourceSync<engine::NodeTemplate>(Model());
}

void AirStrikeSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  constexpr float kWarnsOn = 0.5f, kNear = 50;  // s after the strike; m that a vehicle drives until then
  EffectSkill::OnServerTriggerSkill(trigger);
  // A trigger that names a vehicle lays no strike here.
  if (trigger.target || !mOwner) return;
  constexpr float kSame = 1;  // metres; a computer opponent's cast may name its target twice
  const Vec3 at = trigger.at;
  Vec3 from = trigger.from.value_or(at);
  // Two points less than a metre apart give no usable direction of approach, so the aircraft then
  // comes from the caster's side.
  if (GameUtil::DistanceWithoutY(from, at) < kSame) from = mOwner->GetPosition();
  CancelSkill();
  Lay(at, from);
  // The seed depends only on the trigger and the caster, so each client gets the same sequence:
  // turn 3 and vehicle 7 give 100. It must be set before Begin(), which may already draw numbers,
  // and mBegan must be set before the first call of TimeLeft().
  mRandom.SetSeed(trigger.GameTurn * 31 + mOwner->GetVehicleID());
  mBegan = GameManager::RealtimeSinceStartup();
  const auto timer = GameManager::GetSubsystem<TimerSubsystem>();
  const ParticleObjectRef flare = ParticleManager::Spawn(Play_Loop, "strike_flare", at);
  // The callback holds the flare's handle and nothing of the skill, so the flare is recycled
  // without needing the skill.
  timer->RegisteTime(SkillTotalTime(), {[flare] { ParticleManager::RecycleParticle(flare); }});
  Begin(from, at);
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!mOwner->IsTeam() && player && mArea.Holds(player->GetPosition().x, player->GetPosition().z, kNear))
    Warn(SkillTotalTime() + kWarnsOn);
  // Only these clients report, otherwise the same strike would be reported by all. The area is
  // copied into the callback because mArea may have changed by the time it runs.
  if (mOwner->IsLocalVehicle() || mOwner->IsAIController())
    timer->RegisteTime(SkillTotalTime(), {*this, [this, at, area = mArea] { TestArea(area, at); }});
}

float AirStrikeSkill::TimeLeft() const {
  // It turns negative once the time is up, so users need a lower bound. 1.2 s after the cast of a
  // 3.5 s strike it gives 2.3.
  return SkillTotalTime() - float(GameManager::RealtimeSinceStartup() - mBegan);
}

// Counts vehicles where they are when the timer fires, not where they were at the cast, so one
// that drove out in time is spared. Height plays no part. The report is sent even when the list is
// empty.
void AirStrikeSkill::TestArea(const StrikeArea& area, Vec3 at) {
  const Battlefield* arena = Battlefield::Now();
  if (!mOwner || !arena) return;
  HitInfos hits;
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    const Vec3 place = vehicle->GetPosition();
    if (vehicle.get() != mOwner.get() && !vehicle->IsTeam(*mOwner) && !vehicle->IsDie() && area.Holds(place.x, place.z))
      hits.push_back(HurtFrom(vehicle.get(), at).Info());
  }
  if (mOwner->IsAIController())
    SendToServerAIFinishSkill(hits);
  else
    SendToServerFinishSkill(hits);
}

void AirStrikeSkill::Drop(const BombDrop& drop) {
  const BulletRef bullet = BulletInfo() ? BulletManager::Spawn(int(BulletInfo()->id)) : BulletRef();
  const auto bomb = dynamic_cast<Bomb*>(bullet.get());
  if (!bomb) return;
  bomb->BattleSkill = this;
  bomb->Fall(mOwner, drop);
  // The trigger with its turn numbers is no longer at hand when a bomb falls, so both are passed
  // as 0.
  OnBulletFired(0, 0, *bomb);
}

// ---- AirForceEllipseEffectSkill: a cluster bomb, with eight bombs around the place and one in the middle

const char* AirForceEllipseEffectSkill::Model() const { return ClusterBomb::kModel; }

void AirForceEllipseEffectSkill::Begin(Vec3 from, Vec3 at) {
  ClusterBomb::Spawn(from, at, {*this, [this, at](Vec3 AirPos, Vec3 AirDir) { OnFireCallback(AirPos, at, AirDir); }});
}

void AirForceEllipseEffectSkill::OnFireCallback(Vec3 AirPos, Vec3 TargetPos, Vec3 AirDir) {
  constexpr int kAround = 8;
  constexpr float kRing = 8, kAside = 20;  // metres around the flight path; degrees
  // With a smaller extent of 20 metres the unit is 4: the middle bomb lands within 4 metres of the
  // centre, the others 8 to 16 metres from it.
  const float unit = std::min(mArea.along, mArea.across) / 5;
  const auto onCircle = [](float radius, float degrees) {
    return std::pair(radius * trig::CosDegrees(degrees), radius * trig::SinDegrees(degrees));
  };
  // Turns offsets from the forward axis to the flight path, so that the bombs leave in a ring
  // around it.
  const engine::Quat turn = engine::FromToRotation(engine::kForward, AirDir);
  for (int i = 0; i <= kAround; ++i) {
    const bool middle = i == kAround;
    // Each outer bomb has its own sector of 45 degrees, for example 90 to 135 for the third, so
    // they can't bunch up. The middle one may take any angle.
    const float first = middle ? 0 : 45.f * float(i), last = middle ? 360 : first + 45;
    const float radius = middle ? Random(0, unit) : Random(2 * unit, 4 * unit);
    const auto [x, z] = onCircle(radius, Random(first, last));
    const float side = Random(first, last);
    const auto [right, up] = onCircle(kRing, side);
    // The sign follows the side of the ring on which the bomb leaves: 30 degrees lies on the right
    // and gives a positive yaw, 120 on the left and gives a negative one.
    const float yaw = Random(0, kAside) * (side < 90 || side > 270 ? 1.f : -1.f);
    const Vec3 way = GameUtil::RotateAroundAxis(GameUtil::RotateAroundAxis(AirDir, yaw, engine::kUp),
                                                Random(-kAside, kAside), {1, 0, 0});
    // The time is what remains of the strike, give or take at most 0.6 s, so the bombs don't all
    // land at once.
    Drop({.Release = AirPos,
          .Start = AirPos + AirDir * Random(8, 15) + turn * Vec3{right, up, 0},
          .Dir = way,
          .Target = GameUtil::GetTerrainPos(TargetPos + turn * Vec3{x, 0, z}, 0, false),
          .Seconds = TimeLeft() + Random(-0.2f, 0.2f) * Random(1.5f, 3)});
  }
}

// ---- AirforceBoxEffectSkill: a bomber that drops rows of three bombs along its way

const char* AirforceBoxEffectSkill::Model() const { return AirBomb::kModel; }

void AirforceBoxEffectSkill::Begin(Vec3 from, Vec3 at) {
  // The bomber draws its way out from the same generator before the first row falls. An extra draw
  // there shifts the numbers of all bombs.
  AirBomb::Spawn(from, at, mRandom, {*this, [this, at](Vec3 AirPos, Vec3 AirDir, int index) {
                                       OnFireCallback(AirPos, at, AirDir, index);
                                     }});
}

void AirforceBoxEffectSkill::OnFireCallback(Vec3 AirPos, Vec3 TargetPos, Vec3 AirDir, int DropBombIndex) {
  constexpr int kRows = AirBomb::m_iDropBombCount, kBombs = 3;
  constexpr float kSlower = 1.5f;  // metres per second, from row to row
  // Rows are spread along the flight from the near edge of the area. With a half length of 40
  // metres they lie at -40, -20, 0 and 20 metres from the centre.
  const Vec3 row = TargetPos + AirDir * (float(DropBombIndex - kRows / 2) * 2 * mArea.along / kRows);
  for (int i = 0; i < kBombs; ++i) {
    // The three bombs of a row land at different distances from its point: 12, 6 and 4 metres if
    // the smaller extent is 12.
    const float scatter = std::min(mArea.along, mArea.across) / float(i + 1);
    const Vec3 aside = Normalize(Vec3{Random(-1, 1), 0, Random(-1, 1)}) * scatter;
    const Vec3 start = AirPos + Vec3{float(i - 2) + Random(-1, 1), Random(-1, 1), Random(-1, 1)};
    const Vec3 target = GameUtil::GetTerrainPos(row + aside + Vec3{float(i - 1), 0, 0}, 0, false);
    // Later rows fall more slowly and so land later. Over 100 metres with 2 s left, the first row
    // would fall at 50 metres per second for 2 s, the third at 47 for about 2.13 s. The lower
    // bounds of 0.1 s and 1 metre per second keep both divisions away from zero and negative
    // values.
    const float far = Distance(start, target),
                speed = far / std::max(0.1f, TimeLeft()) - kSlower * float(DropBombIndex);
    Drop({.Release = start, .Start = start, .Dir = AirDir, .Target = target, .Seconds = far / std::max(1.f, speed)});
  }
}
