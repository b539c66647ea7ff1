#pragma once

#include "engine/ui/widget.h"

namespace engine {

inline constexpr float kScrollBar = 8;  // units that it takes beside the content

// Shows, inside a scroll view, which part of the content can be seen. It fades when nothing moves.
class ScrollBar : public Widget {
public:
  static constexpr std::string_view kName = "ScrollBar";
  static void Describe(auto& v) { DescribeWidget(v); }
  void OnUpdate() override;
  void Fill(Painter& painter) const override;

private:
  float rested_ = 0;  // seconds
};

}  // namespace engine
