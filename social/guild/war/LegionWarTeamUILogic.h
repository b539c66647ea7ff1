#pragma once

#include "match/team/TeamRoom.h"
#include "widgets/people/InvitFriendsUILogic.h"

// Members of the player's guild who are online and can be invited to fight for it.
class LegionWarInvitFriendsUILogic final : public InvitFriendsUILogic {
  Roles Friends() const override { return {}; }
  Roles GuildMembers() const override;  // friends, too
};

// The room of a team for the guild war.
class LegionWarTeamUILogic final : public TeamRoom {
public:
  bool IsOutdated() const override;  // also if the team fights for something else
  void EverySecond() override;

private:
  TeamRecord& Team() const override;
  void Fight() override;
  void ShowMore(const ClassLimits&) override;
  std::uint32_t OrderOf(const PROTO_TEAM::stTeamMember& member) const override { return member.UMemberID; }
  std::string WhyClosed(const StdTeamMode&) const override;
  Ref<InvitFriendsUILogic> AddInviter() override;
  ChatLink::Fields InviteLink(std::uint32_t token) const override;
  void Announce(const std::string& line) const override;

  bool mOpen = false;  // whether the war was open when the room was drawn
};
