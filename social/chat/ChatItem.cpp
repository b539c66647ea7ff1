/*
 * Shows one chat line with its channel, time, text and author. ReloadDatas stores the message
 * first, because everything after it reads `mTData`, then draws what is known and asks for the
 * data of sender and receiver. Each answer runs SetRoleInfo again, which fills in names, rank,
 * portrait and badges.
 */
#include "social/chat/ChatItem.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/util/TimeText.h"
#include "engine/ui/markup.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "social/chat/ChatLooks.h"
#include "state/social/guild/PostName.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"

namespace {

// The time of the line; empty during its first hour, and from servers that only number their lines.
std::string TimeOf(std::uint32_t chatTime) {
  // Servers that number their lines send small values, which look older than a year and are
  // dropped. A line of three hours gets the hour alone, one of two days the date as well.
  const std::int64_t age = GlobalDatas::Datas().CurServerTime() - chatTime;
  if (age < Clock::kHour || age > 365 * Clock::kDay) return {};
  const std::string time = " " + GameUtil::HourText(chatTime);
  return age < Clock::kDay ? time : " " + GameUtil::DateText(chatTime, "ID_DateShort") + time;
}

// The guild's name, with the player's post if they have one.
std::string GuildOf(const PROTO_ROLEABSTRACT::stRoleAbstract& about) {
  if (about.army_name.empty()) return {};
  // An ordinary member has no post to show, and an empty post name is left out, too.
  const std::string post =
      about.army_job > PROTO_ARMY_FRAME::eArmyJob_Normal ? PostName(about.army_job) : std::string();
  return post.empty() ? Format("『{0}』", about.army_name) : Format("『{0}——{1}』", about.army_name, post);
}

}  // namespace

void ChatItem::LoadUI() {
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnClickChatContent(); }});
  need("HeadParent").click({*this, [this](const Ref<engine::Node>&) { onClickChatName(mTData, RootObj); }});
}

void ChatItem::OnClickChatContent() {
  // A tap on the player's own link does nothing, since they can't join themselves.
  if (mTData->Link.empty())
    onClickChatName(mTData, RootObj);
  else if (!GlobalDatas::Datas().IsSelf(mTData->SendId))
    onClickJoinTeam(mTData);
}

void ChatItem::ReloadDatas(ChatMsgDataManager::Message message) {
  mTData = std::move(message);
  const engine::Color color = ChatLooks::GetTextColor(*mTData);
  UpdateLabel("ChannelLabel",
              engine::InColor(Format("[{0}{1}]", ChatLooks::GetChannelName(*mTData), TimeOf(mTData->ChatTime)), color));
  UpdateSprite(RootObj->Get<engine::Sprite>(), ChatLooks::GetBackground(*mTData));
  // Colours mark what players have typed; announcements have a link, which stands out.
  UpdateLabel("ContentLabel", mTData->MsgType ? mTData->Content : engine::InColor(mTData->Content, color));
  SetRoleInfo();
  // The receiver is needed as well: a private line from the player shows the name of the one it
  // went to. An answer that comes late does no harm, because the redraw uses the current message.
  for (const std::string& role : {mTData->SendId, mTData->ReceId})
    OtherRoles::Ins().GetOtherRoleInfo(role, {this, &ChatItem::OnPerson});
}

// Shows the sender as far as their data has arrived.
void ChatItem::SetRoleInfo() {
  UpdateLabel("NameLabel", Format(L("ID_NameAndValue"), ChatLooks::SenderPart(*mTData), ""));
  const auto who = OtherRoles::Ins().GetOtherRoleInfo(mTData->SendId);
  // 0 stands for a rank that isn't known yet, and hides both rank signs. An entry can exist before
  // its role data has arrived, hence the second test.
  const std::uint32_t rank = who && who->IsGetRoleInfo ? std::uint32_t(who->about.Level) : 0;
  UpdateActive("Military", rank > 0);
  if (rank > 0) UpdateTexture("Military", UICommonUtil::MilitaryRankPicture(rank));
  UpdateActive("HeadParent", !mTData->SendId.empty());
  const TitleHeadControl head(RootObj);
  if (who)
    head.ReloadTitleHeadData(who->about);
  else
    head.ReloadTitleHeadData(0, 0, 0, 0);
  UpdateLabel("InfoLabel", who ? GuildOf(who->about) : "");

  const bool known = who && who->IsGetRoleInfo;
  // The pictures are left alone while the data is missing. That is harmless because each of them
  // is hidden below under the same condition.
  if (known) {
    UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(int(who->about.country)));
    UpdateSprite("VipSp", UICommonUtil::GetVipSprite(who->about.vip_level));
    UpdateLabel("MilitaryRank", Format(L("ID_Lv"), rank));
    UpdateTexture("LadderTexture", GamePathHelper::GetIconPath(who->rank_NewSportIcon()));
  }
  // Local and system lines never show a country.
  UpdateActive("Flag", known && mTData->Channel != ChatChannel::Local && mTData->Channel != ChatChannel::System);
  UpdateActive("MilitaryRank", rank > 0);
  UpdateActive("VipSp", known && who->about.vip_level > 0);
  // One positive value of the two is enough, but there must be a ladder to take the icon from.
  UpdateActive("LadderTexture",
               known && std::max<std::uint32_t>(who->LadderScore(), who->about.rank_team) > 0 && who->HasLadder());
}
