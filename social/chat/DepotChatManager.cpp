#include "social/chat/DepotChatManager.h"

#include "base/BBCodeHelper.h"
#include "base/Format.h"
#include "core/state/GlobalConfig.h"
#include "engine/ui/markup.h"
#include "social/chat/ChatLooks.h"
#include "ui/language/StringMessageLoc.h"

namespace {
constexpr std::size_t kLines = 3;
}  // namespace

void DepotChatManager::ShowUI(const Param& param) {
  Listen(ChatMsgDataManager::Ins().onUpdateItem, &DepotChatManager::UpdateMsg);
  Screen::ShowUI(param);
}

void DepotChatManager::ReloadDatas() {
  const auto& all = ChatMsgDataManager::Ins().GetChatDataList(ChatChannel::Complex);
  MsgArrys.assign(all.end() - std::ptrdiff_t(std::min(all.size(), kLines)), all.end());
  ShowLines();
  for (const auto& message : MsgArrys)
    for (const std::string& role : {message->SendId, message->ReceId})
      if (!role.empty()) OtherRoles::Ins().GetOtherRoleInfo(role, {this, &DepotChatManager::ReceiveName});
}

void DepotChatManager::ShowLines() {
  UpdateActive("Ground", !MsgArrys.empty() && GlobalConfig::Ins().EnableChat);
  for (std::size_t i = 0; i < kLines; ++i) {
    const std::size_t empty = kLines - MsgArrys.size();  // the newest line is at the bottom
    const std::string name = Format("ChatMsg{0}", i + 1);
    UpdateActive(name, i >= empty);
    if (i < empty) continue;
    const MsgDataWithRoleInfo& message = *MsgArrys[i - empty];
    UpdateLabel(name, Format(L("ID_ChatLine"), ChatLooks::SenderPart(message),
                             engine::InColor(BBCodeHelper::Format(message.Content), ChatLooks::GetTextColor(message))));
  }
}
