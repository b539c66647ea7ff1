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

  Ref<engine::Node> mReliveInfo, mReliveButton;
  Ref<engine::Label> mReliveTime, mReliveDesc;
  ArenaDeadInfoUI mDeadInfo;
  std::optional<BattleCover> mCover;
  bool bReliveVisible = false;
  float mDeadTime = 0;  // s
  int mCachedReliveTime = -1;
};
