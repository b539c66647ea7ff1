/*
 * Runs the dialog that asks how many items to exchange or buy, from opening to answer. Ask fills
 * in a token and a callback, opens the dialog and lets it settle; the answer then shows which
 * count came back and with which token. The tests also cover the dialog with other screens and
 * come back to it, since the chosen count has to survive that. The last test compares whole
 * pictures.
 */
#include "widgets/count/SelectControlConfirmUILogic.h"

#include "engine/ui/markup.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/looks/Quality.h"
#include "tables/rows_item.h"
#include "tests/rig/Items.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

// Declared outside the unnamed namespace, where it would be a different class. The name alone is
// enough to push the screen.
class WaitingUILogic;

namespace {

struct Selection : testing::Test {
  UiRig ui;
  std::string answer;
  void Ask(SelectControlParam param) {
    // The token must return unchanged with the count, so choosing 3 gives "3 of 77 ".
    param.ObjData = 77;
    param.SelectConfirmCallBack = [this](int count, const Param& token) {
      answer += std::to_string(count) + " of " + std::to_string(token.Int().value_or(0)) + " ";
    };
    UIHelper::ShowSelectControl(std::move(param));
    ui.Step(0.5);
  }
};

TEST_F(Selection, ShowsThePriceAndTheResultOfAnExchange) {
  SelectControlParam exchange{.MaxCount = 9, .Type = SelectType::E_Excahnge, .Title = "Exchange"};
  // Two of the groups name the same item, for which a single cell is shown.
  const SelectItemGroup steel{2, kSteel, "Steel"}, parts{1, kVehicleParts, "Parts"}, again{5, kVehicleParts, "Others"};
  exchange.InitPromptInfo({{steel}}, {{parts, again}});
  Ask(exchange);
  EXPECT_FALSE(ui.Shown("MoneyParent"));
  EXPECT_TRUE(ui.Shown("PublicItem"));
  EXPECT_FALSE(ui.Shown("PublicItem#2"));
  ui.Click("AddButton");
  ui.Click("AddButton");
  // The count is 1 plus two clicks. It multiplies both sides: 1 * 3 parts for 2 * 3 steel. The
  // spaces inside each pair don't break, which keeps name and number on one line.
  EXPECT_EQ(ui.Text("ConfirmDes"), Format(L("ID_DialogExchangeTip"), "Parts\u00A0×\u00A03", "Steel\u00A0×\u00A06"));

  // Another screen covers it and closes.
  UISubsystem::PushUIPlugin<WaitingUILogic>();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("ConfirmDes"));
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  // The count isn't reset when the dialog reappears.
  EXPECT_EQ(ui.Text("Input"), "3");
  ui.Click("ConfirmButton");
  ui.Step(0.5);
  EXPECT_EQ(answer, "3 of 77 ");
  EXPECT_FALSE(ui.Shown("SelectControlConfirm"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Selection, AddsUpThePrice) {
  Ask({.MaxCount = 5,
       .Type = SelectType::E_Buy,
       .Title = "Buy",
       .Currency = PROTO_ITEMPACK::CurrencyType_Gold,
       .Price = 3000000000});
  // The price of a single piece already exceeds a signed 32-bit number, and the sum for five
  // exceeds an unsigned one, so both must be computed in 64 bits.
  EXPECT_EQ(ui.Text("Money"), "3000000000");
  // More than the maximum is typed: 8 becomes 5, and the sum is 5 * 3000000000.
  ui.Type("Input", "8");
  EXPECT_EQ(ui.Text("Money"), "15000000000");
  ui.Click("ConfirmButton");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("RechargeFrame")) << "the player doesn't have that much gold";
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_EQ(ui.Text("Input"), "5");
  ui.Click("CloseButton");
  ui.Step(0.5);
  // Neither the confirmation without enough gold nor the closing may count as an answer.
  EXPECT_EQ(answer, "");
  EXPECT_FALSE(ui.Shown("SelectControlConfirm"));
}

// The answer opens the next question in the same screen.
TEST_F(Selection, TheNextQuestionStaysOpen) {
  SelectControlParam first{.Title = "First", .Des = "How many?"}, second{.Title = "Second"};
  // Runs while the first question is being confirmed. If the dialog closed itself after this call,
  // the second question would vanish with it.
  first.SelectConfirmCallBack = [&](int, const Param&) { UIHelper::ShowSelectControl(second); };
  UIHelper::ShowSelectControl(first);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("ConfirmDes"), "How many?");
  ui.Click("ConfirmButton");
  ui.Step(1);
  EXPECT_EQ(ui.Text("ConfirmTitle"), "Second");
  // The second question has no description, so the text of the first must not remain.
  EXPECT_FALSE(ui.Shown("ConfirmDes"));
}

TEST_F(Selection, Looks) {
  // Gives the translated name in the colour of its quality. The item must have a row in the table,
  // as the result is used without a check.
  const auto name = [](std::uint32_t item) {
    const auto* row = GetMetaData<StdItem>(item);
    return engine::InColor(L(row->item_name), UICommonUtil::QualityColor(row->item_quality));
  };
  ui.Pictures("exchange", [&] {
    SelectControlParam exchange{
        .DefaultCount = 3, .MaxCount = 9, .Type = SelectType::E_Excahnge, .Title = L("ID_Item_1002")};
    exchange.InitPromptInfo({{{20, kSteel, name(kSteel)}}}, {{{1, kVehicleParts, name(kVehicleParts)}}});
    Ask(exchange);
  });
  ui.Pictures("purchase", [&] {
    SelectControlParam purchase{.DefaultCount = 12,
                                .MaxCount = 12,
                                .Type = SelectType::E_Buy,
                                .Title = L("ID_Item_3101"),
                                .Currency = PROTO_ITEMPACK::CurrencyType_Gold,
                                .Price = 1250};
    // The first list is empty because the price is paid in gold and not in items: 12 * 1250 =
    // 15000.
    purchase.InitPromptInfo(
        {}, {{{1, 3101, name(3101)}, {10, kSteel, name(kSteel)}, {5, kVehicleParts, name(kVehicleParts)}}});
    Ask(purchase);
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
