#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/status/ArenaDeadInfoUI.h"
#include "io/input/BattleCover.h"

#include <optional>

// Shown while the player's vehicle is destroyed: the seconds until it respawns, the button to respawn at once, and the
// attacker.
class BattleReliveInfo final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void ActiveReliveInfo(bool active, const Ref<VehicleBase>& vehicle);
  void OnClickRelive(Ref<engine::Node>);

  Ref<engine::Node> reliveInfo_, reliveButton_;
  Ref<engine::Label> reliveTime_, reliveDesc_;
  ArenaDeadInfoUI deadInfo_;
  std::optional<BattleCover> cover_;
  bool reliveVisible_ = false;
  float deadTime_ = 0;  // s
  int cachedReliveTime_ = -1;
};
