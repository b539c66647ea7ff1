#pragma once

#include "tools/modelling/shapes.h"

#include <map>
#include <string>
#include <vector>

// A vehicle or a weapon from its file, at one level of detail.
namespace vehiclegen {

using engine::Vec3;

struct Part {
  std::string name, parent;  // no parent: the model's root
  Vec3 at, turn;
  std::shared_ptr<engine::Mesh> mesh;  // shared by wheels of one kind
  std::string meshName, material;      // no material: for queries only
  bool hidden = false;                 // until the game shows it
  engine::Mat4 ToRoot(const std::vector<Part>& all) const;
};

struct Model {
  std::vector<Part> parts;
  struct Gun {  // that it has at first
    std::string weapon, node;
    float raised = 0;  // in pictures, degrees
  };
  std::vector<Gun> guns;
  const Part* Find(std::string_view name) const;
};

void SetMark(Part& part, engine::Vec2 size);  // makes it a sheet that a picture is stuck on

// Things that many vehicles have: data/vehicles/parts, by their names; and the vehicles and weapons themselves.
using PartsLibrary = std::map<std::string, std::vector<modelling::SourceLine>, std::less<>>;

// Later versions of a weapon are at the end of its file, and become separate models, such as kestrel_gun_3. A weapon
// that is `like` another one has its versions in its own colours. Adds their names to those of the weapons.
void AddVersions(PartsLibrary& library, std::vector<std::string>& weapons);

// The lines of data/vehicles/…: shapes (tools/modelling/shapes.h), and
//
//   paint 7C8A62                                     # the colours hull, light and dark; parts/colors.txt has the
//   others node vehicle_head in=vehicle_body at=0,1.4,0     # shapes that follow belong to it; without `in`, to the
//   root node canopy in=vehicle_body material=glass       # mirrors the sky like bulwark hull E4E8E6 # all of another
//   one, with other colours; more may follow on vehicle_head                                  # shapes that follow
//   belong to that node, which stands above use hatch at=0.3,0.5,0 turn=0,90,0               # a thing of
//   parts/hatch.txt; scale=1.5, copies, mirror gun kestrel_gun in=vehicle_head at=0,0.3,1       # where the first
//   weapon is mounted: node gun_p, or the second word;
//                                                    # raised=30: in pictures it points upwards
//   point aim in=vehicle_head at=0,0.3,1             # an empty node
//   tracks belt x=1.3 width=0.5 wheels=6 radius=0.36 from=2 to=-2 ends=2.6,-2.6 height=0.76 sprocket=0.27
//                                                    # wheels on the ground from z to z, one at each end above them
//   wheels tyre x=1 radius=0.5 width=0.36 at= 1.7 -1.5   # on both sides, at z; z,height for those off the ground
//   rotor main in=vehicle_body at=0,3,0 radius=5 blades=4
//   mark decal_l in=vehicle_body at=… turn=… size=1,1    # where a picture is stuck on
//
//   version 3 longer=1.1                             # NAME_3: all of this weapon, its barrel so much longer; what
//   follows comes on top version 5 hull 8C4A3C                            # the same in other colours, as with `like`
//   muzzle brake scale=0.1                           # a thing of parts/brake.txt at the end of each barrel
//
// Wheels of another look are a `stencil road`, with the shapes that follow: x points outwards, and radius and width
// count as 1 unless the lines that use it name them. A belt can also go `around= 2.6,0.7,0.3 …`: circles z,y,radius.
Model ReadModel(const std::vector<modelling::SourceLine>& lines, const PartsLibrary& library, int level);

}  // namespace vehiclegen
