#include "match/custom_room/FreedomRoomPaswordUILogic.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/Refusals.h"
#include "state/match/MatchRequests.h"
#include "state/social/chat/ChatLink.h"
#include "tables/enums.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

// The link invites to a custom room. A fourth field says that the room has a password.
std::span<const ChatLink> RoomChatLinks() {
  static constexpr ChatLink kLinks[] = {{"FRYQ", 3, [](const ChatLink::Click& at) {
                                           const RoomDoor door{.invitRoleid = at.Text(2), .token = at.Number(1)};
                                           if (!DepotStageEvent::MayJoinTeam(int(EMatchMode::EMatchModeCustom))) return;
                                           const TeamRoomKind* own = OwnTeamRoom();
                                           if (own && own->team().IsTeam())  // the password wouldn't help
                                             return UIHelper::ShowToast({UICommon::TextOfRefusal(eTeam_InTeam)});
                                           if (at.fields.size() > 3)
                                             UISubsystem::PushUIPlugin<FreedomRoomPaswordUILogic>(nullptr, door);
                                           else
                                             EnterRoom(door, "");
                                         }}};
  return kLinks;
}
