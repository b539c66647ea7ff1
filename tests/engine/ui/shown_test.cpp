/*
 * Checks which widgets are shown, in what order, and with which clip and opacity. The tests build
 * a small tree under one canvas, then ask ShownWidgets() for the list from back to front, or run a
 * frame and look at the vertices and commands it leaves in CurrentFrame().ui. Order() joins the
 * names of that list, so one comparison covers both who is there and who lies in front.
 */
#include "engine/ui/shown.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/label.h"
#include "engine/ui/leaving.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct ShownTest : testing::Test {
  // Declared before the nodes, so it exists when they are made and outlives them.
  Engine engine;
  Ref<Node> root = Node::New("Canvas");
  Ref<Canvas> canvas = root->Add<Canvas>();

  // A node is placed by its centre, while area gives a corner and a size: {0, 0, 200, 100} puts
  // the node at (100, 50).
  Ref<Widget> Add(std::string name, Ref<Node> parent, int depth = 0, Rect area = {-50, -50, 100, 100}) {
    Ref<Node> node = Node::New(std::move(name), parent);
    node->SetLocalPosition({area.x + area.width / 2, area.y + area.height / 2, 0});
    Ref<Sprite> widget = node->Add<Sprite>();
    widget->sprite = "plate";
    widget->size = {area.width, area.height};
    widget->depth = depth;
    return widget;
  }
  // The panel shares its node with a widget of depth 0, so its own name turns up in Order() among
  // its content.
  Ref<Panel> AddPanel(std::string name, int depth, Band band = Band::Above) {
    Ref<Panel> panel = Add(std::move(name), root)->Node().Add<Panel>();
    panel->depth = depth;
    panel->band = band;
    return panel;
  }
  std::string Order() const {
    std::string order;
    for (const ShownWidget& shown : ShownWidgets()) order += shown.widget->Node().name + " ";
    return order;
  }
  const DrawList& Draw() {
    engine.Step(0.03);
    return CurrentFrame().ui;
  }
};

TEST_F(ShownTest, AreOrderedByBandPanelDepthAndTree) {
  Ref<Panel> toast = AddPanel("toast", -5, Band::Toast), high = AddPanel("high", 2), low = AddPanel("low", 1);
  Add("c", &low->Node(), 3);
  Add("b", &low->Node(), -1);
  Add("d", &low->Node(), 3);
  Add("deepInHigh", &high->Node(), -9);
  // The band counts first, which keeps toast last despite its depth of -5. Panels then sort as a
  // whole, so the -9 of deepInHigh matters only inside high. c and d tie at 3 and keep their tree
  // order.
  EXPECT_EQ(Order(), "b low c d deepInHigh high toast ");

  low->raise = 2;  // now above the other screen
  EXPECT_EQ(Order(), "deepInHigh high b low c d toast ");
  // Its own depth of 1 plus the raise of 2, which beats the 2 of high.
  EXPECT_EQ(low->ShownDepth(), 3);
}

TEST_F(ShownTest, WhatClosesIsStillSeenForAMomentInItsPlace) {
  Ref<Widget> below = Add("below", root), window = Add("window", root), above = Add("above", root);
  const auto places = [this] {  // left sides of the boxes, from back to front
    std::vector<float> all;
    const auto vertices = Draw().vertices;
    // A box has four vertices, so each fourth one starts a new box.
    for (std::size_t i = 0; i < vertices.size(); i += 4) all.push_back(vertices[i].position.x);
    return all;
  };
  const std::vector<float> before = places();
  ShowLeaving(window->Node(), 0.2f,
              [&](float passed) { window->Node().SetLocalPosition({passed > 0 ? 500.0f : 0, 0, 0}); });
  window->Node().SetActive(false);
  const std::vector<float> leaving = places();
  ASSERT_EQ(leaving.size(), before.size());
  EXPECT_EQ(leaving.front(), before.front());
  EXPECT_EQ(leaving.back(), before.back());
  // The three widgets are alike, so the middle of the list belongs to window. Draw() let 0.03 s
  // pass, so the callback has moved it to 500.
  EXPECT_GT(leaving[leaving.size() / 2], 400);
  // Together with the 0.03 s of Draw() this exceeds the 0.2 s granted above.
  engine.Step(0.2);
  EXPECT_LT(places().size(), before.size());
}

// The lower ends of letters such as g reach out of a low line. Digits that roll up and down vanish at its edge.
TEST_F(ShownTest, OnlyNamesThatRollSidewaysAreSeenBelowTheirLine) {
  constexpr float kLine = 20;
  for (const bool rolls : {false, true}) {
    Ref<Label> name = Node::New("name", root)->Add<Label>();
    name->size = {100, kLine};
    name->bCreateTextRoll = rolls;
    name->Node().Add<Panel>()->clip = true;
    const Vec4 clip = ShownWidgets().at(0).clip;
    EXPECT_EQ(clip.w - clip.y > kLine, rolls);
    // The next round reads at(0) again, so this label must be gone by then.
    DestroyNow(&name->Node());
  }
}

TEST_F(ShownTest, HiddenShrunkAndSwitchedOffOnesAreNotThere) {
  Ref<Widget> a = Add("a", root), b = Add("b", root), c = Add("c", root), d = Add("d", root);
  Add("below", &a->Node());
  Add("inside", &b->Node());
  a->Node().SetActive(false);
  b->Node().SetLocalScale({0, 0, 0});
  c->SetEnabled(false);
  EXPECT_EQ(Order(), "d ");
}

TEST_F(ShownTest, WorldWidgetsFollowTheirCamera) {
  Add("poster", root);
  canvas->inWorld = true;
  const Ref<Camera> camera = Node::New("Eye")->Add<Camera>();
  camera->Node().tag = "MainCamera";
  EXPECT_EQ(Order(), "poster ");
  camera->mask = 0;  // a screen covers everything
  EXPECT_EQ(Order(), "");
  // Put back first, so that the empty list below can only come from the target.
  camera->mask = 1;
  camera->target = std::make_shared<RenderTexture>();  // it renders into a texture
  EXPECT_EQ(Order(), "");
}

TEST_F(ShownTest, PanelsClipAndFadeTheirContent) {
  Ref<Widget> window = Add("window", root, 0, {0, 0, 200, 100});
  Ref<Panel> panel = window->Node().Add<Panel>();
  panel->clip = true;
  panel->alpha = 0.5f;
  window->color.a = 0.5f;  // also affects its children
  // Relative to the centre of window at (100, 50), this spans 0 to 50 across and 0 to 300 upwards,
  // so it sticks out of the clip.
  Ref<Widget> inner = Add("inner", &window->Node(), 0, {-100, -50, 50, 300});
  const ShownWidget shown = ShownWidgets().back();
  EXPECT_EQ(shown.widget, inner.get());
  EXPECT_EQ(shown.clip, (Vec4{0, 0, 200, 100}));
  EXPECT_FLOAT_EQ(shown.alpha, 0.25f);

  const std::size_t both = Draw().vertices.size();
  ASSERT_EQ(Draw().commands.size(), 1u);
  EXPECT_EQ(Draw().commands[0].clip, (Vec4{0, 0, 200, 100}));
  // Now it lies wholly outside the clip, and only the vertices of window remain.
  inner->Node().SetLocalPosition({0, 500, 0});
  EXPECT_EQ(Draw().vertices.size(), both / 2);
}

TEST_F(ShownTest, TheScreenIs750UnitsHighAndAtLeast1000Wide) {
  const auto size = [&](int width, int height) {
    Module<Screen>() = {width, height};
    return canvas->Size();
  };
  EXPECT_EQ(size(1600, 1200), (Vec2{1000, 750}));
  EXPECT_EQ(size(2100, 900), (Vec2{1750, 750}));
  // At 750 high the width would be 500, so the width is held at 1000 and the height grows to 1000
  // * 900 / 600.
  EXPECT_EQ(size(600, 900), (Vec2{1000, 1500}));
}

}  // namespace
