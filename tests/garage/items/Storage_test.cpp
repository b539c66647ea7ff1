/*
 * Drives the storage screens as a player would, by the names of buttons and labels, and checks
 * what they show and which requests they send. StorageOnline runs the game against a local server
 * and reads the counts the server keeps. The other tests use PlayerRig and play the server
 * themselves: Have and Receive change the bag, and Sent hands over the request a click has caused.
 * Nothing answers these requests, so the bag stays as the test has set it.
 */
#include "garage/items/screens/SellItemUILogic.h"
#include "garage/items/screens/StorageUILogic.h"
#include "garage/items/screens/UseItemUILogic.h"
#include "localserver/garage/Bag.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/ItemKind.h"
#include "tables/rows_commander.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "widgets/UIHelper.h"

#include <functional>

class BluePrintUILogic;

namespace {

using namespace PROTO_ITEMPACK;

constexpr std::uint32_t kChoice = 3102, kLocked = 3103, kKey = 3104, kGoldCrate = 3105, kLentTank = 4003;

// ---- with the server

struct StorageOnline : testing::Test {
  // Empties the bag that a new player gets, so that the tests can check exact counts and the first
  // tile is the item they have put in. Step gives the game time to hear of it before the first
  // click.
  StorageOnline() {
    rig.Login("Ann");
    for (const localserver::Bag::Stack& stack : localserver::Bag::All(rig.Player()))  // the items of new players
      rig.World().lobby.Do("an empty bag", [&] { rig.Player().Pay({stack.item, stack.count}); });
    rig.Step(1);
  }
  void Find(std::uint32_t item, std::int64_t count) {  // as after a battle
    rig.World().lobby.Do("a find", [&] { rig.Player().Give({item, count}, {.show = emItemShowType_None}); });
    rig.Step(0.5);
  }
  LobbyRig rig;
};

TEST_F(StorageOnline, ACrateIsOpened) {
  Find(kCrate, 1);
  rig.Click("StorageButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StorageFrame"); }));
  EXPECT_TRUE(rig.Shown("ItemButton/RedPoint"));
  rig.Click("ItemButton");
  rig.Click("ItemItem");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("UseItemDialogFrame"); }));
  rig.Step(0.5);
  rig.Picture("use");
  const std::int64_t steel = rig.Player().Count(kSteel);
  rig.Click("FunctionButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  rig.Step(3);
  rig.Picture("was-in-it");
  EXPECT_GE(rig.Player().Count(kSteel), steel + 4);
  EXPECT_EQ(rig.Player().Count(kCrate), 0);
  UISubsystem::PopUIPlugin();
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("EmptyLabel"); })) << "returns to the item list, which is empty now";
  EXPECT_FALSE(rig.Shown("ItemButton/RedPoint"));
}

TEST_F(StorageOnline, ScrapBecomesPartsAndTheListShowsThem) {
  Find(kScrap, 50);
  rig.Click("StorageButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StorageFrame"); }));
  rig.Click("StuffButton");
  rig.Click("ItemItem");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("StuffSellAndCompDialogFrame"); }));
  rig.Step(0.5);
  rig.Click("UpgradeButton");  // nothing is chosen yet
  // The count starts at 1 and AddButton makes it 2. Each part takes 20 scrap, so 50 - 2 × 20 = 10
  // stay in the bag.
  rig.Click("Recipe#2");
  rig.Click("CompPanel/AddButton");
  rig.Step(1);
  rig.Picture("compound");
  rig.Click("UpgradeButton");
  rig.Click("UpgradeButton");  // the second click sends no second request
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ObtainItemFrame"); }));
  EXPECT_EQ(rig.Player().Count(kVehicleParts), 2);
  EXPECT_EQ(rig.Player().Count(kScrap), 10);
  rig.Step(3);
  UISubsystem::PopUIPlugin();
  // Two tiles now, since 10 scrap are left; the new parts come first.
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("ItemItem#2"); }));
  EXPECT_FALSE(rig.Shown("StuffSellAndCompDialogFrame"));
  EXPECT_EQ(rig.Text("ItemItem/ItemName"), "Machine parts");
  rig.Picture("parts");
}

// ---- without a server

std::shared_ptr<ItemData> InBag(std::uint32_t item) {
  // Looks for the row of the item tables, not for ItemID, which numbers the stacks in a bag. With
  // several stacks of one item the first is returned; without the item the result is null, so call
  // Have before.
  for (const auto& one : ItemManager::ItemInfoList())
    if (one->ItemStdID() == item) return one;
  return nullptr;
}

TEST(Storage, TilesShowHowManyAreLeft) {
  PlayerRig ui;
  ui.Have(kGoldCrate, 5);
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.5);
  ui.Click("ItemButton");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("ItemItem/ItemCount"), "5");
  // Have sets the count and doesn't add to it, so the bag now holds 4 and not 9. The open storage
  // has to follow without being opened again.
  ui.Have(kGoldCrate, 4);  // one was opened
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("ItemItem/ItemCount"), "4");
}

TEST(Storage, ABoxInABoxCanBePreviewed) {
  PlayerRig ui;
  ui.Have(kGoldCrate, 1);
  const auto look = [&] {
    UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType::E_StorageOnlyPreview, InBag(kGoldCrate));
    ui.Step(0.6);
  };
  ui.Pictures("crate-in-crate", look);
  look();
  const std::string outside = ui.Text("TitleLabel"), crate = ui.Text("ItemItem/ItemName");
  EXPECT_FALSE(ui.Shown("ConfirmButton"));
  ui.Click("ItemItem");
  ui.Click("PreviewButton");
  ui.Step(0.2);
  EXPECT_NE(ui.Text("TitleLabel"), outside);
  EXPECT_NE(ui.Text("ItemItem/ItemName"), crate);
  EXPECT_FALSE(ui.Shown("ConfirmButton"));
  // Closes one level at a time: this click goes back from the inner box to the outer crate, and
  // the next one closes the frame.
  ui.Click("CloseButton");
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("ItemItem/ItemName"), crate);
  EXPECT_TRUE(ui.Shown("ItemItem/Choiced")) << "the choice stays";
  ui.Click("CloseButton");
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("ChoiceItemFrame"));
}

TEST(Storage, ABoxGivesTheSelectedItems) {
  PlayerRig ui;
  ui.Have(kChoice, 3);
  ui.Pictures("choice", [&] {
    UIHelper::ShowChoiceBox(PreviewChoiceBoxUIType::E_ChoicePreview, InBag(kChoice));
    ui.Step(0.6);
    ui.Click("ItemItem#2");
  });
  UISubsystem::ClearAllUI();
  UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, InBag(kChoice));
  ui.Step(0.6);
  // From 1 to 2 crates, which is the 2 in the tip and the Num of the request.
  ui.Click("AddButton");
  ui.Click("FunctionButton");
  ui.Step(0.8);
  ASSERT_TRUE(ui.Shown("ChoiceItemFrame"));
  EXPECT_EQ(ui.Text("Tip"), "Choose 1. You get the same from all 2 crates");
  EXPECT_EQ(ui.Text("ItemItem#1/ItemCount"), "40");
  ui.Click("ConfirmButton");
  EXPECT_EQ(ui.Sent<TCM_ITEM_USE>(), nullptr) << "nothing is selected";
  ui.Click("ItemItem#1");
  ui.Click("ItemItem#3");  // replaces the first one
  ui.Click("ConfirmButton");
  const auto sent = ui.Sent<TCM_ITEM_USE>();
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->Num, 2u);
  // Positions in the request count from 0 while the names of widgets count from 1, so ItemItem#3
  // becomes 2. The single entry shows that the third item took the place of the first.
  EXPECT_EQ(sent->chooseidx, std::vector<std::uint32_t>{2});
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("ChoiceItemFrame"));
}

TEST(Storage, LockedCratesNeedTheirKey) {
  PlayerRig ui;
  ui.Have(kLocked, 2);
  const auto use = [&] {
    UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, InBag(kLocked));
    ui.Step(0.6);
    ui.Click("FunctionButton");
    ui.Step(0.3);
    return ui.Sent<TCM_ITEM_USE>() != nullptr;
  };
  EXPECT_FALSE(use());
  EXPECT_TRUE(ui.Shown("UseItemDialogFrame"));
  ui.Have(kKey, 1);
  EXPECT_TRUE(use());
  ui.Step(0.6);
  // Nothing has answered the request, so 2 crates and 1 key are still there. The smaller number
  // limits how many can be opened at once: no AddButton, and OneKeyButton asks about 1.
  UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, InBag(kLocked));
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("AddButton")) << "one key opens one";
  ui.Click("OneKeyButton");
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("DialogDescTmp"), "Use all of these at once: Locked crate × 1?");
}

TEST(Storage, ItemsCanHaveATextAboutTheirOdds) {
  // Declared before the rig so that it is destroyed after it: the dialog's ItemData points to this
  // row. It is filled later, when the rig has been set up.
  StdItem row;
  PlayerRig ui;
  row = *GetMetaData<StdItem>(kKey);
  row.probability = "ID_Storage";
  UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, std::make_shared<ItemData>(ItemData{.mItemData = &row}));
  ui.Step(0.5);
  ui.Click("ProbabilityObj");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("DrawOddsFrame/Rules"), L("ID_Storage"));
  EXPECT_FALSE(ui.Sent<PROTO_SHOP::TCM_DRAW_ODDS>()) << "it isn't drawn";
}

TEST(Storage, SellsSomeOrAll) {
  PlayerRig ui;
  ui.Have(kSteel, 7);
  const auto open = [&] {
    UISubsystem::PushUIPlugin<SellItemUILogic>(nullptr, InBag(kSteel));
    ui.Step(0.6);
  };
  open();
  ui.Click("FunctionButton");
  EXPECT_EQ(ui.Sent<TCM_ITEM_SELL>()->Num, 1u);
  ui.Step(0.6);
  open();
  ui.Click("OneKeyButton");
  ui.Step(0.6);
  EXPECT_EQ(ui.Sent<TCM_ITEM_SELL>(), nullptr) << "asks for confirmation first";
  ui.Click("OKButton");
  ui.Step(0.6);
  // All 7 are still in the bag, as the first sale got no answer.
  EXPECT_EQ(ui.Sent<TCM_ITEM_SELL>()->Num, 7u);
  EXPECT_FALSE(ui.Shown("StuffSellDialogFrame"));
}

// Leaves the dialog of the first tile on the page of materials open. Put a single material in the
// bag before, or the order of the tiles decides which one it is.
void OpenFirstMaterial(PlayerRig& ui) {
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  ui.Click("StuffButton");
  ui.Step(0.3);
  ui.Click("ItemItem");
  ui.Step(0.6);
}

// The player opens an item's dialog, goes to another screen, and comes back after `there`.
void Leave(PlayerRig& ui, const std::function<void()>& there) {
  // A screen on top hides the storage, so `there` changes the bag while the dialog can't be seen.
  // A failed ASSERT leaves just this function, and the calling test goes on.
  UISubsystem::PushUIPlugin<BluePrintUILogic>();
  ui.Step(0.6);
  ASSERT_FALSE(ui.Shown("StorageFrame"));
  there();
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("StorageFrame"));
}

TEST(Storage, ADialogKnowsWhatWasUsedMeanwhile) {
  PlayerRig ui;
  ui.Have(kSteel, 7);
  OpenFirstMaterial(ui);
  for (int i = 0; i < 4; ++i) ui.Click("CountControler/AddButton");
  EXPECT_EQ(ui.Text("CountControler/Input"), "5");
  Leave(ui, [&] { ui.Have(kSteel, 3); });
  // The chosen 5 are more than the 3 that are left, so the count falls to 3.
  EXPECT_EQ(ui.Text("CountControler/Input"), "3");
  Leave(ui, [&] { ui.Receive(TSM_ITEMPACK_DEL{.ItemID = kSteel}); });
  EXPECT_FALSE(ui.Shown("StuffSellDialogFrame")) << "there is no steel any more";
}

TEST(Storage, AnOpenDialogFollowsTheBag) {
  PlayerRig ui;
  ui.Have(kLocked, 2);
  UISubsystem::PushUIPlugin<UseItemUILogic>(nullptr, InBag(kLocked));
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("AddButton"));
  // With 2 crates and 2 keys a second one can be opened, so AddButton appears in the dialog that
  // is already open.
  ui.Have(kKey, 2);  // a late purchase
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("AddButton"));
  ui.Receive(TSM_ITEMPACK_DEL{.ItemID = kLocked});  // it has expired
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("UseItemDialogFrame"));
}

TEST(Storage, ARecipeStaysChosenWhileThePlayerGetsMore) {
  PlayerRig ui;
  // Too little even for one part, which takes 20 scrap in the test with the server. The recipe can
  // be chosen all the same, and the choice has to outlast the change to 50.
  ui.Have(kScrap, 5);
  OpenFirstMaterial(ui);
  ui.Click("Recipe#2");
  ui.Click("CompPanel/AddButton");
  Leave(ui, [&] { ui.Have(kScrap, 50); });
  EXPECT_TRUE(ui.Shown("Recipe#2/Choiced"));
  EXPECT_EQ(ui.Text("CompPanel/Input"), "2");
  EXPECT_FALSE(ui.Shown("SellPanel"));
}

TEST(Storage, ARecipeForABoxShowsWhatIsInIt) {
  PlayerRig ui;
  // 5 of item 1000 become 1 of 3102, which is kChoice: TargetItem is the material that is used up
  // and Item is the result, despite their names.
  const TestTables tables({{&StdSynthesis::kClass, "ID TargetItem TargetNum Item NeedNum\n1 1000 5 3102 1\n"}},
                          TestTables::Others::OfTheGame);
  ui.Have(kScrap, 5);
  OpenFirstMaterial(ui);
  ui.Click("Recipe");
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("ChoiceItemFrame"));
}

TEST(Storage, WhatIsOnlyUsedElsewhereLeadsThere) {
  constexpr std::uint32_t kCrewBook = 16002;
  PlayerRig ui;
  for (const StdItem& row : GetMetaDataMap<StdItem>()) {
    // Materials with a material_type that can't be sold need a jump to the place where they are
    // used. Other items may have none, but a jump that is set must exist in the tables.
    const bool elsewhere = IsOfType(&row, EStdItemType::Material) && row.material_type && !row.can_sell;
    EXPECT_TRUE((!elsewhere && !row.jump) || GetMetaData<StdQuickJump>(row.jump)) << row.id;
    EXPECT_GT(row.item_type, 0) << row.id << " would be on no page of the storage";
  }
  ui.Have(kCrewBook, 3);
  ui.Pictures("crew-book", [&] {
    OpenFirstMaterial(ui);
    EXPECT_TRUE(ui.Shown("StuffSellDialogFrame/GotoButton"));
  });
}

TEST(Storage, TablesMayReplaceTheButtonsAboveMaterials) {
  PlayerRig ui;
  // The rows aren't in order and two of them have type 0, so the buttons must be told apart by id,
  // as in FilterRow/100.
  const TestTables tables({{&StdStuffgroup::kClass,
                            "id StdStuffType1 itemTypeName isShow\n100 0 ID_Other 1\n2 2 ID_Weapon 1\n1 0 ID_ALL 1\n"}},
                          TestTables::Others::OfTheGame);
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  ui.Click("StuffButton");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("FilterAllButton"));
  for (const char* button : {"FilterRow/1", "FilterRow/2", "FilterRow/100"}) EXPECT_TRUE(ui.Shown(button)) << button;
  EXPECT_FALSE(ui.Find("FilterRow/1")->Get<engine::Button>()->IsEnabled()) << "the page opens with everything";
}

TEST(Storage, AnnouncesNewLevelsOfThePass) {
  PlayerRig ui;
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.6);
  // From level 1 to 3, hence 2 levels gained.
  ui.Receive(PROTO_BATTLEPASS::TSM_BATTLEPASS_UPDATE{.level = 3});
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("Description"), "Pass levels gained: 2");
}

TEST(Storage, ShowsAnyNumberOfItems) {
  PlayerRig ui;
  for (const std::size_t count : {0, 5, 300}) {
    TSM_ITEMPACK_INIT pack;
    for (std::size_t i = 0; i < count; ++i) {
      // The first five have to fill both pages, as the checks below expect a tile on each when
      // count is 5: scrap and steel are materials, kChoice is on the other page. After ten stacks
      // the kinds repeat.
      constexpr std::uint32_t kSome[] = {kScrap, kSteel,  kVehicleParts, kOptics,    kChoice,
                                         kKey,   kLocked, kCrate,        kGoldCrate, kLentTank};
      // ItemID has to differ for each stack and starts at 1. Num grows with it, from 7 to 2100 for
      // the last of 300, so tiles show short and long numbers.
      const auto number = std::uint32_t(i + 1);
      pack.Item.push_back({.ItemID = number, .ItemStdID = kSome[i % std::size(kSome)], .Num = number * 7});
    }
    ItemManager::ClearItem();
    ui.Receive(std::move(pack));
    for (const char* tab : {"StuffButton", "ItemButton"}) {
      ui.Pictures(Format("storage-{0}-{1}", tab, count), [&] {
        UISubsystem::PushUIPlugin<StorageUILogic>();
        ui.Step(0.6);
        ui.Click(tab);
        ui.Step(0.3);
        EXPECT_EQ(ui.Shown("ItemItem"), count > 0);
        EXPECT_EQ(ui.Shown("EmptyLabel"), count == 0);
        if (count == 5) ui.Click("ItemItem");  // opens the item's dialog
        ui.Step(0.6);
      });
      UISubsystem::ClearAllUI();
    }
  }
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
