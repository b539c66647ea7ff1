/*
 * Adapts the common team room to the guild war: who can be invited, when the team may start, and
 * how the invitation reaches the guild's chat. TeamRoom drives these overrides. Whether the war is
 * open comes from LegionWarManger, and mOpen remembers the answer of the last drawing so that
 * EverySecond can notice a change.
 */
#include "social/guild/war/LegionWarTeamUILogic.h"

#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchDatas.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/war/LegionWarManger.h"
#include "state/social/people/FriendDataManager.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <algorithm>

InvitFriendsUILogic::Roles LegionWarInvitFriendsUILogic::GuildMembers() const {
  constexpr std::uint32_t kHere = 1;
  std::vector<std::string> here;
  // A member is offered if they are online, have been in the guild long enough for the war, aren't
  // in this team yet and aren't blocked by the player.
  for (const auto& member : LegionDataMod::Ins().LegionMeberList)
    if (member.online == kHere && LegionWarManger::IsLongEnough(member) && !Team->Member(member.RoleID) &&
        !FriendDataManager::Ins().IsBlocked(member.RoleID))
      here.push_back(member.RoleID);
  return here;
}

TeamRecord& LegionWarTeamUILogic::Team() const { return MatchDatas::Ins().mTeamInfodata; }
// Compares addresses, not contents: the room is current while the player's own team room is the
// very one of the war's mode.
bool LegionWarTeamUILogic::IsOutdated() const { return OwnTeamRoom() != &TeamRoomOf(LegionWarManger::kMode); }

// Not every server checks it.
void LegionWarTeamUILogic::Fight() {
  // The captain counts as ready whatever their IsReady says. One other member with IsReady 0 is
  // enough to stop the start and show the reason.
  const auto ready = [](const auto& member) { return member.IsCaptain == 1 || member.IsReady == 1; };
  if (!std::ranges::all_of(Team()->Members, ready)) return UIHelper::ShowToast({WhyNotYet()});
  TeamRoom::Fight();
}

// The war begins or ends while the team gathers.
void LegionWarTeamUILogic::EverySecond() {
  if (LegionWarManger::Ins().IsOpenActivity() != mOpen) ReloadDatas();
}
// Remembered with each drawing, so that EverySecond reloads on a change and not every second.
void LegionWarTeamUILogic::ShowMore(const ClassLimits&) { mOpen = LegionWarManger::Ins().IsOpenActivity(); }
std::string LegionWarTeamUILogic::WhyClosed(const StdTeamMode&) const {
  // An empty text means that nothing keeps the mode closed.
  return LegionWarManger::Ins().IsOpenActivity() ? "" : UICommon::TextOfRefusal(eTeam_Closed);
}

Ref<InvitFriendsUILogic> LegionWarTeamUILogic::AddInviter() {
  return AddSubUI<LegionWarInvitFriendsUILogic>("InvitFriend");
}

ChatLink::Fields LegionWarTeamUILogic::InviteLink(std::uint32_t token) const {
  return {"JTYQ", std::to_string(token), GlobalDatas::Datas().Uid};
}
void LegionWarTeamUILogic::Announce(const std::string& line) const {
  DepotStageEvent::SendArmyChatMsgToServer(line, WorldChatMsgType::LegionTeamInvite);
}
