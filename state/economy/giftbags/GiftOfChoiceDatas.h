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

  std::vector<Packet> PacketList;  // also of events that are over
  void BeginLogin() { PacketList.clear(); }
  VoidFunctionCallback changed;

  bool IsOffered(const StdSelectGift& gift) const;
  const Packet* GetPacket(std::int32_t gift) const;  // null if the server has sent none for this gift, or it has ended
  bool IsCanBuy(const StdSelectGift& gift) const;    // the purchase limit isn't reached
  // gifts on offer; the ones that can still be bought come first
  std::vector<const StdSelectGift*> GiftOfChoiceInfo() const;
  std::uint32_t Event() const;  // the running event that sells them; 0: none
  bool IsOpen() const { return Event() != 0; }

  using Group = std::vector<const StdSelectGiftAward*>;
  static std::vector<Group> GetGiftAwardGroups(std::int32_t gift);
};
