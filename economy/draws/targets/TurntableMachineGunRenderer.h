#pragma once

#include "base/Tracked.h"
#include "engine/node.h"
#include "engine/ui/widget.h"

// A machine gun on its tripod, seen from behind. Its own camera renders into a picture of the screen.
class TurntableMachineGunRenderer : public Tracked {
public:
  TurntableMachineGunRenderer() = default;
  TurntableMachineGunRenderer(const TurntableMachineGunRenderer&) = delete;
  TurntableMachineGunRenderer& operator=(const TurntableMachineGunRenderer&) = delete;
  ~TurntableMachineGunRenderer() override { Hide(); }

  void Show(const Ref<engine::Picture>& picture);
  void Hide();
  void Aim(engine::Vec2 way);  // vector from the gun to the aim, in units of the screen
  void PlayGunAnimation(bool fires);

private:
  Ref<engine::Node> Part(std::string_view name) const;
  Ref<engine::Node> mRoot;
};
