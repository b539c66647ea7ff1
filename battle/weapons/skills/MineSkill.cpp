/*
 * Turns a cast into a mine at the vehicle's position. Both skills send their cast with a place and
 * no target vehicle, and hand the trigger that follows to PlaceMine. That either reports the mine
 * to the server or, in run map mode, puts it on the field directly. They differ in when they
 * reset: the single mine does so for each trigger on a living owner, the rack only for a mine that
 * was laid.
 */
#include "battle/weapons/skills/MineSkill.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/traps/TrapManager.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

namespace {

// On a drive without a server the player only sees the mine: there are no enemies.
void LayMine(const VehicleBase& owner, std::int64_t kind, engine::Vec3 at) {
  const auto* row = GetMetaData<StdTrap>(kind);
  if (!row) return;
  // No server numbers this mine, so the game turn serves as its id.
  PROTO_ARENA_LOGIC::TTrap mine{.RemoteID = std::uint32_t(owner.GetVehicleID()),
                                .trapID = std::uint32_t(LockStepManager::Instance().GameTurn()),
                                .trapStdID = std::uint32_t(kind),
                                .triggleDistance = std::uint32_t(row->trigger_range),
                                .gameTurn = LockStepManager::Instance().GameTurn()};
  // Start and target are the same point, since the mine doesn't travel.
  mine.pos.Make() = mine.targetPos.Make() = GameUtil::ToServerPos(at);
  TrapManager::CreateRemoteMine(mine);
}

// Reports a mine to the server. Only the client of the vehicle's player does this.
bool PlaceMine(const BattleSkillBase& skill, const SkillTrigger& trigger) {
  const Ref<VehicleBase> owner = skill.VehicleOwner();
  const Ref<VehicleWeapon> weapon = skill.WeaponOwner();
  // False tells the caller that nothing was laid here, which is also the usual result for another
  // player's vehicle.
  if (!owner || !weapon || !owner->IsLocalVehicle() || owner->IsDie() || !trigger.target) return false;
  if (Battlefield::IsRunMapMode()) {
    LayMine(*owner, weapon->EquipData().equip_id, trigger.at);
    return true;
  }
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
  // Comes before PlaceMine and ignores its result, so that the cooldown also starts on clients
  // that don't report the mine.
  ResetSkill();
  PlaceMine(*this, trigger);
}

engine::Color MineCassetteSkill::SkillColor() const {
  // Orange only while the rack is being changed and is empty: with 2 mines left it stays green
  // during the change.
  return IsValid() || Count() > 0 ? SkillColors::CDGreen : SkillColors::CDOrange;
}
void MineCassetteSkill::SendToServerTriggerSkill() {
  if (mOwner) SendCast(mOwner->GetPosition(), nullptr);
}
void MineCassetteSkill::OnServerTriggerSkill(const SkillTrigger& trigger) {
  // Cleared before the mine is tried, so that a trigger which lays nothing clears it too.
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
