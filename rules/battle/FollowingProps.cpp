/*
 * Appends properties to a list, each computed as a rounded share of one that is already there.
 */
#include "rules/battle/FollowingProps.h"

#include "rules/battle/BattleProps.h"

#include <cmath>

namespace {

struct Following {
  std::uint32_t id, of;
  float share;
};
// `of` must be a property that the list brings along: those added here aren't followed in turn.
constexpr Following kFollowing[] = {
    {VehicleProp::SpeedInTurns, VehicleProp::Speed, 0.6f},
    {VehicleProp::SpeedInManualTurns, VehicleProp::Speed, 0.6f},
    {VehicleProp::BrakingInTurns, VehicleProp::Braking, 0.3f},
    {VehicleProp::BrakingInManualTurns, VehicleProp::Braking, 0.3f},
    {VehicleProp::AirSight, VehicleProp::Sight, 1},
    {VehicleProp::Detection, VehicleProp::Sight, 1.5f},
    {VehicleProp::AirDetection, VehicleProp::Sight, 1.5f},
    {VehicleProp::AirCamouflage, VehicleProp::Camouflage, 1},
    {VehicleProp::AirPiercing, VehicleProp::Piercing, 1},
};

}  // namespace

void AddFollowingProps(std::vector<PROTO_ARENA_LOGIC::TProp>& props) {
  // Goes over a copy, since push_back may move the elements of `props` during the loop. A Speed of
  // 10000 adds a SpeedInTurns of 6000. If the list already has a value for it, that one stays in
  // front, where FindProp finds it first.
  for (const PROTO_ARENA_LOGIC::TProp& prop : std::vector(props))
    for (const Following& one : kFollowing)
      if (one.of == prop.prop_id)
        props.push_back(
            {.prop_id = one.id, .prop_value = std::int32_t(std::lround(float(prop.prop_value) * one.share))});
}
