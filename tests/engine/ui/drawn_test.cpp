/*
 * Checks the shapes of the radar and the flag by the vertices they add to the frame's draw list.
 * Make builds a layout with a single widget, and each call of Draw steps the rig, so the list
 * shows changes made just before.
 */
#include "engine/ui/drawn.h"

#include "engine/render/build_list.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct DrawnTest : testing::Test {
  WidgetRig rig;
  template <class W> W& Make(std::string_view text) {
    Module<Layouts>().Put("Test", text);
    return *rig.Make("Test")->GetBelow<W>();
  }
  const DrawList& Draw() {
    rig.Step();
    return CurrentFrame().ui;
  }
};

TEST_F(DrawnTest, ARadarReachesAsFarAsItsValues) {
  UIGraphics& radar = Make<UIGraphics>("Test box fill\n  Radar radar 200x100\n");
  const auto corners = [&] {
    std::string text;
    const DrawList& ui = Draw();
    // The corners are every second vertex from 1 on. Each is written as its rounded distance from
    // the middle and its side, left or right.
    for (int i = 0; i < radar.PointNum(); ++i) {
      const Vec2 at = ui.vertices[std::size_t(1 + 2 * i)].position;
      text += std::to_string(std::lround(Length(at))) + (at.x < -0.01f ? "l " : at.x > 0.01f ? "r " : " ");
    }
    return text;
  };
  EXPECT_EQ(corners(), "50 50r 50r 50l 50l ");
  // The radius is half the shorter side, 50, so 0.5 gives 25 and 1.2 reaches beyond it to 60.
  radar.PointValues = {1, 0.5f, 1, 0.5f, 1.2f};
  EXPECT_EQ(corners(), "50 25r 50r 25l 60l ");
  // With six corners the three values go round twice.
  radar.PointValues = {0.2f, 1, 1};
  radar.SetPointNum(6);
  EXPECT_EQ(corners(), "10 50r 50r 10 50l 50l ");
  radar.SetPointNum(2);
  EXPECT_EQ(radar.PointNum(), 3);
}

TEST_F(DrawnTest, AFlagHangsFromItsUpperEdge) {
  UIFlagWave& flag = Make<UIFlagWave>("Test box fill\n  Flag flag 100x200\n");
  const auto places = [&] {
    std::vector<Vec2> all;
    for (const UiVertex& vertex : Draw().vertices) all.push_back(vertex.position);
    return all;
  };
  // The declarations run from left to right, so 0.3 seconds pass between the two copies.
  const auto before = places(), after = (rig.Step(0.3), places());
  // 5 by 25 squares need 6 by 26 vertices and 250 triangles.
  ASSERT_EQ(before.size(), 6u * 26u);
  EXPECT_EQ(Draw().indices.size(), 3u * 250u);
  const auto moved = [&](std::size_t row) {
    float most = 0;
    for (std::size_t i = row * 6; i < row * 6 + 6; ++i) most = std::max(most, Length(after[i] - before[i]));
    return most;
  };
  EXPECT_LT(moved(0), 0.2f);
  EXPECT_GT(moved(25), 5 * moved(0));
  flag.FragmentX = 0;
  EXPECT_TRUE(places().empty());
}

}  // namespace
