#pragma once

#include "social/chat/ChatMsgDataManager.h"
#include "social/people/OtherRoles.h"
#include "ui/Screen.h"

// What somebody has said. A tap follows the line's link, or is about who said it; one on their sign always is.
class ChatItem : public Cell<ChatMsgDataManager::Message> {
public:
  using Cell<ChatMsgDataManager::Message>::Cell;
  void LoadUI() override;
  void ReloadDatas(ChatMsgDataManager::Message message) override;

  Callback<void(const ChatMsgDataManager::Message& message, const Ref<engine::Node>& line)> onClickChatName;
  TFunctionCallback<const ChatMsgDataManager::Message&> onClickJoinTeam;

private:
  void OnClickChatContent();
  void OnPerson(const OtherRoleInfo&) { SetRoleInfo(); }
  void SetRoleInfo();
};
