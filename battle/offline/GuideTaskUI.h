#pragma once

#include "battle/hud/HudPanel.h"
#include "ui/Effects.h"

#include <array>
#include <optional>
#include <string>

class ScreenFollower;

// What the player of the tutorial shall do now: a sentence with its keys, a mark on the button for it, and where to go or
// to look. What fingers don't need, such as keys, they don't see.
class GuideTaskUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

  void ShowTask(const char* text, std::initializer_list<const char*> keys, std::string_view button);  // null: nothing
  void ShowPlace(std::optional<engine::Vec3> place);
  void ShowOnMap(const Ref<VehicleBase>& vehicle);  // empty: no longer
  void ShowMissile(bool comes);

private:
  void Mark(std::string_view button, const Ref<engine::Node>& key);

  Ref<engine::Node> mTask, mPlace, mMissile, mSwipe, mOnMap;
  Ref<ScreenFollower> mFollower;
  std::array<Ref<engine::Node>, 3> mKeys;  // two letters, and a wider one for a word
  std::unique_ptr<UIParticleAnimator> mMark, mMapMark;
  std::string mShown;  // the task, so that the same one isn't shown anew
};
