#include "social/guild/GuildPages.h"
#include "social/guild/goods/LegionDonateSubUI.h"
#include "social/guild/goods/LegionShopSubUI.h"
#include "social/guild/goods/LegionWelfareSubUI.h"

// The guild's shop, wheel of prizes and donations.
void GoodsGuildPages(GuildPages& guild) {
  guild.Page<LegionShopSubUI>({.tab = LegionTabType::TabShop});
  guild.Page<LegionWelfareSubUI>(
      {.tab = LegionTabType::TabWelfare, .red = [] { return LegionDataMod::Ins().HaveWelfareCount; }});
  guild.Page<LegionDonateSubUI>(
      {.tab = LegionTabType::TabDonate, .red = [] { return LegionDataMod::Ins().HaveDonateCount(); }});
}
