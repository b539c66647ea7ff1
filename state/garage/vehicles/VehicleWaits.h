#pragma once

#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/AVehicle.h"

// Whether the vehicle's page has a reward to claim, or its promotion is due: for the red dots that lead there.
inline bool VehicleWaits(const AVehicle& vehicle) {
  return VehicleRDPromotionDataManager::Ins().ShowPromoteRed(vehicle) ||
         (vehicle.IsOwn() && VehicleStudyModuleManager::Ins().HasTaskReward(std::uint32_t(vehicle.Id())));
}
