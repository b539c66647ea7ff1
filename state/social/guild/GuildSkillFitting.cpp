#include "state/garage/vehicles/VehicleFittings.h"
#include "state/social/guild/LegionSkillDatas.h"

// The skills of the player's guild apply to all vehicles.
void GuildSkillFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<LegionSkillDatas::Skill>() = LegionSkillDatas::Ins().All();
}
