/*
 * Adds the guild's main tab, whose red mark shows while there are applications that the player
 * hasn't looked at.
 */
#include "social/guild/GuildPages.h"
#include "social/guild/screens/LegionMainSubUI.h"

void MainGuildPages(GuildPages& guild) {
  guild.Page<LegionMainSubUI>({.tab = LegionTabType::TabMain,
                               .red = [] { return LegionDataMod::Ins().HaveNewApprove; },
                               .help = "ID_Legion_MemberDesc"});
}
