#pragma once

#include <cstdint>

class AVehicle;
struct StdFightparts;

// One of the four parts of a vehicle that are upgraded separately: frame, engine, steering, optics.
struct VehicleBasePart {
  const StdFightparts* ProtoBasePart = nullptr;  // null: the vehicle doesn't have this part
  int CurPartRank = 0;                           // 0: the player doesn't have the part yet

  bool CanRise(const AVehicle& vehicle) const;           // the next rank is unlocked, regardless of the price
  bool PartLevIsUpgrade(const AVehicle& vehicle) const;  // it can be upgraded now, and the player can pay for it
  // The next rank needs more of this item than the player has.
  bool CurPartIsneedItem(const AVehicle& vehicle, std::uint32_t itemId) const;
};
