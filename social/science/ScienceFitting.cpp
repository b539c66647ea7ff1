/*
 * Copies the skills and research data held for the vehicle's type into the setup; both lists are
 * assigned, so whatever they held before is replaced.
 */
#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"
#include "social/science/SkillDatas.h"
#include "social/science/SkillPageManager.h"

// What was learned for vehicles of its kind.
void ScienceFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  const int type = int(vehicle.VehicleType());
  setup.All<PROTO_SCIENCE::TSCIENCE>() =
      SkillDatas::Ins().SkillsOn(SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(type));
  setup.All<PROTO_SCIENCE::TRESEARCH>() = SkillDatas::Ins().GetSkillResearchDatas(type);
}
