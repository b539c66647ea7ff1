#include "economy/draws/material/ShopMaterialNewLotteryUILogic.h"
#include "economy/shop/ShopTab.h"

ShopTab TicketShopTab() {
  return {.shop = std::uint32_t(kMaterialLottery),
          .panel = ShopTab::Of<ShopMaterialNewLotteryUILogic>(),
          .subtype = ShopMaterialNewLotteryManager::kTickets};
}
