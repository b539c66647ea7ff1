/*
 * Turns a network message into an action object with its player and lock-step turn. ReadAction
 * first looks for an action sent by its name, which ReadWhole builds from the table of known
 * names. Any other message goes to ReadAny, which compares its command with the records of each
 * class and lets Read fill the one that matches. Values are checked before an action is filled
 * from its record, and a message that fails gives an empty result.
 */
#include "battle/actions/ActionCatalogue.h"

#include "battle/actions/ControlActions.h"
#include "battle/actions/MovementActions.h"
#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/NoAction.h"
#include "battle/movement/MoveAndRotAction.h"
#include "battle/movement/PathActions.h"
#include "engine/log.h"
#include "protocol/access.h"
#include "rules/battle/WholeAction.h"

#include <algorithm>
#include <cmath>

namespace {

// Rejects NaN, infinity and positions far outside any map: actions come from other clients, and such a value would
// spread through the simulation.
bool IsPossible(const proto::Value& value) {
  constexpr float kFarthest = 1e5f;  // m
  const auto* record = std::get_if<proto::AnyRecord>(&value);
  const auto* place = record ? record->As<PROTO_FRAME_SyncAction::SVector3>() : nullptr;
  // IsFinite has to come first, since std::max gives no dependable result with NaN. The limit
  // holds for each axis of a vector; other values only have to be finite.
  return proto::IsFinite(value) &&
         (!place || std::max({std::fabs(place->x), std::fabs(place->y), std::fabs(place->z)}) < kFarthest);
}

template <class A, class Record> bool Read(const MessageObject& message, std::optional<ReceivedAction>& read) {
  const auto record = message.Rec<Record>();
  auto action = std::make_shared<A>();
  // InitFromData runs last, so that it sees only checked values. On any failure `read` stays
  // empty.
  if (!record || !proto::AllOf(*record, IsPossible) || !action->InitFromData(*record)) return false;
  const int turn = frame_action::BaseInfo(*record)->lock_step_turnID;
  read = {action, action->m_iGuid, turn};
  return true;
}

// Reads the message as the one of these classes that its command belongs to.
template <class... A> std::optional<ReceivedAction> ReadAny(const MessageObject& message) {
  std::optional<ReceivedAction> read;
  // Returns whether the command matched, not whether reading succeeded. A record that matches but
  // is rejected thus ends the search too, and the result stays empty. A class without a client or
  // server record has void there and is passed over.
  const auto as = [&]<class T, class Record>() {
    if constexpr (std::same_as<Record, void>)
      return false;
    else
      return message.Is(Record::kRecord.cmdType, Record::kRecord.cmd) && (Read<T, Record>(message, read), true);
  };
  (void)((as.template operator()<A, typename A::ClientRecord>() ||
          as.template operator()<A, typename A::ServerRecord>()) ||
         ...);
  return read;
}

// ---- actions that are sent with their name, without their own record

using Make = FrameActionPtr (*)();
constexpr std::pair<std::string_view, Make> kByName[] = {
    {"NoAction", [] { return FrameActionPtr(std::make_shared<NoAction>()); }},
};
constexpr std::pair<std::string_view, int SyncFrameActionBase::*> kFields[] = {
    {"NetworkAverage", &SyncFrameActionBase::NetworkAverage},
    {"RuntimeAverage", &SyncFrameActionBase::RuntimeAverage},
    {"GameTurn", &SyncFrameActionBase::GameTurn},
};

std::optional<ReceivedAction> ReadWhole(const PROTO_FRAME_SyncAction::SFrameActionData& data) {
  const auto whole = WholeAction::Read(data.detail_data);
  // If the data can't be read, `whole` is empty and no row matches, so the code after the check
  // may use `whole` freely.
  const auto known = std::ranges::find_if(kByName, [&](const auto& row) { return whole && row.first == whole->name; });
  if (known == std::end(kByName)) {
    engine::LogWarning("An unknown action came by its name, and is left out.");
    return {};
  }
  // Fields that the data doesn't name keep the defaults of the new action.
  FrameActionPtr action = known->second();
  for (const auto& [name, field] : kFields)
    if (const auto value = whole->fields.find(name); value != whole->fields.end()) (*action).*field = value->second;
  action->m_iGuid = data.player_guid;
  return ReceivedAction{action, data.player_guid, data.lock_step_turnID};
}

}  // namespace

std::optional<ReceivedAction> ReadAction(const MessageObject& message) {
  // Tried first because the class depends on the name inside the data, not on the command.
  if (const auto named = message.Rec<PROTO_FRAME_SyncAction::SCFrameAction>())
    return named->action ? ReadWhole(*named->action) : std::nullopt;
  return ReadAny<NoAction, MoveAndRotAction, SyncLocationFrameAction, SyncCollisionAction, SyncMoveStateAction,
                 SyncPushAction, DelayMoveAction, DelayMoveAndRotAction, SnapshotMoveAndRotAction, FireRotAction,
                 SkillCastAction, SyncAimTargetAction, ActiveWeaponChangedAction, ChangeControlTypeAction,
                 FocusChangeAction, SyncFrameLengthAction, ExtendAction, PathMoveAction, PathMoveOpListAction,
                 PathMoveStopAction, SnapshotPathmoveAction>(message);
}
