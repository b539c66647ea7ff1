#pragma once

#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"

// A chat line. A tap opens the line's link, or else its author's menu, as a tap on their portrait always does.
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
