#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "state/activities/tasks/TaskLog.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

// The guild war, from the server: when it is open, the results of the player's guild, and the player's tasks. Its
// rankings are RankBoards, its teams MatchDatas::mTeamInfodata. Screens redraw whenever it calls `changed`.
struct LegionWarManger : LoginDatas<LegionWarManger> {
  static constexpr std::uint32_t kMode = 11;  // EMatchMode

  std::optional<PROTO_ARMYBATTLE::TSM_ARMYBATTLE_INFO> mArmyBattleTimerInfo;  // empty until the server has sent it
  bool IsOpenActivity() const;
  std::string Countdown() const;                         // "Open for 2h10min"
  bool IsArmyBattleActiveTime(std::string& desc) const;  // false: `desc` is the reason
  // New members can't fight or be invited yet.
  static bool IsLongEnough(const PROTO_ARMY_FRAME::TMember& member);
  static std::int64_t MayFightFrom(const PROTO_ARMY_FRAME::TMember& member);  // Unix time

  using Record = PROTO_ARMY_FRAME::TArmyBattleData;
  // By EArmyBattleData; the past months with the latest first.
  std::map<std::uint32_t, std::vector<Record>> LegionArmyScores;
  TaskLog Tasks;  // of StdTaskArmyBattle; it has its own `changed`

  VoidFunctionCallback changed;

  void Take(const PROTO_ARMYBATTLE::TSM_ARMYBATTLE_INFO& message);
  void Take(const PROTO_ARMY_FRAME::TSM_ARMY_BATTLE_ASK& message);
};

namespace DepotStageEvent {

void RequestLegionArmyHours();  // when it is open
void RequestLegionArmyInfo();   // that, and all records
void RequestLegionArmyTasks();
void RequestLegionArmyTaskReward(std::uint32_t task);  // StdTaskArmyBattle

}  // namespace DepotStageEvent
