#include "battle/vehicle/VehicleStatus.h"

#include "battle/lockstep/LockStepManager.h"
#include "tables/rows_science.h"
#include "tables/store.h"

void VehicleStatus::SetHelicopterHigh(std::size_t skill, bool on) {
  static constexpr std::int64_t kSciences[] = {25001, 62135, 80066, 80067};
  constexpr float SKILLED_HELICOPTERHEIGHT = 5;
  if (high_[skill] == on) return;
  helicopterHeightSkillOffset_ = HelicopterHeightSkillOffset();
  highSince_ = LockStepManager::Instance().GameTurn();
  high_[skill] = on;
  const auto* row = GetMetaData<StdScience>(kSciences[skill]);
  const float height = row && row->aircraft_height ? float(row->aircraft_height) : SKILLED_HELICOPTERHEIGHT;
  maxHelicopterHigh_ = high_.none() ? 0 : maxHelicopterHigh_ + (on ? height : -height);
}

// In each game frame, the offset approaches its target by this share of the difference.
float VehicleStatus::HelicopterHeightSkillOffset() const {
  constexpr float kShare = 0.03f;
  constexpr int kThere = 400;  // game frames; then the target counts as reached
  if (helicopterHeightSkillOffset_ == maxHelicopterHigh_) return maxHelicopterHigh_;
  const int frames = LockStepManager::Instance().GameTurn() - highSince_;
  if (frames >= kThere) return maxHelicopterHigh_;
  float left = maxHelicopterHigh_ - helicopterHeightSkillOffset_;
  for (int i = 0; i < frames; ++i) left *= 1 - kShare;
  return maxHelicopterHigh_ - left;
}

void VehicleStatus::ResetFlag() {
  canMove_ = CanRotate = CanFire = CanFireRotate = true;
  Repairing = false;
}
