/*
 * Two widgets that compute their own triangles, a radar chart and a waving flag, and the layout
 * words that create them. Each Fill builds vertices and indices from the widget's area and hands
 * them to the painter in one call, textured if there is a texture and in plain colour otherwise.
 * The flag's shape depends only on the time and a random phase from OnStart, so nothing is stored
 * between frames.
 */
#include "engine/ui/drawn.h"

#include "engine/engine.h"
#include "engine/ui/layout_words.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace engine {
// ---- UIGraphics: a radar chart

float UIGraphics::GetPointValue(int index) const {
  // Two values on five points are used as 0, 1, 0, 1, 0.
  return PointValues.empty() ? 1 : PointValues[std::size_t(index) % PointValues.size()];
}

void UIGraphics::Fill(Painter& painter) const {
  const Rect area = Area();
  const Vec2 middle{area.x + area.width / 2, area.y + area.height / 2};
  const float radius = std::min(area.width, area.height) / 2;
  std::vector<Vec2> corners;
  for (int i = 0; i <= mPointNum; ++i) {  // the last point closes the outline
    // Sine for x and cosine for y put point 0 at the top and go clockwise; of five, point 1 is at
    // 72°. The remainder makes the closing point exactly equal to the first.
    const float angle = float(i % mPointNum) / float(mPointNum) * 2 * std::numbers::pi_v<float>;
    corners.push_back(middle + Vec2{std::sin(angle), std::cos(angle)} * (radius * GetPointValue(i % mPointNum)));
  }

  const auto vertex = [&](Vec2 at, Vec2 uv) {
    return texture ? UiVertex{at, uv, PackColor(color), 0, {}, UiPaint::Picture} : PlainVertex(at, color);
  };
  std::vector<UiVertex> vertices{vertex(middle, {0.5f, 0.5f})};
  std::vector<std::uint32_t> indices;
  for (std::uint32_t i = 0; i < std::uint32_t(mPointNum); ++i) {
    // Neighbouring slices don't share corners, because the same point has u = 1 in one slice and u
    // = 0 in the next. Slice 1 uses the vertices 0, 3 and 4.
    vertices.push_back(vertex(corners[i], {0, 1}));
    vertices.push_back(vertex(corners[i + 1], {1, 1}));
    indices.insert(indices.end(), {0, 2 * i + 1, 2 * i + 2});
  }
  painter.Triangles(vertices, indices, texture);
  constexpr float kRim = 2;  // smooths the edge
  painter.Line(corners, kRim, color);
}

// ---- UIFlagWave

void UIFlagWave::OnStart() {
  std::minstd_rand random{std::random_device()()};
  mRandom = std::uniform_real_distribution(0.0f, 2 * std::numbers::pi_v<float>)(random);
}

void UIFlagWave::Fill(Painter& painter) const {
  const int across = FragmentX, down = FragmentY;
  // Also keeps the divisions by `across` and `down` below from dividing by 0.
  if (across < 1 || down < 1) return;
  constexpr float kFoldsAcross = 5, kFoldsDown = 7;  // radians from one edge to the other
  constexpr float kSway = 0.04f, kLift = 0.015f;     // of the width and height, at the lower edge
  constexpr float kShade = 0.16f;                    // how much darker the far side of a fold is
  const Rect area = Area();
  // Reduced as a double, so the float stays precise after hours. 200π is 100 whole turns of
  // sin(phase) and 60 of sin(phase * 0.6), so the wave doesn't jump when it starts over.
  const float time = float(std::fmod(Time().now * double(WaveSpeed), 200 * std::numbers::pi)) + mRandom;

  std::vector<UiVertex> vertices;
  for (int row = 0; row <= down; ++row)
    for (int column = 0; column <= across; ++column) {
      const float u = float(column) / float(across), v = float(row) / float(down);
      // v runs from 0 at the top to 1 at the bottom. With a WaveFactor of -0.15 the upper 15%
      // hardly move (0.01), and the lower edge gets 0.85 of the full sway.
      const float loose = Clamp(v + WaveFactor, 0.01f, 1.0f), phase = time - u * kFoldsAcross - v * kFoldsDown;
      const Vec2 at{area.x + area.width * (u + std::sin(phase * 0.6f) * kSway * loose),
                    area.y + area.height * (1 - v + std::sin(phase) * kLift * loose)};
      // Darkest where cos(phase) is 1: at the lower edge 1 - 0.16 * 0.85 = 0.864. Where it is -1
      // the colour stays full.
      const float light = 1 - kShade * loose * (1 + std::cos(phase)) / 2;
      const Color shaded{color.r * light, color.g * light, color.b * light, color.a};
      if (texture)
        vertices.push_back({at, {mirrored ? 1 - u : u, 1 - v}, PackColor(shaded), 0, {}, UiPaint::Picture});
      else
        vertices.push_back(PlainVertex(at, shaded));
    }
  std::vector<std::uint32_t> indices;
  for (int row = 0; row < down; ++row)
    for (int column = 0; column < across; ++column) {
      // Each row has one vertex more than it has pieces. With 5 across, row 1 and column 2 give
      // above = 6 + 2 = 8 and below = 14.
      const auto above = std::uint32_t(row * (across + 1) + column), below = above + std::uint32_t(across) + 1;
      indices.insert(indices.end(), {above, below, below + 1, above, below + 1, above + 1});
    }
  painter.Triangles(vertices, indices, texture);
}

// ---- Layout kinds and words

void AddDrawnKinds(Layouts& layouts) {
  static constexpr LayoutKind kKinds[] = {
      {"radar", "", [](LayoutObject& object) { object.Be<UIGraphics>(); }},
      {"flag", "", [](LayoutObject& object) { object.Be<UIFlagWave>(); }},
  };
  // The node must already have its UIGraphics when "points" is read, otherwise the word is
  // refused, as it is for a value that can't be read. Counts below 3 become 3.
  static constexpr LayoutWord kWords[] = {{"points", [](LayoutObject& object, std::string_view value) {
                                             const Ref<UIGraphics> radar = object.node.Get<UIGraphics>();
                                             int count = 0;
                                             if (!radar || !ReadWord(value, count)) return false;
                                             radar->SetPointNum(count);
                                             return true;
                                           }}};
  layouts.Add(kKinds);
  layouts.Add(kWords);
}

}  // namespace engine
