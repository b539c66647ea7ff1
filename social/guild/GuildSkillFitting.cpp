#include "garage/vehicles/VehicleFittings.h"
#include "social/guild/LegionSkillDatas.h"

// What their guild has learned, whatever they drive.
void GuildSkillFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<LegionSkillDatas::Skill>() = LegionSkillDatas::Ins().All();
}
