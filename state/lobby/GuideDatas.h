#pragma once

#include "core/state/LoginDatas.h"

#include <cstdint>

// The player's progress in the function guide.
struct GuideDatas : LoginDatas<GuideDatas> {
  static constexpr std::uint32_t kEnd = 201502;  // the last step
  static bool IsFinished() { return Ins().ServerSyncGuideStep == kEnd; }

  std::uint32_t ServerSyncGuideStep = 0;  // last entered or received; 0: not started
};
