/*
 * Runs skills that need no weapon, from the player's press to the effect on the vehicle. A press
 * starts the skill only once it has cooled down, and OnClientTriggerSkill asks for the cast after
 * CanTrigger agrees. The message to the server carries a new cast id, which HitReport repeats so
 * that hits can be matched to their cast. OnServerTriggerSkill then shows the effect and resets
 * the skill. CreateCommonEffectSkill makes the skills that a vehicle is granted.
 */
#include "battle/weapons/skills/EffectSkill.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"
#include "core/util/Ground.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;

std::string EffectSkill::SkillName() const { return mScience ? L(mScience->name) : BattleSkillBase::SkillName(); }
std::string EffectSkill::SkillIcon() const {
  return mScience && !mScience->icon.empty() ? mScience->icon : BattleSkillBase::SkillIcon();
}

// ---- input

void EffectSkill::OnClientStartSkill() {
  // A press by a dead owner or during the cooldown is dropped and not kept for later, since the
  // base class isn't told of it.
  if (mOwner && !mOwner->IsDie() && CurCDT() >= SkillCDT()) BattleSkillBase::OnClientStartSkill();
}

bool EffectSkill::CanTrigger(bool IgnorClientStart) const {
  if (!IgnorClientStart && !bClientStartSkill) return false;
  // From here on a remote skill is always allowed: race state, cooldown and damage are tested only
  // for the others.
  if (IsRemote()) return true;
  return !IsRaceCompleted() && IsValid() && StateEnable() && !IsBroken() && CurCDT() >= SkillCDT();
}

void EffectSkill::OnClientTriggerSkill() {
  if (CanTrigger(false)) AskForCast();
}

Vec3 EffectSkill::GetSkillCastPos() const { return mOwner->GetPosition(); }
Vec3 EffectSkill::GetSkillCastPos2() const { return mOwner->GetPosition(); }

void EffectSkill::SendToServerTriggerSkill() {
  if (!mOwner || !mOwner->IsLocalVehicle() || mOwner->IsDie()) return;
  // Must be set before the message is built, and stays until the next cast because HitReport reads
  // it. The range starts at 1, while 0 is the value before the first cast.
  mCastId = std::uint32_t(FRandom::RangedRandom(EffectRandom::Ins().random, 1, 1 << 30));
  TCM_SKILL_CAST cast{
      .instID = std::uint32_t(SkillID()), .castId = mCastId, .gameTurn = LockStepManager::Instance().GameTurn()};
  cast.pos.Make() = GameUtil::ToServerPos(GetSkillCastPos());
  cast.targetPos.Make() = GameUtil::ToServerPos(GetSkillCastPos2());
  NetSubsystem::Send(std::move(cast));
}

// ---- messages from and to the server

void EffectSkill::OnServerTriggerSkill(const SkillTrigger&) {
  const int effect = mSkillInfo ? int(mSkillInfo->battleeffect_id) : 0;
  if (mOwner && effect) {
    // The table has milliseconds: 2500 shows the effect for 2.5 s.
    const float seconds = float(mSkillInfo->battleeffect_time) / 1000;
    mOwner->EffectManager().ApplyEffect(
        {.StdBufferID = effect, .StdEffectID = effect, .EffectTime = seconds, .ShowCommanderIcon = ShowsCall()});
    // The timer keeps its own copy of the effect's id, because DestoryClearUp may have set
    // mSkillInfo to null by then. The owner may be gone too, so it is tested again.
    TimerSubsystem::After(seconds, {*this, [this, effect] {
                                      if (mOwner) mOwner->EffectManager().RemoveEffect(effect);
                                    }});
  }
  // Stands outside the condition, so that a skill without an effect is reset as well.
  ResetSkill();
}

TCM_SKILL_HIT EffectSkill::HitReport(const HitInfos& hits) const {
  TCM_SKILL_HIT report{.instID = std::uint32_t(SkillID()), .castId = mCastId};
  report.HitInfo = hits;
  return report;
}
void EffectSkill::SendToServerFinishSkill(const HitInfos& hits) {
  if (mOwner && mOwner->IsLocalVehicle() && !mOwner->IsDie()) NetSubsystem::Send(HitReport(hits));
}
// Here the owner needn't be the local vehicle. The message therefore names the vehicle and wraps
// the usual report, whose cast id comes from SetAICastId.
void EffectSkill::SendToServerAIFinishSkill(const HitInfos& hits) {
  if (!mOwner || mOwner->IsDie()) return;
  TCM_AI_SKILL_HIT report{.remoteID = std::uint32_t(mOwner->GetVehicleID())};
  report.skillHit = HitReport(hits);
  NetSubsystem::Send(std::move(report));
}

// ---- ReplaceButtleSkill, ArenaCommanderSkill

void ReplaceButtleSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  EffectSkill::OnServerTriggerSkill(trigger);
  if (!mOwner || !mSkillInfo) return;
  for (const auto& group : mOwner->GetVehicleWeapons()) {
    // A group's common skill goes first; the main weapon's own is used only where there is none.
    BattleSkillBase* const guns = group->GroupSkill ? group->GroupSkill.get() : group->MainWeaponSkill();
    if (guns && group->WeaponType == GetEquipType())
      guns->SetSkillRepaceBulletInfo(GetMetaData<StdBullet>(mSkillInfo->bullet_id));
  }
}

Vec3 ArenaCommanderSkill::GetSkillCastPos() const {
  const Vec3 at = mOwner->GetPosition();
  // A helicopter's call with coordinate 1 is placed on the terrain below it; in other cases the
  // vehicle's own position is sent.
  return mOwner->IsHelicopter() && mSkillInfo->GetCoordinate == 1 ? GameUtil::GetTerrainPos(at, 0, false) : at;
}

// Reads mSkillInfo without a test: OnServerTriggerSkill gets here only with an effect id, which
// needs that row. For Friends the player must be in the owner's team. For Enemies the right side
// of the comparison is false, so IsTeam must be false too. Without a player's vehicle neither
// shows the icon.
bool ArenaCommanderSkill::ShowsCall() const {
  enum { Everybody = 1, Friends, Enemies };
  const auto* effect = GetMetaData<StdBattleEffect>(mSkillInfo->battleeffect_id);
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (!effect) return false;
  if (effect->Broadcast == Friends || effect->Broadcast == Enemies)
    return player && player->IsTeam(*mOwner) == (effect->Broadcast == Friends);
  return effect->Broadcast == Everybody;
}

void CreateCommonEffectSkill(VehicleBase& vehicle, const TSkill& granted) {
  const auto* science = GetMetaData<StdScience>(granted.stdID);
  // A grant whose instID the vehicle already has changes nothing, not even the cooldown or the
  // parameters.
  if (!science || vehicle.SkillManager().GetSkillByID(int(granted.instID))) return;
  const auto skill = vehicle.SkillManager().CreateSkill({.Info = GetMetaData<StdSkill>(science->skillid),
                                                         .Owner = &vehicle,
                                                         .Science = science,
                                                         .SkillLevel = granted.level},
                                                        !vehicle.IsLocalVehicle());
  if (!skill) return;
  skill->SetSkillID(int(granted.instID));
  // Both times come in milliseconds: a coolDownTime of 30000 with an escapeTime of 12000 gives a
  // cooldown of 30 s, of which 12 s have passed.
  skill->UpdateCD(float(granted.coolDownTime) / 1000);
  skill->UpdateElapsingCD(float(granted.escapeTime) / 1000);
  skill->UpdateParameters(granted.skillparams);
}
