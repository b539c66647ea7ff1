#pragma once

#include "battle/hud/HudPanel.h"

#include <array>

class BattleEffect;

// The buffs on the vehicle that the player drives or watches, with their names and remaining time. Touching one
// explains it.
class BattleBufferUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override { mVehicle = vehicle; }

private:
  struct Slot {
    Ref<engine::Node> object;
    Ref<engine::Sprite> icon;
    Ref<engine::Label> name, time, count;
    std::weak_ptr<const BattleEffect> buff;  // that it shows
  };
  void Fill(Slot& slot, const std::shared_ptr<const BattleEffect>& buff);
  void ShowTip(const Slot* slot);
  void Place();

  Ref<VehicleBase> mVehicle;
  std::array<Slot, 6> mSlots;
  std::weak_ptr<const BattleEffect> mExplained;  // while the player touches its icon
  Ref<engine::Label> mTip;
  Ref<engine::UIAnchor> mBuffers;
};
