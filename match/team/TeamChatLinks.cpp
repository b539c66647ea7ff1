/*
 * Offers the chat link whose click asks the server to join a team.
 */
#include "state/match/MatchRequests.h"
#include "state/social/chat/ChatLink.h"

std::span<const ChatLink> TeamChatLinks() {
  constexpr int kAnyMode = 0;  // the server knows the team's mode
  static constexpr ChatLink kLinks[] = {{"ZDYQ", 3, [](const ChatLink::Click& at) {
                                           // TeamRoom::InviteLink writes the fields: 1 is the
                                           // token, 2 the inviter's id.
                                           DepotStageEvent::SendToServerJoinTeam(at.Text(2), at.Number(1), kAnyMode,
                                                                                 "");
                                         }}};
  return kLinks;
}
