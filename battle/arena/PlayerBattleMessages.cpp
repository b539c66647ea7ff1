// Messages about vehicles: joining, leaving, hits, destruction, respawning.
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/ArenaTitles.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/ServerVehicles.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/BattleEvents.h"
#include "battle/vehicle/HitReaction.h"
#include "battle/vehicle/LeaveScope.h"
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "platform/phones/PhoneHints.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "scene/effects/CameraEffectManager.h"
#include "tables/rows_social.h"
#include "ui/UISubsystem.h"

// The name alone is enough here, as it only tells PushUIPlugin which plugin is meant.
class ArenaBattleUI;

using namespace PROTO_ARENA_LOGIC;

namespace {

// Null both when there is no battle and when the battle has no such vehicle, so handlers need only
// one check for late or early messages.
Ref<VehicleBase> Vehicle(std::uint32_t id) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  return arena ? arena->GetVehicle(int(id)) : nullptr;
}

// After a reconnection: the vehicle if its models are loaded. Otherwise it is created again, since its data is
// outdated.
Ref<VehicleBase> LoadedVehicle(const TVehicleInfo& player) {
  // Null also when the vehicle exists but is still loading, or no longer fits the record. Callers
  // that must tell these cases from a missing vehicle ask Vehicle() as well.
  const Ref<VehicleBase> vehicle = Vehicle(player.RemoteID);
  return vehicle && vehicle->VehicleResLoadFinished && ServerVehicles::Describes(player, *vehicle) ? vehicle : nullptr;
}

// The player's next vehicle doesn't begin in the scope, nor in the grey of the destroyed one.
void LeaveWreck() {
  LeaveScope();
  CameraEffectManager::DisableCameraGray();
}

// ---- joining, leaving and changing vehicles

void ReceiveCreateNewLocalPlayer(const TSM_NEW_LOCAL_PLAYER& record) {
  // Also comes after a reconnection. A loaded vehicle that still fits is updated in place, which
  // keeps its models; otherwise a new one is created as the local one.
  if (!record.vehicle) return;
  const TVehicleInfo& player = *record.vehicle;
  ArenaRoster::Ins().UpdatePlayerStat(player);
  if (const Ref<VehicleBase> vehicle = LoadedVehicle(player)) {
    ServerVehicles::SetPlayerInfo(*vehicle, player);
    UISubsystem::PushUIPlugin<ArenaBattleUI>();
  } else {
    // Only if a vehicle with this ID was there can its scope or grey picture be left over; on
    // first joining there is nothing to undo.
    if (Vehicle(player.RemoteID)) LeaveWreck();
    ServerVehicles::CreateRemotePlayer(player, true);
  }
  // Sent on both paths, whether the vehicle was updated or created.
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, CM_MUTIPLY_GEAR_CHECK);
}

void ReceiveCreateNewRemotePlayer(const TSM_NEW_REMOTE_PLAYER& record) {
  if (!record.vehicle) return;
  const TVehicleInfo& player = *record.vehicle;
  ArenaRoster::Ins().UpdatePlayerStat(player);
  SpecialBattle& battle = SpecialBattle::Ins();
  // Done before the vehicle is looked up, so the mission's target gets its state even if its
  // vehicle must be created first.
  if (battle.target == int(player.RemoteID)) battle.moving = player.moving;
  const Ref<VehicleBase> vehicle = LoadedVehicle(player);
  if (!vehicle) return ServerVehicles::CreateRemotePlayer(player, false);
  ServerVehicles::SetPlayerInfo(*vehicle, player);
  // SetPlayerInfo doesn't touch the AI graph, so it is set here; a newly created vehicle gets it
  // through CreateRemotePlayer.
  vehicle->SetAIGraph(player.AIkismit);
}

void ReceiveDestoryPlayer(const TSM_REMOVE_PLAYER& gone) {
  if (GameArenaManager* arena = GameArenaManager::Manager()) arena->RemoveVehicle(int(gone.RemoteID));
}

void ReceivePlayer(const PROTO_ARENA_LOADING::TSM_PLAYER& record) {
  // Entries are found by roleIndex. A player who isn't in the roster is ignored, not added, and
  // nobody is notified.
  LoadingPlayerInfo* info = record.player ? ArenaRoster::Ins().Player(record.player->roleIndex) : nullptr;
  if (!info) return;
  info->Player = *record.player;
  BattleEvents::Ins().roster();
}

// A player takes over a vehicle, or changes theirs.
void ReceiveAreanPlayerChanged(const TSM_REMOTE_PLAYER_CHANGED& record) {
  if (!record.vehicle) return;
  // A copy, because addToLockStep may be changed below before the record is passed on.
  TVehicleInfo player = *record.vehicle;
  ArenaRoster::Ins().ChangeVehicle(player);
  const Ref<VehicleBase> old = Vehicle(player.RemoteID);
  if (!old) return;
  // The lock-step engine still waits until the old vehicle is loaded. The new one takes its place, or the battle would
  // wait forever.
  player.addToLockStep |= old->CountsAsPlayer && !old->VehicleResLoadFinished;
  // Takes the old vehicle out of the lock-step count before CreateRemotePlayer may add the new
  // one; otherwise one player would count twice.
  if (old->CountsAsPlayer) LockStepManager::Instance().RemovePlayer();
  // Manager() can't be null here, since Vehicle() has found `old` through it. The old vehicle must
  // go first because the new one has the same ID, by which it is looked up below.
  GameArenaManager::Manager()->RemoveVehicle(int(player.RemoteID));
  ServerVehicles::CreateRemotePlayer(player, false);
  const Ref<VehicleBase> made = Vehicle(player.RemoteID);
  if (made && made->Race() && old->Race()) made->Race()->laps = old->Race()->laps;  // they continue its race
}

// The player's vehicle was destroyed, and they continue in the next one that they have brought.
void ReceiveBattlePvePataNewVehicle(const TSM_SELECT_NET_VEHICLE& record) {
  if (!record.vehicle) return;
  const TVehicleInfo& player = *record.vehicle;
  // Comes before the check for the old vehicle, so the scope and the grey go even if that vehicle
  // is already gone.
  LeaveWreck();
  const Ref<VehicleBase> old = Vehicle(player.RemoteID);
  if (!old) return;
  ArenaRoster::Ins().ChangeVehicle(player);
  // The same exchange as in ReceiveAreanPlayerChanged, but the new vehicle is made as the local
  // one.
  if (old->CountsAsPlayer) LockStepManager::Instance().RemovePlayer();
  GameArenaManager::Manager()->RemoveVehicle(int(player.RemoteID));
  ServerVehicles::CreateRemotePlayer(player, true);
  LockStepManager::Instance().SyncControlType();  // the joystick drives this one as well
}

// ---- hits, destruction and respawning

void TakeHp(const TSynHP& entry) {
  // Negative numbers stand for the hull, the shield and a hull update without a hit; other values
  // are looked up as equipment slots.
  constexpr int kHull = BattleEvents::Hit::kHull, kShield = BattleEvents::Hit::kShield, kSilently = -3;
  const Ref<VehicleBase> vehicle = Vehicle(entry.RemoteID);
  // When Waits returns true, nothing is applied now. The closure holds a copy of the entry, as the
  // message may be gone by the time it runs.
  if (!vehicle || ServerUpdates::Waits(*vehicle, [entry] { TakeHp(entry); })) return;
  const int slot = int(entry.slotID), now = int(entry.NewHP);
  // For a shield, `change` stays the reported value itself. For the hull and for parts it becomes
  // the difference: from 500 to 380 gives -120, and a repair gives a positive number.
  int change = now;
  if (slot == kHull || slot == kSilently) {
    change = now - vehicle->GetHP();
    vehicle->SetHp(now);
    // The new value is stored, but neither the hit reaction nor the hit event follows.
    if (slot == kSilently) return;
  } else if (slot != kShield) {
    const auto part = vehicle->GetVehicleEquipmentBySlotID(slot);
    // A slot that this vehicle doesn't have drops the whole entry, including the reaction and the
    // event.
    if (!part) return;
    change = now - part->GetHP();
    part->SetHp(now);
    if (const auto plate = std::dynamic_pointer_cast<VehicleArmor>(part)) plate->ShowPlate();
  }
  // May be null, if the source is not or no longer in the battle; the vehicle that was hit is
  // still updated.
  const Ref<VehicleBase> hitter = Vehicle(entry.SourceRemoteID);
  OnBeHitted(*vehicle, hitter, entry.weaponId, entry.shake);
  BattleEvents::Ins().hit({.vehicle = vehicle, .hitter = hitter, .change = change, .record = entry});
}

void ReceiveSynHP(const TSM_SYN_HP& record) {
  // Entries are applied in the order of the message, and each may wait on its own: one vehicle
  // that isn't ready doesn't hold up the others.
  for (const TSynHP& entry : record.hps) TakeHp(entry);
}

void ReceivePlayerDie(const TSM_DIE& record) {
  const Ref<VehicleBase> vehicle = Vehicle(record.RemoteID);
  if (!vehicle || ServerUpdates::Waits(*vehicle, [record] { ReceivePlayerDie(record); })) return;
  // The respawn values are stored before the check for a wreck, so a repeated message still
  // refreshes them without destroying the vehicle twice.
  vehicle->ReliveTime = float(record.reliveCountDown);
  vehicle->ReliveRemainCount = int(record.remainImmReliveCount);
  vehicle->RelivePveRemainCount = int(record.remainPVEReliveCount);
  if (vehicle->IsDie()) return;  // the player has reconnected
  vehicle->DieFlag = int(record.status);
  const Ref<VehicleBase> killer = Vehicle(record.KillerID);
  // The title's effect belongs to the killer, so there is none when the killer is unknown or is
  // the vehicle itself; OnDie then gets 0.
  const StdTitle* end =
      killer && killer != vehicle ? ArenaTitleOf(*killer, PROTO_TITLE::eTitleType_DieEffect) : nullptr;
  vehicle->OnDie(vehicle->DieFlag, true, end ? end->StdBattleEffect : 0);
  BattleEvents::Ins().died({.vehicle = vehicle, .killer = killer, .record = record});
}

void ReceivePlayerRelive(const TSM_RELIVE& record) {
  const Ref<VehicleBase> vehicle = Vehicle(record.RemoteID);
  if (!vehicle || ServerUpdates::Waits(*vehicle, [record] { ReceivePlayerRelive(record); })) return;
  const float angle = float(record.Angle);
  vehicle->DieFlag = 0;
  // The vehicle is revived before it is placed, as in ServerVehicles::SetPlayerInfo. Hull, gun and
  // camera then get the same angle, so the player looks ahead.
  vehicle->OnRelive();
  vehicle->SetLogicAngle(angle);
  vehicle->SetInitFireAngle(angle);
  vehicle->SetCameraFollowAngle(angle);
  vehicle->SetLogicPosition({record.x, record.y, record.z});
  vehicle->SetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn, int(record.gameTurn));
  // Comes last, after the new angle and position are set.
  vehicle->SynVheicleStateImmediate(0);
}

void ReceiveBattleEffectReport(const TSM_BATTLE_EFFECT& record) {
  const Ref<VehicleBase> vehicle = Vehicle(record.RemoteID);
  if (!vehicle) return;
  // The target may be null, so listeners must check it. The vehicle itself is known to exist here.
  BattleEvents::Ins().streak({.vehicle = vehicle, .target = Vehicle(record.TargetID), .effect = int(record.effectID)});
  constexpr int kFirst = 2, kThirdInARow = 4;
  // Effects of other players' vehicles reach the event above, but give no hint on this phone.
  if ((record.effectID == kFirst || record.effectID == kThirdInARow) && vehicle == VehicleLocalPlayer::GetVehicle())
    PhoneHints::WriteHints(PhoneHints::Moment::Streak);
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
// The command type and the message ID together select a handler; SM_PLAYER belongs to the loading
// protocol, the rest to the arena's. The two lambdas name their parameter type, which selects the
// Apply that fits. A new handler has no effect until it has a row here.
constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::SM_PLAYER, HandledBy<ReceivePlayer>},
    {kLogic, SM_NEW_LOCAL_PLAYER, HandledBy<ReceiveCreateNewLocalPlayer>},
    {kLogic, SM_NEW_REMOTE_PLAYER, HandledBy<ReceiveCreateNewRemotePlayer>},
    {kLogic, SM_REMOVE_PLAYER, HandledBy<ReceiveDestoryPlayer>},
    {kLogic, SM_REMOTE_PLAYER_CHANGED, HandledBy<ReceiveAreanPlayerChanged>},
    {kLogic, SM_SELECT_NET_VEHICLE, HandledBy<ReceiveBattlePvePataNewVehicle>},
    {kLogic, SM_UPDATE_PROP, [](const TSM_UPDATE_PROP& change) { ServerUpdates::Apply(change); }},
    {kLogic, SM_WEAPON_ENABLE, [](const TSM_WEAPON_ENABLE& change) { ServerUpdates::Apply(change); }},
    {kLogic, SM_SYN_HP, HandledBy<ReceiveSynHP>},
    {kLogic, SM_DIE, HandledBy<ReceivePlayerDie>},
    {kLogic, SM_RELIVE, HandledBy<ReceivePlayerRelive>},
    {kLogic, SM_BATTLE_EFFECT, HandledBy<ReceiveBattleEffectReport>},
};

}  // namespace

// The span points to a constant array of static lifetime, so it may be kept.
std::span<const StageMessage> PlayerBattleMessages() { return kMessages; }
