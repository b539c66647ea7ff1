#pragma once

#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"

// The player's choices between ways of control. The tutorial explains the first one of each.
namespace ControlChoices {
inline bool Buttons() { return StageSubsystem::IsGuideStage() || GameSetting::AutoManualControl(); }
inline bool ScopeOnRight() { return StageSubsystem::IsGuideStage() || GameSetting::RightCameraKickoff(); }
}  // namespace ControlChoices
