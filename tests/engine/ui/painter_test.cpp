/*
 * Checks the geometry and the commands that a painter appends to a draw list. The first tests
 * paint a part of a square picture and measure the triangles, and the last one paints several
 * quads and counts the commands. The list belongs to the test and receives what the painter draws,
 * so each measurement uses a fresh list.
 */
#include "engine/ui/painter.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// The area of the triangles within a square of 10 × 10.
float AreaOf(const DrawList& list) {
  float sum = 0;
  for (std::size_t i = 0; i < list.indices.size(); i += 3) {
    // Half of the cross product of two edges is the area of a triangle. Overlapping triangles
    // would count twice and so show up as too large a sum.
    const Vec2 a = list.vertices[list.indices[i]].position, b = list.vertices[list.indices[i + 1]].position - a,
               c = list.vertices[list.indices[i + 2]].position - a;
    sum += std::abs(b.x * c.y - b.y * c.x) / 2;
  }
  return sum;
}

TEST(Painters, ShowTheShareOfAPictureThatIsFilled) {
  for (FillMode mode : {FillMode::LeftToRight, FillMode::RightToLeft, FillMode::BottomToTop, FillMode::TopToBottom,
                        FillMode::Clockwise, FillMode::Counterclockwise})
    for (float amount : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
      DrawList list;
      Painter painter(list);
      painter.SetWidget({}, 1);
      painter.ShowPart({-5, -5, 10, 10}, mode, amount);
      painter.Picture({-5, -5, 10, 10}, nullptr);
      // The square has an area of 100, so an amount of 0.25 has to leave 25 in each mode.
      EXPECT_NEAR(AreaOf(list), amount * 100, 0.01f) << int(mode) << " " << amount;
    }
}

TEST(Painters, FillFromTheSideTheyAreToldTo) {
  DrawList list;
  Painter painter(list);
  painter.SetWidget({}, 1);
  painter.ShowPart({-5, -5, 10, 10}, FillMode::Clockwise, 0.25f);
  painter.Picture({-5, -5, 10, 10}, nullptr);
  for (const UiVertex& vertex : list.vertices) {  // the quarter at the top right, with its part of the texture
    EXPECT_GE(vertex.position.x, -1e-4f);
    EXPECT_GE(vertex.position.y, -1e-4f);
    // The texture is cut and not squeezed: x = 0 keeps u = 0.5, and x = 5 keeps u = 1.
    EXPECT_NEAR(vertex.uv.x, vertex.position.x / 10 + 0.5f, 1e-5f);
  }
}

TEST(Painters, StartACommandOnlyWhenTheTextureOrTheStateChanges) {
  DrawList list;
  Painter painter(list);
  const auto one = std::make_shared<Texture>(), other = std::make_shared<Texture>();
  painter.SetWidget({}, 1);
  painter.Fill({0, 0, 10, 10}, {});
  painter.Picture({0, 0, 10, 10}, one);
  // A fill has no texture of its own and fits into a command with any, so these three quads share
  // one command.
  painter.Fill({0, 0, 10, 10}, {});
  EXPECT_EQ(list.commands.size(), 1u);
  painter.Picture({0, 0, 10, 10}, other);
  EXPECT_EQ(list.commands.size(), 2u);
  UiCommand clipped;
  clipped.clip = {0, 0, 5, 5};
  painter.SetState(clipped);
  painter.Fill({0, 0, 10, 10}, {});
  ASSERT_EQ(list.commands.size(), 3u);
  std::uint32_t next = 0;
  for (const UiCommand& command : list.commands) {
    // Commands follow each other without gap or overlap: each begins where the one before it ends,
    // and together they cover all indices.
    EXPECT_EQ(command.first, next);
    next += command.count;
  }
  EXPECT_EQ(next, list.indices.size());
}

}  // namespace
