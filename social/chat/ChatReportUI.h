#pragma once

#include "engine/ui/controls/input_field.h"
#include "state/social/chat/ChatMsgDataManager.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/people/CommonReportParam.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"

// A complaint about a line, with a remark if they like. A panel of the chat.
class ChatReportUI : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  bool CanReflesh() const override { return false; }  // would empty it
  void LoadResource() override {
    ClosesWith("CloseButton");
    need("RemardInput", mRemark);
    need("ReportSendButton").click(this, &ChatReportUI::OnClickReportSend);
  }
  void ReloadDatas() override {
    mRemark->SetValue("");
    UpdateLabel("ReportChatLabel", Said->Content);
  }

  ChatMsgDataManager::Message Said;  // set it before it is shown

private:
  void OnClickReportSend() {
    CommonReportParam complaint{.ToRoleID = Said->SendId, .Remark = mRemark->Value(), .ChatContent = Said->Content};
    if (const auto who = OtherRoles::Ins().GetOtherRoleInfo(Said->SendId)) {
      complaint.ToRoleName = who->about.RoleName;
      complaint.VIP = who->about.vip_level;
      complaint.Level = who->about.Level;
    }
    DepotStageEvent::SendReportMsgToServer(complaint);
    ChatMsgDataManager::Ins().Complain(Said);
    OnCloseUI({});
  }
  Ref<engine::InputField> mRemark;
};
