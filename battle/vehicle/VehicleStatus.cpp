#include "battle/vehicle/VehicleStatus.h"

#include "battle/lockstep/LockStepManager.h"
#include "tables/rows_science.h"
#include "tables/store.h"

void VehicleStatus::SetHelicopterHigh(std::size_t skill, bool on) {
  static constexpr std::int64_t kSciences[] = {25001, 62135, 80066, 80067};
  constexpr float SKILLED_HELICOPTERHEIGHT = 5;
  if (high_[skill] == on) return;
  m_HelicopterHeightSkillOffset = HelicopterHeightSkillOffset();
  highSince_ = LockStepManager::Instance().GameTurn();
  high_[skill] = on;
  const auto* row = GetMetaData<StdScience>(kSciences[skill]);
  const float height = row && row->aircraft_height ? float(row->aircraft_height) : SKILLED_HELICOPTERHEIGHT;
  m_MaxHelicopterHigh = high_.none() ? 0 : m_MaxHelicopterHigh + (on ? height : -height);
}

// In each game frame, the offset approaches its target by this share of the difference.
float VehicleStatus::HelicopterHeightSkillOffset() const {
  constexpr float kShare = 0.03f;
  constexpr int kThere = 400;  // game frames; then the target counts as reached
  if (m_HelicopterHeightSkillOffset == m_MaxHelicopterHigh) return m_MaxHelicopterHigh;
  const int frames = LockStepManager::Instance().GameTurn() - highSince_;
  if (frames >= kThere) return m_MaxHelicopterHigh;
  float left = m_MaxHelicopterHigh - m_HelicopterHeightSkillOffset;
  for (int i = 0; i < frames; ++i) left *= 1 - kShare;
  return m_MaxHelicopterHigh - left;
}

void VehicleStatus::ResetFlag() {
  bCanMove = CanRotate = CanFire = CanFireRotate = true;
  Repairing = false;
}
