/*
 * Adds the guild's skill tab with its help text, and no condition for a red mark.
 */
#include "social/guild/GuildPages.h"
#include "social/guild/screens/LegionSkillSubUI.h"

void SkillGuildPages(GuildPages& guild) {
  guild.Page<LegionSkillSubUI>({.tab = LegionTabType::TabSkill, .help = "ID_LegionSkillHelp"});
}
