/*
 * Handles two exchange messages that need no change of state here: a synthesis result is accepted
 * without any action, and a refusal is shown to the player.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_EXCHANGE.h"

std::span<const StageMessage> ExchangeMessages() {
  using namespace PROTO_EXCHANGE;
  using PROTO_CMD_TYPE::CMD_TYPE_EXCHANGE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_EXCHANGE, SM_SYNTHESIS, [](const MessageObject&) {}},  // the bag's own messages contain the new items
      {CMD_TYPE_EXCHANGE, SM_SEND_ERROR,
       [](const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
