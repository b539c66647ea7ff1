/*
 * Defines the shop tab for ticket draws: its screen gets a subtype instead of a row and therefore
 * picks the ticket row itself.
 */
#include "economy/draws/material/ShopMaterialNewLotteryUILogic.h"
#include "economy/shop/ShopTab.h"
#include "tables/row_names.h"

ShopTab TicketShopTab() {
  return {.shop = DrawShopId::Materials,
          .panel = ShopTab::Of<ShopMaterialNewLotteryUILogic>(),
          .subtype = ShopMaterialNewLotteryManager::kTickets,
          .currencies = TicketsAndGold(DrawShopId::Materials, ShopMaterialNewLotteryManager::kTickets)};
}
