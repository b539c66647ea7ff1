#pragma once

#include "engine/node.h"

// A small ripple wherever the player touches the screen, in the lobby and before it.
class TouchParticle : public engine::Component {
public:
  static constexpr std::string_view kName = "TouchParticle";
  static void CreateTouchParticle();  // with the scene's camera, and as long as that
  static void Clear();                // the last ripple disappears at once, such as before a screenshot

  void OnUpdate() override;
  void OnDestroy() override;

private:
  float mParticleDelay = 2;  // seconds until it is loaded, so that it doesn't delay the scene
  Ref<engine::Node> mTouchParticleObj;
};
