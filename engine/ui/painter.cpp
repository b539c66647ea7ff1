/*
 * Turns boxes, pictures, glyphs, lines and triangles into vertices, indices and commands of a draw
 * list. The shape methods build quads in the widget's units and pass them to Quads, which cuts
 * them with AddCut if ShowPart has left pieces. Add then brings the vertices onto the canvas,
 * fades them, drops what is outside the clip area and lets Begin open or extend a command. Indices
 * must be pushed after Add and before Finish, which counts them. SetCanvas has to come before
 * SetWidget, which uses its pixel scale.
 */
#include "engine/ui/painter.h"

#include "engine/ui/glyphs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

constexpr std::array<std::uint32_t, 6> kQuad{0, 1, 2, 0, 2, 3};

// The order is around the rectangle from (x, y), with y pointing up: bottom left, bottom right,
// top right, top left. AddBox relies on it for the gradient, and kQuad for its two triangles.
std::array<Vec2, 4> CornersOf(Rect r) {
  return {{{r.x, r.y}, {r.x + r.width, r.y}, {r.x + r.width, r.y + r.height}, {r.x, r.y + r.height}}};
}
Rect Grown(Rect r, float by) { return {r.x - by, r.y - by, r.width + 2 * by, r.height + 2 * by}; }

}  // namespace

// ---- Painter: shapes

void Painter::Box(Rect area, const BoxLook& look) {
  // The shadow goes into the list first, so that the box is drawn over it.
  if (look.shadow > 0 && look.shadowColor.a > 0) {
    Rect below = area;
    below.y -= look.shadowDrop;
    AddBox(below, look, UiPaint::Shadow);
  }
  if (look.top.a > 0 || look.bottom.a > 0 || (look.border.a > 0 && look.borderWidth > 0))
    AddBox(area, look, UiPaint::Box);
}

void Painter::AddBox(Rect area, const BoxLook& look, UiPaint paint) {
  const bool shadow = paint == UiPaint::Shadow;
  const float halfWidth = area.width / 2, halfHeight = area.height / 2;
  // A radius can't exceed half of the shorter side: a box of 100 by 20 with radius 16 gets 10,
  // which makes its ends round.
  const float radius = std::min({look.radius, halfWidth, halfHeight});
  const Vec2 center{area.x + halfWidth, area.y + halfHeight};
  // The smooth edge needs a pixel around the box.
  const auto corners = CornersOf(Grown(area, shadow ? look.shadow : 1 / pixelsPerUnit_));
  std::array<UiVertex, 4> vertices;
  for (std::size_t i = 0; i < 4; ++i) {
    // Corners 0 and 1 are the bottom ones. A shadow has one colour all over.
    Color color = shadow ? look.shadowColor : i < 2 ? look.bottom : look.top;
    if (color.a <= 0)
      color = {look.border.r, look.border.g, look.border.b, 0};  // otherwise the border's inner edge would look dark
    vertices[i] = {corners[i],
                   corners[i] - center,
                   PackColor(color),
                   PackColor(look.border),
                   {halfWidth, halfHeight, radius, shadow ? look.shadow : look.borderWidth},
                   paint};
  }
  Quads(vertices, nullptr);
}

void Painter::Picture(Rect area, const std::shared_ptr<const Texture>& texture, Color color, Rect part, UiPaint paint) {
  const auto corners = CornersOf(area), uvs = CornersOf(part);
  std::array<UiVertex, 4> vertices;
  for (std::size_t i = 0; i < 4; ++i) vertices[i] = {corners[i], uvs[i], PackColor(color), 0, {}, paint};
  Quads(vertices, texture);
}

void Painter::Glyph(const GlyphPicture& glyph, Vec2 pen, Color color, float pixelsPerUnit) {
  if (!glyph.page) return;
  const float unit = 1 / pixelsPerUnit;
  // Snapping the corner after the glyph's offset is added puts the picture itself on the pixel
  // grid, wherever the pen is.
  const Vec2 corner = Snap({pen.x + glyph.box.x * unit, pen.y + glyph.box.y * unit});
  Picture({corner.x, corner.y, glyph.box.width * unit, glyph.box.height * unit}, glyph.page, color, glyph.part,
          UiPaint::Glyph);
}

void Painter::Line(std::span<const Vec2> points, float width, Color color) {
  for (std::size_t i = 1; i < points.size(); ++i) {
    // A box with round ends, rotated into the line's direction; a dot if both points are equal.
    const Vec2 from = points[i - 1], along = points[i] - from;
    // The box reaches half a width beyond both points, which makes room for the round ends: length
    // 10 and width 4 give a half length of 7 and a radius of 2. The rim is the extra pixel for the
    // smooth edge.
    const float length = engine::Length(along), half = (length + width) / 2, rim = 1 / pixelsPerUnit_;
    const Vec2 x = length > 0 ? along * (1 / length) : Vec2{1, 0}, y{-x.y, x.x};
    const auto corners = CornersOf({-half - rim, -width / 2 - rim, 2 * (half + rim), width + 2 * rim});
    std::array<UiVertex, 4> vertices;
    for (std::size_t k = 0; k < 4; ++k)
      vertices[k] = {from + along * 0.5f + x * corners[k].x + y * corners[k].y,
                     corners[k],
                     PackColor(color),
                     0,
                     {half, width / 2, width / 2, 0},
                     UiPaint::Box};
    Quads(vertices, nullptr);
  }
}

void Painter::ShowPart(Rect area, FillMode mode, float amount) {
  pieces_.clear();
  // No pieces means no cutting, so a full picture takes the short way through Quads.
  if (amount >= 1) return;
  const float right = area.x + area.width, top = area.y + area.height;
  switch (mode) {
    // An edge keeps the points whose dot product with its normal is at least `least`. With x 10,
    // width 100 and amount 0.25, that is -x >= -35, so everything left of 35 shows.
    case FillMode::LeftToRight: pieces_ = {{{{-1, 0}, -area.x - area.width * amount}}}; return;
    case FillMode::RightToLeft: pieces_ = {{{{1, 0}, right - area.width * amount}}}; return;
    case FillMode::BottomToTop: pieces_ = {{{{0, -1}, -area.y - area.height * amount}}}; return;
    case FillMode::TopToBottom: pieces_ = {{{{0, 1}, top - area.height * amount}}}; return;
    case FillMode::Clockwise:
    case FillMode::Counterclockwise: break;
  }
  // A pie chart: the half in which it starts, and the other half if it is larger.
  const Vec2 center{area.x + area.width / 2, area.y + area.height / 2};
  const float side = mode == FillMode::Clockwise ? 1.0f : -1.0f,
              angle = std::max(amount, 0.0f) * 2 * std::numbers::pi_v<float>;
  // Both edges run through the centre. `side` mirrors x, so the counterclockwise pie is the
  // clockwise one reflected.
  const auto edge = [&](float x, float y) { return Edge{{x * side, y}, Dot(Vec2{x * side, y}, center)}; };
  // Example, clockwise: amount 0.25 is a quarter turn and gives the normal (0, 1), which leaves
  // the top right quarter of the right half. With 0.75 the normal is (0, -1): the whole right half
  // shows, and the lower quarter of the left one.
  const Edge end = edge(-std::cos(angle), std::sin(angle));
  if (amount <= 0.5f)
    pieces_ = {{edge(1, 0), end}};
  else
    pieces_ = {{edge(1, 0)}, {edge(-1, 0), end}};
}

// Adds a quad, clipped to the visible pieces.
void Painter::AddCut(std::span<const UiVertex, 4> quad, const std::shared_ptr<const Texture>& texture) {
  // Each piece is cut from the whole quad by itself. Together they can form a shape with an inward
  // corner, which one fan of triangles couldn't cover; a single piece stays convex.
  for (const auto& edges : pieces_) {
    std::vector<UiVertex> shape(quad.begin(), quad.end());
    for (const Edge& edge : edges) {
      std::vector<UiVertex> kept;
      for (std::size_t i = 0; i < shape.size(); ++i) {
        const UiVertex &a = shape[i], &b = shape[(i + 1) % shape.size()];
        const float from = Dot(edge.normal, a.position) - edge.least, to = Dot(edge.normal, b.position) - edge.least;
        if (from >= 0) kept.push_back(a);
        // A new corner is needed only where the side of the quad crosses the edge. Past this check
        // the signs differ, so the division below can't be by zero.
        if ((from >= 0) == (to >= 0)) continue;
        // The share of the way from a to b at which the distance is zero: with distances 3 and -1
        // it is 0.75.
        const float t = from / (from - to);
        UiVertex middle = a;
        middle.position = a.position + (b.position - a.position) * t;
        middle.uv = a.uv + (b.uv - a.uv) * t;
        kept.push_back(middle);
      }
      shape = std::move(kept);
    }
    // Fewer than three corners have no area. Add isn't called for them, so no command is opened.
    const auto first = shape.size() < 3 ? std::nullopt : Add(shape, texture);
    if (!first) continue;
    // A fan around corner 0: five corners give the triangles 0 1 2, 0 2 3 and 0 3 4.
    for (std::uint32_t i = 2; i < shape.size(); ++i)
      for (std::uint32_t corner : {0u, i - 1, i}) list_.indices.push_back(*first + corner);
    Finish();
  }
}

void Painter::Quads(std::span<const UiVertex> vertices, const std::shared_ptr<const Texture>& texture) {
  if (!pieces_.empty()) {
    for (std::size_t i = 0; i + 4 <= vertices.size(); i += 4) AddCut(vertices.subspan(i).first<4>(), texture);
    return;
  }
  const auto first = Add(vertices, texture);
  if (!first) return;
  for (std::uint32_t quad = 0; quad < vertices.size() / 4; ++quad)
    for (std::uint32_t corner : kQuad) list_.indices.push_back(*first + quad * 4 + corner);
  Finish();
}

void Painter::Triangles(std::span<const UiVertex> vertices, std::span<const std::uint32_t> indices,
                        const std::shared_ptr<const Texture>& texture) {
  const auto first = Add(vertices, texture);
  if (!first) return;
  for (std::uint32_t index : indices) list_.indices.push_back(*first + index);
  Finish();
}

Vec2 Painter::Snap(Vec2 point) const {
  const Mat4& m = toCanvas_;
  // This also keeps out zero scales, by which the result would be divided.
  if (m(0, 1) != 0 || m(1, 0) != 0 || m(0, 0) == 0 || m(1, 1) == 0) return point;  // rotated: snapping wouldn't help
  const auto snap = [this](float place, float scale, float offset, float edge) {
    // The grid starts at the corner of the screen, not at its centre. With 101 pixels at one per
    // unit the corner is at -50.5, so 0 lies in the middle of a pixel and moves to 0.5.
    const float pixel = std::round((place * scale + offset - edge) * canvasPixels_);
    return (pixel / canvasPixels_ + edge - offset) / scale;
  };
  return {snap(point.x, m(0, 0), m(0, 3), corner_.x), snap(point.y, m(1, 1), m(1, 3), corner_.y)};
}

void Painter::Move(Vec2 way) {
  Mat4& m = toCanvas_;
  // The way is in the widget's units, so it goes through the matrix before it is added to the
  // offset: at scale 2, a way of 3 moves things by 6 on the canvas.
  m(0, 3) += m(0, 0) * way.x + m(0, 1) * way.y;
  m(1, 3) += m(1, 0) * way.x + m(1, 1) * way.y;
}
void Painter::SnapOrigin() { Move(Snap({})); }

// ---- Painter: writing to the draw list

std::uint32_t Painter::Faded(std::uint32_t color) const {
  if (alpha_ >= 1) return color;
  // Alpha is in the top eight bits and the other bits stay as they are. Adding 0.5 rounds: 200 at
  // alpha 0.5 becomes 100.
  return (color & 0xFFFFFF) | std::uint32_t(float(color >> 24) * alpha_ + 0.5f) << 24;
}

// Returns the index of the first vertex, or nothing if all of them are outside the clip area.
std::optional<std::uint32_t> Painter::Add(std::span<const UiVertex> vertices,
                                          const std::shared_ptr<const Texture>& texture) {
  const auto first = std::uint32_t(list_.vertices.size());
  const Mat4& m = toCanvas_;
  const float xx = m(0, 0), xy = m(0, 1), x0 = m(0, 3), yx = m(1, 0), yy = m(1, 1), y0 = m(1, 3);
  Vec2 low{1e30f, 1e30f}, high{-1e30f, -1e30f};
  list_.vertices.insert(list_.vertices.end(), vertices.begin(), vertices.end());
  for (std::size_t i = first; i < list_.vertices.size(); ++i) {
    UiVertex& vertex = list_.vertices[i];
    const Vec2 p = vertex.position;
    vertex.position = {xx * p.x + xy * p.y + x0, yx * p.x + yy * p.y + y0};
    vertex.color = Faded(vertex.color);
    vertex.border = Faded(vertex.border);
    low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
    high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
  }
  const Vec4& clip = state_.clip;
  // The clip area holds the least x and y, then the largest. The test uses the bounding box, so a
  // rotated shape may pass although nothing of it is visible. Shapes that only touch the border
  // are dropped.
  if (high.x <= clip.x || high.y <= clip.y || low.x >= clip.z || low.y >= clip.w) {
    list_.vertices.resize(first);
    return {};
  }
  // Called only when something stays, and before the caller pushes indices, since a new command
  // starts at the current end of the index list.
  Begin(texture);
  return first;
}

// Shapes without a texture, or with the same one, are added to the last command.
void Painter::Begin(const std::shared_ptr<const Texture>& texture) {
  if (!list_.commands.empty() && !fresh_) {
    UiCommand& last = list_.commands.back();
    if (!texture || texture == last.texture) return;
    // A command that has had only shapes without a texture takes over the first texture that
    // comes, which saves a command.
    if (!last.texture) {
      last.texture = texture;
      return;
    }
  }
  fresh_ = false;
  UiCommand& command = list_.commands.emplace_back(state_);
  command.texture = texture;
  command.first = std::uint32_t(list_.indices.size());
}

void Painter::Finish() {
  UiCommand& command = list_.commands.back();
  // Counted from the command's start, so it also covers the shapes that were added to it earlier.
  command.count = std::uint32_t(list_.indices.size()) - command.first;
}

void Painter::SetState(const UiCommand& state) {
  // Widgets with equal clip, softness and matrix can go on in the same command. Any difference
  // forces a new one, because these values belong to the whole command.
  const bool same = state.clip == state_.clip && state.softness == state_.softness && state.matrix == state_.matrix;
  if (!same) {
    state_ = state;
    fresh_ = true;
  }
}

void Painter::SetWidget(const Mat4& toCanvas, float alphaAbove) {
  toCanvas_ = toCanvas;
  alpha_ = alphaAbove;
  // The cut from ShowPart ends here, so it doesn't reach the next widget.
  pieces_.clear();
  // The length of the widget's y axis on the canvas, which stays right under rotation. The lower
  // limit keeps the divisions by it finite when the widget is scaled to zero.
  pixelsPerUnit_ = std::max(std::hypot(toCanvas(0, 1), toCanvas(1, 1)) * canvasPixels_, 1e-3f);
}

}  // namespace engine
