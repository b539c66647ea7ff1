#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <cstdint>
#include <optional>

enum class DepotSceneSwitchType : std::int32_t { Default, Lottery };

// The looks of the lobby's hall. A component of its scene: each child of its node contains one look, in the order of
// DepotSceneSwitchType. Screens that need another one switch to it, and back when they close.
class DepotSceneSwitcher final : public engine::Component {
public:
  static constexpr std::string_view kName = "DepotSceneSwitcher";
  static Ref<DepotSceneSwitcher> Instance();  // of the loaded scene; empty when it has none

  engine::Color LotteryLightColor{1, 1, 1, 1};  // of the main light, in all looks but the first
  float LotteryLightIntensity = 0.9f;
  static void Describe(auto& v) {
    v("LotteryLightColor", &DepotSceneSwitcher::LotteryLightColor);
    v("LotteryLightIntensity", &DepotSceneSwitcher::LotteryLightIntensity);
  }

  void SwitchScene(DepotSceneSwitchType switchType);
  void OnAwake() override;

private:
  struct Light {
    engine::Color color;
    float intensity;
  };
  std::optional<Light> mCachedLight;  // of the first look, while another one is shown
};
