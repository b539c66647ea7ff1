/*
 * Checks the way between pixels and a widget's own units, on a flat canvas and through a camera,
 * and which touch area a pixel hits. The screen of 2000x1500 makes a unit two pixels, with the
 * canvas centre at pixel (1000, 750), and the expected numbers rest on that.
 */
#include "engine/ui/touch.h"

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct TouchTest : testing::Test {
  Engine engine;
  Ref<Node> root = Node::New("Canvas");
  Ref<Canvas> canvas = root->Add<Canvas>();
  TouchTest() { Module<Screen>() = {2000, 1500}; }

  Ref<TouchArea> Add(std::string name, Vec2 at, Vec2 size) {
    const Ref<Node> node = Node::New(std::move(name), root);
    node->SetLocalPosition({at.x, at.y, 0});
    // The size is given to the widget alone, and the area is added after it.
    node->Add<Widget>()->size = size;
    return node->Add<TouchArea>();
  }
  static void ExpectNear(Vec2 a, Vec2 b) {
    EXPECT_NEAR(a.x, b.x, 0.01f);
    EXPECT_NEAR(a.y, b.y, 0.01f);
  }
};

TEST_F(TouchTest, PixelsAndUnitsLeadToEachOther) {
  const Ref<TouchArea> area = Add("a", {100, -50}, {200, 100});
  ExpectNear(ToScreen(area->Node()), {1200, 650});
  area->Node().SetLocalEuler({0, 0, 90});
  area->Node().SetLocalScale({2, 2, 1});
  // Turned by 90 degrees and doubled, 10 to the right becomes 20 units up, or 40 pixels: 650 + 40.
  ExpectNear(ToScreen(area->Node(), {10, 0}), {1200, 690});
  ExpectNear(FromScreen(area->Node(), {1200, 690}), {10, 0});
}

TEST_F(TouchTest, WidgetsInTheWorldAreFoundThroughTheCamera) {
  const Ref<Camera> camera = Node::New("Eye")->Add<Camera>();
  camera->Node().tag = "MainCamera";
  camera->Node().SetPosition({0, 0, -10});
  canvas->inWorld = true;
  root->SetPosition({1, 2, 5});
  root->SetLocalScale({0.01f, 0.01f, 0.01f});  // a unit is a centimetre
  root->SetEuler({0, 30, 0});
  const Ref<TouchArea> area = Add("a", {100, 0}, {100, 50});
  const Vec3 pixel = camera->WorldToScreen(area->Node().Position());
  ExpectNear(ToScreen(area->Node()), {pixel.x, pixel.y});
  // A point off the centre, so the turn and scale of the canvas matter on the way back too.
  ExpectNear(FromScreen(area->Node(), ToScreen(area->Node(), {20, 10})), {20, 10});
  EXPECT_EQ(TouchAt({pixel.x, pixel.y}), area);
}

TEST_F(TouchTest, TheFrontmostAreaThatIsOnGetsTheFinger) {
  const Ref<TouchArea> back = Add("back", {0, 0}, {300, 300}), front = Add("front", {0, 0}, {100, 100});
  const Vec2 middle{1000, 750};
  EXPECT_EQ(TouchAt(middle), front);
  front->Node().Get<Widget>()->color.a = 0;  // invisible widgets can still be touched
  EXPECT_EQ(TouchAt(middle), front);
  front->SetCenter({200, 0});
  EXPECT_EQ(TouchAt(middle), back);
  // The area has moved by 200 units, or 400 pixels, while its node stayed.
  EXPECT_EQ(TouchAt({1000 + 2 * 200, 750}), front);
  front->SetCenter({0, 0});
  front->SetEnabled(false);
  EXPECT_EQ(TouchAt(middle), back);
  const Ref<Panel> panel = root->Add<Panel>();
  panel->clip = true;
  root->Add<Widget>()->size = {10, 10};
  // 20 pixels are 10 units, beyond the 5 that the clip reaches from the centre, so even the large
  // back area is out of reach.
  EXPECT_EQ(TouchAt(middle + Vec2{20, 0}), nullptr);
}

}  // namespace
