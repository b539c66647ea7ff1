#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SELECT_PACKET.h"

#include <cstdint>
#include <vector>

struct StdSelectGift;
struct StdSelectGiftAward;

// Gifts that the player combines, one item of each group, during their event.
struct GiftOfChoiceDatas : LoginDatas<GiftOfChoiceDatas> {
  using Packet = PROTO_SELECT_PACKET::TPacketData;

  std::vector<Packet> PacketList;
  VoidFunctionCallback changed;

  const Packet* GetPacket(std::int32_t gift) const;            // null: it isn't offered
  bool IsCanBuy(const StdSelectGift& gift) const;              // not too often yet
  std::vector<const StdSelectGift*> GiftOfChoiceInfo() const;  // those that are offered, to buy first
  bool IsOpen() const { return !PacketList.empty(); }

  using Group = std::vector<const StdSelectGiftAward*>;
  static std::vector<Group> GetGiftAwardGroups(std::int32_t gift);
};
