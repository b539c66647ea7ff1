/*
 * Fills a vehicle's setup with the skills of the page in use for its type, and with the type's
 * research, for which no page is asked.
 */
#include "crew/science/SkillDatas.h"
#include "crew/science/SkillPageManager.h"
#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"

// The skills and the research for the vehicle's class.
void ScienceFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  const int type = int(vehicle.VehicleType());
  setup.All<PROTO_SCIENCE::TSCIENCE>() =
      SkillDatas::Ins().SkillsOn(SkillPageManager::Ins().GetCurSelectScienePageIndexByVehicleType(type));
  setup.All<PROTO_SCIENCE::TRESEARCH>() = SkillDatas::Ins().GetSkillResearchDatas(type);
}
