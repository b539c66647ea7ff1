#include "base/Number.h"
#include "resources/looks/Quality.h"
#include "state/social/chat/ChatLink.h"
#include "state/social/share/ShareRequests.h"

// The server adds the vehicle's rank, which colours its name.
static std::string_view RankColor(const ChatLink::Fields& fields) {
  return fields.size() > 3 ? UICommonUtil::Quality16ColorByLegionLog(ReadNumber<int>(fields[3]).value_or(0))
                           : ChatLink::kGold;
}

std::span<const ChatLink> ShareChatLinks() {
  static constexpr ChatLink kLinks[] = {
      {"ShareVehicle", 3,
       [](const ChatLink::Click& at) { DepotStageEvent::SendToServerViewShareVehicle(at.Text(1), at.Number(2)); },
       RankColor}};
  return kLinks;
}
