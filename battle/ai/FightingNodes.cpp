/*
 * Lets a computer-driven vehicle find targets, fire, reload and cast abilities. The search writes
 * a vehicle's id into a graph variable, with -1 for none; a separate node turns such an id into
 * the aimed target, which firing then prefers to a given position. Shots, mines and abilities
 * leave as messages to the server, built from the chosen skill. Firing restarts that skill's
 * reload clock, and the reload node later refills the magazine once the clock has run long enough.
 */
#include "battle/ai/FightingNodes.h"

#include "battle/ai/AimingNodes.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/Scatter.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/app/GameManager.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"

#include <numeric>

using engine::Vec3;
using PROTO_ARENA_LOGIC::TCM_AI_PLACE_MINE;
using PROTO_ARENA_LOGIC::TCM_AI_SKILL_CAST;
using PROTO_ARENA_LOGIC::TCM_AI_SKILLCAST_ACTION;
using enum EVehicleEquipmentType;

void FightingNodes(OpClasses& classes) {
  classes.Add<AIArmsAttack, AIArmsReloadUpdate, AICastSpecialSkill, AIDetectTarget, AISetCurrentTarget,
              AIGetPlayerTargetID>();
}

namespace {

int RandomBelow(int end) { return FRandom::RangedRandom(EffectRandom::Ins().random, 0, end); }

// Null for the id -1 and when there is no arena, so callers test the result instead of the id. The
// plain pointer doesn't keep the vehicle alive; use it within one activation.
VehicleBase* FindVehicle(int id) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return id == -1 || !arena ? nullptr : arena->GetVehicle(id).get();
}
VehicleBase* PlayersVehicle() { return GameArenaManager::Manager()->GetLocalVehicle().get(); }

// Whether the gun can be raised or lowered far enough. Activates the weapon first, since its range limits the angles.
bool IsCanFireByYawDeltaAngle(VehicleBase& vehicle, const std::shared_ptr<VehicleWeaponGroup>& group, Vec3 at) {
  vehicle.ActiveWeapon(group);
  const Vec3 way = at - vehicle.GetPosition();
  const float pitch = trig::Atan2(way.y, GameUtil::DistanceWithoutY(way)) * trig::kDegrees;
  const float body = GameUtil::Signed180(vehicle.GetVehicleBodyYawAngle()), now = vehicle.GetFireYawAngle();
  return now > body + group->FireYawAngleMin && now < pitch + body + group->FireYawAngleMax;
}

// The rocket pods of helicopters are fixed to the hull and turn only a little way.
bool TurnsTo(const VehicleBase& vehicle, const VehicleWeaponGroup& group, Vec3 at) {
  if (!vehicle.IsHelicopter() || group.FireAngleMax - group.FireAngleMin >= 360) return true;
  // The aimed target replaces the given position here just as in Fire, so that the angle is tested
  // for the place that will be shot at. With limits of -20 and 20, a target 15 degrees aside
  // passes and one at 25 doesn't.
  if (const Ref<VehicleBase>& target = vehicle.GetAimedTarget()) at = target->GetPosition();
  const float aside = GameUtil::DeltaAngle(vehicle.GetAngle(), GameUtil::GetLineAngle(vehicle.GetPosition(), at));
  return aside >= group.FireAngleMin && aside <= group.FireAngleMax;
}

// `spread` is in metres on the ground for artillery, in degrees for all other vehicles.
Vec3 Scattered(const VehicleBase& vehicle, Vec3 at, float spread) {
  if (vehicle.GetVehicleType() == EVehicleType::Vehicle_Artillery)
    return at + GameUtil::GetAngleVector(EffectRandom::Between(0, 360)) * EffectRandom::Between(0, spread);
  // Distance times the tangent of the angle: at 100 m, 2 degrees give a radius of about 3.5 m.
  const float radius = Distance(vehicle.GetPosition(), at) * trig::SinDegrees(spread) / trig::CosDegrees(spread);
  return Scatter(vehicle.GetPosition(), at, std::max(0.f, radius));
}

}  // namespace

// ---- firing

void AIArmsAttack::Activated() {
  const VehicleBase& vehicle = AIVehicleBase();
  if (vehicle.IsDie() || !vehicle.CanFire) return;
  const Vec3 at = GetVarValueVec(0);
  BattleSkillBase* skill = Choose(at);
  if (!skill) return;
  mLastUseSkill = skill->SkillID();
  Fire(*skill, at);
  ActiveOutputLink(0);
}

// Works in two ways. With EquipType set, the first ready skill of that kind is taken at once,
// without the test of the gun's elevation, the preference for the last skill or the weights.
// Otherwise all ready weapon skills are collected, and the last one used wins over any draw.
BattleSkillBase* AIArmsAttack::Choose(Vec3 at) const {
  VehicleBase& vehicle = AIVehicleBase();
  Skills ready;
  for (const auto& skill : vehicle.SkillManager().Skills()) {
    const auto group = skill->WeaponGroup();
    if (!group || !skill->AICanTrigger() || !TurnsTo(vehicle, *group, at)) continue;
    if (EquipType != Equipment_None) {
      if (group->WeaponType == EquipType) return skill->IsGroupSkill() ? skill->GetActiveSubSkill() : skill.get();
      continue;
    }
    // Keep the elevation test last: it activates the weapon, and weapons that fail an earlier test
    // should stay untouched.
    if (!skill->IsWeaponSkill() || !IsCanFireByYawDeltaAngle(vehicle, group, at)) continue;
    ready.push_back(skill->IsGroupSkill() ? skill->GetActiveSubSkill() : skill.get());
  }
  // A group skill without an active sub-skill leaves a null in the list. It must go before the
  // search below reads each entry's SkillID.
  std::erase(ready, nullptr);
  if (ready.empty()) return nullptr;
  // For a group, the remembered id is that of the sub-skill. When the group switches to another
  // one, the id is no longer found and a new weapon is drawn.
  if (const auto last = std::ranges::find(ready, mLastUseSkill, &BattleSkillBase::SkillID); last != ready.end())
    return *last;
  return AIWeaponProbilityList.empty() ? ready[std::size_t(RandomBelow(int(ready.size())))] : ChooseByWeight(ready);
}

// Unlisted weapons and negative weights count as 0. With weights 30, 0 and 70, a draw of 45
// becomes 15, stays 15, then becomes -55, so the third weapon is taken. A weight of 0 can't bring
// the draw below 0; such a weapon comes up only as the fallback, when it stands last and all
// weights are 0.
BattleSkillBase* AIArmsAttack::ChooseByWeight(const Skills& ready) const {
  std::vector<int> weights;
  for (const BattleSkillBase* skill : ready) {
    const auto listed =
        std::ranges::find(AIWeaponProbilityList, skill->WeaponGroup()->WeaponType, &AIWeaponProbility::EquipType);
    weights.push_back(listed == AIWeaponProbilityList.end() ? 0 : std::max(0, listed->probility));
  }
  int draw = RandomBelow(std::accumulate(weights.begin(), weights.end(), 0));
  for (std::size_t i = 0; i < ready.size(); ++i)
    if ((draw -= weights[i]) < 0) return ready[i];
  return ready.back();
}

void AIArmsAttack::Fire(BattleSkillBase& skill, Vec3 at) const {
  const VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  // The target's own position wins over the passed one, raised by a random 0.5 to 1.5 m so that
  // shots don't all go to one height.
  if (target) at = target->GetPosition() + engine::kUp * EffectRandom::Between(0.5f, 1.5f);
  skill.ResetAISkillTriggerTime();  // its reload starts now
  if (skill.SkillOwner) skill.SkillOwner->UpdataAISkillIndex();
  const auto group = skill.WeaponGroup();
  const std::uint32_t now = NetSubsystem::GetClientMTime();
  // Mines are laid where the vehicle stands, so neither target nor scatter matters, and the
  // message names the weapon's slot instead of the skill.
  if (group->WeaponType == Equipment_Mine) {
    TCM_AI_PLACE_MINE mine;
    mine.remoteID = std::uint32_t(vehicle.GetVehicleID());
    auto& how = mine.placeMine.Make();
    how.weaponSlotIndex = std::uint32_t(group->GetWeapons().front()->SlotServerIndex);
    how.pos = GameUtil::ToServerPos(vehicle.GetPosition());
    how.clientTick = now;
    return void(NetSubsystem::Send(std::move(mine)));
  }
  const auto kind = EBattleSkillType(skill.SkillInfo()->type);
  const bool guided =
      kind == EBattleSkillType::ST_TargetRocketCassetteSkill || kind == EBattleSkillType::ST_TargetRocketSkill;
  if (!guided && bEnableFireScale)
    at = Scattered(vehicle, at, EffectRandom::Between(0, std::max(0.f, group->CollimationFireScaleMax)));
  TCM_AI_SKILLCAST_ACTION cast;
  cast.remoteID = vehicle.GetVehicleID();
  cast.lock_step_turnID = LockStepManager::Instance().LockStepTurnID();
  cast.predictGameTurn = LockStepManager::Instance().GameTurn() + 1;
  cast.skillid = skill.SkillID();
  cast.targetpos = GameUtil::ToServerPos(at);
  cast.targetid = target ? target->GetVehicleID() : -1;
  cast.bHit = bool(target);
  cast.timestamp = float(now);
  NetSubsystem::Send(std::move(cast));
}

// Depends on Fire, which restarts the time that is compared here. With a reload time of 5 s, the
// magazine is filled at the first activation from 5.33 s on, so the node must run regularly.
void AIArmsReloadUpdate::Activated() {
  constexpr float kLater = 0.33f;  // s; margin, so that the server has finished the reload too
  const auto fill = [](BattleSkillBase& skill) {
    if (skill.AIIsNeedReload() && skill.AIReloadingSkillTotalTime() >= skill.TotalReloadCDT() + kLater)
      skill.UpdateCount(skill.MaxCount());
  };
  for (const auto& skill : AIVehicleBase().SkillManager().Skills()) {
    if (!skill->IsGroupSkill()) fill(*skill);
    for (const auto& sub : skill->SubSkills()) fill(*sub);
  }
  ActiveOutputLink(0);
}

namespace {

// The server rejects casts during the cooldown or beyond the range. Abilities that don't aim may have no range.
bool Reaches(const BattleSkillBase& skill, const VehicleBase& vehicle, Vec3 at) {
  // Height doesn't count for the range. Without a science row, or with a bombrange of 0, there is
  // no limit, but the cooldown is tested in any case.
  const StdScience* science = skill.ScienceInfo();
  const float far = GameUtil::DistanceWithoutY(vehicle.GetPosition(), at);
  return skill.CurCDT() >= skill.SkillCDT() &&
         (!science || science->bombrange == 0 || far <= float(science->bombrange));
}

}  // namespace

void AICastSpecialSkill::Activated() {
  enum { Success, Failed };
  if (!Use()) return;
  const VehicleBase& vehicle = AIVehicleBase();
  const int id = IsVarValid(1) ? GetVarValueI(1) : SkillId;
  Vec3 at = vehicle.GetPosition();
  // A position whose x and z are both 0 counts as not set, whatever its height, and the player's
  // vehicle becomes the goal instead. Without the variable, the ability is cast at the vehicle's
  // own place.
  if (IsVarValid(0)) {
    at = GetVarValueVec(0);
    if (const VehicleBase* player = PlayersVehicle(); player && GameUtil::Vector3Equals(GameUtil::Flat(at), {}))
      at = player->GetPosition();
  }
  auto& manager = AIVehicleBase().SkillManager();
  auto skill = manager.GetSkillByID(id);
  if (!skill) {
    const auto granted = std::ranges::find_if(manager.Skills(), [id](const auto& one) {
      return !one->IsWeaponSkill() && one->ScienceInfo() && int(one->ScienceInfo()->id) == id;
    });
    if (granted != manager.Skills().end()) skill = *granted;
  }
  if (!skill || vehicle.IsDie() || !Reaches(*skill, vehicle, at)) return ActiveOutputLink(Failed);
  skill->ResetAISkillTriggerTime();
  TCM_AI_SKILL_CAST cast;
  cast.remoteID = std::uint32_t(vehicle.GetVehicleID());
  auto& how = cast.skillCast.Make();
  how.instID = std::uint32_t(skill->SkillID());
  how.castId = std::uint32_t(RandomBelow(std::numeric_limits<std::int32_t>::max()));
  how.pos = how.targetPos = GameUtil::ToServerPos(at);
  how.gameTurn = LockStepManager::Instance().GameTurn();
  skill->SetAICastId(how.castId);
  NetSubsystem::Send(std::move(cast));
  ActiveOutputLink(Success);
}

// ---- targets

void AIDetectTarget::Activated() {
  enum { Success, Failed };
  // While the node keeps its target, it activates no output at all, neither Success nor Failed.
  // The time gate counts from the last search that found something, and holds only while a target
  // is aimed at: without one, every activation searches.
  const double now = GameManager::RealtimeSinceStartup();
  if (const Ref<VehicleBase>& aimed = AIVehicleBase().GetAimedTarget()) {
    if (bNotChangeUntilTheTargetDie && !aimed->IsDie()) return;
    if (ChangeTargetGate > 0 && now - mLastDetectTargetGate < double(ChangeTargetGate) / 1000) return;
  }
  const VehicleBase* found = GetDetectTarget();
  if (found) mLastDetectTargetGate = now;
  // This only proposes the vehicle: the aimed target changes when AISetCurrentTarget reads the id.
  SetVarValueI(0, found ? found->GetVehicleID() : -1);
  ActiveOutputLink(found ? Success : Failed);
}

// The preferred vehicle wins regardless of its type, distance and cover, as long as IsCanBeDetect
// accepts it.
VehicleBase* AIDetectTarget::GetDetectTarget() const {
  using enum EVehicleType;
  VehicleBase* found = FindVehicle(VehicleId);
  if (found && IsCanBeDetect(*found)) return found;
  static constexpr EVehicleType kSearched[] = {Vehicle_None,   Vehicle_Razi,      Vehicle_Helicopter,
                                               Vehicle_Vavova, Vehicle_EscortCar, Vehicle_Artillery};
  float nearest = std::numeric_limits<float>::infinity();
  if (std::ranges::find(kSearched, VehicleType) != std::end(kSearched)) {
    for (const auto& [id, candidate] : GameArenaManager::Manager()->GetAllVehicles()) {
      if (VehicleType != Vehicle_None && candidate->GetVehicleType() != VehicleType) continue;
      // In tenths of a metre, the unit of mCustomDetectDistance: 42 m becomes 420 and fails a
      // limit of 300.
      const float far = 10 * GameUtil::DistanceWithoutY(candidate->GetPosition(), AIVehicleBase().GetPosition());
      if (far >= nearest || !IsCanBeDetect(*candidate) || (bInSight && IsCovered(AIVehicleBase(), *candidate)))
        continue;
      nearest = far;
      found = candidate.get();
    }
  }
  // Testing the nearest one is enough: if it is beyond the limit, the other candidates are too. A
  // limit below 1 means no limit.
  return mCustomDetectDistance < 1 || nearest <= float(mCustomDetectDistance) ? found : nullptr;
}

bool AIDetectTarget::IsCanBeDetect(const VehicleBase& candidate) const {
  const VehicleBase& vehicle = AIVehicleBase();
  if (candidate.IsDie() || &candidate == &vehicle) return false;
  const bool isFriend = vehicle.IsTeam(candidate);
  if (!isFriend && (candidate.IsHidden() || (bUseRealDetect && candidate.GetVehicleView() != View_InView)))
    return false;
  // The candidate is on the local player's side if it is a friend of a vehicle on that side, or an enemy of one on the
  // other side.
  const bool onPlayersSide = isFriend == vehicle.IsTeam();
  switch (DetectType) {
    case EDetectType::AI: return !onPlayersSide;
    case EDetectType::AIPlayer: return onPlayersSide && candidate.IsAIController();
    case EDetectType::Player: return onPlayersSide && !candidate.IsAIController();
  }
  return false;
}

void AISetCurrentTarget::Activated() {
  VehicleBase* target = FindVehicle(IsVarValid(0) ? GetVarValueI(0) : -1);
  if (!target || target->IsDie()) return;
  AIVehicleBase().SetAimedTarget(target);
  ActiveOutputLink(0);
}

void AIGetPlayerTargetID::Activated() {
  enum { Success, Failed };
  // CanUse only asks; bUsed is set after a target was found. A failed look thus doesn't spend the
  // single use, and the graph can try again.
  if (!CanUse()) return;
  const VehicleBase* player = PlayersVehicle();
  const Ref<VehicleBase> target = player ? player->GetAimedTarget() : nullptr;
  if (!target || target->IsDie() || target->IsTeam()) return ActiveOutputLink(Failed);
  SetVarValueI(0, target->GetVehicleID());
  bUsed = true;
  ActiveOutputLink(Success);
}
