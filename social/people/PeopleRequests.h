#pragma once

#include <string>

struct CommonReportParam;

namespace DepotStageEvent {

// Tells him instead when the two are friends already.
void SendToServerAddFriend(const std::string& role);

// A complaint about what somebody did in a battle.
void BattleResultReport(const CommonReportParam& complaint);

}  // namespace DepotStageEvent
