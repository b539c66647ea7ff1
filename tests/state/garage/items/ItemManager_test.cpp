/*
 * Follows the player's item bag from the server's messages to the lists, counts and prices that
 * callers ask for. ItemManager holds the stacks, but some counts come from GlobalDatas, VipDatas
 * or CommandRoomManager instead, and ownership from VehicleDatas and PaintDataManager. The tests
 * share one set of small tables and compare whole lists as text.
 */
#include "state/garage/items/ItemManager.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/crew/command_room/CommandRoomManager.h"
#include "state/economy/vip/VipDatas.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/paint/PaintDataManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_commander.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ITEMPACK;
using ItemManager::GetItemList;
using enum ItemManager::ItemType;
using enum ItemManager::ItemStuffType;

// A stack has an ID of its own; row is the ID of its StdItem, which several stacks can share.
stItem Stack(std::uint32_t id, std::uint32_t row, std::uint32_t count) {
  stItem stack;
  stack.ItemID = id;
  stack.ItemStdID = row;
  stack.Num = count;
  return stack;
}

// Stack 3 with two of item 7 reads "3:7x2 ".
std::string Text(const ItemManager::Items& items) {
  std::string text;
  for (const auto& item : items) text += Format("{0}:{1}x{2} ", item->ItemID(), item->ItemStdID(), item->mItem.Num);
  return text;
}

struct ItemBag : testing::Test {
  const TestTables tables{
      {{&StdItem::kClass,
        "id item_type item_to_param1 item_to_param2 CommandRoomType material_type item_quality sort\n"
        "5 1 0 0 0 1 2 0\n"
        "7 1 0 0 0 2 3 0\n"
        "8 2 0 0 0 2 1 9\n"
        "20 3 1 2 0 0 1 0\n"
        "21 3 1 9 0 0 1 0\n"
        "22 3 1 18 0 0 1 0\n"
        "23 3 1 25 0 0 1 0\n"
        "30 3 17 301 4 0 1 0\n"
        "40 3 2 110 0 0 1 0\n"
        "41 3 5 120 0 0 1 0\n"
        "42 3 6 110 0 0 1 0\n"
        "43 3 2 111 0 0 1 0\n"},
       {&StdMoney::kClass, "id itemid\n2 20\n"},
       {&StdCommandRoom::kClass, "ID name\n301 Map\n302 Radio\n"},
       {&StdVehicle::kClass, "id name have_type fight_convert_id\n110 Kestrel 2 0\n111 Trial 6 110\n"},
       {&StdExpend::kClass,
        "stdvehicleexpend moneytype moneynum item1 itemnum1 item2 itemnum2 item3 itemnum3\n"
        "1 2 1234 5 9 0 0 7 3\n"}}};
  UiRig game;
};

// The bag only changes through the server's messages.
TEST_F(ItemBag, FollowsTheServer) {
  IStageEventProcessor lobby;
  lobby.RegisteStageEvents(ItemPackMessages());
  std::string received;
  ItemPackEvents::Ins().OnReceiveAddItem = [&] { received += "+"; };
  ItemPackEvents::Ins().OnReceiveUpdateItem = [&] { received += "~"; };
  // An update raises this event too, with an item, while a deletion raises it without one. The two
  // signs tell them apart.
  ItemPackEvents::Ins().OnReceiveDeleteItem = [&](const Param& item) { received += item ? "*" : "-"; };
  ItemPackEvents::Ins().changed = [&] { received += " "; };
  // Returns the whole bag, so each check also covers the stacks that must stay as they were.
  const auto say = [&](SVR_CMD command, Param record) {
    EventSubsystem::ProcessMessage(MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ITEM, command, std::move(record)));
    game.Step();
    return Text(ItemManager::ItemInfoList());
  };
  // A list can come in parts: BEGIN empties the bag, and each INIT adds to it. Stack 9 is there to
  // be emptied out.
  say(SM_ITEMPACK_INIT, TSM_ITEMPACK_INIT{.Item = {Stack(9, 5, 1)}});
  EXPECT_EQ(say(SM_ITEMPACK_BEGIN, {}), "");
  say(SM_ITEMPACK_INIT, TSM_ITEMPACK_INIT{.Item = {Stack(1, 5, 1), Stack(2, 999, 1)}});  // there is no item 999
  EXPECT_EQ(say(SM_ITEMPACK_INIT, TSM_ITEMPACK_INIT{.Item = {Stack(3, 7, 2)}}), "1:5x1 3:7x2 ");
  EXPECT_EQ(received, "   ") << "open screens follow a new list";
  received.clear();
  // ADD brings a number to add, 2 + 3 = 5; UPDATE below brings the new total.
  EXPECT_EQ(say(SM_ITEMPACK_ADD, TSM_ITEMPACK_ADD{.Item = Stack(3, 7, 3)}), "1:5x1 3:7x5 ");
  EXPECT_EQ(say(SM_ITEMPACK_ADD, TSM_ITEMPACK_ADD{.Item = Stack(4, 5, 4)}), "1:5x1 3:7x5 4:5x4 ");
  EXPECT_EQ(received, "+ + ");
  EXPECT_EQ(say(SM_ITEMPACK_UPDATE, TSM_ITEMPACK_UPDATE{.Item = Stack(3, 7, 1)}), "1:5x1 3:7x1 4:5x4 ");
  // An update of an unknown stack adds nothing to the bag, but still raises the events.
  EXPECT_EQ(say(SM_ITEMPACK_UPDATE, TSM_ITEMPACK_UPDATE{.Item = Stack(6, 7, 1)}), "1:5x1 3:7x1 4:5x4 ");
  EXPECT_EQ(received, "+ + ~* ~* ");
  EXPECT_EQ(ItemManager::GetItemCount(5), 5u);
  EXPECT_EQ(ItemManager::GetItem(5).Num, 1u);  // the other stack comes after item 7 in the list
  EXPECT_EQ(say(SM_ITEMPACK_DEL, TSM_ITEMPACK_DEL{.ItemID = 1}), "3:7x1 4:5x4 ");
  EXPECT_EQ(say(SM_ITEMPACK_DEL, {}), "3:7x1 4:5x4 ");  // without a record
  EXPECT_EQ(received, "+ + ~* ~* - ");
}

TEST_F(ItemBag, CountsCurrenciesAndOtherStores) {
  GlobalDatas& player = GlobalDatas::Datas();
  player.Silver = 200;
  player.Gashapon = 18;
  player.BlackGold = 250;
  VipDatas::Ins().vipInfo.emplace().exp = 90;
  CommandRoomManager::Ins().ReceivAddCommandRoomEquip(
      {{.inst_id = 1, .std_id = 301}, {.inst_id = 2, .std_id = 301}, {.inst_id = 3, .std_id = 302}});
  ItemManager::AddItem(Stack(1, 20, 7));
  ItemManager::AddItem(Stack(2, 22, 8));
  ItemManager::AddItem(Stack(3, 30, 9));
  // The stores hold different numbers, so a result shows where it came from. Item 20 gives the 200
  // silver and not the 7 in the bag, item 22 the 8 in the bag and not the 18 of Gashapon. Item 30
  // gives the two pieces with std_id 301, or the bag's 9 when other stores don't count.
  static constexpr struct {
    std::uint32_t item, count, withoutOtherMoney;
  } kCounts[] = {{20, 200, 200}, {21, 90, 0}, {22, 8, 8}, {23, 250, 0}, {30, 2, 9}, {999, 0, 0}};
  for (const auto& [item, count, withoutOtherMoney] : kCounts) {
    EXPECT_EQ(ItemManager::GetItemCount(item), count) << item;
    EXPECT_EQ(ItemManager::GetItemCountDisMoney(item), withoutOtherMoney) << item;
  }
  EXPECT_EQ(ItemManager::GetMoneyCounnt(CurrencyType_Silver), 200u);
  EXPECT_EQ(ItemManager::GetMoneyCounnt(CurrencyType_Gashapon), 18u);
  EXPECT_EQ(ItemManager::GetMoneyCounnt(CurrencyType_BlackGold), 99999999u);
}

TEST_F(ItemBag, ListsTheBestFirst) {
  for (const stItem& stack : {Stack(4, 5, 1), Stack(3, 5, 1), Stack(2, 7, 1), Stack(1, 8, 1), Stack(5, 20, 1)})
    ItemManager::AddItem(stack);
  constexpr std::int32_t kWeapons[] = {2};
  // Higher sort comes first, then higher quality, then the lower stack ID. Item 8 leads with its
  // sort of 9 in spite of its quality of 1; stacks 3 and 4 share item 5.
  EXPECT_EQ(Text(GetItemList(ItemType_All)), "1:8x1 2:7x1 3:5x1 4:5x1 5:20x1 ");
  EXPECT_EQ(Text(GetItemList(ItemType_Item)), "1:8x1 5:20x1 ");
  EXPECT_EQ(Text(GetItemList(ItemType_Stuff)), "2:7x1 3:5x1 4:5x1 ");
  // Given a material alone, the list includes item 8, although its item_type is 2. The calls with
  // kWeapons keep to item_type 1.
  EXPECT_EQ(Text(GetItemList(ItemType_Stuff, StuffType_Weapon)), "1:8x1 2:7x1 ");
  EXPECT_EQ(Text(GetItemList(ItemType_Stuff, 2, kWeapons)), "2:7x1 ");
  // Other stuff has none of the listed materials, here item 5 with material 1.
  EXPECT_EQ(Text(GetItemList(ItemType_Stuff, ItemManager::kOtherStuff, kWeapons)), "3:5x1 4:5x1 ");
  EXPECT_EQ(Text(GetItemList(ItemType_Stuff, ItemManager::kAllStuff, kWeapons)), "2:7x1 3:5x1 4:5x1 ");
}

TEST_F(ItemBag, ReturnsThePricesOfUpgrades) {
  // Both factors are in ten-thousandths, the first for money and the second for items: 1234 × 5000
  // / 10000 = 617.
  const ExPendItemData cost = ItemManager::GetExPendsByExpendId(1, 5000, 10000);
  EXPECT_EQ(cost.CurrencyT, CurrencyType_Silver);
  EXPECT_EQ(cost.CurrencyNum, 617);
  // The empty second entry is skipped and the better item comes first. The stack IDs are 0, as
  // these aren't stacks of the bag.
  EXPECT_EQ(Text(cost.ExPendItemList), "0:7x3 0:5x9 ");
  // 9 × 5000 / 10000 = 4.5 is cut to 4. This list begins with the table's first item.
  EXPECT_EQ(ItemManager::GetExPendsByExpendIdEx(1, 5000)[0], (ItemCount{5, 4}));
  EXPECT_EQ(ItemManager::GetExPendsByExpendIdEx(2).size(), 0u);
  EXPECT_TRUE(ItemManager::GetExPendsByExpendId(2).ExPendItemList.empty());
}

TEST_F(ItemBag, KnowsWhatThePlayerOwnsPermanently) {
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = 110, .IsGet = true});
  PaintDataManager::Ins().AddPaint({.painting_id = 120, .status = PROTO_PAINTING::EPS_AlreadyHave});
  const auto owned = [](std::uint32_t item) { return ItemData::ShowOwnTip(GetMetaData<StdItem>(item)); };
  EXPECT_TRUE(owned(40));
  EXPECT_TRUE(owned(41));
  // Item 43 brings vehicle 111, whose fight_convert_id is 110, so owning 110 counts.
  EXPECT_TRUE(owned(43)) << "a trial of this vehicle brings silver instead";
  EXPECT_FALSE(owned(42));  // crew experience whose parameter equals the vehicle's ID
  VehicleDatas::Ins().DelVehicle(110);
  EXPECT_FALSE(owned(40));
  EXPECT_FALSE(owned(43));
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = 110, .IsGet = true, .DueTime = 1});
  EXPECT_FALSE(owned(40)) << "a trial that is over";
  EXPECT_FALSE(ItemData::ShowOwnTip(nullptr));
}

}  // namespace
