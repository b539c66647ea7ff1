/*
 * Tests whether a place lies in a strike's area. AreaOf sets shape and half sizes from the tables,
 * Lay must then set middle and direction, and Holds measures along and across that direction.
 */
#include "rules/battle/StrikeArea.h"

#include "tables/enums.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <cmath>

void StrikeArea::Lay(float atX, float atZ, float fromX, float fromZ) {
  x = atX;
  z = atZ;
  const float dx = atX - fromX, dz = atZ - fromZ, length = std::sqrt(dx * dx + dz * dz);
  // Aiming at one's own place gives no direction, so +z is used instead of dividing by zero.
  wayX = length > 0 ? dx / length : 0;
  wayZ = length > 0 ? dz / length : 1;
}

bool StrikeArea::Holds(float atX, float atZ, float margin) const {
  const float dx = atX - x, dz = atZ - z;
  // Scaled so that the edge is at 1: 0.8 both ways is inside a box, but outside an ellipse, as
  // 0.64 + 0.64 = 1.28.
  const float a = (dx * wayX + dz * wayZ) / (along + margin), b = (dx * wayZ - dz * wayX) / (across + margin);
  return box ? std::abs(a) < 1 && std::abs(b) < 1 : a * a + b * b < 1;
}

// Boxes have their length in the caller's direction of view, ellipses their breadth.
StrikeArea AreaOf(const StdScience& row) {
  const auto* skill = GetMetaData<StdSkill>(row.skillid);
  const bool box = skill && EBattleSkillType(skill->type) == EBattleSkillType::ST_AirForceBoxEffectSkill;
  const auto breadth = float(row.bombbreadth / 2), length = float(row.bomblength / 2);
  return {.box = box, .along = box ? length : breadth, .across = box ? breadth : length};
}
