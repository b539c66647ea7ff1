#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

enum class ChatChannel : std::int32_t { Complex = 0, World, Local, Private, Legion, Team, System };  // Complex: all together

// A line as it is shown.
struct MsgDataWithRoleInfo {
  std::string SendId;
  std::string Content;
  ChatChannel Channel = ChatChannel::Complex;
  std::string ReceId = {};  // of private ones: to whom

  bool IsInvitation() const;  // to a team or a room
};

// What players have said in the lobby since the login, the latest 50 lines of each channel.
struct ChatMsgDataManager : LoginDatas<ChatMsgDataManager> {
  using Message = std::shared_ptr<const MsgDataWithRoleInfo>;

  void AddMsgData(const PROTO_TEAM::TSM_CHAT_TEAM& record);
  void DeleteChatMsg(ChatChannel channel);  // of a team that is no more: invitations to others stay
  const std::vector<Message>& GetChatDataList(ChatChannel channel) { return mMsgDic[channel]; }
  std::vector<Message> GetChatDataFilterTeamInvit(ChatChannel channel);  // without invitations

  TFunctionCallback<const MsgDataWithRoleInfo&> onUpdateItem;

private:
  void Add(ChatChannel channel, const Message& message);
  std::map<ChatChannel, std::vector<Message>> mMsgDic;
};
