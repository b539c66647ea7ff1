#include "social/chat/ChatMsgDataManager.h"

namespace {
constexpr std::size_t MsgMaxCount = 50;
}

bool MsgDataWithRoleInfo::IsInvitation() const {
  return Content.find("ZDYQ") != std::string::npos || Content.find("FRYQ") != std::string::npos;
}

void ChatMsgDataManager::Add(ChatChannel channel, const Message& message) {
  auto& list = mMsgDic[channel];
  list.push_back(message);
  if (list.size() > MsgMaxCount) list.erase(list.begin());
}

void ChatMsgDataManager::AddMsgData(const PROTO_TEAM::TSM_CHAT_TEAM& record) {
  const auto message = std::make_shared<const MsgDataWithRoleInfo>(
      MsgDataWithRoleInfo{std::string(record.RoleID), std::string(record.TextContent), ChatChannel::Team});
  Add(ChatChannel::Team, message);
  if (!message->IsInvitation()) Add(ChatChannel::Complex, message);
  onUpdateItem(*message);
}

void ChatMsgDataManager::DeleteChatMsg(ChatChannel channel) {
  std::erase_if(mMsgDic[channel], [channel](const Message& one) {
    return channel != ChatChannel::Team || one->Content.find("ZDYQ") == std::string::npos;
  });
}

std::vector<ChatMsgDataManager::Message> ChatMsgDataManager::GetChatDataFilterTeamInvit(ChatChannel channel) {
  std::vector<Message> lines;
  for (const Message& one : mMsgDic[channel])
    if (!one->IsInvitation()) lines.push_back(one);
  return lines;
}
