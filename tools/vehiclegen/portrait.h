#pragma once

#include "tools/vehiclegen/model.h"

namespace modelling {
class Output;
}

// Pictures of vehicles, drawn without a display.
namespace vehiclegen {

// A model with its guns on it, as one cloud of coloured triangles.
class Portrait {
public:
  Portrait(const Model& vehicle, const std::map<std::string, Model>& weapons);

  // The icon of its item, and the side view that fills up with its hit points: dark, light, and as a drawing.
  void WriteIcons(const std::string& name, const modelling::Output& out) const;
  void WriteIcon(const std::string& name, const modelling::Output& out) const;  // the first of them alone

  void WriteFace(const std::string& picture, const modelling::Output& out) const;  // of a person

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

  std::vector<Corner> corners_;  // three a triangle
};

// All vehicles in grey, as small as they look from 60 m, from the side and from behind. Those that can't be
// distinguished there can't be distinguished in a battle either.
void WriteSheet(const std::map<std::string, Portrait>& vehicles, const modelling::Output& out);

}  // namespace vehiclegen
