#pragma once

#include "battle/hud/HudPanel.h"

#include <vector>

class ArenaFlag;

// The circles on the map that the sides fight for, in the colour of the side that holds them.
class MapFlagsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  struct Item {
    Ref<engine::Node> object, taken;
    Ref<engine::Sprite> ring, share, icon, glow;
    float takenTime = 0;  // s that its taking is still shown
    bool held = false;
    void Show(const ArenaFlag& flag, float seconds);
  };
  Item Make(const ArenaFlag& flag);
  Ref<engine::Node> mTemplate;
  std::vector<Item> mItems;
};
