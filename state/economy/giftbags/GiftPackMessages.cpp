/*
 * Passes the server's gift pack messages on to GiftPackManager and shows refusals to the player.
 * The handlers notify nobody themselves, since AddData and AddExtendData already do.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/GiftPackManager.h"

using namespace PROTO_GIFT_PACK;

namespace {
void ReceiveGiftPacks(const TSM_GIFT_PACK_INFO& message) { GiftPackManager::Ins().AddData(message); }
void ReceiveGiftPackBonuses(const TSM_EXTEND_GIFT_PACK_INFO& message) { GiftPackManager::Ins().AddExtendData(message); }
void ReceiveGiftPackError(const TSM_SEND_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }
}  // namespace

std::span<const StageMessage> GiftPackMessages() {
  constexpr auto kPacks = PROTO_CMD_TYPE::CMD_TYPE_GIFT_PACK;
  // Has to be static, as the span returned below doesn't own the entries.
  static constexpr StageMessage kMessages[] = {
      {kPacks, SM_GIFT_PACK_INFO, HandledBy<ReceiveGiftPacks>},
      {kPacks, SM_EXTEND_GIFT_PACK_INFO, HandledBy<ReceiveGiftPackBonuses>},
      {kPacks, SM_SEND_ERROR, HandledBy<ReceiveGiftPackError>},
  };
  return kMessages;
}
