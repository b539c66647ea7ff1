/*
 * Opens the dialog that asks a player to confirm a purchase and checks what it shows for different
 * kinds of goods. Offer passes a callback that stores the item, the offer and the count in an
 * array; a test presses the button and compares this array. An array of zeros therefore means that
 * nothing was confirmed. The item ids come from the game's tables, which decide the frame and the
 * body that appear.
 */
#include "base/Format.h"
#include "state/garage/equipment/EquipManager.h"
#include "tests/rig/PlayerRig.h"
#include "widgets/UIHelper.h"
#include "widgets/items/BuyConfirmParam.h"

#include <gtest/gtest.h>

#include <array>

namespace {

using Answer = std::array<std::uint32_t, 3>;  // the item, the offer, the count

struct BuyConfirm : testing::Test {
  // Price and offer number are the same for all goods. The item data holds 3 pieces, but the
  // answer counts how often the offer is bought, so one press gives a count of 1.
  void Offer(std::uint32_t item, bool payable = true) {
    UIHelper::ShowBuyConfirm({.BuyItemData = ItemData::CreatItemData(item, 3),
                              .BuyID = 77,
                              .Price = 150,
                              .CurrencyIcon = "UI_Public_jintiao1",
                              .IsCanBuy = payable,
                              .CantBuyTip = "Too poor",
                              .EnterCallBack = [this](std::uint32_t id, std::uint32_t offer, std::uint32_t count) {
                                answer = {id, offer, count};
                              }});
    ui.Step(1);
  }
  PlayerRig ui;
  Answer answer{};
};

// Guns, advance parts and gunners show their values and abilities.
TEST_F(BuyConfirm, ShowsWhatIsForSale) {
  constexpr struct {
    std::uint32_t item;
    const char *frame, *body, *name;
  } kGoods[] = {{5303, "BuyConfirmFrame", "EquipBody", "buy-gun"},
                {5633, "BuyConfirmFrame", "PartBody", "buy-part"},
                {6001, "BuyConfirmFrame", "MemberBody", "buy-gunner"},
                {1002, "BuyConfirmMaterialsFrame", "", "buy-parts"}};
  for (const auto& goods : kGoods) {
    SCOPED_TRACE(goods.name);
    // Pictures opens the dialog through its callback. The second Offer starts the checks from a
    // new dialog.
    ui.Pictures(goods.name, [&] { Offer(goods.item); });
    Offer(goods.item);
    ASSERT_TRUE(ui.Shown(goods.frame));
    // At most one body is visible. For materials the expected name is empty, so it equals none of
    // the three and all must be hidden.
    for (const std::string_view body : {"EquipBody", "PartBody", "MemberBody"})
      EXPECT_EQ(ui.Shown(body), body == goods.body) << body;
    EXPECT_EQ(ui.Text("BuyTotal"), "150");
    ui.Click("FunctionButton");
    ui.Step(1);
    // The item differs in each row, so an answer left from the previous round can't pass.
    EXPECT_EQ(answer, (Answer{goods.item, 77, 1}));
    EXPECT_FALSE(ui.Shown(goods.frame));
  }
}

// A weapon isn't in the bag: it has become one of the player's weapons.
TEST_F(BuyConfirm, SaysHowManyWeaponsThePlayerHas) {
  // The item for sale and the weapon that it becomes have different ids. The player's weapons are
  // counted by the second one, which the item's row names.
  const auto kind = std::uint32_t(GetMetaData<StdItem>(5303)->item_to_param2);
  for (const char* id : {"own1", "own2"})
    EquipManager::Ins().AddEquip({.EquipID = id, .EquipStdID = kind, .Rank = 1, .Level = 1});
  Offer(5303);
  EXPECT_EQ(ui.Text("OwnCount"), Format(L("ID_Shop_Own"), 2));
}

TEST_F(BuyConfirm, StaysOpenIfThePlayerCantPay) {
  Offer(5303, false);
  ui.Click("FunctionButton");
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("BuyConfirmFrame"));
  // Still all zeros: the callback wasn't called.
  EXPECT_EQ(answer, Answer());
}

// Other items say what effect they have; the content of boxes can be previewed.
TEST_F(BuyConfirm, ExplainsItemsThatAreNoWeapons) {
  constexpr struct {
    std::uint32_t item;
    const char* name;
    bool isBox = false;
  } kGoods[] = {{3101, "buy-crate", true}, {7001, "buy-paint"}, {9001, "buy-title"}, {8001, "buy-commander"}};
  for (const auto& goods : kGoods) {
    SCOPED_TRACE(goods.name);
    const std::string words = L(GetMetaData<StdItem>(goods.item)->item_desc);
    ui.Pictures(goods.name, [&] { Offer(goods.item); });
    Offer(goods.item);
    EXPECT_EQ(ui.Shown("ContentsButton"), goods.isBox);
    if (!goods.isBox) {
      // The text must be more than 10 bytes longer than the plain description, which shows that an
      // effect was added. Boxes are left out, as their content has a button instead.
      EXPECT_GT(ui.Text("ItemDesc").size(), words.size() + 10);
    }
    // Nothing is confirmed in this test, so the dialog must be cleared before the next item.
    UISubsystem::ClearAllUI();
    ui.Step(0.5);
  }
}

TEST_F(BuyConfirm, SaysWhichAbilitiesACommanderGetsLater) {
  Offer(8001);
  const std::string all = ui.Text("ItemDesc");
  EXPECT_NE(all.find("Light foot: "), all.npos) << all;
  EXPECT_NE(all.find("Heavy hand (from Captain): "), all.npos) << all;
}

TEST_F(BuyConfirm, OnlyExplainsPossibleDrawResults) {
  // A preview gets neither a price nor a callback, so the controls for buying must stay hidden.
  UIHelper::ShowBuyConfirm({.BuyItemData = ItemData::CreatItemData(1003, 1), .IsPreview = true});
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("ItemDesc"));
  EXPECT_FALSE(ui.Shown("FunctionButton"));
  EXPECT_FALSE(ui.Shown("CountControler"));
}

}  // namespace
