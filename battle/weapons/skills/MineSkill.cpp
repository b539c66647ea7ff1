#include "battle/weapons/skills/MineSkill.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"

namespace {

// Reports a mine to the server. Only the client of the vehicle's player does this.
bool PlaceMine(const BattleSkillBase& skill, const SkillTrigger& trigger) {
  const Ref<VehicleBase> owner = skill.VehicleOwner();
  const Ref<VehicleWeapon> weapon = skill.WeaponOwner();
  if (!owner || !weapon || !owner->IsLocalVehicle() || owner->IsDie() || !trigger.target) return false;
  PROTO_ARENA_LOGIC::TCM_PLACE_MINE mine{.weaponSlotIndex = std::uint32_t(weapon->SlotServerIndex),
                                         .clientTick = trigger.TriggerTime,
                                         .syncID = std::uint32_t(skill.ServerSyncID)};
  mine.pos.Make() = GameUtil::ToServerPos(trigger.at);
  NetSubsystem::Send(std::move(mine));
  return true;
}

}  // namespace

void MineSkill::SendToServerTriggerSkill() {
  if (mOwner) SendCast(mOwner->GetPosition(), nullptr);
}
void MineSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  if (!mOwner || mOwner->IsDie()) return;
  ResetSkill();
  PlaceMine(*this, trigger);
}

engine::Color MineCassetteSkill::SkillColor() const {
  return IsValid() || Count() > 0 ? SkillColors::CDGreen : SkillColors::CDOrange;
}
void MineCassetteSkill::SendToServerTriggerSkill() {
  if (mOwner) SendCast(mOwner->GetPosition(), nullptr);
}
void MineCassetteSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  mCastAsked = kLongAgo;
  if (PlaceMine(*this, trigger)) ResetSkill();
}

// The player hears when all mines are back, whether the rack is changed or fills by itself.
void MineCassetteSkill::AnnounceReady() const {
  constexpr int kReady = 50009;  // StdBattleEffect
  if (mOwner && mOwner->IsLocalVehicle()) mOwner->EffectManager().PlayEffect(kReady);
}
void MineCassetteSkill::CDFinished() {
  CannonCassetteSkill::CDFinished();
  AnnounceReady();
}
void MineCassetteSkill::OnAutoReloadBulletFinished() {
  CannonCassetteSkill::OnAutoReloadBulletFinished();
  AnnounceReady();
}
