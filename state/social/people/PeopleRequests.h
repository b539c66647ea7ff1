#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_FRIEND.h"

#include <cstdint>
#include <string>
#include <vector>

struct CommonReportParam;

// The purpose of a search, which the answer contains, and its method.
enum class FindPlayerSource : std::uint32_t { Friend, Chat };
enum class FindPlayerType : std::uint32_t { Exact, Vague };

// What the lobby does for the lists of players.
struct PeopleEvents : RunDatas<PeopleEvents> {
  Callback<void(const std::string& friendRole, const PROTO_FRIEND::TFightInfo& fight)> watch;  // their battle
};

// Requests to the lobby server about other players. They never block: answers come as messages (PeopleMessages.cpp).
namespace DepotStageEvent {

void SendFindRoleNamePlayersToServer(const std::string& name, FindPlayerSource source, FindPlayerType type);
// After a change of the player's own name, flag, rank, title or guild, so that their chat lines and shared pictures
// follow.
void RenewOwnSummary();

// ---- friends
// Shows a message instead if they are friends already, or one has blocked the other.
void SendToServerAddFriend(const std::string& role);
void SendToServerRemoveFriend(const std::string& role);
void SendToServerAgreeAddFriend(const std::string& role);
void SendToServerRefuseAddFriend(const std::string& role);
void SendToServerGetRecommendFriend(int num);
void SendToServerMoveToBlackList(const std::string& role);
void SendToServerRemoveFromBlackList(const std::string& role);
void SendToServerSendFriend(const std::vector<std::string>& roles);     // gives them fuel
void SendToServerReceiveFriend(const std::vector<std::string>& roles);  // takes the gifts of these friends

// A complaint about a player's behaviour in a battle.
void BattleResultReport(const CommonReportParam& complaint);

}  // namespace DepotStageEvent
