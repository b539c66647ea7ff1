/*
 * Tells whether the tutorial blocks a control; outside guide stages nothing is blocked, whatever
 * the flags still hold.
 */
#include "battle/vehicle/aiming/DrivingGuide.h"

#include "core/stage/StageSubsystem.h"

bool DrivingGuide::Forbids(bool DrivingGuide::* what) { return StageSubsystem::IsGuideStage() && Ins().*what; }
bool DrivingGuide::ForbidsSkill(int slot) {
  const auto& closed = Ins().IsForbidSkill;
  return StageSubsystem::IsGuideStage() && slot < int(closed.size()) && closed[std::size_t(slot)];
}
