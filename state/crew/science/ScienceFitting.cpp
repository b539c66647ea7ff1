/*
 * Gives a vehicle the skills on the page in use for its class and the research for that class,
 * replacing what the setup held of both.
 */
#include "state/crew/science/SkillDatas.h"
#include "state/crew/science/SkillPageManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The skills and the research for the vehicle's class.
void ScienceFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  const int type = int(vehicle.VehicleType());
  setup.All<PROTO_SCIENCE::TSCIENCE>() =
      SkillDatas::Ins().SkillsOn(SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(type));
  setup.All<PROTO_SCIENCE::TRESEARCH>() = SkillDatas::Ins().GetSkillResearchDatas(type);
}
