// Server messages about the player's career: its seasons, and the tasks of the career pass.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/career/CareerManager.h"
#include "state/activities/pass/BattlePassManager.h"

using namespace PROTO_CAREER;

namespace {

// This is the log that CareerManager::BeginLogin clears, so after a login the list below is merged
// into an empty one.
TaskLog& CareerTasks() { return BattlePassManager::Of(PassKind::Career).Tasks.tasks; }

// AddCareerData copes with a full list as well as a single changed season, so both arrive through
// this one handler.
void ReceiveCareer(const TSM_CAREER& message) { CareerManager::Ins().AddCareerData(message); }
void ReceiveCareerTaskList(const TSM_CAREER_TASK_LIST& message) { CareerTasks().Merge(message.TaskList); }
void ReceiveCareerTaskUpdate(const TSM_CAREER_TASK_UPDATE& message) { CareerTasks().Update(*message.Task); }

}  // namespace

std::span<const StageMessage> CareerMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_CAREER;
  // The handlers are template arguments or lambdas without captures, so the whole table can be a
  // constant. It must be static, since the returned span refers to it.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_CAREER, SM_CAREER, HandledBy<ReceiveCareer>},
      {CMD_TYPE_CAREER, SM_CAREER_TASK_LIST, HandledBy<ReceiveCareerTaskList>},
      {CMD_TYPE_CAREER, SM_CAREER_TASK_UPDATE, HandledBy<ReceiveCareerTaskUpdate>},
      {CMD_TYPE_CAREER, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
