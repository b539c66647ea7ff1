#include "social/chat/DepotChatManager.h"

#include "base/Format.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "social/chat/BBCodeHelper.h"
#include "ui/language/StringMessageLoc.h"

namespace {

constexpr std::size_t kLines = 3;

std::string_view GetTextColor(ChatChannel channel) {
  switch (channel) {
    case ChatChannel::World:
    case ChatChannel::Local: return "[c8dcf0]";
    case ChatChannel::Private: return "[d25af0]";
    case ChatChannel::Legion: return "[64a0ff]";
    case ChatChannel::Team: return "[19a53c]";
    case ChatChannel::System: return "[ffff00]";
    default: return "[ffffff]";
  }
}

// Empty until the server has told it.
std::string NameOf(const std::string& role) {
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(role);
  return who ? std::string(who->about.RoleName) : "";
}

// Who speaks, and of private lines to whom.
std::string SenderPart(const MsgDataWithRoleInfo& message) {
  const bool nobody = message.SendId.empty(), own = message.SendId == GlobalDatas::Datas().Uid;
  switch (message.Channel) {
    case ChatChannel::System: return nobody || own ? L("ID_SystemMsg") : NameOf(message.SendId) + L("ID_Talk");
    case ChatChannel::Private:
      if (nobody) return "GM ";
      if (own) return L("ID_YouToOther") + NameOf(message.ReceId) + L("ID_Talk");
      return NameOf(message.SendId) + L("ID_OtherToYou") + L("ID_Talk");
    default: return NameOf(message.SendId);
  }
}

}  // namespace

void DepotChatManager::ShowUI(const Param& param) {
  Listen(ChatMsgDataManager::Ins().onUpdateItem, &DepotChatManager::UpdateMsg);
  Screen::ShowUI(param);
}
void DepotChatManager::HideUI() {
  Unlisten(ChatMsgDataManager::Ins().onUpdateItem, &DepotChatManager::UpdateMsg);
  Screen::HideUI();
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
    const std::size_t empty = kLines - MsgArrys.size();  // the newest stands lowest
    const std::string name = Format("ChatMsg{0}", i + 1);
    UpdateActive(name, i >= empty);
    if (i < empty) continue;
    const MsgDataWithRoleInfo& message = *MsgArrys[i - empty];
    UpdateLabel(name, Format("[D7E1EB]{0}：[-]{1}{2}[-]", SenderPart(message), GetTextColor(message.Channel),
                             BBCodeHelper::Format(message.Content)));
  }
}
