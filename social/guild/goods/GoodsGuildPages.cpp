/*
 * Adds three pages to the guild window, each binding a screen class to its tab. The `red`
 * conditions are callbacks, so whoever calls them gets the state of LegionDataMod at that moment,
 * not at registration.
 */
#include "social/guild/GuildPages.h"
#include "social/guild/goods/LegionDonateSubUI.h"
#include "social/guild/goods/LegionShopSubUI.h"
#include "social/guild/goods/LegionWelfareSubUI.h"

// The guild's shop, wheel of prizes and donations.
void GoodsGuildPages(GuildPages& guild) {
  guild.Page<LegionShopSubUI>({.tab = LegionTabType::TabShop});
  guild.Page<LegionWelfareSubUI>({.tab = LegionTabType::TabWelfare,
                                  .red = [] { return LegionDataMod::Ins().HaveWelfareCount; },
                                  .help = "ID_Legion_Welfare_Draw_Des"});
  guild.Page<LegionDonateSubUI>({.tab = LegionTabType::TabDonate,
                                 .red = [] { return LegionDataMod::Ins().HaveDonateCount(); },
                                 .help = "ID_Legion_Donate_Desc1"});
}
