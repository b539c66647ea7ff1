#pragma once

#include "engine/physics/query.h"

// How deep a vehicle's box is inside something.
struct PenBoxInfo {
  engine::Vec3 Normal;  // the way out, of length 1
  float PenDis = -1;    // how far
  Ref<engine::Collider> Col;
  engine::Vec3 RealVdist;  // how far the step had come by then
  engine::Vec3 Point;      // the corner that touches; zero when none does
  int GameTurn = -1;       // when it was found
};
