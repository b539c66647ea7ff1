#include "state/social/guild/war/LegionWarManger.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/constants.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_ARMYBATTLE;
using namespace PROTO_ARMY_FRAME;

// ---- opening times

bool LegionWarManger::IsOpenActivity() const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return mArmyBattleTimerInfo && mArmyBattleTimerInfo->beginTime <= now && now <= mArmyBattleTimerInfo->endTime;
}

std::string LegionWarManger::Countdown() const {
  if (!mArmyBattleTimerInfo) return L("ID_ActivityClosed");  // the calendar has no war
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const auto until = [](const char* text, std::int64_t end) { return Format(L(text), GameUtil::IntervalTimer(end)); };
  if (now < mArmyBattleTimerInfo->beginTime) return until("ID_TimeToStart", mArmyBattleTimerInfo->beginTime);
  return now < mArmyBattleTimerInfo->endTime ? until("ID_TimeToEnd", mArmyBattleTimerInfo->endTime)
                                             : L("ID_ActivityClosed");
}

bool LegionWarManger::IsArmyBattleActiveTime(std::string& desc) const {
  desc = L("ID_ArmyBattle_tip4");
  if (IsOpenActivity()) return true;
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  const auto& hours = mArmyBattleTimerInfo;
  const bool today = hours && hours->showBeginTime <= now && now <= hours->showEndTime;
  if (today && now < hours->beginTime) desc = L("ID_ArmyBattle_tip2");
  if (today && now > hours->endTime) desc = L("ID_ArmyBattle_tip3");
  return false;
}

bool LegionWarManger::IsLongEnough(const TMember& member) {
  return GlobalDatas::Datas().CurServerTime() >= MayFightFrom(member);
}
std::int64_t LegionWarManger::MayFightFrom(const TMember& member) {
  return std::int64_t(member.joinTime) + Constant(OtherRow::GuildWarWait) + 1;
}

// ---- messages of the server

void LegionWarManger::Take(const TSM_ARMYBATTLE_INFO& message) {
  mArmyBattleTimerInfo = message;
  changed();
}
void LegionWarManger::Take(const TSM_ARMY_BATTLE_ASK& message) {
  auto& records = LegionArmyScores[message.DataType];
  records.assign(message.ArmyBattleDataList.begin(), message.ArmyBattleDataList.end());
  std::ranges::stable_sort(records, std::ranges::greater(), &Record::BeginTime);
  changed();
}
// ---- requests

namespace DepotStageEvent {

using PROTO_CMD_TYPE::CMD_TYPE_ARMYBATTLE;

void RequestLegionArmyHours() { NetSubsystem::Send(CMD_TYPE_ARMYBATTLE, CM_ARMYBATTLE_INFO); }
void RequestLegionArmyInfo() {
  for (const auto type : {EArmyBattleData_Week, EArmyBattleData_Month, EArmyBattleData_History})
    NetSubsystem::Send(TCM_ARMY_BATTLE_ASK{.requireType = type});
  RequestLegionArmyHours();
}
void RequestLegionArmyTasks() { NetSubsystem::Send(CMD_TYPE_ARMYBATTLE, CM_ARMYBATTLE_TASK_REQUEST); }
void RequestLegionArmyTaskReward(std::uint32_t task) { NetSubsystem::Send(TCM_ARMYBATTLE_TASK_REWARD{.TaskID = task}); }

}  // namespace DepotStageEvent
