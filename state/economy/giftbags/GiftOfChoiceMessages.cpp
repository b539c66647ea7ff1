/*
 * Keeps the purchase records of GiftOfChoiceDatas up to date, with the gift's ID as the key. Both
 * a list and a single update are merged into the existing records, and only an empty list clears
 * them.
 */
#include "base/MergeBy.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/GiftOfChoiceDatas.h"
#include "state/economy/store/StoreEvents.h"

namespace {

namespace packet = PROTO_SELECT_PACKET;

void ReceivePacketList(const packet::TSM_PACKET_LIST& message) {
  if (message.packet_list.empty()) GiftOfChoiceDatas::Ins().PacketList.clear();  // their event has ended
  for (const packet::TPacketData& one : message.packet_list)
    MergeBy(GiftOfChoiceDatas::Ins().PacketList, one, &packet::TPacketData::id);
  GiftOfChoiceDatas::Ins().changed();
  // A list can change which gifts are on offer, so the store's listeners are told as well. A
  // single update notifies only the listeners of the gifts.
  StoreEvents::Ins().changed();
}

void ReceivePacketUpdate(const packet::TSM_PACKET_UPDATE& message) {
  MergeBy(GiftOfChoiceDatas::Ins().PacketList, *message.packet, &packet::TPacketData::id);
  GiftOfChoiceDatas::Ins().changed();
}

void ReceivePacketError(const packet::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> GiftOfChoiceMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SELECT_PACKET;
  // Static, because the caller gets a span that refers to this array.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SELECT_PACKET, packet::SM_PACKET_LIST, HandledBy<ReceivePacketList>},
      {CMD_TYPE_SELECT_PACKET, packet::SM_PACKET_UPDATE, HandledBy<ReceivePacketUpdate>},
      {CMD_TYPE_SELECT_PACKET, packet::SM_ERROR, HandledBy<ReceivePacketError>},
  };
  return kMessages;
}
