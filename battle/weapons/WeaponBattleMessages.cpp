// Messages about weapons and skills: rounds, reloads, casts, buffs and traps.
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleWeapon.h"
#include "battle/visual/BattleEffectManager.h"
#include "battle/weapons/passives/ActorSKillPassiveManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "battle/weapons/traps/TrapManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;

namespace {

// Null while there is no battlefield, so that a message arriving outside a battle is dropped by
// the null checks of the handlers. The id is narrowed to int, so it has to fit.
Ref<VehicleBase> Vehicle(std::int64_t id) {
  const Battlefield* arena = Battlefield::Now();
  return arena ? arena->GetVehicle(int(id)) : nullptr;
}
// Also null if the slot holds equipment that isn't a VehicleWeapon: the cast fails and the message
// has no effect.
std::shared_ptr<VehicleWeapon> Weapon(std::uint32_t vehicle, std::uint32_t slot) {
  const Ref<VehicleBase> owner = Vehicle(vehicle);
  return owner ? std::dynamic_pointer_cast<VehicleWeapon>(owner->GetVehicleEquipmentBySlotID(int(slot))) : nullptr;
}
// The shared pointer keeps the skill alive while a handler works on it, even if the skill manager
// lets go of it meanwhile.
std::shared_ptr<BattleSkillBase> Skill(std::int64_t vehicle, std::int64_t id) {
  const Ref<VehicleBase> owner = Vehicle(vehicle);
  return owner ? owner->SkillManager().GetSkillByID(int(id)) : nullptr;
}
// The messages carry milliseconds and the game counts in seconds: 1500 becomes 1.5.
float Seconds(std::int64_t milliseconds) { return float(milliseconds) / 1000; }

// ---- weapons

void ReceiveUpdateWeaponSkillState(const TSM_WEAPON_STATUS& state) {
  // The whole record goes to the vehicle here, while the next two handlers look up the weapon by
  // its slot first.
  if (const Ref<VehicleBase> vehicle = Vehicle(state.RemoteID)) vehicle->AddEquipmentSkillState(state);
}

void ReceiveArenaWeaponReloadCD(const TSM_WEAPON_DEC_RELOADCD& record) {
  if (const auto weapon = Weapon(record.RemoteID, record.slotID))
    weapon->UpdateEquipmentDecSkillCD(Seconds(record.decTick));
}

void ReceiveArenaWeaponBulletCount(const TSW_WEAPON_INC_BULLET& record) {
  if (const auto weapon = Weapon(record.RemoteID, record.slotID))
    weapon->UpdateEquipmentIncBulletCount(int(record.incCount));
}

// Only those who watch others need to know when they reload.
std::shared_ptr<BattleSkillBase> WatchedSkill(const auto& reload) {
  // One template serves both the begin and the end record, so both must have `remoteID` and
  // `skillIndex`.
  const auto skill = Skill(reload.remoteID, reload.skillIndex);
  return skill && skill->IsWatched() ? skill : nullptr;
}

// A full magazine drops to 0, say from 5 of 5, but a partly used one, say 2 of 5, keeps its count
// until the reload ends.
void ReceiveArenaWeaponReloadBegin(const TSM_WEAPON_RELOAD_BEGIN& reload) {
  const auto skill = WatchedSkill(reload);
  if (!skill) return;
  skill->IsRemoteSkillCDing = true;
  // Until it is watched it counts as loaded, and a full magazine isn't changed.
  if (skill->Count() >= skill->MaxCount()) skill->UpdateCount(0);
}

void ReceiveArenaWeaponReloadEnd(const TSM_WEAPON_RELOAD_END& reload) {
  const auto skill = WatchedSkill(reload);
  if (!skill) return;
  skill->ReloadSkill();
  // Fills the magazine whatever the begin message left in it, so a lost or ignored begin does no
  // harm to the final count.
  skill->UpdateCount(skill->MaxCount());
}

// ---- skills

void ReceiveSkillCast(const TSM_SKILL_CAST& cast) {
  const auto skill = Skill(cast.remoteID, cast.instID);
  if (!skill) return;
  // `pos` must be in the message, as it is read without a test. The trigger time is this client's
  // clock on arrival, not a time sent by the server.
  SkillTrigger trigger{
      .at = GameUtil::ToGamePos(*cast.pos), .TriggerTime = NetSubsystem::GetClientMTime(), .GameTurn = cast.gameTurn};
  // Optional: without it `from` keeps its default. Mind the names: `targetPos` fills `from`, while
  // `pos` fills `at`.
  if (cast.targetPos) trigger.from = GameUtil::ToGamePos(*cast.targetPos);
  skill->OnServerTriggerSkill(trigger);
  // The cast is finished in the same call, right after its trigger, so no second message is
  // awaited.
  skill->OnServerTriggerSkillFinished(0, 0);
}

void ReceiveSkillApend(const TSM_APPEND_SKILL& granted) {
  // Here the message holds the description of a new skill, so only the vehicle is looked up, not
  // an existing skill.
  if (const Ref<VehicleBase> vehicle = Vehicle(granted.remoteID)) CreateCommonEffectSkill(*vehicle, *granted.skill);
}

void ReceiveSkillRemove(const TSM_REMOVE_SKILL& record) {
  if (const Ref<VehicleBase> vehicle = Vehicle(record.remoteID))
    vehicle->SkillManager().RemoveSkill(int(record.instID));
}

void ReceiveSkillUpdate(const TSM_SKILL_UPDATE& record) {
  // The skill's id is inside the nested record, which therefore must be present even before the
  // lookup.
  const auto skill = Skill(record.remoteID, record.skill->instID);
  if (!skill) return;
  skill->UpdateCD(Seconds(record.skill->coolDownTime));
  skill->UpdateParameters(record.skill->skillparams);
  skill->UpdateElapsingCD(Seconds(record.skill->escapeTime));
}

void ReceiveBattleSyncSkillState(const TSM_SYNC_SKILL_STATE& record) {
  // One state goes to every listed skill. An id that isn't found is skipped, and the rest still
  // get theirs.
  for (const std::int32_t id : record.instID)
    if (const auto skill = Skill(record.remoteID, id)) skill->SkillState = record.eState;
}

void ReceivePassiveSkill(const TSM_SKILL& skill) {
  const Ref<VehicleBase> vehicle = Vehicle(skill.remoteID);
  if (!vehicle) return;
  vehicle->SkillPassiveManager().Trigger(int(skill.SkillId), int(skill.param));
  // A reference, not a copy: TriggerSKill below has to change the manager's own counter.
  auto& counters = vehicle->SkillManager().SkillCountersDatas;
  // Counters are matched by the id of the skill's kind, not by `instID` as in the handlers above.
  // Only the first match is triggered, and having none is normal.
  const auto counter = std::ranges::find(counters, int(skill.SkillId), &SkillCountersData::StdID);
  if (counter != counters.end()) counter->TriggerSKill();
}

// ---- buffs

void ReceivePlayerAddBuffer(const TSM_ADD_BUFFER& added) {
  const Ref<VehicleBase> vehicle = Vehicle(added.RemoteID);
  if (!vehicle) return;
  for (const TBuffer& buff : added.buffers) {
    // `StdBufferID` names the table row and `BufferID` this one buff, which becomes the effect's
    // id so that later updates can name it.
    const auto* row = GetMetaData<StdScienceBuff>(buff.StdBufferID);
    // Passives hear of every buff, even one without a table row or without anything to show. Only
    // the visual effect depends on `buffer_show`.
    vehicle->SkillPassiveManager().OnBuff(int(buff.StdBufferID));
    if (row && row->buffer_show > 0)
      vehicle->EffectManager().ApplyEffect({.StdBufferID = int(buff.StdBufferID),
                                            .EffectID = int(buff.BufferID),
                                            .StdEffectID = int(row->buffer_show),
                                            .EffectTime = Seconds(buff.BufferTime),
                                            .Side = EHitSide(buff.HitParameter)});
  }
}

// Ends only the visual side; the passive manager isn't told that a buff is gone.
void ReceivePlayerRemoveBuffer(const TSM_REMOVE_BUFFER& removed) {
  if (const Ref<VehicleBase> vehicle = Vehicle(removed.RemoteID))
    for (const std::uint32_t buff : removed.buffers) vehicle->EffectManager().RemoveEffectID(int(buff));
}

// Doesn't look at `buffer_show`, so UpdateEffect is also called for buffs that were added without
// an effect.
void ReceivePlayerUpdateBuffer(const TSM_UPDATE_BUFFER& updated) {
  if (const Ref<VehicleBase> vehicle = Vehicle(updated.RemoteID))
    for (const TBuffer& buff : updated.buffers)
      vehicle->EffectManager().UpdateEffect(int(buff.BufferID), int(buff.StdBufferID), Seconds(buff.BufferTime));
}

// ---- traps

void ReceiveCreateNewMine(const TSM_NEW_TRAP& laid) {
  // Traps are reached through TrapManager by their own data or id, so neither trap handler looks
  // up a vehicle.
  for (const TTrap& trap : laid.traps) TrapManager::CreateRemoteMine(trap);
}
void ReceiveDestoryMine(const TSM_DEL_TRAP& gone) {
  for (const std::uint32_t trap : gone.trapID) TrapManager::DestoryRemoteMine(trap);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
// Pairs each message number with its handler. The handlers are local to this unit, so a new one is
// never called until it has a row here.
constexpr StageMessage kMessages[] = {
    {kLogic, SM_WEAPON_STATUS, HandledBy<ReceiveUpdateWeaponSkillState>},
    {kLogic, SM_WEAPON_DEC_RELOADCD, HandledBy<ReceiveArenaWeaponReloadCD>},
    {kLogic, SW_WEAPON_INC_BULLET, HandledBy<ReceiveArenaWeaponBulletCount>},
    {kLogic, SM_WEAPON_RELOAD_BEGIN, HandledBy<ReceiveArenaWeaponReloadBegin>},
    {kLogic, SM_WEAPON_RELOAD_END, HandledBy<ReceiveArenaWeaponReloadEnd>},
    {kLogic, SM_SKILL_CAST, HandledBy<ReceiveSkillCast>},
    {kLogic, SM_REMOVE_SKILL, HandledBy<ReceiveSkillRemove>},
    {kLogic, SM_SKILL_UPDATE, HandledBy<ReceiveSkillUpdate>},
    {kLogic, SM_SYNC_SKILL_STATE, HandledBy<ReceiveBattleSyncSkillState>},
    {kLogic, SM_APPEND_SKILL, HandledBy<ReceiveSkillApend>},
    {kLogic, SM_SKILL, HandledBy<ReceivePassiveSkill>},
    {kLogic, SM_ADD_BUFFER, HandledBy<ReceivePlayerAddBuffer>},
    {kLogic, SM_REMOVE_BUFFER, HandledBy<ReceivePlayerRemoveBuffer>},
    {kLogic, SM_UPDATE_BUFFER, HandledBy<ReceivePlayerUpdateBuffer>},
    {kLogic, SM_NEW_TRAP, HandledBy<ReceiveCreateNewMine>},
    {kLogic, SM_DEL_TRAP, HandledBy<ReceiveDestoryMine>},
};

}  // namespace

// The span points into a constant with static lifetime, so callers may keep it.
std::span<const StageMessage> WeaponBattleMessages() { return kMessages; }
