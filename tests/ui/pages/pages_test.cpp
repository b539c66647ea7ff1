#include "engine/components.h"
#include "engine/particles/system.h"
#include "engine/ui/layout.h"
#include "tables/rows_lottery.h"
#include "tests/rig/UiRig.h"
#include "ui/pages/BoxItemBase.h"
#include "ui/pages/TemplateUIBase.h"

#include <gtest/gtest.h>

using engine::Include;
using State = CarnivalActiveBoxState;

namespace {

struct Page : TemplateUIBase {
  Page(Ref<engine::Node> object, int type, std::string& heard)
      : TemplateUIBase(std::move(object), true), type(type), heard(heard) {}
  void LoadUI() override { heard += "load" + std::to_string(type) + " "; }
  void ReloadDatas() override { heard += "data" + std::to_string(type) + " "; }
  void RefreshUI() override { heard += "refresh" + std::to_string(type) + " "; }
  int TemplateUIType() const override { return type; }
  int type;
  std::string& heard;
};

TEST(Pages, ExactlyThoseOfTheChosenTabStay) {
  UiRig ui;
  engine::Module<engine::Layouts>().Put("Test", R"(Test box fill
  Sign   box fill
    ~ alpha 0..1 0.2
  Gift   box fill
  Shop   box fill
)");
  const auto root = ui.Make("Test");
  std::string heard;
  std::vector<std::shared_ptr<Page>> pages;
  const int types[] = {1, 3, 3};
  for (std::size_t i = 0; i < 3; ++i) pages.push_back(MakeCell<Page>(root->Child(i), types[i], heard));
  const auto choose = [&](int type) {
    heard.clear();
    for (const auto& page : pages) page->SwitchUI(type);
    ui.Step(0.1);
    return heard;
  };
  EXPECT_EQ(heard, "load1 load3 load3 ");
  EXPECT_FALSE(ui.Shown("Sign"));
  EXPECT_EQ(choose(1), "data1 refresh1 ");
  EXPECT_LT(ui.Find("Sign")->Get<engine::Widget>()->color.a, 0.9f);  // comes by and by
  EXPECT_EQ(choose(1), "refresh1 ");
  EXPECT_EQ(choose(3), "data3 refresh3 data3 refresh3 ");
  EXPECT_FALSE(pages[0]->ActiveSelf());
  EXPECT_TRUE(ui.Shown("Gift") && ui.Shown("Shop"));
  EXPECT_EQ(choose(2), "");
  EXPECT_FALSE(ui.Shown("Gift") || ui.Shown("Shop"));
  std::string none;
  MakeCell<Page>(nullptr, 0, none)->SwitchUI(0);  // a page that the layout lacks
  EXPECT_EQ(none, "refresh0 ");
}

struct Box : BoxItemBase {
  using BoxItemBase::BoxItemBase;
  std::string ActiveValue() const override { return std::to_string(BoxData->GetIntProperty("BuyCount")); }
  std::string BoxIconSprite() const override { return "baoxiang01_a"; }
};

TEST(Boxes, ShowTheirStateAndTellWhetherTheyCanBeClaimed) {
  UiRig ui;
  engine::RegisterEngineComponents();
  std::string heard;
  const auto box = MakeCell<Box>(2, ui.Make("RewardBox"), [&](int id, ItemOnClickType type) {
    heard = std::to_string(id) + "/" + std::to_string(int(type));
  });
  const auto root = box->GetItemObj();
  const auto effect = root->GetBelow<engine::ParticleSystem>(Include::All);
  ui.Click("BoxIcon");
  EXPECT_EQ(heard, "0/0");
  StdSnatchTreasureRewards row;
  row.id = 7;
  row.BuyCount = 60;
  box->RefreshBoxDataInfo(&row);
  const struct {
    State state;
    const char *tip, *ground, *click;
  } cases[] = {
      {State::E_Normal, "", "tp_7r_baoxiangdi1", "7/0"},       {State::E_Open, "Claim", "tp_7r_baoxiangdi2", "7/3"},
      {State::E_Opend, "Claimed", "tp_7r_baoxiangdi1", "7/0"}, {State::E_Open, "Claim", "tp_7r_baoxiangdi2", "7/3"},
      {State::E_Close, "", "tp_7r_baoxiangdi1", "7/0"},
  };
  for (const auto& one : cases) {
    const bool open = one.state == State::E_Open;
    box->RefreshBoxState(one.state);
    ui.Step(3);  // effects run out
    EXPECT_EQ(ui.Text("ActiveValue"), "60");
    EXPECT_EQ(ui.Shown("StateTip") ? ui.Text("StateTip") : "", one.tip);
    EXPECT_EQ(ui.Find("BoxButtomBg")->Get<engine::Sprite>()->sprite, one.ground);
    EXPECT_EQ(ui.Shown("Red"), open);
    EXPECT_EQ(effect->Playing(), open);
    EXPECT_EQ(ui.Find("BoxIcon")->Get<engine::Sprite>()->color.r, one.state == State::E_Opend ? 0 : 1);
    const float size = ui.Find("BoxIcon")->LocalScale().x;
    ui.Step(0.2);
    EXPECT_EQ(ui.Find("BoxIcon")->LocalScale().x != size, open) << one.tip;
    ui.Click("BoxIcon");
    EXPECT_EQ(heard, one.click);
  }
  // In a screen that is only seen later.
  root->SetActive(false);
  box->RefreshBoxState(State::E_Open);
  root->SetActive(true);
  ui.Step(0.5);
  EXPECT_TRUE(effect->Playing());
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
