#pragma once

#include "match/team/TeamModuleManager.h"
#include "match/team/TeamRoom.h"

// The room of a team for the endless mode.
class PVEInterminableInviteTeamUILogic final : public TeamRoom {
  TeamRecord& Team() const override { return TeamModuleManager::Ins().team; }
};
