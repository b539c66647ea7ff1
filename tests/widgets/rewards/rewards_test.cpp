/*
 * Opens the lists and windows that show rewards and reads back what the player would see. The
 * tests fill a list, let the UI step, and then check texts, positions and the number of children,
 * which must stay small however long the data are. Several fill or open the same thing twice, so
 * that nothing of the earlier contents or scrolling may remain. The last test takes pictures of
 * the windows with fuller data.
 */
#include "engine/ui/layout.h"
#include "tables/rows_lottery.h"
#include "tests/rig/Items.h"
#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"
#include "widgets/rewards/CommonRankRewardUILogic.h"
#include "widgets/rewards/CommonRewardUILogic.h"
#include "widgets/rewards/RewardData.h"

#include <gtest/gtest.h>

#include <algorithm>

// The name is enough for PushUIPlugin's template argument. It stands outside the unnamed
// namespace, where it would declare a different class.
class WaitingUILogic;

namespace {

// Every item is the same steel with a count of 7, so any count shown reads "7". Zero kinds give an
// empty list.
ItemDatas Some(std::size_t kinds) { return ItemDatas(kinds, ItemData::CreatItemData(kSteel, 7)); }

struct Ranks : CommonRankRewardUILogic {
  std::vector<CommonRankData> ranks;
  // Takes a copy at each ShowUI, so a test can change ranks and show the same screen again. The
  // order comes from sorting by CustomID here; ranks keeps the order in which it was filled.
  void InitData() override {
    mRewardDatas = ranks;
    std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
  }
};

TEST(RankRewards, AreListedByRank) {
  UiRig ui;
  Ranks screen;
  screen.Init({}, ui.Make("RankRewardView"), {});
  screen.ShowUI({});
  ui.Step();
  EXPECT_FALSE(ui.Shown("RankLabel"));

  // Given out of order on purpose. The first rank has more items than its grid may create children
  // for, and the second has none, so its row shows a label but no count.
  screen.ranks = {{3, "Third", Some(1)}, {1, "First", Some(40)}, {2, "Second", {}}};
  screen.ShowUI({});
  ui.Step();
  EXPECT_EQ(ui.Text("RankRewardItem#1/RankLabel"), "First");
  EXPECT_EQ(ui.Text("RankRewardItem#2/RankLabel"), "Second");
  EXPECT_EQ(ui.Text("RankRewardItem#3/RankLabel"), "Third");
  EXPECT_EQ(ui.Text("RankRewardItem#1/ItemCount"), "7");
  EXPECT_FALSE(ui.Shown("RankRewardItem#2/ItemCount"));
  const auto grid = UIBinding::GetUIGameObject(ui.Find("RankRewardItem#1"), "ItemGrid");
  EXPECT_LT(UIHelper::GetChildCount(grid), 20);

  // Adds 496 ranks, which makes 499. The list still may hold fewer than 12 children, so rows are
  // reused while it scrolls, and after the drags the first of them shows another rank.
  for (int rank = 4; rank < 500; ++rank) screen.ranks.push_back({rank, std::to_string(rank), Some(3)});
  screen.ShowUI({});
  ui.Step();
  EXPECT_LT(UIHelper::GetChildCount(UIBinding::GetUIGameObject(screen.GetGameObject(), "RankRewardItemGrid")), 12);
  for (int i = 0; i < 3; ++i) ui.Drag("RankRewardItem#3/RankLabel", {0, 300});
  EXPECT_NE(ui.Text("RankRewardItem#1/RankLabel"), "First");
  EXPECT_EQ(ui.Problems(), "");
}

TEST(RewardLists, StandWhereTheScreenWants) {
  UiRig ui;
  CommonRewardUILogic rewards;
  rewards.RefreshReward(Some(2));  // no effect before Init
  rewards.Init(ui.Make("CommonRewardUILogic"));
  const auto left = [&](std::size_t count, UIHelper::PivotType pivot) {
    rewards.RefreshReward(Some(count), pivot);
    ui.Step();
    return ToScreen(*ui.Find("PublicWrapItem")).x;
  };
  const float atLeft = left(1, UIHelper::PivotType::E_Left);
  // 1334 is the screen's width, so a single centred item stands at 667.
  EXPECT_NEAR(left(1, UIHelper::PivotType::E_Center), 1334 / 2, 1);
  EXPECT_LT(atLeft, 500);
  // Fifty items don't fit. Centring them would push the first ones out beyond the left edge, so
  // the list begins at the left as usual.
  EXPECT_EQ(left(50, UIHelper::PivotType::E_Center), atLeft);
  rewards.RefreshReward({});
  ui.Step();
  EXPECT_FALSE(ui.Shown("PublicWrapItem"));
}

TEST(BoxPreview, KeepsItsItemsWhenItIsUncovered) {
  UiRig ui(StageType_Login);
  UIHelper::ShowBoxPreview({"Supply box", {{int(kSteel), 50}, {int(kVehicleParts), 1}, {999, 5}}});
  ui.Step(1);
  // Another plugin covers the preview, which hides. When it is popped, the preview must show its
  // title and items again without being given them anew.
  UISubsystem::PushUIPlugin<WaitingUILogic>();
  ui.Step(1);
  EXPECT_FALSE(ui.Shown("TitleLabel"));
  UISubsystem::PopUIPlugin();
  ui.Step(1);
  EXPECT_EQ(ui.Text("TitleLabel"), "Supply box");
  EXPECT_EQ(ui.Text("ItemTemplate#1/ItemCount"), "50");
  EXPECT_FALSE(ui.Shown("ItemTemplate#2/ItemCount"));  // a single item needs no count
  EXPECT_TRUE(ui.Shown("ItemTemplate#3"));             // an unknown item
  UISubsystem::BackUIFrame();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("BoxPreviewFrame"));

  // Only a title is given; no item of the earlier preview may be left over.
  UIHelper::ShowBoxPreview({"Empty box"});
  ui.Step(1);
  EXPECT_EQ(ui.Text("TitleLabel"), "Empty box");
  EXPECT_FALSE(ui.Shown("ItemTemplate"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(RewardDrop, ListsGroupsOfItems) {
  UiRig ui;
  std::vector<StdMedalExchangepreview> rows(10);
  for (StdMedalExchangepreview& row : rows) {
    row.name = "Group";
    row.describe = "Its items";
    row.item3 = kVehicleParts;
  }
  // The first row has items in its first and third slots. The empty second slot leaves no gap:
  // they appear as PublicItem#1 and #2.
  rows[0].item1 = kSteel;
  const StdItem other;
  // The list holds pointers to rows of different types, so rows and other must live longer than
  // the window needs them. The StdItem has its place as the second group but shows no items.
  RewardDropParam drop{"Prizes", {&rows[0], &other}};
  // Together with the two above that makes 12 groups, twice as many as may have rows at once.
  for (const StdMedalExchangepreview& row : rows) drop.AwardDataList.push_back(&row);
  UIHelper::ShowDropRewardPreview(drop);
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("AwardTitle"), "Prizes");
  EXPECT_TRUE(ui.Shown("DropItem#1/PublicItem#2"));
  EXPECT_FALSE(ui.Shown("DropItem#1/PublicItem#3"));
  EXPECT_FALSE(ui.Shown("DropItem#2/PublicItem"));
  EXPECT_LE(UIHelper::GetChildCount(ui.Find("DropWrap")), 7);  // six rows and their template
  ui.Click("CloseButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("DropPartFrame"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(RuleDescription, BeginsAtItsTop) {
  UiRig ui;
  std::string rules;
  for (int i = 0; i < 60; ++i) rules += "A rule that everybody knows.\n";
  UIHelper::ShowRuleDes({"Help", rules});
  ui.Step(0.5);
  const float top = ToScreen(*ui.Find("Rules")).y;
  ui.Drag("TextView", {0, 200});
  EXPECT_GT(ToScreen(*ui.Find("Rules")).y, top + 50);
  ui.Tap({20, 300});  // beside the window
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("RuleDescribeFrame"));
  // The first window was scrolled before it was closed. The new one must begin at the same height
  // as that one did at first.
  UIHelper::ShowRuleDes({"Odds", rules});
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("RuleTitle"), "Odds");
  EXPECT_NEAR(ToScreen(*ui.Find("Rules")).y, top, 1);
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Rewards, Look) {
  UiRig ui;
  ui.Pictures("box", [] {
    UIHelper::ShowBoxPreview({L("ID_Item_3101"), {{2001, 150}, {2002, 20000}, {1004, 12}, {4001, 1}}});
  });
  ui.Pictures("boxfull", [] {
    UIHelper::ShowBoxPreview(
        {L("ID_Item_3101"), {{2001, 150}, {2002, 20000}, {1004, 12}, {4001, 1}, {1001, 5}, {3102, 1}, {8001, 1}}});
  });
  engine::Module<engine::Layouts>().Put("RankPage", R"(
RankPage              col fill page pad=60,40 gap=20
  RankRewardView      RankRewardView
)");
  Ref<engine::Node> page;
  std::unique_ptr<Ranks> screen;
  ui.Pictures("ranks", [&] {
    // This may run several times, so the page of the run before is removed first. Both page and
    // screen live outside the lambda, because they are needed until the picture is taken.
    engine::DestroyNow(page);
    page = ui.Make("RankPage");
    screen = std::make_unique<Ranks>();
    for (int rank = 1; rank < 9; ++rank) {
      ItemDatas items;
      // Higher ranks get more: rank 1 has 10 items of 5000 each, rank 8 has 3 of 625. The ids
      // repeat after six.
      for (int item = 0; item < 11 - rank; ++item)
        items.push_back(ItemData::CreatItemData(std::uint32_t(1000 + item % 6), std::uint32_t(5000 / rank)));
      // Each row stands for ten places: rank 1 is "1 – 10", rank 2 is "11 – 20".
      screen->ranks.push_back({rank, std::to_string(rank * 10 - 9) + " – " + std::to_string(rank * 10), items});
    }
    screen->Init({}, page, {});
    screen->ShowUI({});
  });
  engine::DestroyNow(page);
  std::vector<StdMedalExchangepreview> rows(10);
  for (StdMedalExchangepreview& row : rows) {
    row.name = "ID_Item_3102";
    row.describe = "ID_ItemDesc_3102";
    row.item1 = 4001;
    row.item2 = 1004;
    row.item3 = 3101;
  }
  ui.Pictures("drop", [&] {
    RewardDropParam drop{L("ID_Item_3101")};
    for (const StdMedalExchangepreview& row : rows) drop.AwardDataList.push_back(&row);
    UIHelper::ShowDropRewardPreview(drop);
  });
  ui.Pictures("rules", [] {
    std::string rules;
    for (int i = 1; i <= 32; ++i) rules += Format("{0}. {1}\n", i, L(Format("ID_Reminder_{0}", i)));
    UIHelper::ShowRuleDes({L("ID_ProbabilityPrompt"), rules});
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
