#pragma once

#include "base/Callback.h"
#include "engine/node.h"

#include <string>

namespace engine {

// Writes the label of its node a few letters at a time. Lines break from the start as they will in the end.
class TypewriterEffect : public Component {
public:
  static constexpr std::string_view kName = "TypewriterEffect";
  int FrameRate = 3;         // thirtieths of a second from one step to the next
  int FrameWriterCount = 1;  // letters a step; at least 1
  static void Describe(auto& v) {
    v("FrameRate", &TypewriterEffect::FrameRate);
    v("FrameWriterCount", &TypewriterEffect::FrameWriterCount);
  }
  VoidFunctionCallback OnPlayFinished;

  bool ProcessorParse(std::string text);  // starts writing the text; false without a label
  void ForceFinished();                   // all of it now, for players in a hurry

  void OnUpdate() override;

private:
  bool plays_ = false;
  float wait_ = 0;  // thirtieths of a second
};
using CanvasTypewriterEffect = TypewriterEffect;
using WidgetTypewriterEffect = TypewriterEffect;

}  // namespace engine
