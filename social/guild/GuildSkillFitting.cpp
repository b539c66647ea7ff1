#include "garage/vehicles/VehicleFittings.h"
#include "social/guild/LegionSkillDatas.h"

// What his guild has learned, whatever he drives.
void GuildSkillFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<LegionSkillDatas::Skill>() = LegionSkillDatas::Ins().All();
}
