// Messages of the lock-step engine: the actions of all players, and which client computes which AI vehicle.
#include "battle/actions/ActionCatalogue.h"
#include "battle/lockstep/LockStepManager.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

using namespace PROTO_FRAME_SyncAction;

namespace {

// ReadAction finds the class by the message's command, so one function serves every kind of
// action. A message that it can't read or whose values it rejects gives nothing, and no action is
// queued.
void ReceiveAction(const MessageObject& Msg) {
  if (auto received = ReadAction(Msg))
    LockStepManager::Instance().ApplyAction(std::move(received->action), received->guid, received->turn);
}

// Nothing of the message is used: the game starts at FirstLockStepTurnID with the first frame
// length from the settings.
void ReceiveArenaAllPrepared(const TSM_FRAME_ALL_PREPARED&) {
  LockStepManager::Instance().PrepareGame(0, LockStepManager::FirstLockStepTurnID,
                                          LockStepSettings::Ins().FirstFrameLength, 0);
}

// Without a positive aiCount an empty list goes on, whatever aiGUIDList holds; the turn is passed
// on in both cases.
void ReceiveRegistAICollide(const SCRegistAICollide& list) {
  const bool any = list.aiCount > 0;  // otherwise the list doesn't count
  LockStepManager::Instance().ReceiveRegistAICollideInfo(list.predectGameTurn,
                                                         any ? list.aiGUIDList : decltype(list.aiGUIDList)());
}

constexpr auto kAction = PROTO_CMD_TYPE::CMD_TYPE_ARENA_ACTION;
// The rows with HandledBy name functions that take a record, the others take the message itself. A
// new action needs a row here and its class in the list of ReadAction, or it won't reach the
// queues.
constexpr StageMessage kMessages[] = {
    {kAction, SM_FRAME_ALL_PREPARE, HandledBy<ReceiveArenaAllPrepared>},
    {kAction, SM_REGIST_AI_COLLIDE, HandledBy<ReceiveRegistAICollide>},
    {kAction, SM_FRAME_ACTION, ReceiveAction},
    {kAction, SM_NO_ACTION, ReceiveAction},
    {kAction, SM_MOVEANDROT_ACTION, ReceiveAction},
    {kAction, SM_FIREROT_ACTION, ReceiveAction},
    {kAction, SM_SKILLCAST_ACTION, ReceiveAction},
    {kAction, SM_SYNC_LOCATION_ACTION, ReceiveAction},
    {kAction, SM_SNAPSHOT_MOVEANDROT_ACTION, ReceiveAction},
    {kAction, SM_SYNC_EXTEND_ACTION, ReceiveAction},
    {kAction, SM_ACTIVE_WEAPON_CHANGED, ReceiveAction},
    {kAction, SM_PATH_MOVE, ReceiveAction},
    {kAction, SM_SYNC_FRAMELENGTH, ReceiveAction},
    {kAction, SM_PATH_MOVE_STOP, ReceiveAction},
    {kAction, SM_PATH_MOVE_OPLIST, ReceiveAction},
    {kAction, SM_COLLIDE_SYNCACTION, ReceiveAction},
    {kAction, SM_SNAPSHOT_PATHMOVE_ACTION, ReceiveAction},
    {kAction, SM_SYNC_AIM_TARGET_ACTION, ReceiveAction},
    {kAction, SM_CHANGE_CONTROL_TYPE, ReceiveAction},
    {kAction, SM_DELAY_MOVE_ACTION, ReceiveAction},
    {kAction, SM_DELAY_MOVEANDROT_ACTION, ReceiveAction},
    {kAction, SM_SYNC_PUSH_ACTION, ReceiveAction},
    {kAction, SM_SYNC_MOVE_STATE_ACTION, ReceiveAction},
};

}  // namespace

// The table has static storage, so the span stays valid as long as the program runs.
std::span<const StageMessage> ActionBattleMessages() { return kMessages; }
