#include "match/custom_room/FreedomRoomPaswordUILogic.h"
#include "state/match/MatchRequests.h"
#include "state/social/chat/ChatLink.h"
#include "tables/enums.h"

// The link invites to a custom room. A fourth field says that the room has a password.
std::span<const ChatLink> RoomChatLinks() {
  static constexpr ChatLink kLinks[] = {{"FRYQ", 3, [](const ChatLink::Click& at) {
                                           const RoomDoor door{.invitRoleid = at.Text(2), .token = at.Number(1)};
                                           if (!DepotStageEvent::MayJoinTeam(int(EMatchMode::EMatchModeCustom))) return;
                                           if (at.fields.size() > 3)
                                             UISubsystem::PushUIPlugin<FreedomRoomPaswordUILogic>(nullptr, door);
                                           else
                                             EnterRoom(door, "");
                                         }}};
  return kLinks;
}
