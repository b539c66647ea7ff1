/*
 * Exercises list cells and the widget helpers around them. MailItem shows the usual path: MakeCell
 * ties a cell to a node, LoadUI looks up its widgets, ReloadDatas fills them, and clicks come back
 * to OnClickItem or to the handler given for a button. The other tests cover pictures that must be
 * dropped, data read as another type, row tweens, and helpers that hide empty labels or move a
 * node along one axis.
 */
#include "ui/cells.h"

#include "base/Format.h"
#include "engine/ui/layout.h"
#include "tests/rig/UiRig.h"
#include "ui/WidgetHelper.h"

#include <gtest/gtest.h>

namespace {

struct Mail {
  std::string title;
};

struct MailItem : UIItemBase<Mail> {
  using UIItemBase::UIItemBase;
  void LoadUI() override {
    // The layout has neither Sender nor Stamp: need reports the missing widget in Problems, while
    // find stays silent.
    need("Title", mTitle);
    need("Delete").text("ID_Cancel").click(this, &MailItem::OnDelete);
    need("Sender", mSender);
    find("Stamp", mStamp);
  }
  void ReloadDatas(Mail mail) override {
    UpdateLabel(mTitle, mail.title);
    UpdateLabel(mSender, "nobody");  // the layout doesn't have this label
    // This comes last because it moves the mail away. Afterwards mTData holds the entry, which the
    // click handlers read.
    UIItemBase::ReloadDatas(std::move(mail));
  }
  void OnClickItem(Ref<engine::Node>) override { received += "opened " + mTData.title + " "; }
  void OnDelete(Ref<engine::Node>) { received += "deleted " + mTData.title + " "; }

  Ref<engine::Label> mTitle, mSender;
  Ref<engine::Node> mStamp;
  std::string received;
};

TEST(Cells, FillAndAnswer) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Mails", R"(
Mails        col 400x300 gap=4
  MailItem   row x60 touch look=cell
    Title    label fill
    Delete   button 120x50
)");
  const auto list = ui.Make("Mails");
  const auto first = MakeCell<MailItem>(list->Child(0), true);
  const auto second = MakeCell<MailItem>(UIBinding::NewUIObjectInstance(list->Child(0)), true);
  first->ReloadDatas({"Orders"});
  second->ReloadDatas({"Rewards"});
  ui.Step();
  EXPECT_EQ(ui.Text("MailItem#2/Title"), "Rewards");
  EXPECT_EQ(ui.Text("Delete"), L("ID_Cancel"));
  // The title has no handler of its own, so its click opens the row. The click on Delete below
  // must not open the row as well.
  ui.Click("MailItem/Title");
  ui.Click("MailItem#2/Delete");
  EXPECT_EQ(first->received, "opened Orders ");
  EXPECT_EQ(second->received, "deleted Rewards ");
  // Both cells lack the label, but the problem is listed once.
  EXPECT_EQ(ui.Problems(), "(anonymous namespace)::MailItem, MailItem: \"Sender\" is missing\n");
}

TEST(Cells, ForgetThePictureOfTheLastEntry) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Row", "Row row 100x40\n  Flag picture 40x40\n");
  const auto flag = ui.Make("Row")->GetBelow<engine::Picture>();
  UIHelper::UpdateTexture(flag, "GUI/Icons/BigFlag/flag_1");
  ui.Step();
  UIHelper::UpdateTexture(flag, "");  // another player, whose country has no flag
  EXPECT_FALSE(UIHelper::IsActive(flag));
  // Shows the picture again to prove that the old texture is gone and not merely hidden.
  UIHelper::ActiveGameObject(flag, true);
  ui.Step();
  EXPECT_FALSE(flag->texture);
  EXPECT_EQ(flag->standIn, "");
}

TEST(Cells, ReadDataOfAnyType) {
  engine::Engine engine;
  const auto cell = MakeCell<ItemBase>(7, engine::Node::New("Tab"));
  // A cell without data gives the default value of the type asked for. So does data that can't be
  // converted, such as "text" read as int below.
  EXPECT_EQ(cell->ItemDataT<int>(), 0);
  cell->ReloadDatas(std::uint16_t(300));
  EXPECT_EQ(cell->ItemDataT<int>(), 300);
  EXPECT_EQ(cell->ItemDataT<std::string>(), "");
  cell->ReloadDatas("text");
  EXPECT_EQ(cell->ItemDataT<int>(), 0);
  EXPECT_EQ(cell->ItemDataT<std::string>(), "text");
}

TEST(Cells, RowsCloseTheGap) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Row", R"(
Row   box 400x60
  ~ position 0,0..0,0 0.2 group=11
  ~ position 0,0..0,0 0.3 group=13
)");
  const auto row = MakeCell<ItemTweenBase>(ui.Make("Row"), 42);
  row->GetItemObj()->SetLocalPosition({0, -300, 0});
  // These two indices are what the finished callback receives, as "2 8".
  row->ReloadIndex(2, 8);
  row->ReloadItemRootTweenPos({0, 100, 0});
  std::string received;
  const ItemTweenBase::Finished finished = [&](int wrap, int real) { received = Format("{0} {1}", wrap, real); };
  // The animation kind selects a tween by its group: the pop plays group 11 and returns its 0.2
  // seconds.
  EXPECT_FLOAT_EQ(row->PlayTweenAnimation(ItemTweenBase::kPop, finished), 0.2f);
  ui.Step(0.5);
  EXPECT_EQ(received, "2 8");
  // The row started at -300 and the offset is 100, so the pop ends at -200. The push down then
  // brings it back to -300.
  EXPECT_NEAR(row->GetItemObj()->LocalPosition().y, -200, 0.1);
  row->PlayTweenAnimation(ItemTweenBase::kPushToDown);
  ui.Step(0.5);
  EXPECT_NEAR(row->GetItemObj()->LocalPosition().y, -300, 0.1);
  received.clear();
  EXPECT_EQ(row->PlayTweenAnimation(ItemTweenBase::kPushToUp, finished), 0);
  EXPECT_EQ(received, "") << "the row has no such tween";
}

TEST(Widgets, MoveAlongOneAxis) {
  engine::Engine engine;
  const auto node = engine::Node::New("Target");
  using namespace UIHelper;
  node->SetLocalPosition({1, 2, 3});
  // The last argument is added to the value, so y becomes 5 + 2 = 7. E_XY is not a single axis,
  // and the 99 changes nothing.
  SetTransformLocalPosition(node, 5, Axis::E_Y, 2);
  SetTransformLocalPosition(node, 99, Axis::E_XY);
  EXPECT_EQ(node->LocalPosition(), (engine::Vec3{1, 7, 3}));
}

TEST(Widgets, HideWhileThereIsNothingToShow) {
  engine::Engine engine;
  const auto parent = engine::Node::New("Parent"), node = engine::Node::New("Label", parent);
  const auto label = node->Add<engine::Label>();
  using namespace UIHelper;
  // The number 0 counts as nothing to show and hides the label; 1 shows it again.
  UIHelper::UpdateLabel(label, 0);
  EXPECT_FALSE(IsActive(label));
  UIHelper::UpdateLabel(label, 1);
  EXPECT_TRUE(IsActive(label));
  EXPECT_EQ(label->Text(), "1");
  SetLabelInfo(label, "hidden", false);
  EXPECT_FALSE(IsActive(label));
  EXPECT_EQ(label->Text(), "hidden");
  // With true as the last argument, an empty text hides the parent too.
  UIHelper::UpdateLabel(label, std::string(), true);
  EXPECT_FALSE(IsActive(parent));
  // These functions accept a missing target.
  SetLabelInfo(Ref<engine::Label>(), "text");
  UISetters::UpdateFillAmount(nullptr, 1);
  EXPECT_EQ(GetChildCount(nullptr), 0);
}

}  // namespace
