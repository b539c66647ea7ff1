#include "match/custom_room/FreedomRoomPaswordUILogic.h"
#include "state/match/MatchRequests.h"
#include "state/social/chat/ChatLink.h"
#include "tables/enums.h"
#include "widgets/teams/TeamRooms.h"

// The link invites to a custom room. Its fourth field is empty, or missing, if the room has no password.
std::span<const ChatLink> RoomChatLinks() {
  static constexpr ChatLink kLinks[] = {{"FRYQ", 3, [](const ChatLink::Click& at) {
                                           const RoomDoor door{.invitRoleid = at.Text(2), .token = at.Number(1)};
                                           if (!DepotStageEvent::MayJoinTeam(int(EMatchMode::EMatchModeCustom))) return;
                                           if (at.fields.size() > 3 && !at.Text(3).empty() && !HasTeammates())
                                             UISubsystem::PushUIPlugin<FreedomRoomPaswordUILogic>(nullptr, door);
                                           else  // the server refuses members of another team, with any password
                                             EnterRoom(door, "");
                                         }}};
  return kLinks;
}
