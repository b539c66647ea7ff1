#include "state/crew/commanders/StrategyDatas.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The skills of the selected strategy page apply to all vehicles.
void StrategyFitting(const AVehicle&, VehicleSetup& setup) {
  const StrategyDatas& strategy = StrategyDatas::Ins();
  setup.All<StrategyDatas::Learned>() = strategy.SkillsOn(strategy.CurSelectStrategyPage_Index);
}
