#pragma once

#include <cstdint>

class AVehicle;
struct StdFightparts;

// One of the four parts of a vehicle that the player improves by themselves: frame, engine, steering, optics.
struct VehicleBasePart {
  const StdFightparts* ProtoBasePart = nullptr;  // none: the vehicle lacks this part
  int CurPartRank = 0;                           // 0: the player hasn't got it

  bool CanRise(const AVehicle& vehicle) const;           // the next rank is unlocked, regardless of the price
  bool PartLevIsUpgrade(const AVehicle& vehicle) const;  // it can be upgraded now, and the player can pay for it
  // The next rank needs more of this item than the player has.
  bool CurPartIsneedItem(const AVehicle& vehicle, std::uint32_t itemId) const;
};
