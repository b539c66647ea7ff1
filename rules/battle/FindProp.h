#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <algorithm>
#include <optional>
#include <span>

// The value of a VehicleProp or WeaponProp; nothing if the vehicle or weapon doesn't have it.
inline std::optional<std::int32_t> FindProp(std::span<const PROTO_ARENA_LOGIC::TProp> props, std::uint32_t prop) {
  const auto found = std::ranges::find(props, prop, &PROTO_ARENA_LOGIC::TProp::prop_id);
  return found == props.end() ? std::nullopt : std::optional(found->prop_value);
}
