/*
 * Draws small scenes on a headless display of 64 by 64 pixels and compares the colours it reads
 * back. Tests fill the fixture's frame with the helpers of sketch.h, and Draw passes it to the
 * display and returns the picture. The frame lives as long as the test, so a test can change an
 * asset or setting and draw the same scene again.
 */
#include "engine_gl/display.h"

#include "engine/render/growing_texture.h"
#include "engine_gl/looks.h"
#include "tests/engine_gl/sketch.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace sketch;

namespace {

constexpr int kSize = 64;

// The colour at a position of the picture (0 to 1 from the bottom left) as text: "ff8000".
std::string At(const Texture& picture, float x, float y) {
  // Row 0 is the bottom one. Fractions are cut off: 0.5 of 63 gives column 31.
  const auto column = std::size_t(x * float(picture.width - 1)), row = std::size_t(y * float(picture.height - 1));
  const std::uint8_t* pixel = &picture.pixels[(row * std::size_t(picture.width) + column) * 4];
  char text[7];
  std::snprintf(text, sizeof text, "%02x%02x%02x", pixel[0], pixel[1], pixel[2]);
  return text;
}

struct DisplayTest : testing::Test {
  std::unique_ptr<Display> display = Display::Headless(kSize, kSize);
  FrameList frame;
  std::shared_ptr<Texture> Draw() {
    display->Draw(frame);
    return display->ReadBack();
  }
};

TEST_F(DisplayTest, ObjectsAreDrawnAtTheirPositions) {
  FlatLight(frame);
  frame.surroundings.skyTop = frame.surroundings.skyHorizon = {0, 0, 1, 1};
  frame.views.push_back(LookAt({0, 0, -10}, {0, 0, 0}));
  Add(frame, Box(), Paint({1, 0, 0, 1}), {3, 0, 0});                  // right
  Add(frame, Box(), Paint({0, 1, 0, 1}), {0, 3, 0});                  // above
  Add(frame, Box(), Paint({1, 1, 0, 1}), {0, 0, 20}, {}, {5, 5, 1});  // behind the next one
  // At this distance the white box covers about 0.45 to 0.55 of the picture and the yellow one
  // 0.35 to 0.65. That is why 0.42 shows yellow.
  Add(frame, Box(), Paint({1, 1, 1, 1}), {0, 0, 0}, {}, {0.5f, 0.5f, 0.5f});
  const auto picture = Draw();
  EXPECT_EQ(At(*picture, 0.78f, 0.5f), "ff0000");
  EXPECT_EQ(At(*picture, 0.5f, 0.78f), "00ff00");
  EXPECT_EQ(At(*picture, 0.5f, 0.5f), "ffffff");
  EXPECT_EQ(At(*picture, 0.42f, 0.42f), "ffff00");
  EXPECT_EQ(At(*picture, 0.1f, 0.1f), "0000ff");
}

TEST_F(DisplayTest, ChangedTextureShowsAndGoneAssetsAreFreed) {
  FlatLight(frame);
  frame.views.push_back(LookAt({0, 0, -2}, {0, 0, 0}));
  auto texture = Plain({1, 0, 0, 1});
  auto material = Paint({1, 1, 1, 1});
  material->properties.Set("_MainTex", texture);
  Add(frame, Box(), material);
  EXPECT_EQ(At(*Draw(), 0.5f, 0.5f), "ff0000");

  texture->pixels = {0, 255, 0, 255};
  // The pixels changed within the same object, so the revision is what marks them as new.
  ++texture->revision;
  EXPECT_EQ(At(*Draw(), 0.5f, 0.5f), "00ff00");
  EXPECT_EQ(display->AssetCount(), 2u);

  // The frame holds the mesh and a reference to the material, so it must be cleared along with the
  // test's own pointers. The count is checked after another Draw, which frees what is gone.
  frame.Clear();
  material = nullptr;
  texture = nullptr;
  Draw();
  EXPECT_EQ(display->AssetCount(), 0u);
}

TEST_F(DisplayTest, GrowingTextureShowsNewRows) {
  FlatLight(frame);
  frame.views.push_back(LookAt({0, 0, -2}, {0, 0, 0}));  // shows the second and the third row
  auto texture = std::make_shared<GrowingTexture>();
  texture->width = 1;
  texture->height = 4;
  texture->filter = TextureFilter::Nearest;
  texture->pixels.resize(16);
  // Writes one row of four bytes and marks it as begun, but not as finished.
  const auto fill = [&texture](int row, Color color) {
    std::ranges::copy(Plain(color)->pixels, texture->pixels.begin() + row * 4);
    texture->begun = row + 1;
    ++texture->revision;
  };
  auto material = Paint({1, 1, 1, 1});
  material->properties.Set("_MainTex", texture);
  Add(frame, Box(), material);
  fill(1, {1, 0, 0, 1});
  Draw();
  // The display has already drawn this row in red. As it wasn't finished then, its new colour must
  // still arrive along with the next row.
  fill(1, {0, 1, 0, 1});  // not finished yet
  texture->finished = 2;
  fill(2, {0, 0, 1, 1});
  const auto picture = Draw();
  EXPECT_EQ(At(*picture, 0.5f, 0.1f), "00ff00");
  EXPECT_EQ(At(*picture, 0.5f, 0.9f), "0000ff");
}

TEST_F(DisplayTest, RenderTextureShowsInTheNextView) {
  FlatLight(frame);
  auto target = std::make_shared<RenderTexture>();
  target->width = target->height = 32;
  frame.views.push_back(LookAt({0, 0, -10}, {0, 0, 0}));
  frame.views.back().target = target;
  frame.views.back().clear = ClearMode::Color;
  frame.views.back().clearColor = {0, 0, 1, 1};
  Add(frame, Box(), Paint({1, 0, 0, 1}), {0, 3, 0});  // in the upper half

  // The second view uses the first one's target as its texture, so the order of the views matters.
  // Red in the upper part also shows that the picture isn't upside down.
  frame.views.push_back(LookAt({0, 0, -2.5f}, {0, 0, 0}));
  auto material = Paint({1, 1, 1, 1});
  material->properties.Set("_MainTex", std::shared_ptr<const Texture>(target));
  Add(frame, Box(), material);
  const auto picture = Draw();
  EXPECT_EQ(At(*picture, 0.5f, 0.8f), "ff0000");
  EXPECT_EQ(At(*picture, 0.5f, 0.2f), "0000ff");
}

// Each shader, with all switches off and on, must draw something. Otherwise a fault would only be found deep in the
// game.
TEST_F(DisplayTest, EveryLookShows) {
  frame.surroundings.lightmaps = {Plain({1, 1, 1, 1})};
  frame.shadow.strength = 0.5f;
  frame.views.push_back(LookAt({0, 0, -3}, {0, 0, 0}));
  frame.views.back().clear = ClearMode::Color;
  // Half grey reads back as 7f7f7f, so a centre of another colour proves that the shader drew
  // something.
  frame.views.back().clearColor = {0.5f, 0.5f, 0.5f, 1};
  auto material = Paint({0.9f, 0.2f, 0.2f, 1});
  DrawItem& item = Add(frame, Box(), material);
  frame.shadow.itemCount = 1;
  for (const gl::Look& look : gl::AllLooks())
    for (const bool on : {false, true}) {
      material->shader = look.name;
      material->queue = look.blend == gl::Blend::None ? 2000 : 3000;
      material->keywords.clear();
      if (on)
        material->keywords = {"VEHICLE_DECAL_ENABLED", "VEHICLE_DECAL_ANIM_ENABLED",
                              "VEHICLE_SPEC_ENABLED",  "VEHICLE_HIGH_QUALITY_ENABLED",
                              "VEHICLE_DECAL_GLASS",   "GRASS_VERTEX_WAVING",
                              "WATER_FADE_ENABLED"};
      // Index 0 is the plain white lightmap above, and -1 means none.
      item.lightmap = on ? 0 : -1;
      const bool unseen = look.name == "TarskWar/AlphaRenderShadow";  // only shows the shadows on it
      const auto picture = Draw();
      EXPECT_EQ(At(*picture, 0.5f, 0.5f) == "7f7f7f", unseen) << look.name;
      EXPECT_EQ(picture->pixels[(kSize * kSize / 2 + kSize / 2) * 4 + 3], 255) << look.name;  // opaque
    }
}

TEST_F(DisplayTest, EffectsChangeTheWholePicture) {
  FlatLight(frame);
  frame.surroundings.skyTop = frame.surroundings.skyHorizon = {0.6f, 0.2f, 0.2f, 1};
  frame.views.push_back(LookAt({}, kForward));
  // A reference into the last view, so no view may be added while it is used. Assigning an empty
  // value between the draws removes the previous effect.
  PostSettings& post = frame.views.back().post;
  post.grey = true;
  const std::string grey = At(*Draw(), 0.5f, 0.5f);
  EXPECT_NEAR(std::stoi(grey.substr(0, 2), nullptr, 16), std::stoi(grey.substr(2, 2), nullptr, 16), 4);
  post = {};
  post.screen = true;
  post.inputs.Set("_ScreenMaskTex", Plain({0, 1, 0, 1}));
  EXPECT_EQ(At(*Draw(), 0.5f, 0.5f), "00ff00");
  post = {.bloom = 1, .blur = 1, .grading = true, .glass = true, .nightVision = true, .inputs = {}};
  // 993333 is the sky without effects: 0.6 of 255 is 153, or 99 in hex, and 0.2 gives 51, or 33.
  EXPECT_NE(At(*Draw(), 0.5f, 0.5f), "993333");
}

// A box across the picture's middle half, in a canvas of 64 units.
TEST_F(DisplayTest, WidgetsAreRoundedBlendedAndClipped) {
  frame.views.push_back(LookAt({}, kForward));
  frame.views.back().clear = ClearMode::Color;
  const auto box = [this](float left, float right, std::uint32_t color, UiPaint paint) {
    const auto first = std::uint32_t(frame.ui.vertices.size());
    const float half = (right - left) / 2;
    for (const Vec2 side : {Vec2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
      UiVertex& vertex = frame.ui.vertices.emplace_back();
      vertex.position = {left + half + side.x * half, 32 + side.y * 16};
      // Measured in units from the centre of the box, as are the half sizes in the shape. The
      // rounding and the border are worked out from these.
      vertex.uv = {side.x * half, side.y * 16};
      vertex.color = color;
      vertex.border = 0xFF0000FF;
      vertex.shape = {half, 16, 8, 3};
      vertex.paint = paint;
    }
    for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) frame.ui.indices.push_back(first + corner);
  };
  box(16, 48, 0xFFFFFFFF, UiPaint::Box);
  box(30, 34, 0x80000000, UiPaint::Picture);
  UiCommand& command = frame.ui.commands.emplace_back();
  // Maps 0 to 64 units to -1 to 1: x * 2 / 64 - 1.
  command.matrix = {{2 / 64.0f, 0, 0, 0, 0, 2 / 64.0f, 0, 0, 0, 0, 1, 0, -1, -1, 0, 1}};
  command.clip = {0, 0, 40, 64};
  command.count = 12;
  const auto picture = Draw();
  EXPECT_EQ(At(*picture, 0.4f, 0.5f), "ffffff");
  EXPECT_EQ(At(*picture, 0.5f, 0.5f), "7f7f7f");    // half covered by black
  EXPECT_EQ(At(*picture, 0.27f, 0.5f), "ff0000");   // the border
  // This pixel's centre is 17.5, 17.5. The corner's circle has its centre at 24, 24 and a radius
  // of 8, and the pixel is about 9.2 away.
  EXPECT_EQ(At(*picture, 0.27f, 0.27f), "000000");  // beyond the round corner
  // Column 44 is still within the box, which ends at 48, but beyond the clip edge at 40.
  EXPECT_EQ(At(*picture, 0.7f, 0.5f), "000000");    // clipped
}

}  // namespace
