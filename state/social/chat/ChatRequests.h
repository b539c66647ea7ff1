#pragma once

#include "state/social/chat/ChatMsgDataManager.h"

#include <string>
#include <string_view>

struct CommonReportParam;

// Lines come back to their sender as the server passes them on. Bad words are masked, but not in what the game writes.
namespace DepotStageEvent {

void SendWorldChatMsgToServer(std::string_view text, WorldChatMsgType type = WorldChatMsgType::Normal);
void SendRegionChatMsgToServer(std::string_view text);  // to the players of their country
void SendPrivateChatMsgToServer(const std::string& role, std::string_view text);
void SendTeamChatMsgToServer(std::string_view text, bool toAll = false);  // in a room: to both sides, or to the own one
void SendGmChatMsgToServer(const std::string& text);                      // a cheat
void SendReportMsgToServer(const CommonReportParam& complaint);           // about a line

}  // namespace DepotStageEvent
