#include "crew/commanders/StrategyDatas.h"
#include "garage/vehicles/VehicleFittings.h"

// What was agreed on, whatever they drive.
void StrategyFitting(const AVehicle&, VehicleSetup& setup) {
  const StrategyDatas& strategy = StrategyDatas::Ins();
  setup.All<StrategyDatas::Learned>() = strategy.SkillsOn(strategy.CurSelectStrategyPage_Index);
}
