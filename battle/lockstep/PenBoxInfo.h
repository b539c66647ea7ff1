#pragma once

#include "engine/physics/query.h"

// How deep a vehicle's box is inside something.
struct PenBoxInfo {
  engine::Vec3 Normal;  // direction out of the obstacle, of length 1
  float PenDis = -1;    // depth
  Ref<engine::Collider> Col;
  engine::Vec3 RealVdist;  // the movement up to this contact
  engine::Vec3 Point;      // the corner that touches; zero when none does
  int GameTurn = -1;       // when it was found
};
