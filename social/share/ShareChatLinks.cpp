#include "state/social/chat/ChatLink.h"
#include "state/social/share/ShareRequests.h"

std::span<const ChatLink> ShareChatLinks() {
  static constexpr ChatLink kLinks[] = {{"ShareVehicle", 3, [](const ChatLink::Click& at) {
                                           DepotStageEvent::SendToServerViewShareVehicle(at.Text(1), at.Number(2));
                                         }}};
  return kLinks;
}
