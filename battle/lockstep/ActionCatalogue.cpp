/*
 * Turns a received message into the action it carries, together with the action's guid and
 * lock-step turn. ReadAny tries the listed classes in order and stops at the first whose record
 * can be read. If none fits, the result is empty.
 */
#include "battle/lockstep/ActionCatalogue.h"

#include "battle/lockstep/ControlActions.h"
#include "battle/lockstep/MovementActions.h"
#include "battle/lockstep/NoAction.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/PathActions.h"

namespace {

template <class A, class Record> bool Read(const MessageObject& message, std::optional<ReceivedAction>& read) {
  const auto record = message.Rec<Record>();
  auto action = std::make_shared<A>();
  // A record without its data makes InitFromData fail. Then `read` stays untouched and the search
  // goes on.
  if (!record || !action->InitFromData(*record)) return false;
  const int turn = frame_action::BaseInfo(*record)->lock_step_turnID;
  read = {action, action->m_iGuid, turn};
  return true;
}

// Tries the classes one after the other.
template <class... A> std::optional<ReceivedAction> ReadAny(const MessageObject& message) {
  std::optional<ReceivedAction> read;
  const auto from = [&]<class T>(std::type_identity<T>) {
    // Classes that only the server sends have void as their client record, so just the server's is
    // tried.
    if constexpr (!std::same_as<typename T::ClientRecord, void>)
      if (Read<T, typename T::ClientRecord>(message, read)) return true;
    return Read<T, typename T::ServerRecord>(message, read);
  };
  (from(std::type_identity<A>()) || ...);
  return read;
}

}  // namespace

std::optional<ReceivedAction> ReadAction(const MessageObject& message) {
  return ReadAny<NoAction, MoveAndRotAction, SyncLocationFrameAction, SyncCollisionAction, SyncMoveStateAction,
                 SyncPushAction, DelayMoveAction, SnapshotMoveAndRotAction, FireRotAction, ChangeControlTypeAction,
                 FocusChangeAction, SyncFrameLengthAction, PathMoveAction, PathMoveOpListAction,
                 PathMoveStopAction, SnapshotPathmoveAction>(message);
}
