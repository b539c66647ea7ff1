/*
 * Tests CellList through a small mailbox screen made from a layout written in the test. The first
 * suite runs the same calls on three kinds of container: it shows lists of changing length and
 * checks texts, clicks, reuse of cells and the scroll offset. The second follows single cells
 * while Renew animates the removal of an entry. A Step lets frames pass after a call before the
 * result is read, except where the state right after the call is the point.
 */
#include "ui/lists/CellList.h"

#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/UiRig.h"
#include "ui/Refreshing.h"
#include "ui/Screen.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

struct Mail {
  std::string title;
};

struct MailCell : CellBase {
  using CellBase::CellBase;
  // Binds the label that Show writes to, so it has to run before the cell is filled.
  void LoadUI() override { need("Title", mTitle); }
  void Show(const Mail& mail) { UpdateLabel(mTitle, mail.title); }
  Ref<engine::Label> mTitle;
};

// Titles count from 0, while names such as "Mail#3" count cells from 1: the third cell shows "mail
// 2".
std::vector<Mail> Mails(int count) {
  std::vector<Mail> mails;
  for (int i = 0; i < count; ++i) mails.push_back({"mail " + std::to_string(i)});
  return mails;
}

struct Mailbox : Named<UIBinding> {
  // root is initialised before the body runs, so BindingRoot already returns the node when need
  // looks for "Mails".
  explicit Mailbox(Ref<engine::Node> node) : root(std::move(node)) { need("Mails", mails); }
  Ref<engine::Node> BindingRoot() const override { return root; }
  Ref<engine::Node> root;
  CellList<MailCell> mails;
};

// The same calls for every layout of the cells.
class Lists : public testing::TestWithParam<std::string_view> {};

TEST_P(Lists, ShowAsManyCellsAsThereAreData) {
  UiRig ui;
  // Format puts the parameter of the suite in place of {0}, for example "grid cell=400x60 cols=1".
  engine::Module<engine::Layouts>().Put("Test", Format(R"(
Test         box 400x300
  View       scroll fill
    Mails    {0}
      Mail   cell 400x60 touch
        Title label fill
)",
                                                       GetParam()));
  Mailbox screen(ui.Make("Test"));
  int made = 0;
  std::string clicked;
  // Set before the first Show, so that made counts the first cells too. The click handler keeps a
  // reference to the cell and reads its title at the time of the click; a reused cell thus reports
  // the entry it shows now.
  screen.mails.OnNew([&](MailCell& cell) {
    ++made;
    UIBinding::AddWidgetClickCallback(cell.GetItemObj(),
                                      [&](const Ref<engine::Node>&) { clicked = cell.mTitle->Text(); });
  });
  screen.mails.Show(Mails(3), &MailCell::Show);
  ui.Step();
  EXPECT_EQ(ui.Text("Mail#3"), "mail 2");
  EXPECT_FALSE(ui.Shown("Mail#4"));
  ui.Click("Mail#2");
  EXPECT_EQ(clicked, "mail 1");

  // A filler may also take the index, which counts from 0: the only entry becomes "0: mail 0".
  screen.mails.Show(Mails(1), [](MailCell& cell, const Mail& mail, int index) {
    cell.Show({std::to_string(index) + ": " + mail.title});
  });
  ui.Step();
  EXPECT_EQ(ui.Text("Mail"), "0: mail 0");
  EXPECT_FALSE(ui.Shown("Mail#2"));
  EXPECT_EQ(made, 3) << "cells are reused";

  // New entries don't scroll a list that the player is reading.
  screen.mails.Show(Mails(20), &MailCell::Show);
  const auto view = UIBinding::GetUIComponet<engine::ScrollView>(screen.root, "View");
  ui.Step();
  // Twenty cells of 60 are 1200 high in a view of 300, so an offset of 300 is well inside the
  // range and would change only if Show moved it.
  view->SetOffset({0, 300});
  screen.mails.Show(Mails(21), &MailCell::Show, kKeepPlace);
  ui.Step();
  EXPECT_EQ(view->Offset().y, 300);
  Refreshing::Ins().now = true;  // nor do changes of a balance
  screen.mails.Show(Mails(21), &MailCell::Show);
  // The flag lives in a shared object, so it is put back at once; otherwise later calls would keep
  // their place as well.
  Refreshing::Ins().now = false;
  ui.Step();
  EXPECT_EQ(view->Offset().y, 300);
  // Collects the wrong indices instead of checking inside the loop, so that one failure names them
  // together.
  std::string indices;
  screen.mails.Each([&](MailCell& cell, int index) {
    if (cell.mTitle->Text() != "mail " + std::to_string(index)) indices += std::to_string(index) + " ";
  });
  EXPECT_EQ(indices, "") << "cells of invisible entries aren't filled";
  screen.mails.Clear();
  ui.Step();
  EXPECT_FALSE(ui.Shown("Mail"));
  EXPECT_EQ(ui.Problems(), "");
}

// With one column of cells as wide as the box, the grid looks like the other two, and the same
// expectations hold.
INSTANTIATE_TEST_SUITE_P(All, Lists, testing::Values("list", "grid cell=400x60 cols=1", "col"));

// A list whose cells have two tweens that Renew uses: group 11 fades a cell out in 0.1 s, then
// group 12 moves others over one cell height, 60, in 0.2 s. The steps of the tests depend on these
// times: 0.2 s after Renew the fade is over and the move is about half done.
struct RenewedList : testing::Test {
  RenewedList() {
    engine::Module<engine::Layouts>().Put("Test", R"(
Test         box 400x300
  View       scroll fill
    Mails    list
      Mail   cell 400x60
        ~ alpha 1..0 0.1 group=11
        ~ position 0,-60..0,0 0.2 group=12
        Title label fill
)");
    // The mailbox needs the made node in its constructor, and that exists only after Put; hence
    // the optional. It is declared after ui and so destroyed before it.
    screen.emplace(ui.Make("Test"));
  }
  static void Fill(MailCell& cell, const std::string& title) { cell.Show({title}); }
  // Adds the position of the list to that of the cell, because either of them may move. Larger
  // values are higher up. A title that no cell shows gives 0.
  float Height(std::string_view title) const {  // in the view
    float found = 0;
    screen->mails.Each([&](MailCell& cell, int) {
      const Ref<engine::Node> object = cell.GetItemObj();
      if (cell.mTitle->Text() == title) found = object->LocalPosition().y + object->Parent()->LocalPosition().y;
    });
    return found;
  }
  UiRig ui;
  std::optional<Mailbox> screen;
};

// Also if the list is filled again meanwhile.
TEST_F(RenewedList, LetsTheCellsBelowCloseTheGap) {
  screen->mails.Show(std::vector<std::string>{"first", "second", "third"}, &Fill);
  ui.Step();
  const float first = Height("first"), second = Height("second"), third = Height("third");
  screen->mails.Renew(std::vector<std::string>{"first", "third"}, &Fill);
  // The third entry already has the second index, yet its cell must still stand where it was, or
  // it would jump before the move begins.
  EXPECT_EQ(Height("third"), third);
  ui.Step(0.2);
  EXPECT_EQ(Height("first"), first);
  EXPECT_GT(Height("third"), third);
  EXPECT_LT(Height("third"), second);
  // Filling the list in the middle of the move must neither stop it nor start it afresh: 0.5 s
  // after Renew the cell has arrived.
  screen->mails.Refresh();
  ui.Step(0.3);
  EXPECT_EQ(Height("third"), second);
}

TEST_F(RenewedList, LetsTheCellsAboveComeDownAtItsEnd) {
  std::vector<std::string> titles{"0", "1", "2", "3", "4", "5", "6", "7"};
  screen->mails.Show(titles, &Fill);
  ui.Step();
  // Eight cells of 60 are 480 high, so in a view of 300 the offset 180 is the end of the list.
  // With seven cells the end is at 120: the last cell stays where it is, and those above the gap
  // come down by 60.
  UIBinding::GetUIComponet<engine::ScrollView>(screen->root, "View")->SetOffset({0, 180});
  ui.Step();
  const float fifth = Height("5"), sixth = Height("6"), last = Height("7");
  titles.erase(titles.begin() + 6);
  screen->mails.Renew(titles, &Fill);
  ui.Step(0.2);
  EXPECT_NEAR(Height("7"), last, 0.01) << "it has nowhere to go";
  EXPECT_LT(Height("5"), fifth);
  EXPECT_GT(Height("5"), sixth);
  ui.Step(0.3);
  EXPECT_NEAR(Height("5"), sixth, 0.01);
}

}  // namespace
