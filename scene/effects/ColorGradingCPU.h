#pragma once

#include "engine/assets/asset.h"
#include "engine/math/types.h"

#include <memory>

// Grades colours as a picture's post-processing does, on the processor: it fills a lookup table, a strip of squares
// with one entry for each colour.
// Nothing in the game uses this.
struct ColorGradingCPU {
  engine::Vec4 Lut2D_Params;  // squares, half a texel across and up, and what stretches the rest to 1
  engine::Vec3 ColorFilter{1, 1, 1};
  engine::Vec3 HueSatCon{0, 1, 1};  // shift of the hue (0 to 1), factor of the saturation, contrast
  float Brightness = 1;
  engine::Vec3 Lift, InvGamma{1, 1, 1}, Gain{1, 1, 1};
  // Hue by hue, saturation by hue, by saturation and by luminance: red to alpha of the row at a quarter of its height.
  // 0.5 changes nothing.
  std::shared_ptr<const engine::Texture> Curves;

  engine::Vec3 ColorGradeLDR(engine::Vec3 colorLinear) const;
  void ColorGradingFragLDRFromScratch(engine::Texture& TargetLut) const;
  void ColorGradingFragLDR(engine::Texture& TargetLut, const engine::Texture& UserLut) const;
};
