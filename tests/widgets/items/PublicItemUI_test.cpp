/*
 * Tries the cell that shows one item, alone and in lists. Init gives it an item with a count, how
 * many the player owns and a colour for too few, and a test then reads the labels and marks by
 * node name. Lists reuse cells, so several tests fill the same cell again and check that nothing
 * of the last item remains. The final test lays out every item of the tables in several languages
 * and widths, mainly for pictures.
 */
#include "widgets/items/PublicItemUI.h"

#include "core/state/GlobalDatas.h"
#include "engine/render/screen.h"
#include "engine/ui/layout.h"
#include "resources/looks/Ink.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tests/rig/Items.h"
#include "tests/rig/UiRig.h"
#include "ui/WidgetHelper.h"
#include "widgets/items/ItemScrollViewControl.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <gtest/gtest.h>

#include <map>

namespace {

constexpr std::uint32_t kKestrelItem = 4001, kKestrelForDays = 4002, kBulwarkForBattles = 4003;

struct ItemCells : testing::Test {
  UiRig ui;
  template <class T = PublicItemUI> std::shared_ptr<T> Cell() { return MakeCell<T>(ui.Make("PublicItem")); }
  static std::shared_ptr<ItemData> Some(std::uint32_t item, std::uint32_t count = 1) {
    return ItemData::CreatItemData(item, count);
  }
};

TEST_F(ItemCells, ShowOwnedAndNeededCounts) {
  const auto cell = Cell();
  // A new cell is hidden until it gets an item, and Init with null hides it again.
  EXPECT_FALSE(ui.Shown("PublicItem"));
  constexpr engine::Color kRed{1, 0, 0, 1};
  // Ten are needed, and maxCount is how many the player owns. Too few are written in the given
  // colour before the need; kNoneOwned looks like 0. Other negative numbers, such as -5, leave the
  // plain count.
  static constexpr struct {
    int maxCount;
    std::string_view text;
  } kTexts[] = {{PublicItemUI::kPlainCount, "10"},
                {3, "[ff0000]3[-]/10"},
                {0, "[ff0000]0[-]/10"},
                {PublicItemUI::kNoneOwned, "[ff0000]0[-]/10"},
                {-5, "10"}};
  for (const auto& [maxCount, text] : kTexts) {
    cell->Init(Some(kSteel, 10), maxCount, kRed);
    EXPECT_EQ(ui.Text("ItemCount"), text);
  }
  cell->Init(Some(kSteel, 10), PublicItemUI::kNoCount);
  ui.Step();
  EXPECT_FALSE(ui.Shown("ItemCount"));
  cell->Init(nullptr);
  EXPECT_FALSE(ui.Shown("PublicItem"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(ItemCells, ReceiveHowLongAVehicleStays) {
  const auto cell = Cell();
  // Joins the text with what else is visible: " o" for the limit's sprite and " owned" for the
  // mark of a vehicle that the player already has.
  const auto limit = [&](std::uint32_t item) {
    cell->Init(Some(item));
    ui.Step();
    return ui.Text("LimitLabel") + (ui.Shown("LimitSprite") ? " o" : "") + (ui.Shown("OwnParent") ? " owned" : "");
  };
  EXPECT_EQ(limit(kKestrelForDays), "[ffffff]3d[-] o");
  EXPECT_EQ(limit(kBulwarkForBattles), "5 uses o");
  EXPECT_EQ(limit(kKestrelItem), UICommonUtil::Inked("Forever", "accent"));
  // This is the vehicle that the item gives, so the same item is now marked as owned.
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = 110024, .IsGet = true});
  EXPECT_EQ(limit(kKestrelItem), UICommonUtil::Inked("Forever", "accent") + " owned");
  // Several at once show a count too, and the limit has to move at least 10 above it.
  cell->Init(Some(kKestrelItem, 3));
  ui.Step();
  const auto height = [&](const char* label) { return engine::ToScreen(*ui.Find(label), {}).y; };
  EXPECT_GT(height("LimitLabel"), height("ItemCount") + 10) << "the count covers it";
  cell->Init(Some(kSteel));
  ui.Step();
  EXPECT_FALSE(ui.Shown("LimitVehicle"));
}

TEST_F(ItemCells, DontKeepTheIconOfAnotherItem) {
  const auto cell = Cell();
  cell->Init(Some(kSteel));
  // Set by hand in place of a finished download, so that there is an old picture to get rid of.
  cell->ItemIcon()->SetTexture(std::make_shared<engine::Texture>());  // the picture has loaded
  cell->Init(Some(kCrate));                                           // an item without a picture
  ui.Step(0.2);
  EXPECT_FALSE(cell->ItemIcon()->texture);
  // Only the picture goes; its node stays visible.
  EXPECT_TRUE(ui.Shown("ItemIcon"));
}

// Cells of features notify their screens; only the plain cell tells where to get missing items.
TEST_F(ItemCells, AnswerClicks) {
  // Adds nothing of its own: being another type is enough to make the cell a feature's.
  struct Other : PublicItemUI {
    using PublicItemUI::PublicItemUI;
  };
  int asked = 0;
  // Counts the requests where the game would open the list of sources.
  GameManager::GetSubsystem<UISubsystem>()->OnShowGoodsSource = [&] { ++asked; };
  std::string clicked;
  // Gives back the total so far, not the requests of this click. That is why the last call, which
  // adds none, still expects 1.
  const auto click = [&](PublicItemUI& cell, std::uint32_t item, int owned) {
    cell.SetItemClickCallBack([&](const auto& data) { clicked += std::to_string(data->ItemStdID()) + " "; });
    cell.Init(Some(item, 5), owned);
    ui.Step();
    ui.Click("PublicItem");
    // Hidden so that the next click by the same name doesn't meet this cell.
    cell.SetActive(false);
    return asked;
  };
  const auto plain = Cell();
  // Five of five is enough, and a plain count says nothing about what is owned. Only four of five
  // asks for sources, but the callback runs for each click.
  EXPECT_EQ(click(*plain, kSteel, 5), 0);
  EXPECT_EQ(click(*plain, kSteel, PublicItemUI::kPlainCount), 0);
  EXPECT_EQ(click(*plain, kSteel, 4), 1);
  EXPECT_EQ(click(*Cell<Other>(), kCrate, 4), 1);
  EXPECT_EQ(clicked, "1001 1001 1001 3101 ");
}

TEST_F(ItemCells, FillLists) {
  engine::Module<engine::Layouts>().Put("Awards", R"(
Awards          scroll 500x100
  ItemWrap      list gap=8
    PublicItem  PublicItem
)");
  engine::Module<engine::Layouts>().Put("Rewards", R"(
Rewards               scroll 500x200
  ItemInfoGrid        grid cell=100x100
    ItemInfoTemplate  PublicItem
)");
  const auto awards = ui.Make("Awards");
  PublicItemScrollViewControl list(awards);
  list.RefreshRewardItemInfo(std::vector<PublicItemData>(1000, {kSteel, 7}));
  ui.Step();
  EXPECT_EQ(ui.Text("PublicItem#3/ItemCount"), "7");
  // A thousand items need only the few cells that fit into the width of 500; they are reused while
  // scrolling.
  EXPECT_LT(UIHelper::GetChildCount(UIBinding::GetUIGameObject(awards, "ItemWrap")), 12);
  list.RestItemScrollViewControl();
  ui.Step();
  EXPECT_FALSE(ui.Shown("PublicItem"));

  ui.Make("Rewards");
  ItemScrollViewControl grid(ui.Find("Rewards"));
  grid.RefreshRewardItemInfo(0, kSteel, 1);
  grid.RefreshRewardItemInfo(1, kCrate, 2);
  grid.RefreshRewardItemInfo(2, 999, 1);  // there is no such item: an empty cell
  grid.RefreshRewardItemInfo(3, 999, 5);
  grid.Reposition();
  ui.Step();
  // A count of 1 isn't written, but larger ones are, even in a cell whose item doesn't exist.
  EXPECT_FALSE(ui.Shown("ItemInfoTemplate/ItemCount"));
  EXPECT_EQ(ui.Text("ItemInfoTemplate#2/ItemCount"), "2");
  EXPECT_TRUE(ui.Shown("ItemInfoTemplate#3"));
  EXPECT_FALSE(ui.Shown("ItemInfoTemplate#3/ItemCount"));
  EXPECT_EQ(ui.Text("ItemInfoTemplate#4/ItemCount"), "5");
  EXPECT_EQ(ui.Problems(), "");
}

// Every item of the tables has an icon. PICTURES=/tmp takes screenshots of the cells.
TEST_F(ItemCells, KnowAllItems) {
  engine::Module<engine::Layouts>().Put("Sheet", R"(
Sheet        col fill page pad=20,20 gap=20
  Cells      grid fill cell=96x96 gap=12
    Item     PublicItem
  Small      grid x190 cell=80x80 gap=12
    Item     PublicItem 80x80
)");
  constexpr engine::Color kRed{1, 0.35f, 0.3f, 1}, kGreen{0.5f, 0.9f, 0.4f, 1};
  // Item 1002 can still improve the vehicle's parts.
  VehicleDatas::Ins().VehiclesBasePartList = {{.PartStdID = 1100251, .Rank = 1}};
  VehicleDatas::Ins().AddVehicle({.VehicleStdID = 110025, .IsGet = true, .IsBattleList = true, .Rank = 1});
  std::map<std::uint32_t, int> items;  // and the size of their stacks
  for (const StdItem& row : GetMetaDataMap<StdItem>()) items[std::uint32_t(row.id)] = row.stack_limit;
  for (const auto language : {SystemLanguage::English, SystemLanguage::ChineseSimplified})
    for (const int width : {1000, 1334, 1750}) {
      // Width and language are set before the sheet is made, so that each of the six sheets is
      // laid out for its own.
      engine::Module<engine::Screen>() = {width, 750};
      ui.Speak(language);
      const auto sheet = ui.Make("Sheet");
      std::vector<std::shared_ptr<PublicItemUI>> cells;
      for (const char* grid : {"Cells", "Small"}) {
        // The node in the layout is the pattern that the cells are copied from.
        const auto root = UIBinding::GetUIGameObject(sheet, grid), first = UIBinding::GetUIGameObject(root, "Item");
        const auto add = [&](std::uint32_t item, std::uint32_t count, int owned = PublicItemUI::kPlainCount,
                             engine::Color color = {}) {
          cells.push_back(MakeCell<PublicItemUI>(UIBinding::NewUIObjectInstance(first)));
          cells.back()->Init(Some(item, count), owned, color);
        };
        // Picks a typical count from the size of a stack: 1 for a limit of 0, 125000 for one above
        // 9999, otherwise 12.
        for (const auto& [id, stack] : items) add(id, stack == 0 ? 1 : stack > 9999 ? 125000 : 12);
        // The cases that the tables can't give: too few, more than enough, no count, a very long
        // count and an item already received.
        add(kSteel, 5, 3, kRed);
        add(kSteel, 120, 340, kGreen);
        add(kSteel, 5, PublicItemUI::kNoCount);
        add(kSteel, 999999999);
        add(kCrate, 1);
        cells.back()->SetIsGet(true);
        first->SetActive(false);
        root->Get<engine::Grid>()->Reposition();
      }
      ui.Step(0.2);
      ui.Picture(Format("items-{0}-{1}", StringMessageLoc::LanguageName(language), width));
      // Destroyed at once, or the next sheet would be drawn over this one.
      engine::DestroyNow(sheet);
    }
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
