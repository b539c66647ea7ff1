/*
 * Describes the command room's shop tab; its currencies come from the same DrawShopId as the shop
 * itself.
 */
#include "crew/command_room/screens/CommandRoomLotteryUI.h"
#include "economy/shop/ShopTab.h"
#include "tables/row_names.h"

ShopTab CommandRoomShopTab() {
  return {.shop = DrawShopId::CommandRoom,
          .panel = ShopTab::Of<CommandRoomLotteryUI>(),
          .draw = "41",
          .help = "ID_Help_Explain33",
          .currencies = TicketsAndGold(DrawShopId::CommandRoom)};
}
