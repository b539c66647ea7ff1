#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/HpBar.h"

#include <array>

// The vehicle that the player drives or watches: its name, hit points, armour plates, speed and the step of its
// throttle.
class BattlePlayerStateInfoUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  void ShowSilhouette(const std::string& vehicle);
  void UpdateThrottle();
  void UpdateArmor();

  Ref<VehicleBase> mVehicle;
  Ref<engine::Node> mPanel;
  HpBar mHp;
  Ref<engine::Picture> mHpShape;  // the part of the silhouette that hit points fill
  Ref<engine::Label> mVehicleNameText, mSpeedText;
  std::array<Ref<engine::Sprite>, 4> mSteps;  // of the throttle, from the fastest on
  struct Side {
    Ref<engine::Node> group;
    Ref<engine::Sprite> plate;
    Ref<engine::Label> value;
  };
  std::array<Side, 4> mArmor;  // front, left, right, back
  int mCachedSpeed = -1;
};
