#pragma once

#include "battle/hud/HudPanel.h"

#include <array>
#include <vector>

// Both sides on their way to the number of kills that wins.
class BattleModeKillCount final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  struct Row {
    Ref<engine::Node> cell;  // is copied
    std::vector<Ref<engine::Sprite>> cells;
    void Show(int needed, int kills, engine::Color color);
  };
  Row mTeam, mEnemy;
};
