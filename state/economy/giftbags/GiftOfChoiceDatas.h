#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SELECT_PACKET.h"

#include <cstdint>
#include <vector>

struct StdSelectGift;
struct StdSelectGiftAward;

// Gifts that the player puts together during an event, with one item of each group.
struct GiftOfChoiceDatas : LoginDatas<GiftOfChoiceDatas> {
  using Packet = PROTO_SELECT_PACKET::TPacketData;

  std::vector<Packet> PacketList;
  VoidFunctionCallback changed;

  const Packet* GetPacket(std::int32_t gift) const;  // null if the gift isn't on offer
  bool IsCanBuy(const StdSelectGift& gift) const;    // the purchase limit isn't reached
  // gifts on offer; the ones that can still be bought come first
  std::vector<const StdSelectGift*> GiftOfChoiceInfo() const;
  bool IsOpen() const { return !PacketList.empty(); }

  using Group = std::vector<const StdSelectGiftAward*>;
  static std::vector<Group> GetGiftAwardGroups(std::int32_t gift);
};
