#pragma once

#include "engine/node.h"
#include "ui/binding.h"

#include <vector>

class VehicleBase;

// The buffs on a vehicle, as small icons: the sprites below one node, which is hidden while there are none.
class BuffIcons {
public:
  BuffIcons() = default;
  explicit BuffIcons(Ref<engine::Node> row);
  void Show(VehicleBase& vehicle);

private:
  Ref<engine::Node> mRow;
  std::vector<Ref<engine::Sprite>> mIcons;
};
