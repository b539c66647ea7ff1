#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/funds/GrowFundDataManager.h"

#include <algorithm>

using namespace PROTO_FUND;

namespace {

void ReceiveFundList(const TSM_FUND_LIST& told) {
  GrowFundDataManager::Ins().FundList.assign(told.FundList.begin(), told.FundList.end());
  GrowFundDataManager::Ins().changed();
}
void ReceiveFundUpdate(const TSM_FUND_UPDATE& told) { GrowFundDataManager::Ins().Receive(*told.FundList); }
void ReceiveFundTasks(const TSM_TASK_LIST& told) { GrowFundDataManager::Ins().tasks.Replace(told.tasklist); }
void ReceiveFundTask(const TSM_TASK_UPDATE& told) { GrowFundDataManager::Ins().tasks.Update(*told.task); }
void ReceiveFundBuyers(const TSM_TFUND_BUYNUM& told) {
  auto& funds = GrowFundDataManager::Ins().FundList;
  const auto fund = std::ranges::find(funds, told.fundID, &TFundInfo::fundID);
  if (fund == funds.end()) return;
  fund->TotalNum = told.buyNumFalse;
  GrowFundDataManager::Ins().changed();
}
void ReceiveFundError(const TSM_FUND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> FundMessages() {
  constexpr auto kFunds = PROTO_CMD_TYPE::CMD_TYPE_FUND;
  static constexpr StageMessage kMessages[] = {
      {kFunds, SM_FUND_LIST, Told<ReceiveFundList>},      {kFunds, SM_FUND_UPDATE, Told<ReceiveFundUpdate>},
      {kFunds, SM_TASK_LIST, Told<ReceiveFundTasks>},     {kFunds, SM_TASK_UPDATE, Told<ReceiveFundTask>},
      {kFunds, SM_TFUND_BUYNUM, Told<ReceiveFundBuyers>}, {kFunds, SM_FUND_ERROR, Told<ReceiveFundError>},
  };
  return kMessages;
}
