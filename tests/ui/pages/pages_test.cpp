/*
 * Checks how pages that share a tab strip react when a tab is chosen. Each Page holds a type and
 * writes its callbacks into one string shared with the others, so the test sees their order across
 * pages as well as what is visible. SwitchUI goes to every page, and a page shows itself only if
 * the number is its own type.
 */
#include "engine/ui/layout.h"
#include "tests/rig/UiRig.h"
#include "ui/pages/TemplateUIBase.h"

#include <gtest/gtest.h>

namespace {

struct Page : TemplateUIBase {
  Page(Ref<engine::Node> object, int type, std::string& received)
      : TemplateUIBase(std::move(object), true), type(type), received(received) {}
  void LoadUI() override { received += "load" + std::to_string(type) + " "; }
  void ReloadDatas() override { received += "data" + std::to_string(type) + " "; }
  void RefreshUI() override { received += "refresh" + std::to_string(type) + " "; }
  int TemplateUIType() const override { return type; }
  int type;
  std::string& received;
};

TEST(Pages, OnlyThePagesOfTheSelectedTabAreShown) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Test", R"(Test box fill
  Sign   box fill
    ~ alpha 0..1 0.2
  Gift   box fill
  Shop   box fill
)");
  const auto root = ui.Make("Test");
  std::string received;
  std::vector<std::shared_ptr<Page>> pages;
  const int types[] = {1, 3, 3};
  // Children come in layout order, so Sign gets type 1 while Gift and Shop share type 3.
  for (std::size_t i = 0; i < 3; ++i) pages.push_back(MakeCell<Page>(root->Child(i), types[i], received));
  const auto choose = [&](int type) {
    received.clear();
    for (const auto& page : pages) page->SwitchUI(type);
    ui.Step(0.1);
    return received;
  };
  EXPECT_EQ(received, "load1 load3 load3 ");
  EXPECT_FALSE(ui.Shown("Sign"));
  EXPECT_EQ(choose(1), "data1 refresh1 ");
  EXPECT_LT(ui.Find("Sign")->Get<engine::Widget>()->color.a, 0.9f);  // it fades in
  // A repeated choice refreshes the page but doesn't load its data again.
  EXPECT_EQ(choose(1), "refresh1 ");
  EXPECT_EQ(choose(3), "data3 refresh3 data3 refresh3 ");
  EXPECT_FALSE(pages[0]->ActiveSelf());
  EXPECT_TRUE(ui.Shown("Gift") && ui.Shown("Shop"));
  // No page has type 2, so the open ones close and no callback runs.
  EXPECT_EQ(choose(2), "");
  EXPECT_FALSE(ui.Shown("Gift") || ui.Shown("Shop"));
  std::string none;
  MakeCell<Page>(nullptr, 0, none)->SwitchUI(0);  // the layout lacks this page
  EXPECT_EQ(none, "refresh0 ");
}

}  // namespace
