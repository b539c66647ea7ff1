#pragma once

#include "base/Callback.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <cstdint>
#include <string>
#include <vector>

enum class ReportType : std::int32_t { E_Normal, E_Chat, E_BattleResult };

// One player's complaint about another, from the screen where they met them to the server: about a chat message, or
// about a battle.
struct CommonReportParam {
  ReportType Type = ReportType::E_Normal;
  std::string ToRoleID;
  std::string Remark;  // in the player's own words

  // About a chat message.
  std::string ToRoleName, ChatContent;
  std::uint32_t VIP = 0, Level = 0;  // of the author

  // About a battle.
  std::vector<std::uint32_t> Reason;                      // ids of StdReport
  std::vector<PROTO_ARENA_LOGIC::TStat> BattlePropParam;  // what the other one did there

  VoidFunctionCallback SendClilckCallBack;  // once the server has it
};

struct ComplaintEvents : RunDatas<ComplaintEvents> {
  VoidFunctionCallback accepted;
};
