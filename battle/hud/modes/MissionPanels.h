#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/HpBar.h"

#include <map>

// The progress of a battle against the computer, and the state of the player's teammates.
class MissionProgressUI final : public HudPanel {
public:
  static constexpr ModeSet kModes{EBattleMode::EBattleModePVEEscort, EBattleMode::EBattleModePVEDefendAthena,
                                  EBattleMode::EBattleModeInfinite};
  void Bind() override;
  void Update(float seconds) override;

private:
  struct PveMipPlayerItem {
    Ref<engine::Node> row;
    HpBar hp;
    Ref<VehicleBase> vehicle = {};  // whose kind and name it shows
  };
  void UpdateTeam(float seconds);

  Ref<engine::Node> mTeam, mPlayerItem;
  std::map<int, PveMipPlayerItem> mListMipPI;  // by vehicle
};

// The route of a convoy on the map, and its progress.
class MissionWayUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  std::vector<Ref<engine::Sprite>> mWay;  // from one point to the next
  Ref<engine::Sprite> mReached;           // from the last point that the convoy has passed to itself
};
