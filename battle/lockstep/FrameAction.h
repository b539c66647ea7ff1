#pragma once

#include "battle/lockstep/SyncFrameActionBase.h"
#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/tables.h"

#include <concepts>

namespace frame_action {

// From a member of an action to one of a record, and back.
template <class From, class To> void Copy(const From& from, To& to) { to = static_cast<To>(from); }
inline void Copy(const engine::Vec3& from, proto::One<PROTO_FRAME_SyncAction::SVector3>& to) {
  auto& vector = to.Make();
  vector.x = from.x;
  vector.y = from.y;
  vector.z = from.z;
}
inline void Copy(const proto::One<PROTO_FRAME_SyncAction::SVector3>& from, engine::Vec3& to) {
  if (from) to = {from->x, from->y, from->z};
}

auto& BaseInfo(auto& record) {
  if constexpr (requires { record.baseinfo; })
    return record.baseinfo;
  else
    return record.baseInfo;
}

}  // namespace frame_action

// Base of the actions: turns one into the record that clients send, and a record of either side into an action.
//
//   class FireRotAction : public FrameAction<FireRotAction, CSFireRotAction, SCFireRotAction> {
//   public:
//     int m_iHRot = 0, m_iYRot = 0;
//     static void Fields(auto&& field, auto& action, auto& data) {
//       field(action.m_iHRot, data.hrot);
//       field(action.m_iYRot, data.yrot);
//     }
//     …
//
// Guid, lock-step turn and game frame go by themselves. `Client` is void for what only the server sends.
template <class Self, class Client, class Server = Client> class FrameAction : public SyncFrameActionBase {
  // The record's member with the game frame; null if it has none, or if the class reads it itself and says
  // `kUnstamped`.
  static auto* StampOf(auto& data) {
    if constexpr (requires { data.predictGameTurn; } && !requires { Self::kUnstamped; })
      return &data.predictGameTurn;
    else
      return static_cast<std::int32_t*>(nullptr);
  }

public:
  using ClientRecord = Client;
  using ServerRecord = Server;

  MessageObject GetSerializeData(int targetTurnID) const override {
    if constexpr (std::same_as<Client, void>) {
      return {};
    } else {
      Client record;
      auto& base = frame_action::BaseInfo(record).Make();
      base.player_guid = m_iGuid;
      base.lock_step_turnID = targetTurnID;
      auto& data = record.particulData.Make();
      if (auto* stamp = StampOf(data)) *stamp = GameTurn;
      Self::Fields([](const auto& mine, auto& sent) { frame_action::Copy(mine, sent); },
                   static_cast<const Self&>(*this), data);
      return NetProtocolManager::MessageOf(std::move(record));
    }
  }

  // False for a record without its data.
  template <class Record> bool InitFromData(const Record& record) {
    if (!record.particulData) return false;
    const auto& data = *record.particulData;
    m_iGuid = frame_action::BaseInfo(record)->player_guid;
    if (auto* stamp = StampOf(data)) GameTurn = *stamp;
    Self::Fields([](auto& mine, const auto& received) { frame_action::Copy(received, mine); },
                 static_cast<Self&>(*this), data);
    return true;
  }

  int Command() const override { return Server::kRecord.cmd; }
};
