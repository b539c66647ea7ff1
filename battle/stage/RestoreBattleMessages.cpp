// Coming back into a running battle, players whose line breaks, and the rules of movement that the server switches.
#include "battle/arena/GameArenaManager.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveSettings.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/Geometry.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

// The engine begins at the server's game frame; what was missed never runs. Until the end of the restore, only
// confirmations leave.
void ReceiveArenaLockStepRestoreBegin(const MessageObject& Msg) {
  constexpr int kHeld = 1000;  // turns
  const auto restore = Msg.Rec<TSM_LOCKSTEP_RESTORE_BEGIN>();
  if (!restore) return;
  LockStepManager& engine = LockStepManager::Instance();
  const int frames = std::max(1, engine.FramePerTurn()), gameTurn = std::max(0, int(restore->gameTurn) - 1),
            stepTurn = (gameTurn + frames - 1) / frames;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (own) engine.LocalPlayerGuid = own->GetLogicOwnerGUID();
  engine.PrepareGame(gameTurn, stepTurn, int(restore->frameLength), gameTurn % frames);
  engine.AddGameTurnFrameLength();
  engine.EConnectState = LockStepManager::ConnectState::Reconnect;
  engine.SyncRuntimeAverage(int(restore->runtimeAverage));
  engine.ComfirmTurnSelf(engine.LockStepTurnID());
  engine.SetPredictLockStepTurnID(stepTurn + kHeld, false);
  if (own) own->SendActiveWeaponTypeToServer();
}

void ReceiveArenaLockStepRestoreEnd(const MessageObject& Msg) {
  if (const auto restore = Msg.Rec<TSM_LOCKSTEP_RESTORE_END>())
    LockStepManager::Instance().SetPredictLockStepTurnID(int(restore->lockStepTurn), true);
}

template <class Record> void ReceivePlayerLine(const MessageObject& Msg) {
  if (const auto player = Msg.Rec<Record>())
    LockStepManager::Instance().RemoveOwnerRelative(int(player->playerGuid));
}

void ReceivePing(const MessageObject& Msg) {
  if (const auto ping = Msg.Rec<TSM_PING>()) NetSubsystem::Send(TCM_PONG{.Tick = ping->Tick});
}

void ReceiveQuestVehiclePos(const MessageObject& Msg) {
  const auto quest = Msg.Rec<TSM_QUEST_VEHICLE_POS>();
  FrameLogicOwner* owner = quest ? LockStepManager::GetLogicOwner(quest->guid) : nullptr;
  if (!owner) return;
  NetSubsystem::Send(
      TCM_QUEST_VEHICLE_POS_RESULT{.guid = quest->guid,
                                   .pos = GameUtil::ToServerPos(owner->GetFrameLogicOwnerParamV(FrameParam::Location)),
                                   .rot = owner->GetFrameLogicOwnerParamF(FrameParam::Rot),
                                   .gameTurnID = quest->gameTurnID});
}

// ---- how vehicles move

void ReceiveTerrainPhysicsCheckResult(const MessageObject& Msg) {
  const auto result = Msg.Rec<TSM_TERRAIN_PHYSICS_CHECK_RESULT>();
  if (!result) return;
  MoveSettings::Ins().s_bUseTerrainPhysics = result->useterrainphysics;
  auto* net = GameManager::GetSubsystem<NetSubsystem>();
  if (result->error != 1 || !net) return;
  net->ActiveDisconnect(SocketType::Socket_Arena);
  net->ActiveDisconnect(SocketType::Socket_Depot);
}

void ReceiveUseMutiplyGearResult(const MessageObject& Msg) {
  if (const auto result = Msg.Rec<TSM_USE_MUTIPLY_GEAR>())
    MoveSettings::Ins().s_bUseMutiplyGear = result->mutiply_gear_use_state == 1;
}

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
constexpr StageMessage kMessages[] = {
    {kLogic, SM_LOCKSTEP_RESTORE_BEGIN, ReceiveArenaLockStepRestoreBegin},
    {kLogic, SM_LOCKSTEP_RESTORE_END, ReceiveArenaLockStepRestoreEnd},
    {kLogic, SM_PLAYER_OFFLINE, ReceivePlayerLine<TSM_PLAYER_OFFLINE>},
    {kLogic, SM_PLAYER_ONLINE, ReceivePlayerLine<TSM_PLAYER_ONLINE>},
    {kLogic, SM_PING, ReceivePing},
    {kLogic, SM_QUEST_VEHICLE_POS, ReceiveQuestVehiclePos},
    {kLogic, SM_TERRAIN_PHYSICS_CHECK_RESULT, ReceiveTerrainPhysicsCheckResult},
    {kLogic, SM_USE_MUTIPLY_GEARE, ReceiveUseMutiplyGearResult},
    {kLogic, SM_USE_PUSH, ReceiveUsePush},
};

}  // namespace

std::span<const StageMessage> RestoreBattleMessages() { return kMessages; }
