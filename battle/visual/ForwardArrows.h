#pragma once

#include "battle/visual/GroundLine.h"

#include <array>

class VehicleBase;

// Arrows on the ground before a new player's vehicle: where it will drive with what the player steers now.
class ForwardArrows {
public:
  void Update(const VehicleBase& vehicle, float seconds);

private:
  struct Arrow : GroundLine {
    Arrow();
  };
  void Hide();
  std::array<Arrow, 5> mArrows;
  float mBend = 0;  // degrees to the right
};
