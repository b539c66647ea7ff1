/*
 * Graph nodes that test a vehicle's state, such as hits, deaths, buffs, range and reloading, along
 * with a few that change something. Most answer through an output link, and exchange values with
 * the graph through numbered variables. Those that can be used up ask CanUse first and set bUsed
 * only when they have done their work. Fields of a node last from one frame to the next, which
 * AITimer and AIObjectIsDie rely on.
 */
#include "battle/ai/ConditionNodes.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "tables/rows_activity.h"
#include "tables/rows_vehicle.h"

using engine::Vec3;

void ConditionNodes(OpClasses& classes) {
  classes.Add<AIBeAttacked, AIBossBirth, AIObjectIsDie, AIGetAtribute, AIHasSpecialBuff, AIIsTargetInDistance,
              AIIsLoading, AITimer, AISetModelScale, AIOpenWeaked, AICloseWeaked>();
}

void AIBeAttacked::Activated() {
  enum { Yes, No };
  if (!CanUse()) return;
  VehicleBase& vehicle = AIVehicleBase();
  const double last = vehicle.LastBeAttackTime, now = GameManager::RealtimeSinceStartup();
  // A time of 0 means that no hit is waiting. With a gate of 2, a hit at 10 still counts at 11.5
  // but no longer at 12.
  const bool hit = last > 0 && (IsDisbaledEffectiveTimeGate || now - last < double(EffectiveTimeGate));
  SetVarValueI(0, hit ? vehicle.LastRemoteAttackId : -1);
  if (hit) {
    // Uses up the hit for the whole vehicle, so no other node of this kind answers Yes to it
    // either.
    vehicle.LastBeAttackTime = 0;
    bUsed = true;
  }
  ActiveOutputLink(hit ? Yes : No);
}

// ---- AIObjectIsDie, AIBossBirth

void AIObjectIsDie::Activated() {
  // Forgets the watched vehicle but goes on, so a new one can be picked up in the same activation.
  if (HasImpulse(1)) curTargetId_ = curVehicleId_ = -1;
  if (!CanUse()) return;
  const Sight sight = EType == EDieType::CurrentTarget ? LookAtTarget() : LookAtListed();
  if (sight == Sight::Alive) dieOutPutOver_ = false;
  // The exchange is reached only for a dead vehicle. It lets one death through and holds back its
  // repeats until something alive is seen again.
  if (sight != Sight::Dead || std::exchange(dieOutPutOver_, true)) return;
  bUsed = true;
  ActiveOutputLink(0);
}

AIObjectIsDie::Sight AIObjectIsDie::LookAtTarget() {
  const auto kindOf = [](const VehicleBase& vehicle) {
    const StdVehicle* row = vehicle.Data().StdVehicle();
    return row ? int(row->id) : -1;
  };
  if (const Ref<VehicleBase>& aimed = AIVehicleBase().GetAimedTarget();
      aimed && aimed->GetVehicleID() != curTargetId_) {
    // Id and kind change together. When the vehicle aims at nothing, the last target stays
    // watched, so its death is still noticed.
    curTargetId_ = aimed->GetVehicleID();
    curVehicleId_ = kindOf(*aimed);
  }
  const Ref<VehicleBase> watched = GameArenaManager::Manager()->GetVehicle(curTargetId_);
  if (!watched) return Sight::Nobody;
  // Another kind under the same id counts as a death too: if kind 5 was noted and the id now
  // belongs to kind 7, the watched one is gone.
  return watched->IsDie() || kindOf(*watched) != curVehicleId_ ? Sight::Dead : Sight::Alive;
}

AIObjectIsDie::Sight AIObjectIsDie::LookAtListed() {
  const int id = IsVarValid(0) ? GetVarValueI(0) : -1;
  Sight sight = Sight::Nobody;
  for (const auto& [number, vehicle] : GameArenaManager::Manager()->GetAllVehicles()) {
    const bool isPlayers = vehicle->IsTeam(), isDriven = vehicle->IsAIController();
    if (number != id && number != VehicleID) continue;
    // Player wants a team vehicle that the computer doesn't drive, AI a driven one outside the
    // team; the other types want one that is both.
    if (isPlayers != (EType != EDieType::AI) || isDriven != (EType != EDieType::Player)) continue;
    // One dead match is enough, even if another is still alive.
    if (vehicle->IsDie()) return Sight::Dead;
    sight = Sight::Alive;
    dieOutPutOver_ = false;
  }
  return sight;
}

void AIBossBirth::Activated() {
  if (!CanUse()) return;
  bUsed = true;
  ActiveOutputLink(0);
  SpecialBattle& battle = SpecialBattle::Ins();
  using enum EPataBattleMode;
  // The two defending modes count as the same; any other must match exactly.
  const auto defends = [](EPataBattleMode type) { return type == DefendTarget || type == DefendTargetAndStickTime; };
  const auto shown = battle.floor ? EPataBattleMode(battle.floor->BattleUItype) : None;
  if (shown == bType || (defends(shown) && defends(bType))) battle.target = AIVehicleBase().GetVehicleID();
}

// ---- the vehicle's values, buffs, range and timers

void AIGetAtribute::Activated() {
  Ref<VehicleBase> vehicle;
  if (IsVarValid(0)) vehicle = GameArenaManager::Manager()->GetVehicle(GetVarValueI(0));
  // An unset variable and an id without a vehicle both fall back on the graph's own vehicle.
  if (!vehicle) vehicle = &AIVehicleBase();
  if (VType == EValueType::Current) SetVarValueF(1, float(vehicle->GetHP()));
  if (VType == EValueType::Max) SetVarValueF(1, float(vehicle->GetMaxHp()));
}

void AIHasSpecialBuff::Activated() {
  enum { Yes, No };
  ActiveOutputLink(AIVehicleBase().EffectManager().FindEffect(StdBattleEffectID) ? Yes : No);
}

void AIIsTargetInDistance::Activated() {
  enum { Yes, No };
  VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  Vec3 at = GetVarValueVec(0);
  // A place from the graph goes before the target. If neither exists, `at` stays zero and the
  // answer is No.
  if (at == Vec3{} && target && !target->IsDie() && !vehicle.IsDie()) at = target->GetPosition();
  const float far = Distance(vehicle.GetPosition(), at);
  const bool reaches =
      at != Vec3{} && std::ranges::any_of(vehicle.SkillManager().Skills(), [&](const auto& skill) {
        const auto group = skill->WeaponGroup();
        // The range must exceed the distance: 50 reaches 49.9 but not 50. With bUseMinDistance a
        // weapon of any type will do.
        return group && group->GetFireDistanceMax() > far && (bUseMinDistance || group->WeaponType == EquipType);
      });
  ActiveOutputLink(reaches ? Yes : No);
}

void AIIsLoading::Activated() {
  enum { Yes, No };
  const auto gun = AIVehicleBase().SkillManager().GetSkillByIndex(0);
  // Seconds left, compared with a gate in milliseconds: a reload of 5 with 3.5 done leaves 1.5, so
  // 1500 is over a gate of 1000. No gun counts as nothing left.
  const float left = !gun                    ? 0
                     : gun->AIIsNeedReload() ? gun->TotalReloadCDT() - gun->AIReloadingSkillTotalTime()
                                             : gun->CoolDownCDT();
  ActiveOutputLink(left * 1000 > GateTime ? Yes : No);
}

void AITimer::Activated() {
  enum { OverGate, TimeCounting };
  if (HasImpulse(1)) return Reset();
  if (IsVarValid(0)) GateTime = float(GetVarValueI(0));
  // Advances only when the node is activated, so time in which the graph doesn't reach it isn't
  // counted.
  timeCounter_ += GameManager::RealDeltaTime();
  // Below 0 means not drawn yet. The drawn gate is kept, since a new one at each activation would
  // keep moving the end.
  if (IsRandomGateTime && randomGateTime_ < 0)
    randomGateTime_ = EffectRandom::Between(MinRandomGateTime, MaxRandomGateTime);
  // The counter is in seconds and the gate in milliseconds: 0.5 against 500 is already over.
  const bool over = (IsRandomGateTime ? randomGateTime_ : GateTime) <= timeCounter_ * 1000;
  ActiveOutputLink(over ? OverGate : TimeCounting);
  // Without bAutoReset it keeps answering OverGate until it is reset through its input.
  if (over && bAutoReset) Reset();
}

void AISetModelScale::Activated() {
  if (!CanUse()) return;
  VehicleVisual* visual = AIVehicleBase().GetVehicleVisual();
  // Stays unused while there is no visual or the scale isn't accepted, so a later activation tries
  // again.
  if (visual && visual->SetModelScale(ScaleAmount)) bUsed = true;
}
