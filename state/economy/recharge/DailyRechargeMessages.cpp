/*
 * Connects the server's messages about daily gifts to their handlers: the gifts go to the manager,
 * a refusal is shown to the player.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/recharge/DailyRechargeGiftDataManager.h"

using namespace PROTO_RECHARGEEVERYDAY;

namespace {
void ReceiveDailyGiftData(const TSM_CHARGEINFO& message) { DailyRechargeGiftDataManager::Ins().ReceiveGift(message); }
void ReceiveDailyGiftError(const TSM_RECHARGEEVERYDAY_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }
}  // namespace

std::span<const StageMessage> DailyRechargeMessages() {
  constexpr auto kGifts = PROTO_CMD_TYPE::CMD_TYPE_RECHARGEEVERYDAY;
  // Static, because the returned span only points to the table and is used after this function has
  // ended.
  static constexpr StageMessage kMessages[] = {
      {kGifts, SM_CHARGEINFO, HandledBy<ReceiveDailyGiftData>},
      {kGifts, SM_RECHARGEEVERYDAY_ERROR, HandledBy<ReceiveDailyGiftError>},
  };
  return kMessages;
}
