#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

namespace engine {

// The sun: shines along its node's +z. Only the first enabled one is used; without any, the scene's surroundings define
// the light's direction.
class DirectionalLight : public Component {
public:
  static constexpr std::string_view kName = "DirectionalLight";
  Color color{1.0f, 0.95f, 0.85f, 1};
  float intensity = 1;
  bool shadows = true;
  float shadowStrength = 0.6f;  // 1: black
  static void Describe(auto& v) {
    v("color", &DirectionalLight::color);
    v("intensity", &DirectionalLight::intensity);
    v("shadows", &DirectionalLight::shadows);
    v("shadowStrength", &DirectionalLight::shadowStrength);
  }
  void OnEnable() override;
  void OnDisable() override;
};

// Muzzle flashes, lamps: no shadows, and only the four that matter most light a frame.
class PointLightSource : public Component {
public:
  static constexpr std::string_view kName = "PointLight";
  Color color;
  float intensity = 1, range = 10;  // metres
  static void Describe(auto& v) {
    v("color", &PointLightSource::color);
    v("intensity", &PointLightSource::intensity);
    v("range", &PointLightSource::range);
  }
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
