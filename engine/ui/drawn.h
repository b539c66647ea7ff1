#pragma once

#include "engine/ui/widget.h"

#include <vector>

namespace engine {

// A radar chart: a filled shape whose corners are as far out as their values. The first one is at the top, the others
// follow clockwise.
class UIGraphics : public Picture {
public:
  static constexpr std::string_view kName = "UIGraphics";
  std::vector<float> PointValues;  // 1: as far as the widget reaches. Too few restart, none are all 1
  static void Describe(auto& v) {
    Picture::Describe(v);
    v("PointValues", &UIGraphics::PointValues);
    v("PointNum", &UIGraphics::mPointNum);
  }
  int PointNum() const { return mPointNum; }
  void SetPointNum(int count) { mPointNum = count < 3 ? 3 : count; }
  float GetPointValue(int index) const;

  Vec2 NaturalSize() const override { return size; }
  void Fill(Painter& painter) const override;

private:
  int mPointNum = 5;
};

// A picture on cloth that hangs from its upper edge and waves.
class UIFlagWave : public Picture {
public:
  static constexpr std::string_view kName = "UIFlagWave";
  int FragmentX = 5, FragmentY = 25;  // pieces across and down
  float WaveFactor = -0.15f;          // the share of its height that hangs still
  float WaveSpeed = 2.5f;
  bool mirrored = true;  // seen from behind, as flags on the lobby's wall are
  static void Describe(auto& v) {
    Picture::Describe(v);
    v("FragmentX", &UIFlagWave::FragmentX);
    v("FragmentY", &UIFlagWave::FragmentY);
    v("WaveFactor", &UIFlagWave::WaveFactor);
    v("WaveSpeed", &UIFlagWave::WaveSpeed);
    v("mirrored", &UIFlagWave::mirrored);
  }
  void OnStart() override;
  void Fill(Painter& painter) const override;

private:
  float mRandom = 0;  // so that two flags side by side differ
};

}  // namespace engine
