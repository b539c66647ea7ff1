/*
 * Sends the server's item messages through a lobby and reads the toast that follows. Toasts about
 * used items depend on the storage screen being open, so an empty screen takes its place.
 */
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "state/garage/items/ItemPackMessages.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

class StorageUILogic;

namespace {

using namespace PROTO_ITEMPACK;

struct ItemToastsTest : testing::Test {
  ItemToastsTest() {
    lobby.RegisteStageEvents(ItemPackMessages());
    AddEmptyScreens({&kScreenType<StorageUILogic>});
  }
  // The toast that the server's message triggers.
  template <class Record> std::string Say(SVR_CMD command, Record record) {
    EventSubsystem::ProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ITEM, command, std::move(record)));
    // Long enough for the toast to appear. The 3 seconds below let it go, or the next message
    // could read it again.
    ui.Step(0.3);
    const std::string text = ui.Shown("Toast1") ? ui.Text("Description") : "";
    ui.Step(3);
    return text;
  }
  // The item is a StdItem ID here, not the ID of a stack.
  std::string Use(std::uint32_t item, std::uint32_t count = 1) {
    return Say(SM_ITEMPACK_USE, TSM_ITEMPACK_USE{.ItemID = item, .Num = count});
  }

  const TestTables tables{{{&StdItem::kClass,
                            "id item_name item_type item_to_param1 item_to_param2 item_to_param3\n"
                            "1 Steel 1 0 0 0\n"
                            "2 Wallet 3 1 2 500\n"
                            "3 Papers 3 2 7 0\n"
                            "4 Lost 3 2 8 0\n"
                            "5 Boost 3 8 0 0\n"
                            "6 Pass 3 14 0 0\n"
                            "7 Medal 3 15 1 0\n"},
                           {&StdVehicle::kClass, "id name\n7 Kestrel\n"}}};
  // Members are built in the order of their declaration, so the tables are in place before the UI
  // starts.
  UiRig ui;
  IStageEventProcessor lobby;
};

TEST_F(ItemToastsTest, NameWhatAnItemTurnedInto) {
  EXPECT_EQ(Use(3), "") << "other screens show a message of their own";
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.5);
  // Money is multiplied, 3 × 500 = 1500. Item 4 names vehicle 8, which isn't in the table, so the
  // item's own name is used. An unknown item shows nothing.
  static constexpr struct {
    std::uint32_t item, count;
    const char* text;
  } kCases[] = {{1, 1, ""},
                {2, 3, "Silver: +1500"},
                {3, 1, "Vehicle Kestrel: +1"},
                {4, 1, "Vehicle Lost: +1"},
                {5, 1, "Now active: Boost"},
                {6, 1, ""},
                {7, 2, "Medal: +2"},
                {99, 1, ""}};
  for (const auto& [item, count, text] : kCases) EXPECT_EQ(Use(item, count), text) << item;
}

// The storage isn't opened here: this toast appears without it.
TEST_F(ItemToastsTest, NameTheMoneyFromASale) {
  EXPECT_EQ(Say(SM_ITEMPACK_SELL_ADD, TSM_ITEMPACK_SELL_ADD{.currency_type = 2, .currency_num = 40}),
            "Sold for 40 Silver");
}

}  // namespace
