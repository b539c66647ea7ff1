#include "crew/command_room/screens/CommandRoomLotteryUI.h"
#include "economy/shop/ShopTab.h"

ShopTab CommandRoomShopTab() {
  return {.shop = kCommandRoomLotteryID,
          .order = 50,
          .name = "ID_CommandRoom_Store_Button_desc",
          .panel = ShopTab::Of<CommandRoomLotteryUI>(),
          .function = FunctionType::CommandRoom,
          .help = "ID_Help_Explain33",
          .currencies = {PROTO_ITEMPACK::CurrencyType_Gold}};
}
