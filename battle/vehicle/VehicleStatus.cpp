#include "battle/vehicle/VehicleStatus.h"

#include "engine/math/types.h"
#include "tables/rows_science.h"
#include "tables/store.h"

void VehicleStatus::SetHelicopterHigh(std::size_t skill, bool on) {
  static constexpr std::int64_t kSciences[] = {25001, 62135, 80066, 80067};
  constexpr float SKILLED_HELICOPTERHEIGHT = 5;
  if (high_[skill] == on) return;
  high_[skill] = on;
  const auto* row = GetMetaData<StdScience>(kSciences[skill]);
  const float height = row ? float(row->aircraft_height) : SKILLED_HELICOPTERHEIGHT;
  m_MaxHelicopterHigh = high_.none() ? 0 : m_MaxHelicopterHigh + (on ? height : -height);
}

float VehicleStatus::HelicopterHeightSkillOffset() {
  return m_HelicopterHeightSkillOffset = engine::Lerp(m_HelicopterHeightSkillOffset, m_MaxHelicopterHigh, 0.01f);
}

void VehicleStatus::ResetFlag() {
  bCanMove = CanRotate = CanFire = CanFireRotate = true;
  Repairing = false;
}
