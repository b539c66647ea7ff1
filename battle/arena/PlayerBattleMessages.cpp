// What the battle's server says about vehicles: who comes and goes, is hit, dies and returns.
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleEvents.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/ServerVehicles.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/HitReaction.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "ui/UISubsystem.h"

class ArenaBattleUI;

using namespace PROTO_ARENA_LOGIC;

namespace {

Ref<VehicleBase> Vehicle(std::uint32_t id) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena ? arena->GetVehicle(int(id)) : nullptr;
}

// ---- who is there

void ReceiveCreateNewLocalPlayer(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_NEW_LOCAL_PLAYER>();
  if (!record || !record->vehicle) return;
  const TVehicleInfo& player = *record->vehicle;
  ArenaRoster::Ins().UpdatePlayerStat(player);
  if (const Ref<VehicleBase> vehicle = Vehicle(player.RemoteID)) {
    ServerVehicles::SetPlayerInfo(*vehicle, player);
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
  } else {
    ServerVehicles::CreateRemotePlayer(player, true);
  }
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, CM_MUTIPLY_GEAR_CHECK);
}

void ReceiveCreateNewRemotePlayer(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_NEW_REMOTE_PLAYER>();
  if (!record || !record->vehicle) return;
  const TVehicleInfo& player = *record->vehicle;
  ArenaRoster::Ins().UpdatePlayerStat(player);
  const Ref<VehicleBase> vehicle = Vehicle(player.RemoteID);
  if (!vehicle) return ServerVehicles::CreateRemotePlayer(player, false);
  ServerVehicles::SetPlayerInfo(*vehicle, player);
  vehicle->InitAINode(player.AIkismit);  // another client drives it from now on, or this one
}

void ReceiveDestoryPlayer(const MessageObject& Msg) {
  GameArenaManager* arena = GameArenaManager::Manager();
  const auto record = Msg.Rec<TSM_REMOVE_PLAYER>();
  if (arena && record) arena->RemoveVehicle(int(record->RemoteID));
}

// Somebody takes over a vehicle, or changes his.
void ReceiveAreanPlayerChanged(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_REMOTE_PLAYER_CHANGED>();
  if (!record || !record->vehicle) return;
  const TVehicleInfo& player = *record->vehicle;
  const Ref<VehicleBase> old = Vehicle(player.RemoteID);
  if (!old) return;
  if (LoadingPlayerInfo* info = ArenaRoster::Ins().Player(player.roleIndex)) info->Player.rolename = player.PlayerName;
  if (old->CountsAsPlayer) LockStepManager::Instance().RemovePlayer();
  GameArenaManager::Manager()->RemoveVehicle(int(player.RemoteID));
  ServerVehicles::CreateRemotePlayer(player, false);
}

// ---- hits, death and return

void ReceiveSynHP(const MessageObject& Msg) {
  constexpr int kHull = -1, kShield = -2, kSilently = -3;
  const auto record = Msg.Rec<TSM_SYN_HP>();
  if (!record) return;
  for (const TSynHP& entry : record->hps) {
    const Ref<VehicleBase> vehicle = Vehicle(entry.RemoteID);
    if (!vehicle) continue;
    const int slot = int(entry.slotID), now = int(entry.NewHP);
    int change = now;
    if (slot == kHull || slot == kSilently) {
      change = now - vehicle->GetHP();
      vehicle->SetHp(now);
      if (slot == kSilently) continue;
    } else if (slot != kShield) {
      const auto part = vehicle->GetVehicleEquipmentBySlotID(slot);
      if (!part) continue;
      change = now - part->GetHP();
      part->SetHp(now);
      if (const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part)) plate->ShowPlate();
    }
    const Ref<VehicleBase> hitter = Vehicle(entry.SourceRemoteID);
    OnBeHitted(*vehicle, hitter, entry.weaponId, entry.shake);
    BattleEvents::Ins().hit({.vehicle = vehicle, .hitter = hitter, .change = change, .record = entry});
  }
}

void ReceivePlayerDie(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_DIE>();
  const Ref<VehicleBase> vehicle = record ? Vehicle(record->RemoteID) : nullptr;
  if (!vehicle) return;
  vehicle->ReliveTime = float(record->reliveCountDown);
  vehicle->ReliveRemainCount = int(record->remainImmReliveCount);
  vehicle->RelivePveRemainCount = int(record->remainPVEReliveCount);
  vehicle->DieFlag = int(record->status);
  vehicle->OnDie(vehicle->DieFlag, true, 0);
  BattleEvents::Ins().died({.vehicle = vehicle, .killer = Vehicle(record->KillerID), .record = *record});
}

void ReceivePlayerRelive(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_RELIVE>();
  const Ref<VehicleBase> vehicle = record ? Vehicle(record->RemoteID) : nullptr;
  if (!vehicle) return;
  const float angle = float(record->Angle);
  vehicle->DieFlag = 0;
  vehicle->OnRelive();
  vehicle->SetLogicAngle(angle);
  vehicle->SetInitFireAngle(angle);
  vehicle->SetCameraFollowAngle(angle);
  vehicle->SetLogicPosition({record->x, record->y, record->z});
  vehicle->SetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn, int(record->gameTurn));
  vehicle->SynVheicleStateImmediate(0);
  BattleEvents::Ins().relived(vehicle);
}

void ReceiveBattleEffectReport(const MessageObject& Msg) {
  const auto record = Msg.Rec<TSM_BATTLE_EFFECT>();
  const Ref<VehicleBase> vehicle = record ? Vehicle(record->RemoteID) : nullptr;
  if (vehicle)
    BattleEvents::Ins().streak(
        {.vehicle = vehicle, .target = Vehicle(record->TargetID), .effect = int(record->effectID)});
}

template <class Record> void ReceiveUpdate(const MessageObject& Msg) {
  if (const auto record = Msg.Rec<Record>()) ServerVehicles::Update(*record);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
constexpr StageMessage kMessages[] = {
    {kLogic, SM_NEW_LOCAL_PLAYER, ReceiveCreateNewLocalPlayer},
    {kLogic, SM_NEW_REMOTE_PLAYER, ReceiveCreateNewRemotePlayer},
    {kLogic, SM_REMOVE_PLAYER, ReceiveDestoryPlayer},
    {kLogic, SM_REMOTE_PLAYER_CHANGED, ReceiveAreanPlayerChanged},
    {kLogic, SM_UPDATE_PROP, ReceiveUpdate<TSM_UPDATE_PROP>},
    {kLogic, SM_WEAPON_ENABLE, ReceiveUpdate<TSM_WEAPON_ENABLE>},
    {kLogic, SM_SYN_HP, ReceiveSynHP},
    {kLogic, SM_DIE, ReceivePlayerDie},
    {kLogic, SM_RELIVE, ReceivePlayerRelive},
    {kLogic, SM_BATTLE_EFFECT, ReceiveBattleEffectReport},
};

}  // namespace

std::span<const StageMessage> PlayerBattleMessages() { return kMessages; }
