#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_GM.h"
#include "protocol/PROTO_TEAM.h"
#include "state/social/chat/ChatLink.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

enum class ChatChannel : std::int32_t {
  Complex = 0,
  World,
  Local,
  Private,
  Legion,
  Team,
  System
};  // Complex: all together
enum class WorldChatMsgType : std::uint32_t { Normal, TeamInvite, ShareVehicle, LegionInvite, LegionTeamInvite };

// A line as it is shown.
struct MsgDataWithRoleInfo {
  std::string SendId;  // empty: the server itself
  std::string Content;
  ChatChannel Channel = ChatChannel::Complex;
  std::string ReceId = {};                      // recipient of private ones
  std::uint32_t MsgType = 0;                    // of world ones: WorldChatMsgType
  std::uint32_t ChatTime = 0;                   // Unix seconds; 0: just now
  std::uint64_t LineId = 0;                     // the server's; 0: it hasn't kept the line
  ChatLink::Fields Link = {};                   // where a tap leads
  std::optional<std::uint32_t> RoomGroup = {};  // for a room's lines the readers, a CampGroup
  bool IsReport = false;                        // the player has complained about it
  bool Earlier = false;                         // the player knew it before this login

  bool IsInvitation() const {
    return !Link.empty() && (Link[0] == "ZDYQ" || Link[0] == "FRYQ");
  }  // to a team or a room
  void ChangeTeamColorToGray();  // it leads nowhere any more
};

// The lobby's chat lines, the latest 50 of each channel: those since the login, and what our own server has kept.
struct ChatMsgDataManager : LoginDatas<ChatMsgDataManager> {
  using Message = std::shared_ptr<MsgDataWithRoleInfo>;

  void AddMsgData(const PROTO_CHAT::TSM_CHAT_WORLD& record);
  void AddMsgData(const PROTO_CHAT::TSM_CHAT_REGION& record);
  void AddMsgData(const PROTO_CHAT::TSM_CHAT_PRIVATE& record);
  void AddMsgData(const PROTO_CHAT::TSM_CHAT_ARMY& record);
  void AddMsgData(const PROTO_ARMY_FRAME::TSM_ARMY_CHAT& record);
  void AddMsgData(const PROTO_CHAT::TSM_CHAT_SYSTEM& record);
  void AddMsgData(const PROTO_TEAM::TSM_CHAT_TEAM& record);
  void AddMsgData(const PROTO_GM::TSM_GM& record);
  void AskForEarlier();                     // once after a login
  void DeleteChatMsg(ChatChannel channel);  // of a team that is no more: invitations to others stay
  const std::vector<Message>& GetChatDataList(ChatChannel channel) { return msgDic_[channel]; }
  std::vector<Message> GetChatDataFilterTeamInvit(ChatChannel channel);  // without invitations

  TFunctionCallback<const MsgDataWithRoleInfo&> onUpdateItem;  // a line has arrived or changed
  TFunctionCallback<ChatChannel> onDelete;                     // lines have disappeared

  // ---- unread messages, in the private, team and guild channels
  ChatChannel CurrentChannel = ChatChannel::Complex;  // that the chat shows; Complex also while it is closed
  bool GetChatMsgPrompt(ChatChannel channel) const { return chatMsgPrompt_.at(std::size_t(channel)); }
  std::optional<ChatChannel> GetMainChatMsgPrompt() const;
  void SetChatMsgPrompt(ChatChannel channel, bool value, std::uint64_t line = 0);  // line: the first unread one

  // ---- the latest partners of private chats, the last one first
  std::vector<std::string> PrivateChatNameList;
  void AddNewPrivateName(const std::string& role);

  // ---- the invitation that the player is following, until it is known whether the team still exists
  void FollowLink(const Message& message);
  void ClearJoinTeam() { lastClickedJoinData_ = nullptr; }
  void TeamNotExit();

  // ---- the complaint that the server hasn't answered yet: players can repeat a refused one
  void Complain(const Message& about);
  void ComplaintAnswered(bool taken);

private:
  void Add(MsgDataWithRoleInfo said);
  void Insert(ChatChannel channel, const Message& message);
  void AddEarlierPartner(const std::string& role);

  std::map<ChatChannel, std::vector<Message>> msgDic_;
  std::array<bool, 7> chatMsgPrompt_{};
  std::set<std::uint64_t> received_;  // LineIds
  bool askedForEarlier_ = false;
  Message lastClickedJoinData_, complaint_;
};
