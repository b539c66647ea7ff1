/*
 * Stores and reads a vehicle's numbers by id, ignoring invalid ids.
 */
#include "battle/vehicle/ActorProperty.h"

#include "engine/math/trig.h"

int ActorProperty::GetActorPropertyI(ActPropDef def) const {
  const float value = GetActorPropertyF(def);
  // Negative values mirror positive ones: 3.9 gives 4, 3.7 gives 3 and -3.9 gives -4.
  return TruncToInt(value > 0 ? value + 0.2f : value - 0.2f);
}

void ActorProperty::SetActorProperty(ActPropDef def, float v) {
  if (!Valid(def)) return;
  values_[std::size_t(def)] = v;
  // The nested call ends there, since the half has no derived value.
  if (def == ActPropDef::MaxMoveSpeed) SetActorProperty(ActPropDef::HalfMaxMoveSpeed, v * 0.5f);
}
