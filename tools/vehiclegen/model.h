#pragma once

#include "tools/modelling/shapes.h"

#include <string>
#include <vector>

// A vehicle or a weapon as its source tells, at one level of detail.
namespace vehiclegen {

using engine::Vec3;

struct Part {
  std::string name, parent;  // no parent: the model's root
  Vec3 at, turn;
  std::shared_ptr<engine::Mesh> mesh;  // shared by wheels of one kind
  std::string meshName, material;      // no material: for queries only
  engine::Mat4 ToRoot(const std::vector<Part>& all) const;
};

struct Model {
  std::vector<Part> parts;
};

// The lines of data/vehicles/…: shapes (tools/modelling/shapes.h), and
//
//   node vehicle_head in=vehicle_body at=0,1.4,0     # shapes that follow belong to it; without `in`, to the root
//   point gun_p in=vehicle_head at=0,0.3,1           # an empty node
//   stencil road                                     # shapes that follow are for wheels: x points outwards
//   wheels road x=1.4 at= 2,0.4 1.2,0.4              # on both sides at z,y; named wheel_l_01 …
//   tracks color x=1.4 width=0.5 thick=0.07 around= 2.6,0.7,0.3 -2.4,0.7,0.3   # circles: z,y,radius
//   mark decal_l in=vehicle_body at=… turn=… size=1,1   # where a picture is stuck on
Model ReadModel(const std::vector<modelling::SourceLine>& lines, int level);

}  // namespace vehiclegen
