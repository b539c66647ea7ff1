/*
 * Describes the shop tab of the command room lottery: its panel, position, help text, the function
 * it belongs to, and gold as its currency.
 */
#include "economy/shop/ShopTab.h"
#include "garage/command_room/screens/CommandRoomLotteryUI.h"

ShopTab CommandRoomShopTab() {
  return {.shop = kCommandRoomLotteryID, .order = 50, .name = "ID_CommandRoom_Store_Button_desc", .panel = ShopTab::Of<CommandRoomLotteryUI>(),
          .function = FunctionType::CommandRoom, .help = "ID_Help_Explain33", .currencies = {PROTO_ITEMPACK::CurrencyType_Gold}};
}
