/*
 * Makes vehicles from the server's records and brings existing ones up to date after a
 * reconnection. CreateRemotePlayer announces a player to the lock-step engine, asks the arena for
 * the vehicle and leaves the rest to SetUpVehicle, which runs once the models are loaded.
 * SetPlayerInfo does the like for a vehicle that Describes has found to fit. Both paths share
 * Place and ShowAsDestroyed and apply the flags last. Each NewPlayerJoin needs its
 * NewPlayerLoadOver, on failure too, or the battle would wait forever.
 */
#include "battle/arena/ServerVehicles.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/ActorProperty.h"
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "battle/weapons/skills/EffectSkill.h"
#include "engine/log.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/FindProp.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;

namespace {

int MaxHpOf(const TVehicleInfo& player) {
  // Without the property, the current HP serve as the maximum: a vehicle reported with 800 counts
  // as full at 800.
  return FindProp(player.props, VehicleProp::HitPoints).value_or(int(player.HP));
}

void Place(VehicleBase& vehicle, const TVehicleInfo& player) {
  vehicle.SetMaxHp(MaxHpOf(player));
  vehicle.SetHp(int(player.HP));
  vehicle.UpdateServerProps(player.props);
  vehicle.SetLogicPosition({player.x, player.y, player.z});
  vehicle.SetLogicAngle(float(player.Angle));
  vehicle.SetInitFireAngle(float(player.Angle));
  // Follows the new position and angle, as it does wherever a vehicle is moved here.
  vehicle.SynVheicleStateImmediate(0);
}

// Some may have been shot off while the connection was lost.
void UpdatePlates(VehicleBase& vehicle, const TVehicleInfo& player) {
  for (const auto& part : vehicle.GetVehicleEquipments()) {
    const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part);
    // Parts and records are matched by the server's slot index, not by their order in the lists.
    // The cast gives both sides the same unsigned type.
    const auto record = std::ranges::find(player.weapons, std::uint32_t(part->SlotServerIndex), &TWEAPON_INFO::index);
    if (!plate || record == player.weapons.end()) continue;
    plate->SetHp(int(record->HP));
    plate->ShowPlate();
  }
}

// A gun that cools down although it is full has lost its shot with the connection.
void ForgetLostShots(VehicleBase& vehicle) {
  const auto forget = [](BattleSkillBase& gun) {
    // One shot of one loaded but still cooling down: cleared. Two of three loaded: the cooldown is
    // real and goes on.
    if (gun.Count() >= gun.MaxCount()) gun.ClearSkillCD();
  };
  for (const auto& skill : vehicle.SkillManager().Skills()) {
    // A group isn't treated as a gun itself, but its guns are, in the loop below.
    if (skill->IsWeaponSkill() && !skill->IsGroupSkill()) forget(*skill);
    for (const auto& gun : skill->SubSkills()) forget(*gun);
  }
}

void ShowAsDestroyed(VehicleBase& vehicle, const TVehicleInfo& player) {
  // Set even if the vehicle is a wreck already, so the countdown is right after a reconnection.
  vehicle.ReliveTime = float(player.reliveCountdown) / 1000;
  vehicle.DieFlag = int(player.status);
  if (vehicle.IsDie()) return;
  // A wreck doesn't explode and burn again, not even if it gets another driver.
  VehicleVisual* visual = vehicle.GetVehicleVisual();
  // Must be off before DieFun and is switched on again at the end, so that a later destruction
  // burns as usual. In between, no path may return while there is a visual.
  if (visual) visual->WreckBurns = false;
  vehicle.DieFun(vehicle.DieFlag, false, 0);
  // It lies there already, while a helicopter that is destroyed now would crash somewhere near.
  const engine::Vec3 place{player.x, player.y, player.z};
  // Only the height is replaced: x and z come from the record, y from the terrain below them.
  vehicle.SetLogicPosition({place.x, vehicle.GetVehicleTerrainHeight(place), place.z});
  vehicle.SynVheicleStateImmediate(0);
  constexpr float kLong = 10;  // s; longer than a turret flies, so that it lies on the ground, too
  if (!visual) return;
  // Advances the wreck's visuals by 10 s in a single step, so the player doesn't see them play.
  visual->UpdateVisualFire(kLong, true);
  visual->WreckBurns = true;  // next time
}

void SetUpVehicle(VehicleBase& vehicle, const TVehicleInfo& player) {
  constexpr std::uint32_t kAbility = 1;  // TSkill.type
  for (const TSkill& skill : player.skills)
    if (skill.type == kAbility) CreateCommonEffectSkill(vehicle, skill);
  if (player.addToLockStep) LockStepManager::Instance().NewPlayerLoadOver();
  Place(vehicle, player);
  vehicle.ExtendType = EPVEVehicleType(player.extendVehicleType);
  // Comes after Place, which would otherwise put the wreck back at the height from the record.
  if (player.isDead) ShowAsDestroyed(vehicle, player);
  ServerUpdates::ApplyFlags(vehicle, player.flags);
}

// In convoy and defence missions, vehicles are named by their role, not by their driver.
void ReplacePveModeEnemyName(TVehicleInfo& player) {
  // Changes the record in place, so callers pass a copy. The row may be missing; then an empty
  // name stays empty unless a role replaces it.
  const StdVehicle* row = GetMetaData<StdVehicle>(player.StdVehicleID);
  if (player.PlayerName.empty() && row) player.PlayerName = LParsed(row->name);  // it has no player
  if (!GameArenaManager::IsPveBattleMode()) return;
  // Checked before the camps, so a target of the other camp isn't called an enemy.
  if (int(player.RemoteID) == SpecialBattle::Ins().target)
    player.PlayerName = L("ID_EscoreTarget");
  else if (player.camp != ArenaMatch::Ins().ArenaSelfCamp)
    player.PlayerName = L("ID_Enemy");
  else if (GameArenaManager::IsPveDefendAthena() && row &&
           ::EVehicleType(row->type) == ::EVehicleType::Vehicle_MachineGunTurret)
    player.PlayerName = L("ID_PVEDefendAthenaMachineGun");
}

}  // namespace

void ServerVehicles::CreateRemotePlayer(const TVehicleInfo& info, bool local) {
  GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena) return;
  TVehicleInfo player = info;
  ReplacePveModeEnemyName(player);
  // Happens before the record is copied for the callback, so SetUpVehicle finds no abilities to
  // create either.
  if (GameArenaManager::IsPveRaceMode()) player.skills.clear();  // racers have only what they pick up
  LockStepManager& engine = LockStepManager::Instance();
  // Joins before the vehicle is requested, so the engine waits for it from the start and
  // NewPlayerLoadOver can't come first.
  if (player.addToLockStep) engine.NewPlayerJoin();
  // Shared with the callback, which runs when the models are loaded and may outlive `player` and
  // `info`.
  const auto record = std::make_shared<const TVehicleInfo>(player);
  const Ref<VehicleBase> made = arena->CreateRemoteVehicle({
      .ArenaCamp = int(player.camp),
      .VehicleID = int(player.RemoteID),
      .Name = player.PlayerName,
      .StdVehicleID = player.StdVehicleID,
      .LocalPlayer = local,
      .Skills = player.skills,
      .VehicleProps = player.props,
      .EquipInfos = player.weapons,
      .PaintIDs = player.paints,
      .UsePaintStyle = player.UseEquipPaintStyle,
      .UsePaintTheme = player.UsePaintTheme,
      .ResFinishedCallback =
          [record](Ref<VehicleBase> vehicle) {
            // Without a vehicle there is nothing to set up, but the engine must still be told to
            // stop waiting.
            if (vehicle)
              SetUpVehicle(*vehicle, *record);
            else if (record->addToLockStep)
              LockStepManager::Instance().NewPlayerLoadOver();
          },
      .Player = record,
      .teamId = int(player.teamID),
      .kismitAi = player.AIkismit,
      .AIModeScale = player.AIModelScale,
  });
  if (!made) {
    engine::LogError("Vehicle {0} of the battle can't be made; {1} of {2} players are there", player.RemoteID,
                     engine.PlayerCount(), LockStepManager::MaxPlayerCount());
    if (player.addToLockStep) engine.NewPlayerLoadOver();  // the battle begins without it
    return;
  }
  // Remembered for the day this vehicle is replaced: the handlers in PlayerBattleMessages.cpp then
  // know whether to take a player out of the engine.
  made->CountsAsPlayer = player.addToLockStep;
  made->Titles = {player.titles->title_id, player.titles->broadcast_id, player.titles->die_effect_id};
  // Until its player says how they steer, which may be before its model is loaded.
  if (ActorProperty* properties = made->GetActorProperty()) properties->SetActorProperty(ActPropDef::ControlType, 1);
}

bool ServerVehicles::Describes(const TVehicleInfo& player, const VehicleBase& vehicle) {
  const StdVehicle* row = GetMetaData<StdVehicle>(player.StdVehicleID);
  // Another model needs a new vehicle. If the table has no such row, only the name decides.
  if (row && row != vehicle.Data().StdVehicle()) return false;
  TVehicleInfo named = player;
  // The vehicle was named after the same replacement, so the raw name wouldn't match: an enemy in
  // a mission bears the text of "ID_Enemy", not its driver's name.
  ReplacePveModeEnemyName(named);
  return player.isAI || vehicle.Name == named.PlayerName;  // the computer continues with a player's vehicle
}

void ServerVehicles::SetPlayerInfo(VehicleBase& vehicle, const TVehicleInfo& player) {
  if (vehicle.IsDie() && !player.isDead) vehicle.OnRelive();  // first: a helicopter's wreck would be put on the ground
  // The old speeds date from before the interruption; without this the vehicle would set off from
  // its new place with them.
  if (ActorProperty* properties = vehicle.GetActorProperty())
    for (const ActPropDef speed : {ActPropDef::CurMoveSpeed, ActPropDef::CurRotSpeed, ActPropDef::CurShiftSpeed})
      properties->SetActorProperty(speed, 0.f);
  vehicle.SetWaitForCollision(false);
  Place(vehicle, player);
  LockStepManager::Instance().NewPlayerLoadOver();
  // Only the local vehicle's cooldowns are corrected; skills it doesn't know are skipped. An
  // escapeTime of 2500 is passed on as 2.5.
  for (const TSkill& skill : player.skills)
    if (const auto known = vehicle.IsLocalVehicle() ? vehicle.SkillManager().GetSkillByID(int(skill.instID)) : nullptr)
      known->UpdateElapsingCD(float(skill.escapeTime) / 1000);
  // After the cooldowns from the record, or the loop above could bring back what is cleared here.
  if (vehicle.IsLocalVehicle()) ForgetLostShots(vehicle);
  if (player.isDead) ShowAsDestroyed(vehicle, player);
  // After ShowAsDestroyed, so the plates end up as the record has them, on a wreck as well.
  UpdatePlates(vehicle, player);
  ServerUpdates::ApplyFlags(vehicle, player.flags);
}
