#pragma once

#include "engine/ui/widget.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {

class Renderer;

// Draws the effects at and below its node (particles, lines, trails) among the widgets: at its place in the tree, cut
// and faded by the panels above, and sized in their units. An effect that comes below a canvas without one gets its
// own. Its `depth` orders it among the widgets of the panel, as it does all others.
class UIParticleLayer : public Widget {
public:
  static constexpr std::string_view kName = "UIParticleLayer";
  static constexpr int kBelowAll = -32768, kAboveAll = 32767;  // the panel's other widgets
  static void Describe(auto& v) { DescribeWidget(v); }

  void Fill(Painter& painter) const override;

private:
  void Draw(Painter& painter, const Renderer& effect) const;
};

// Whether widgets draw an effect, so that cameras don't. Gives it a layer when it has none.
bool DrawnAmongWidgets(Node& node);

// A screen effect by its name, outside any scene: the template "Particles/Particles_UI/<name>", or else the one that
// data/ui/effects.txt defines for such names. Null if there is neither.
Ref<Node> MakeEffect(std::string_view name);

// Effects with words have another name in each language.
struct EffectNames {
  std::function<std::string(std::string_view name)> localise;
};

}  // namespace engine
