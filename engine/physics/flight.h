#pragma once

#include "engine/physics/query.h"

namespace engine {

// Like Linecast; if that finds nothing, also from `to` to `from`, so that surfaces are hit from behind, too. The normal
// points against the line.
bool LinecastBothWays(Vec3 from, Vec3 to, LayerMask mask, RayHit& hit);

// The straight path of a shell over many frames. Most layers have nothing near it for a while: they are queried once
// for a longer stretch, and again when something has moved there.
//
//   Linecast(from, to, flight.Near(from, to, mask), &hit)
class StraightFlight {
public:
  LayerMask Near(Vec3 from, Vec3 to, LayerMask mask);  // those of `mask` that could have something between the two

private:
  Vec3 from_, way_;
  float length_ = -1;  // metres that are known; none yet
  LayerMask mask_ = 0, near_ = 0;
  std::uint64_t asked_ = 0;  // when, as the world counts its changes
};

}  // namespace engine
