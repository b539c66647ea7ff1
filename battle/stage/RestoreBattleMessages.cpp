// Messages for reconnecting to a running battle, for players who lose their connection, and for the movement rules that
// the server chooses.
#include "battle/actions/WeaponActions.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// The lock-step engine continues at the server's game frame; missed frames are skipped. Until the end of the restore,
// this client sends only confirmations.
void ReceiveArenaLockStepRestoreBegin(const TSM_LOCKSTEP_RESTORE_BEGIN& restore) {
  constexpr int kHeld = 1000;  // turns; longer than any restore
  LockStepManager& engine = LockStepManager::Instance();
  // The turn is rounded up: with 4 frames per turn and 11 from the server, gameTurn is 10,
  // stepTurn is 13 / 4 = 3, and the remainder for PrepareGame is 2. The lower limits prevent a
  // division by zero and a negative turn when the server sends 0.
  const int frames = std::max(1, engine.FramePerTurn()), gameTurn = std::max(0, int(restore.gameTurn) - 1),
            stepTurn = (gameTurn + frames - 1) / frames;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  // Without an own vehicle the engine is restored all the same; only this id and the two reports
  // at the end are left out.
  if (own) engine.LocalPlayerGuid = own->GetLogicOwnerGUID();
  engine.PrepareGame(gameTurn, stepTurn, int(restore.frameLength), gameTurn % frames);
  engine.AddGameTurnFrameLength();
  engine.EConnectState = LockStepManager::ConnectState::Reconnect;
  engine.SyncRuntimeAverage(int(restore.runtimeAverage));
  engine.ComfirmTurnSelf(engine.LockStepTurnID());
  // Only holds the place until ReceiveArenaLockStepRestoreEnd sets the turn that the server names:
  // with stepTurn 3 it is 1003.
  engine.SetPredictLockStepTurnID(stepTurn + kHeld, false);
  if (!own || !own->IsLocalVehicle()) return;
  own->SendActiveWeaponTypeToServer();
  // What it aimed at before may be gone, and the others would still see its turret follow that.
  const Ref<VehicleBase>& target = own->GetAimedTarget();
  // Sent even without a target, as -1, so that the others let go of the old one.
  engine.SendOnly(SyncAimTargetAction(own->GetVehicleID(), target ? target->GetVehicleID() : -1));
}

void ReceiveArenaLockStepRestoreEnd(const TSM_LOCKSTEP_RESTORE_END& restore) {
  LockStepManager::Instance().SetPredictLockStepTurnID(int(restore.lockStepTurn), true);
}

// Going offline and coming back need the same call, so one template serves both records; all it
// asks of them is a playerGuid.
template <class Record> void ReceivePlayerLine(const Record& player) {
  LockStepManager::Instance().RemoveOwnerRelative(int(player.playerGuid));
}

// The tick goes back unchanged, so that the server can tell which ping is answered.
void ReceivePing(const TSM_PING& ping) { NetSubsystem::Send(TCM_PONG{.Tick = ping.Tick}); }

// Answers with the place and angle that the lock-step engine has for this guid, the place
// converted to the server's coordinates. gameTurnID is returned as it came, to tie the answer to
// its question. An unknown guid gets no answer.
void ReceiveQuestVehiclePos(const TSM_QUEST_VEHICLE_POS& quest) {
  FrameLogicOwner* owner = LockStepManager::GetLogicOwner(quest.guid);
  if (!owner) return;
  NetSubsystem::Send(
      TCM_QUEST_VEHICLE_POS_RESULT{.guid = quest.guid,
                                   .pos = GameUtil::ToServerPos(owner->GetFrameLogicOwnerParamV(FrameParam::Location)),
                                   .rot = owner->GetFrameLogicOwnerParamF(FrameParam::Rot),
                                   .gameTurnID = quest.gameTurnID});
}

// ---- movement rules

void ReceiveTerrainPhysicsCheckResult(const TSM_TERRAIN_PHYSICS_CHECK_RESULT& result) {
  MoveSettings::Ins().s_bUseTerrainPhysics = result.useterrainphysics;
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  // The rule above is taken over whatever the result. Only error 1 closes the connections, and
  // then both of them, to the battle and to the depot.
  if (result.error != 1 || !net) return;
  net->ActiveDisconnect(SocketType::Socket_Arena);
  net->ActiveDisconnect(SocketType::Socket_Depot);
}

void ReceiveUseMutiplyGearResult(const TSM_USE_MUTIPLY_GEAR& result) {
  MoveSettings::Ins().s_bUseMutiplyGear = result.mutiply_gear_use_state == 1;
}

// Gets the whole message because one without a record counts too: it turns pushing off and leaves
// the three numbers as they were. With a record, the numbers are taken over even if usepush is
// false.
void ReceiveUsePush(const MessageObject& Msg) {
  MoveSettings& settings = MoveSettings::Ins();
  const auto push = Msg.Rec<TSM_USE_PUSH>();
  settings.s_bUsePush = push && push->usepush;
  if (!push) return;
  settings.s_iInitDesc = push->initpowerpushdesc;
  settings.s_iCanPushMinSpeed = push->canpushmingate;
  settings.s_iMaxPushSpeedPercent = push->maxpushspeedpercent;
}

constexpr auto kLogic = PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC;
// Handlers that take a record are wrapped in HandledBy; ReceiveUsePush and the lambda take the
// message itself. For SM_USE_SYNC_LOG its arrival is enough: nothing in it is read, and no message
// in this table turns the tracing off again.
constexpr StageMessage kMessages[] = {
    {kLogic, SM_LOCKSTEP_RESTORE_BEGIN, HandledBy<ReceiveArenaLockStepRestoreBegin>},
    {kLogic, SM_LOCKSTEP_RESTORE_END, HandledBy<ReceiveArenaLockStepRestoreEnd>},
    {kLogic, SM_PLAYER_OFFLINE, HandledBy<ReceivePlayerLine<TSM_PLAYER_OFFLINE>>},
    {kLogic, SM_PLAYER_ONLINE, HandledBy<ReceivePlayerLine<TSM_PLAYER_ONLINE>>},
    {kLogic, SM_PING, HandledBy<ReceivePing>},
    {kLogic, SM_QUEST_VEHICLE_POS, HandledBy<ReceiveQuestVehiclePos>},
    {kLogic, SM_TERRAIN_PHYSICS_CHECK_RESULT, HandledBy<ReceiveTerrainPhysicsCheckResult>},
    {kLogic, SM_USE_MUTIPLY_GEARE, HandledBy<ReceiveUseMutiplyGearResult>},
    {kLogic, SM_USE_PUSH, ReceiveUsePush},
    {kLogic, SM_USE_SYNC_LOG, [](const MessageObject&) { MoveSettings::Ins().tracesOrders = true; }},
};

}  // namespace

std::span<const StageMessage> RestoreBattleMessages() { return kMessages; }
