/*
 * Replaces the blueprints and class skills of a setup with the player's own, whichever vehicle it
 * is for.
 */
#include "state/garage/blueprints/BluePrintDataManager.h"
#include "state/garage/vehicles/VehicleFittings.h"

void BluePrintFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<BluePrints::Print>() = BluePrintDataManager::Ins().BluePrintData;
  setup.All<BluePrints::ClassSkill>() = BluePrintDataManager::Ins().BluePrintSkillData;
}
