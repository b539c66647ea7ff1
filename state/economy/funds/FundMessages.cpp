/*
 * Brings the server's fund messages into GrowFundDataManager. The list and the buyer counts are
 * written here directly, while a single fund goes through Receive and tasks go to the task log.
 * Listeners of `changed` hear about the list and the buyer counts, but a single fund is announced
 * through `onFundUpdate`.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/funds/GrowFundDataManager.h"

#include <algorithm>
#include <ranges>

using namespace PROTO_FUND;

namespace {

void ReceiveFundList(const TSM_FUND_LIST& message) {
  // Replaces all records, so GetFundInfo returns null for a fund that the new list lacks.
  GrowFundDataManager::Ins().FundList.assign(message.FundList.begin(), message.FundList.end());
  GrowFundDataManager::Ins().changed();
}
void ReceiveFundUpdate(const TSM_FUND_UPDATE& message) { GrowFundDataManager::Ins().Receive(*message.FundList); }
// A fund's task has one condition, that of its row. Servers may give it any number.
TTask WithoutConditionNumber(TTask task) {
  // Only the first progress entry is kept: three become one, and an empty list stays empty.
  if (task.progress.size() > 1) task.progress.resize(1);
  for (stProgress& one : task.progress) one.conditionid = 0;
  return task;
}
void ReceiveFundTasks(const TSM_TASK_LIST& message) {
  // The function takes each task by value, so the message itself stays unchanged.
  GrowFundDataManager::Ins().tasks.Replace(std::views::transform(message.tasklist, WithoutConditionNumber));
}
void ReceiveFundTask(const TSM_TASK_UPDATE& message) {
  GrowFundDataManager::Ins().tasks.Update(WithoutConditionNumber(*message.task));
}
void ReceiveFundBuyers(const TSM_TFUND_BUYNUM& message) {
  auto& funds = GrowFundDataManager::Ins().FundList;
  const auto fund = std::ranges::find(funds, message.fundID, &TFundInfo::fundID);
  // A count for an unknown fund is dropped. Adding a record for it would make GetFundInfo treat
  // the fund as sold.
  if (fund == funds.end()) return;
  fund->TotalNum = message.buyNumFalse;
  GrowFundDataManager::Ins().changed();
}
void ReceiveFundError(const TSM_FUND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> FundMessages() {
  constexpr auto kFunds = PROTO_CMD_TYPE::CMD_TYPE_FUND;
  static constexpr StageMessage kMessages[] = {
      {kFunds, SM_FUND_LIST, HandledBy<ReceiveFundList>},      {kFunds, SM_FUND_UPDATE, HandledBy<ReceiveFundUpdate>},
      {kFunds, SM_TASK_LIST, HandledBy<ReceiveFundTasks>},     {kFunds, SM_TASK_UPDATE, HandledBy<ReceiveFundTask>},
      {kFunds, SM_TFUND_BUYNUM, HandledBy<ReceiveFundBuyers>}, {kFunds, SM_FUND_ERROR, HandledBy<ReceiveFundError>},
  };
  return kMessages;
}
