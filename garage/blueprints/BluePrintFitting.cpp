/*
 * Replaces the blueprints and class skills in a setup with the manager's, whichever vehicle it is.
 */
#include "garage/blueprints/BluePrintDataManager.h"
#include "garage/vehicles/VehicleFittings.h"

void BluePrintFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<BluePrints::Print>() = BluePrintDataManager::Ins().BluePrintData;
  setup.All<BluePrints::ClassSkill>() = BluePrintDataManager::Ins().BluePrintSkillData;
}
