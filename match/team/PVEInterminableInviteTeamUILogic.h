#pragma once

#include "match/team/TeamRoom.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "widgets/teams/TeamModuleManager.h"

// The room of a team for the endless mode.
class PVEInterminableInviteTeamUILogic final : public TeamRoom {
  TeamRecord& Team() const override { return TeamModuleManager::Ins().team; }
  void Announce(const std::string& line) const override {  // also to the player's guild
    TeamRoom::Announce(line);
    if (LegionDataMod::Ins().Exist()) DepotStageEvent::SendArmyChatMsgToServer(line, WorldChatMsgType::TeamInvite);
  }
};
