/*
 * Throws decoys in bursts and flies each along an arc. The trap keeps the rhythm: it moves its
 * decoys, forgets those that are gone, and starts another burst only after the last of a full one
 * has gone. A decoy needs just its start and target for the arc and destroys itself at the end.
 * DecoysOf() asks BulletManager instead of the trap, so it needs only the vehicle.
 */
#include "battle/weapons/traps/DisturbBulletTrap.h"

#include "battle/sound/SoundManager.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

namespace {

constexpr int kPairs = 4;
constexpr float kBetween = 0.2f, kPause = 0.7f;  // s
constexpr float kFar = 15;                       // metres that a decoy flies

}  // namespace

// ---- DisturbBulletTrap: throws decoys

void DisturbBulletTrap::OnUpdate(float DeltaTime) {
  for (const BulletRef& decoy : bullets_)
    if (decoy) decoy->UpdateBullet(DeltaTime);
  // erase_if returns how many it removed, so this holds only in the frame in which the last decoy
  // goes, not while the list is still empty before a throw.
  const bool burnt = std::erase_if(bullets_, [](const BulletRef& decoy) { return !decoy; }) && bullets_.empty();
  if (burnt && fireCount_ == kPairs) {
    fireCount_ = 0;
    timer_ = kPause;
  }
  timer_ -= DeltaTime;
  // The timer runs on below zero while the owner or its visual is missing, and no pair is counted,
  // so the burst resumes as soon as they are back.
  if (timer_ > 0 || fireCount_ == kPairs || !VehicleOwer || !VehicleOwer->GetVehicleVisual() || !BulletInfo) return;
  timer_ = kBetween;
  Fire();
  ++fireCount_;
}

// Decoys fly away from where the vehicle drives. The first and the third pair are spread evenly, the others at random.
void DisturbBulletTrap::Fire() {
  const VehicleBase& owner = *VehicleOwer;
  const Vec3 from = owner.GetVehicleVisual()->GetVehicleBodyCenterPosition();
  // A vehicle that stands still counts as driving forward; one that reverses throws its decoys
  // ahead of it.
  const bool behind = owner.IsMoveForward() || !owner.IsMoving();
  const float centre = owner.GetAngle() + (behind ? 180 : 0);
  for (const float side : {1.f, -1.f}) {
    const BulletRef decoy = BulletManager::Spawn(int(BulletInfo->id));
    if (!decoy) continue;
    // OnUpdate() counts the pair after this call, so fireCount_ is 0 to 3 here. Pairs 0 and 2 go
    // 40 and 20 degrees to each side, or 60 and 30 when reversing. In the other two, each side
    // draws its own angle, so they are seldom symmetrical.
    const float even = float(kPairs - fireCount_) * (behind ? 10 : 15);
    const float spread = fireCount_ % 2 == 0 ? even
                         : behind            ? EffectRandom::Between(5, 44)
                                             : EffectRandom::Between(15, 59);
    const Vec3 way = GameUtil::GetAngleVector(centre + side * spread);
    decoy->Values.Speed = 20;
    decoy->Fire({.Owner = VehicleOwer, .Start = from, .Dir = way, .TargetPos = from + way * kFar});
    bullets_.push_back(decoy);
  }
}

void DisturbBulletTrap::DestroyBullet() {
  for (const BulletRef& decoy : std::exchange(bullets_, {}))
    if (decoy) decoy->DestroyBullet();
}

std::vector<BulletRef> DecoysOf(const VehicleBase& vehicle) {
  std::vector<BulletRef> decoys;
  for (const BulletRef& bullet : BulletManager::AliveBullets())
    if (bullet->BulletOwer().get() == &vehicle &&
        bullet->GetBulletType()->type == Num(EBattleBulletType::BT_DisturbBullet))
      decoys.push_back(bullet);
  // Keeps the last two in the manager's order: of five decoys, the first three are dropped.
  if (decoys.size() > 2) decoys.erase(decoys.begin(), decoys.end() - 2);
  return decoys;
}

// ---- DisturbBullet: one decoy

void DisturbBullet::Fire(const BulletLaunch& launch) {
  constexpr float kBurns = 1;  // s at the end of its flight
  Launched(launch);
  topY_ = launch.Owner && launch.Owner->GetVehicleType() == EVehicleType::Vehicle_Razi ? 2 : 1;
  pos_ = Position = launch.Start;
  Values.TargetPos = launch.TargetPos;
  timer_ = kBurns;
  bulletSpeedAccT_ = 0;
  GetGameObject()->SetPose(pos_, engine::LookRotation(launch.Dir));
  if (GetBulletType()->fire_light) BulletManager::SpawnBulletLight(pos_ + engine::kUp);
  SoundManager::PlayAudioSource(GetBulletType()->res_fly_sound, pos_);
}

void DisturbBullet::UpdateBullet(float DeltaTime) {
  constexpr float kSlow = 4, kKnee = 0.6f, kFall = 2;  // m/s at the end; share of the way up; metres
  if (!IsAlive()) return;
  const Vec3 target = Values.TargetPos, way = Normalize(target - Position);
  bulletSpeedAccT_ += DeltaTime;
  // The speed reaches kSlow after one second; from 20 m/s it would be down to 12 after half a
  // second.
  const float speed = engine::Lerp(GetBulletSpeed(), kSlow, bulletSpeedAccT_);
  Vec3 next = Position + way * (speed * DeltaTime);
  // For a level flight of 15 m the knee is at 9 m. Up to there a quarter sine lifts the decoy to
  // topY_; over the last 6 m the cosine runs from 0 to 72 degrees and takes away about 1.4 m. Both
  // formulas give topY_ at the knee, so the height doesn't jump.
  const float total = Distance(pos_, target), knee = kKnee * total, flown = GameUtil::DistanceWithoutY(pos_, next);
  next.y = pos_.y + (flown > knee ? topY_ + (trig::CosDegrees((flown - knee) / (total - knee) * 72) - 1) * kFall
                                  : topY_ * trig::SinDegrees(flown / knee * 90));
  // The timer is only reached within a metre of the target, so the flight itself uses up none of
  // the burning time. Height is left out because the arc needn't end at the target's height.
  if (GameUtil::DistanceWithoutY(target, next) < 1 && (timer_ -= DeltaTime) <= 0) return DestroyBullet();
  Position = next;
  GetGameObject()->SetPose(next, engine::LookRotation(way));
}
