/*
 * Feeds item lists, switches and store answers to the ChargeDatas singleton and checks which item
 * it then sells for a tag, and at what price. Lists come in through Sell, switches through
 * ServerSwitches, and the store's prices through ChargeItemManager. The order in which they arrive
 * matters, and a later list adds to the former one.
 */
#include "state/economy/recharge/ChargeDatas.h"

#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/ServerSwitches.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_CUSTOM_PARAM.h"
#include "state/economy/recharge/ChargeItemManager.h"

#include <gtest/gtest.h>

std::span<const StageMessage> SettingMessages();

namespace {

using namespace PROTO_CHARGE;

struct Charges : testing::Test {
  engine::Engine engine;
  ChargeDatas& datas = ChargeDatas::Ins();
  void Sell(std::vector<TChargeItem> items) { datas.Receive({.Items = std::move(items)}); }
};

TEST_F(Charges, ADiscountLastsAsLongAsItsSwitch) {
  EXPECT_FALSE(datas.GetCardChargeItem("yueka"));
  Sell({{.ItemID = "card", .PriceType = "USD", .Price = 999, .activity_tag = "yueka"},
        {.ItemID = "card less", .PriceType = "USD", .Price = 799, .activity_tag = "yueka", .SwitchID = 5},
        {.ItemID = "only less", .PriceType = "USD", .Price = 99, .activity_tag = "bag", .SwitchID = 6}});
  // The flag works in reverse: on_off 1 withdraws the items of switch 5, and 0 offers them.
  const auto set = [](std::uint32_t off) {
    ServerSwitches::Ins().OnSwitchReceive({.param_list = {{.switch_id = 5, .on_off = off, .due_time = 77}}});
  };
  set(1);
  EXPECT_EQ(datas.GetCardChargeItem("yueka").item->ItemID, "card");
  set(0);
  // The offer takes its time from the switch and its original price from the item without a
  // switch: 999 for "card", while "card less" costs 799.
  const auto offer = datas.GetCardChargeItem("yueka");
  EXPECT_EQ(offer.item->ItemID, "card less");
  EXPECT_TRUE(offer.isDiscount);
  EXPECT_EQ(offer.time, 77u);
  EXPECT_EQ(offer.originalPrice, 999u);
  EXPECT_EQ(datas.GetCardChargeItem("bag").item->ItemID, "only less") << "there is no other item with this tag";
}

TEST_F(Charges, TheFirstOfSeveralItemsIsSoldUnlessTheServerPrefersAnother) {
  Sell({{.ItemID = "first", .Sort = 1, .activity_tag = "bag"}, {.ItemID = "second", .Sort = 2, .activity_tag = "bag"}});
  EXPECT_EQ(datas.GetCardChargeItem("bag").item->ItemID, "first");
  // The former two items stay in the list, so "preferred" wins by its flag, although its Sort of 3
  // comes after "first".
  Sell({{.ItemID = "preferred", .Sort = 3, .activity_tag = "bag", .ActivityTagFirst = true},
        {.ItemID = "last", .Sort = 4, .activity_tag = "bag"}});
  EXPECT_EQ(datas.GetCardChargeItem("bag").item->ItemID, "preferred");
}

TEST_F(Charges, ACardIsNewUntilOneOfItsItemsWasBought) {
  EXPECT_FALSE(datas.IsNewCard(FunctionType::MonthCard)) << "it isn't sold";
  Sell({{.ItemID = "card", .First = true, .activity_tag = "yueka"},
        {.ItemID = "card less", .First = true, .activity_tag = "yueka", .SwitchID = 5}});
  EXPECT_TRUE(datas.IsNewCard(FunctionType::MonthCard));
  // Only "card" is sent again. "card less" still has First set, yet one bought item is enough.
  Sell({{.ItemID = "card", .First = false, .activity_tag = "yueka"}});
  EXPECT_FALSE(datas.IsNewCard(FunctionType::MonthCard));
}

TEST_F(Charges, TheStoreNamesPricesInThePlayersCurrency) {
  Sell({{.ItemID = "gold", .PriceType = "USD", .Price = 499, .ShowType = 2},
        {.ItemID = "more", .PriceType = "USD", .Price = 999, .ShowType = 2}});
  const auto price = [&](std::size_t place) { return ChargeDatas::GetChargePrice(datas.GetChargeItemList()[place]); };
  const std::string before = price(1);
  // Texts that aren't a JSON object must neither throw nor change a price.
  for (const char* text : {"", "[1]", "no json"}) ChargeItemManager::Ins().SetChargeItemSkuDetails(text);
  ChargeItemManager::Ins().SetChargeItemSkuDetails(
      R"({"gold": {"price": "¥34.00", "channelGoodsId": "gold", "currency": "CNY", "amount": "3400000000"},
          "more": {"channelGoodsId": "more", "currency": "CNY", "amount": -1000000}, "odd": 7})");
  EXPECT_EQ(price(0), "ID_CNY34");
  EXPECT_EQ(price(1), before) << "invalid prices are ignored";
  // The item is found by channelGoodsId and not by the key, which is "x" here.
  ChargeItemManager::Ins().SetChargeItemSkuDetails(
      R"({"x": {"channelGoodsId": "more", "currency": "JPY", "amount": 4990000}})");
  EXPECT_EQ(price(1), "ID_JPY4.00");
  // "more" is still at place 1, because a repeated item is updated where it stands. Its new record
  // also drops the store's JPY price.
  Sell({{.ItemID = "more", .PriceType = "USD", .Price = 650, .ShowType = 2}});
  EXPECT_EQ(price(1), "ID_USD6.50") << "the server's price, until the store answers";
}

TEST_F(Charges, TheStoreIsAskedWhenTheServerAllowsItAfterTheList) {
  std::vector<std::string> asked;
  // Keeps only the latest request, so the last check shows that "gold" isn't asked for again.
  Services::Ins().AskLocalPrices = [&asked](const std::vector<std::string>& items) { asked = items; };
  Sell({{.ItemID = "gold"}, {.ItemID = "more"}});
  EXPECT_TRUE(asked.empty());
  PROTO_CUSTOM_PARAM::TSM_CUSTOM_PARAM params{.param_list = {{.param_id = 28, .param_list = {"1"}}}};
  // Calls the handlers directly, without a lobby. The permission has to trigger the request for
  // the list that came before it.
  for (const StageMessage& row : SettingMessages())
    if (row.CmdType == PROTO_CMD_TYPE::CMD_TYPE_CUSTOM_PARAM)
      row.Func(MessageObject::New(row.CmdType, row.Cmd, params));
  EXPECT_EQ(asked, (std::vector<std::string>{"gold", "more"}));
  Sell({{.ItemID = "more"}});
  EXPECT_EQ(asked, std::vector<std::string>{"more"}) << "the store has answered for the others";
}

}  // namespace
