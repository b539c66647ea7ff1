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
  std::string meshName, material;      // without material: only a collider
  bool hidden = false;                 // hidden until the game shows it
  engine::Mat4 ToRoot(const std::vector<Part>& all) const;
};

struct Model {
  std::vector<Part> parts;
  struct Gun {  // initial weapons
    std::string weapon, node;
    float raised = 0;  // elevation in icons, degrees
  };
  std::vector<Gun> guns;
  const Part* Find(std::string_view name) const;
};

void SetMark(Part& part, engine::Vec2 size);  // makes the part a sheet for a mark

// Parts for many vehicles, from data/vehicles/parts, by name; also all vehicles and weapons themselves.
using PartsLibrary = std::map<std::string, std::vector<modelling::SourceLine>, std::less<>>;

// Later versions of a weapon are defined at the end of its file, and become separate models, such as kestrel_gun_3. A
// weapon that is `like` another one also gets that one's versions, in its own colours. Adds the names of the versions
// to `weapons`.
void AddVersions(PartsLibrary& library, std::vector<std::string>& weapons);

// The lines of data/vehicles/…: shapes (tools/modelling/shapes.h), and
//
//   paint 7C8A62                                     # the colours hull, light and dark; more: parts/colors.txt
//   node vehicle_head in=vehicle_body at=0,1.4,0     # for the shapes that follow; without `in`, below the root
//   node canopy in=vehicle_body material=glass       # reflects the sky; `sheer` is cloth that light shines through
//   like bulwark hull E4E8E6                         # a copy of another one in other colours; more lines may follow
//   on vehicle_head                                  # the shapes that follow belong to this node, defined above
//   use hatch at=0.3,0.5,0 turn=0,90,0               # the part parts/hatch.txt; scale=1.5, copies, mirror
//   gun kestrel_gun in=vehicle_head at=0,0.3,1       # mounts the first weapon: at node gun_p, or the second word;
//                                                    # raised=30: in icons it points upwards
//   point aim in=vehicle_head at=0,0.3,1             # an empty node
//   tracks belt x=1.3 width=0.5 wheels=6 radius=0.36 from=2 to=-2 ends=2.6,-2.6 height=0.76 sprocket=0.27
//                                                    # wheels on the ground from z to z, one at each end above them
//   wheels tyre x=1 radius=0.5 width=0.36 at= 1.7 -1.5   # on both sides, at z; z,height for those above the ground
//   rotor main in=vehicle_body at=0,3,0 radius=5 blades=4
//   mark decal_l in=vehicle_body at=… turn=… size=1,1    # the position of a mark
//
//   version 3 longer=1.1                             # NAME_3: this weapon with a longer barrel; more lines may follow
//   version 5 hull 8C4A3C                            # the same in other colours, as with `like`
//   muzzle brake scale=0.1                           # the part parts/brake.txt at the end of each barrel
//
// Other wheels are a `stencil road`, with the shapes that follow: x points outwards, and radius and width are 1 unless
// the lines that use it specify them. A belt can also run `around= 2.6,0.7,0.3 …`: circles z,y,radius.
Model ReadModel(const std::vector<modelling::SourceLine>& lines, const PartsLibrary& library, int level);

}  // namespace vehiclegen
