/*
 * Hands exchange infos and results to RaiseDataManager, while a refusal arrives under another
 * command type and goes to Services, leaving the stored state alone.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_RAISEMONEY.h"
#include "state/activities/supply/RaiseDataManager.h"

using namespace PROTO_EXCHANGE;

std::span<const StageMessage> RaiseMessages() {
  // Static, because the returned span still points into this array after the function has
  // returned.
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_EXCHANGE, SM_GOLD_EXCHANGE_INFO,
       [](const TSM_GOLD_EXCHANGE_INFO& info) { RaiseDataManager::Ins().ReciveRaiseInfo(info); }},
      {PROTO_CMD_TYPE::CMD_TYPE_EXCHANGE, SM_GOLD_EXCHANGE_RESULT,
       [](const TSM_GOLD_EXCHANGE_RESULT& result) { RaiseDataManager::Ins().ReciveRaiseResultInfo(result); }},
      {PROTO_CMD_TYPE::CMD_TYPE_RAISEMONEY, PROTO_RAISEMONEY::SM_RAISEMONEY_ERROR,
       [](const PROTO_RAISEMONEY::TSM_RAISEMONEY_ERROR& refused) { Services::Ins().ShowRefusal(refused.Error); }},
  };
  return kMessages;
}
