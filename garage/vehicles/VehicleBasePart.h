#pragma once

#include <cstdint>

class AVehicle;
struct StdFightparts;

// One of the four parts of a vehicle that the player improves by themselves: frame, engine, steering, optics.
struct VehicleBasePart {
  const StdFightparts* ProtoBasePart = nullptr;  // none: the vehicle lacks this part
  int CurPartRank = 0;                           // 0: the player hasn't got it

  bool CanRise(const AVehicle& vehicle) const;           // its next rank is due, whatever that costs
  bool PartLevIsUpgrade(const AVehicle& vehicle) const;  // it can be upgraded now, and the player can pay for it
  // Its next rank takes some of this item, and their bag holds too few.
  bool CurPartIsneedItem(const AVehicle& vehicle, std::uint32_t itemId) const;
};
