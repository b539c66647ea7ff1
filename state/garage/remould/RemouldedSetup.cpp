/*
 * Predicts the setup after a conversion. It starts from the new vehicle raised to its highest
 * rank, then carries over equipment, advance parts and ability levels from the present setup.
 * Neither vehicle is changed; `becomes` must have a table row, which gives the rank.
 */
#include "state/garage/remould/RemouldedSetup.h"

#include "rules/garage/AdvanceParts.h"
#include "rules/garage/Refit.h"
#include "rules/garage/VehicleAbilities.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleProperties.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

VehicleSetup RemouldedSetup(const AVehicle& vehicle, const AVehicle& becomes) {
  using PROTO_VEHICLE::stEquip, PROTO_VEHICLE::stRemouldSkill;
  const VehicleSetup now = vehicle.Setup();
  const int rank = becomes.VehicleData()->rank_max;
  VehicleSetup next = VehiclePropertyManager::Raised(becomes, rank);
  const std::vector<stEquip> refitted = Refitted(now.All<stEquip>(), next.vehicle, rank);
  // A slot without a refitted match keeps what Raised gave it. Refitted equipment for a slot that
  // `next` lacks is left out.
  for (stEquip& first : next.All<stEquip>())
    if (const auto own = std::ranges::find(refitted, first.EquipSlotStdID, &stEquip::EquipSlotStdID);
        own != refitted.end())
      first = *own;
  const auto parts = now.All<AdvanceParts::Part>();
  next.All<AdvanceParts::Part>().assign(parts.begin(), parts.end());
  auto& abilities = next.All<stRemouldSkill>();
  abilities.clear();
  for (const ProtoVehicleSkill& one : VehicleAbilities::Of(next.vehicle)) {
    const auto had = now.All<stRemouldSkill>();
    const auto same = std::ranges::find(had, std::uint32_t(one.SkillID), &stRemouldSkill::SkillID);
    // If ability 5 is at level 3 now and the new vehicle has 5 and 8, they get levels 3 and 1.
    abilities.push_back({.VehicleStdID = next.vehicle,
                         .SkillID = std::uint32_t(one.SkillID),
                         .SkillLV = same == had.end() ? 1 : same->SkillLV});
  }
  return next;
}
