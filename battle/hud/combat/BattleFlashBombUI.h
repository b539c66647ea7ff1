#pragma once

#include "battle/hud/HudPanel.h"

#include <memory>
#include <span>

class BattleEffect;

// Whitens the picture while the vehicle that the camera follows is blinded.
class BattleFlashBombUI : public HudPanel {
public:
  void Bind() override { need("Flash", mFlash); }
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override {
    mVehicle = vehicle;
    mWhite = 0;
  }

protected:
  virtual std::span<const int> Effects() const;  // of StdBattleEffect

private:
  Ref<VehicleBase> mVehicle;
  Ref<engine::Sprite> mFlash;
  std::shared_ptr<const BattleEffect> mCause;
  bool mBegins = false;  // even the shortest one makes everything white
  float mWhite = 0;
};

// The same for dust, through which shapes can be guessed.
class BattleFlashBombExUI final : public BattleFlashBombUI {
  std::span<const int> Effects() const override;
};
