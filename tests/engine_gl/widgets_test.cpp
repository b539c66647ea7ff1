/*
 * Follows widgets from the node tree to the pixels of a headless display, to check clipping by a
 * panel and the order of overlapping panels. The engine step builds the frame's widget list, and a
 * copy of the frame with a cleared view is drawn and read back.
 */
#include "engine_gl/display.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"
#include "engine/ui/widget.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// A plain box of one colour.
struct Block : Widget {
  void Fill(Painter& painter) const override { painter.Fill(Area(), color); }
};

TEST(Widgets, AreClippedAndSortedByTheirPanels) {
  Engine engine;
  Module<Screen>() = {200, 150};
  const Ref<Node> root = Node::New("Canvas");
  root->Add<Canvas>();  // 1000 × 750 units
  const auto add = [](Ref<Node> parent, Vec2 at, Vec2 size, Color color) {
    const Ref<Node> node = Node::New("", parent);
    node->SetLocalPosition({at.x, at.y, 0});
    const Ref<Block> block = node->Add<Block>();
    block->size = size;
    block->color = color;
    return node;
  };
  const Ref<Node> window = add(root, {-200, 0}, {400, 400}, {1, 0, 0, 1});
  window->Add<Panel>()->clip = true;
  // Its centre is at 0 on the canvas, so it reaches from -200 to 200, while the window ends at 0.
  // Green is therefore expected at -50 and black at 50.
  add(window, {200, 0}, {400, 200}, {0, 1, 0, 1});                 // extends beyond the right edge, and is clipped
  add(root, {-200, 150}, {100, 100}, {0, 0, 1, 1})->Add<Panel>();  // later in the tree: in front
  window->Get<Panel>()->depth = 0;
  add(root, {300, 0}, {200, 200}, {1, 1, 1, 0.5f});
  engine.Step(0.03);

  const auto display = Display::Headless(200, 150);
  FrameList frame = CurrentFrame();
  frame.views.emplace_back().clear = ClearMode::Color;
  display->Draw(frame);
  const auto picture = display->ReadBack();
  const auto at = [&](float x, float y) {
    // The canvas has its origin in the middle and five units per pixel: x = -300 gives column 40.
    const auto column = std::size_t((x + 500) / 5), row = std::size_t((y + 375) / 5);
    const std::uint8_t* pixel = &picture->pixels[(row * 200 + column) * 4];
    return std::array<int, 3>{pixel[0], pixel[1], pixel[2]};
  };
  using Rgb = std::array<int, 3>;
  EXPECT_EQ(at(-300, 0), (Rgb{255, 0, 0}));
  EXPECT_EQ(at(-50, 0), (Rgb{0, 255, 0}));
  EXPECT_EQ(at(50, 0), (Rgb{0, 0, 0}));
  EXPECT_EQ(at(-200, 150), (Rgb{0, 0, 255}));
  EXPECT_NEAR(at(300, 0)[0], 128, 2);
  EXPECT_EQ(at(300, 150), (Rgb{0, 0, 0}));

  window->Get<Panel>()->depth = 1;  // now in front of later ones
  // The new depth shows only after a step has rebuilt the list. Copying just the widgets keeps the
  // view that was added to the frame.
  engine.Step(0.03);
  frame.ui = CurrentFrame().ui;
  display->Draw(frame);
  *picture = *display->ReadBack();
  EXPECT_EQ(at(-200, 150), (Rgb{255, 0, 0}));
}

}  // namespace
