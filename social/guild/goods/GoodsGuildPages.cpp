#include "social/guild/GuildPages.h"
#include "social/guild/goods/LegionDonateSubUI.h"
#include "social/guild/goods/LegionShopSubUI.h"
#include "social/guild/goods/LegionWelfareSubUI.h"

// What members give to their guild, and what they get there.
void GoodsGuildPages(GuildPages& guild) {
  using namespace PROTO_ITEMPACK;
  const std::vector<std::int32_t> money = {CurrencyType_Silver, CurrencyType_Gold, CurrencyType_ArmyMoney};
  guild.Page<LegionShopSubUI>({.tab = LegionTabType::TabShop, .currencies = money});
  guild.Page<LegionWelfareSubUI>({.tab = LegionTabType::TabWelfare,
                                  .red = [] { return LegionDataMod::Ins().HaveWelfareCount; },
                                  .currencies = money});
  guild.Page<LegionDonateSubUI>({.tab = LegionTabType::TabDonate,
                                 .red = [] { return LegionDataMod::Ins().HaveDonateCount(); },
                                 .currencies = money});
}
