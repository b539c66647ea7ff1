#pragma once

#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"

// The latest lines of all channels, on the main screen.
class DepotChatManager : public Screen {
public:
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsNeedSyncServerFunctionSwitch() const override { return IsVisible(); }
  void OnSyncFunctionSwitchState() override { ShowLines(); }  // the server has switched off the chat, or on again

private:
  void UpdateMsg(const MsgDataWithRoleInfo&) { ReloadDatas(); }
  void ShowLines();
  void ReceiveName(const OtherRoleInfo&) { ShowLines(); }

  std::vector<ChatMsgDataManager::Message> MsgArrys;  // the newest last
};
