/*
 * Routes the two server messages of the daily gifts: the gift data goes to
 * DailyRechargeGiftDataManager, and a refusal becomes an error message for the player.
 */
#include "core/stage/IStageEventProcessor.h"
#include "economy/recharge/DailyRechargeGiftDataManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

using namespace PROTO_RECHARGEEVERYDAY;

namespace {
void ReceiveDailyGiftData(const TSM_CHARGEINFO& told) { DailyRechargeGiftDataManager::Ins().ReceiveGift(told); }
void ReceiveDailyGiftError(const TSM_RECHARGEEVERYDAY_ERROR& refused) {
  UIHelper::ShowSvrReceiveErrorMsg(refused.error);
}
}  // namespace

std::span<const StageMessage> DailyRechargeMessages() {
  constexpr auto kGifts = PROTO_CMD_TYPE::CMD_TYPE_RECHARGEEVERYDAY;
  // Static, because the returned span only points at the table and would dangle if it were an
  // ordinary local.
  static constexpr StageMessage kMessages[] = {
      {kGifts, SM_CHARGEINFO, Told<ReceiveDailyGiftData>},
      {kGifts, SM_RECHARGEEVERYDAY_ERROR, Told<ReceiveDailyGiftError>},
  };
  return kMessages;
}
