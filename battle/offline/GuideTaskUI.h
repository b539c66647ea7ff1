#pragma once

#include "battle/hud/BattleActions.h"
#include "battle/hud/HudPanel.h"
#include "ui/motion/Effects.h"

#include <array>
#include <optional>
#include <vector>

class ScreenFollower;

// The tutorial's current task: a sentence with its keys, a mark on its button, and on the place to drive to or look at.
// Players with touch controls don't see keys.
class GuideTaskUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

  // For keys those of all actions, for touch the button of one. null: nothing
  struct Task {
    const char* text = nullptr;
    std::vector<BattleAction> actions = {};
    BattleAction button = BattleAction::Aim;
    bool operator==(const Task&) const = default;
  };
  void ShowTask(const Task& task);
  void ShowPlace(std::optional<engine::Vec3> place);
  void ShowOnMap(const Ref<VehicleBase>& vehicle);  // empty: no longer
  void ShowMissile(bool comes);

private:
  void ShowHow();
  void Mark(const Ref<engine::Node>& key);

  Ref<engine::Node> mTask, mPlace, mMissile, mSwipe, mOnMap;
  Ref<ScreenFollower> mFollower;
  std::array<Ref<engine::Node>, 3> mKeys;  // two letters, and a wider one for a word
  std::unique_ptr<UIParticleAnimator> mMark, mMapMark;
  Task mShown;  // so that the same one isn't shown again
};
