#include "social/chat/ChatItem.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "social/chat/ChatLooks.h"
#include "social/titles/TitleHeadControl.h"
#include "widgets/looks/Players.h"

namespace {

// When it was said, unless that was a moment ago.
std::string TimeOf(std::uint32_t chatTime) {
  constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;
  const std::int64_t age = Clock::UnixTime() - chatTime;
  if (chatTime == 0 || age < kHour) return {};
  const std::tm date = Clock::LocalDate(chatTime);
  const std::string time = Format(" {0:00}:{1:00}", date.tm_hour, date.tm_min);
  return age < kDay ? time : Format(" {0}/{1}", date.tm_mon + 1, date.tm_mday) + time;
}

}  // namespace

void ChatItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnClickChatContent(); }});
  need("HeadParent").click({*this, [this](const Ref<engine::Node>&) { onClickChatName(mTData, RootObj); }});
}

void ChatItem::OnClickChatContent() {
  if (mTData->Link.empty())
    onClickChatName(mTData, RootObj);
  else if (!GlobalDatas::Datas().IsSelf(mTData->SendId))
    onClickJoinTeam(mTData);
}

void ChatItem::ReloadDatas(ChatMsgDataManager::Message message) {
  mTData = std::move(message);
  const std::string color(ChatLooks::GetTextColor(*mTData));
  UpdateLabel("ChannelLabel",
              Format("{0}[{1}{2}]", color, ChatLooks::GetChannelName(mTData->Channel), TimeOf(mTData->ChatTime)));
  UpdateLabel("ContentLabel", color + mTData->Content);
  SetRoleInfo();
  for (const std::string& role : {mTData->SendId, mTData->ReceId})
    OtherRoles::Ins().GetOtherRoleInfo(role, {this, &ChatItem::OnPerson});
}

// As far as the server has told who they are.
void ChatItem::SetRoleInfo() {
  UpdateLabel("NameLabel", ChatLooks::SenderPart(*mTData) + ":");
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mTData->SendId);
  const std::uint32_t rank = who && who->IsGetRoleInfo ? std::uint32_t(who->about.Level) : 0;
  UpdateActive("Military", rank > 0);
  if (rank > 0) UpdateTexture("Military", GamePathHelper::GetMilitaryIcon(UICommonUtil::GetMilitaryRankIcon(rank)));
  const TitleHeadControl head(RootObj);
  if (who)
    head.ReloadTitleHeadData(who->about);
  else
    head.ReloadTitleHeadData(0, 0, 0, 0);
  const std::string guild = who ? std::string(who->about.army_name) : "";
  UpdateLabel("InfoLabel", guild.empty() ? "" : Format("『{0}』", guild));
}
