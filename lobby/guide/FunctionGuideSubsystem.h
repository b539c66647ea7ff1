#pragma once

#include "core/app/ISubsystem.h"

#include <cstdint>

struct StdFunctionGuideStep;

// Leads new players through the lobby, step by step. A step is a row of StdFunctionGuideStep; a screen enters it
// (UIBase::SetFunctionGuide).
class FunctionGuideSubsystem final : public ISubsystem {
public:
  static constexpr std::uint32_t kEnd = 201502;  // the last step

  static bool IsFunctionGuideFinish();
  static const StdFunctionGuideStep* GetFunctionGuideStep(std::uint32_t stepId);
  static bool CanUseCompoentCheck(const StdFunctionGuideStep* step);  // it can be told what the step points at
  static bool IsShowSkip(std::uint32_t stepId);
  static float FpsFactor();  // for delays: longer on slow devices

  // A step that waits until what it points at is on the screen.
  void SetFunctionGuide(int guideId);

private:
  struct GuideData {
    int GuideId = 0, SelfComponentId = 0;
    bool IsSubUI = false;
  } mCurGuideData;
};
