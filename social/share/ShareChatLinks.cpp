/*
 * Tells the chat how to follow a shared vehicle's link: field 1 is the owner's uid, field 2 the
 * vehicle's id.
 */
#include "state/social/chat/ChatLink.h"
#include "state/social/share/ShareRequests.h"

std::span<const ChatLink> ShareChatLinks() {
  static constexpr ChatLink kLinks[] = {
      {.kind = "ShareVehicle",
       .fields = 3,
       .follow =
           [](const ChatLink::Click& at) { DepotStageEvent::SendToServerViewShareVehicle(at.Text(1), at.Number(2)); },
       .intro = "ID_Share_Look",
       .colored = true}};  // by the vehicle's rank
  return kLinks;
}
