#include "social/guild/war/LegionWarTeamUILogic.h"

#include "state/match/MatchDatas.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/war/LegionWarManger.h"

void LegionWarInvitFriendsUILogic::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().changed, &LegionWarInvitFriendsUILogic::ReloadDatas);
  InvitFriendsUILogic::ShowUI(param);
}

std::vector<std::string> LegionWarInvitFriendsUILogic::Candidates() const {
  constexpr std::uint32_t kHere = 1;
  std::vector<std::string> here;
  for (const auto& member : LegionDataMod::Ins().LegionMeberList)
    if (member.online == kHere && LegionWarManger::IsLongEnough(member) && !Team->Member(member.RoleID))
      here.push_back(member.RoleID);
  return here;
}

TeamRecord& LegionWarTeamUILogic::Team() const { return MatchDatas::Ins().mTeamInfodata; }

Ref<InvitFriendsUILogic> LegionWarTeamUILogic::AddInviter() {
  return AddSubUI<LegionWarInvitFriendsUILogic>("InvitFriend");
}

ChatLink::Fields LegionWarTeamUILogic::InviteLink(std::uint32_t token) const {
  return {"JTYQ", std::to_string(token), GlobalDatas::Datas().Uid};
}
void LegionWarTeamUILogic::Announce(const std::string& line) const {
  DepotStageEvent::SendArmyChatMsgToServer(line, WorldChatMsgType::LegionTeamInvite);
}
