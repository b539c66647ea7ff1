#pragma once

#include "tools/vehiclegen/model.h"

namespace modelling {
class Output;
}

// Icons of vehicles, drawn in software.
namespace vehiclegen {

// A model with its mounted guns, as a list of coloured triangles.
class Portrait {
public:
  Portrait(const Model& vehicle, const std::map<std::string, Model>& weapons);

  // Writes the icon, and the side view that shows the hit points in battles: dark, light, and as an outline.
  void WriteIcons(const std::string& name, const modelling::Output& out) const;
  void WriteIcon(const std::string& name, const modelling::Output& out) const;  // only the icon

  void WriteFace(const std::string& picture, const modelling::Output& out) const;  // the face of a person

private:
  friend void WriteSheet(const std::map<std::string, Portrait>& vehicles, const modelling::Output& out);
  struct Corner {
    Vec3 position;
    engine::Color color;
  };
  struct View;
  struct Drawing;
  void Add(const Model& model, const engine::Mat4& place);
  Drawing Draw(const View& view) const;
  engine::Texture Seen(Vec3 angles) const;

  std::vector<Corner> corners_;  // three per triangle
};

// A sheet of all vehicles in grey, as small as they look from 60 m, from the side and from behind. It shows whether
// players can tell them apart in battles.
void WriteSheet(const std::map<std::string, Portrait>& vehicles, const modelling::Output& out);

}  // namespace vehiclegen
