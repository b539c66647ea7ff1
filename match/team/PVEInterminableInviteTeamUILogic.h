#pragma once

#include "match/team/TeamRoom.h"

// The room of a team for the endless mode. Its captain chooses whether the world or their guild reads the invitation.
class PVEInterminableInviteTeamUILogic final : public TeamRoom {
public:
  void LoadResource() override;

private:
  TeamRecord& Team() const override;
  void ShowMore(const ClassLimits&) override;
  void Announce(const std::string& line) const override;
  void OnChannel();

  bool mToGuild = false;
};
