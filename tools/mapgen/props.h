#pragma once

#include "tools/mapgen/map.h"

#include <filesystem>
#include <map>
#include <memory>

namespace mapgen {

// A man-made object, from data/maps/props/NAME.txt: shapes (tools/modelling/shapes.h), and
//
//   layer cover                                # cover, breakable, wood, concrete, jump, bridge, none: see props.cpp
//   collider size=4,2,1 at=0,1,0 [turn=…]      # boxes that block vehicles and shells; layer=… if it differs
//
// A copy in other colours begins with `like NAME`, and only lists its own colours. At night, shapes of the colours
// `lamp` and `glass` shine, but not all windows.
struct Prop {
  std::string path;  // path of its template
  std::shared_ptr<engine::Mesh> mesh;
  int layer = 0;
  bool numbered = false;  // the server decides when it breaks, and identifies it by a number
  float radius = 0;       // radius of the ground that it needs
  Vec2 half;              // half of its width and length on the overview map
  bool lamp = false;      // lights the ground around it
};

// Properties of a map that change the look of its props.
struct Surroundings {
  bool snow = false, night = false;
};

class Props {
public:
  Props(std::filesystem::path folder, const modelling::Output& out) : folder_(std::move(folder)), out_(out) {}
  const Prop& Get(const std::string& name, const modelling::SourceLine& where, Surroundings in = {});

private:
  Prop Make(const std::string& name, const std::string& path, Surroundings in);
  std::vector<modelling::SourceLine> Read(const std::string& name) const;
  std::filesystem::path folder_;
  const modelling::Output& out_;
  std::map<std::string, Prop> known_;
};

}  // namespace mapgen
