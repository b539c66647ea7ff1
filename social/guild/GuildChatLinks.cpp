#include "state/match/MatchRequests.h"
#include "state/social/chat/ChatLink.h"
#include "state/social/guild/GuildRequests.h"

// Links that lead into a guild, and into a team of the player's own guild.
std::span<const ChatLink> GuildChatLinks() {
  constexpr int kAnyMode = 0;  // the server knows the team's mode
  static constexpr ChatLink kLinks[] = {
      {.kind = "LegionInvite",
       .fields = 2,
       .follow = [](const ChatLink::Click& at) { DepotStageEvent::SendApplyforLegionToServer(at.Text(1)); },
       .text = "ID_Legion_AddLegion"},
      {"JTYQ", 3, [](const ChatLink::Click& at) {
         DepotStageEvent::SendToServerJoinTeam(at.Text(2), at.Number(1), kAnyMode, "");
       }}};
  return kLinks;
}
