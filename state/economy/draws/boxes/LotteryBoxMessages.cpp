// Server messages about the supply boxes.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/boxes/LotteryServerData.h"

using namespace PROTO_LOTTERY;

// Handlers that raise an event change LotteryServerData first, so that listeners read the new
// state.
std::span<const StageMessage> LotteryBoxMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_LOTTERY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_LOTTERY, SM_LOTTERY_RESULT,
       [](const TSM_LOTTERY_RESULT& all) {
         LotteryServerData::Ins().Take(all);
         LotteryEvents::Ins().OnList();
       }},
      {CMD_TYPE_LOTTERY, SM_LOTTERY_ITEM_UPDATE,
       [](const TSM_LOTTERY_ITEM_UPDATE& update) {
         // The stored item gets its missing fields from the old one, while OnItem passes on the
         // message as it came. Listeners that need complete values have to read them from
         // LotteryServerData.
         LotteryServerData::Ins().UpdateLotteryItem(*update.item);
         LotteryEvents::Ins().OnItem(update);
       }},
      {CMD_TYPE_LOTTERY, SM_LOTTERY_LOG_ADD,
       [](const TSM_LOTTERY_LOG_ADD& added) {
         for (const TLotteryLog& log : added.log_list) LotteryServerData::Ins().AddLotteryLog(log);
         LotteryEvents::Ins().OnLogs();
       }},
      {CMD_TYPE_LOTTERY, SM_OPEN_RESULT, [](const MessageObject&) {}},  // the update before it contains everything
      {CMD_TYPE_LOTTERY, SM_LOTTERY_STATUS,
       [](const TSM_LOTTERY_STATUS& message) { LotteryServerData::Ins().IsShowUrgencyRedPoint = message.status == 1; }},
      {CMD_TYPE_LOTTERY, SM_LOTTERY_OPEN_STATUS,
       [](const TSM_LOTTERY_OPEN_STATUS& message) {
         // Only closing raises an event; opening just sets the flag.
         LotteryServerData::Ins().isOpen = message.status != 0;
         if (!message.status) LotteryEvents::Ins().OnClosed();
       }},
      {CMD_TYPE_LOTTERY, SM_ERROR,
       [](const TSM_ERROR& refused) {
         // A refusal ends the wait for an answer. If the pool stayed marked, UpdateLotteryItem
         // would take its next update for the answer to an opened box.
         LotteryServerData::Ins().opening = 0;
         Services::Ins().ShowRefusal(refused.error);
       }},
  };
  return kMessages;
}
