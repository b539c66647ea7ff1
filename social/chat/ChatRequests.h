#pragma once

#include <string_view>

// Lines come back to their sender as the server passes them on.
namespace DepotStageEvent {

void SendTeamChatMsgToServer(std::string_view text);  // without bad words

}  // namespace DepotStageEvent
