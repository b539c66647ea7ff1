#pragma once

#include "protocol/PROTO_TEAM.h"
#include "state/social/people/OtherRoles.h"
#include "ui/Screen.h"
#include "widgets/people/SetSigns.h"

class TeamRecord;

void AskToExpel(const std::string& role);  // asks for confirmation

// One place in a team's room: a member with their vehicle, or a button to invite a player.
class OtherPlayerItem : public Cell<const PROTO_TEAM::stTeamMember*> {
public:
  using Cell<const PROTO_TEAM::stTeamMember*>::Cell;
  void LoadUI() override;
  void ReloadDatas(const PROTO_TEAM::stTeamMember* member) override;  // null: the place is free

  VoidFunctionCallback OnInvite;
  TFunctionCallback<const OtherPlayerItem&> OnTap;  // on a member
  const std::string& MemberID() const { return mMemberID; }
  const TeamRecord* Team = nullptr;  // whose place it is
  void UpdatePlayerinfo(const OtherRoleInfo& who);

private:
  void ShowVehicle(const PROTO_TEAM::stTeamMember& member, bool own);
  void ShowState(const PROTO_TEAM::stTeamMember& member);
  static std::uint32_t LevelOf(const std::string& role);
  std::string Experience(const PROTO_TEAM::stTeamMember& member, const OtherRoleInfo& who) const;

  std::string mMemberID;
  SetSigns mSets;
};
