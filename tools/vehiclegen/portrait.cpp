/*
 * Draws small pictures of vehicles in software, without a graphics card. The constructor flattens
 * a vehicle and its guns into a list of triangle corners in the vehicle's coordinates. `Draw`
 * projects them for one view into a `Drawing`, which keeps the nearest surface at each point and
 * is finer than the final picture. `Onto` then averages the points into pixels, with a colour
 * function that decides between a shaded picture, a silhouette and an outline. The writers at the
 * end choose angles, sizes and colours.
 */
#include "tools/vehiclegen/portrait.h"

#include "tools/modelling/output.h"
#include "tools/modelling/picture.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace vehiclegen {

using engine::Color;
using engine::Texture;
using engine::Vec2;

namespace {

constexpr int kFiner = 3;  // supersampling: each pixel is the average of 3 × 3 points

// Red is in the lowest byte: 0xFF0080FF gives red 1, green 0.5 and blue 0. The highest byte is
// ignored, so the colour is opaque.
Color FromPacked(std::uint32_t c) {
  return {float(c & 255) / 255, float(c >> 8 & 255) / 255, float(c >> 16 & 255) / 255, 1};
}

// Blends a colour over a pixel that may itself be transparent. The result is divided by the
// combined alpha, so on an empty pixel the colour is stored unchanged and not darkened. Leaving
// early at alpha 0 also keeps this divisor above 0. The channels must lie between 0 and 1, or they
// do not fit into a byte.
void Put(Texture& picture, int x, int y, Color color) {
  if (x < 0 || y < 0 || x >= picture.width || y >= picture.height || color.a <= 0) return;
  std::uint8_t* pixel = &picture.pixels[(std::size_t(y) * std::size_t(picture.width) + std::size_t(x)) * 4];
  const float parts[] = {color.r, color.g, color.b};
  const float under = float(pixel[3]) / 255, alpha = color.a + under * (1 - color.a);
  for (int i = 0; i < 3; ++i)
    pixel[i] = std::uint8_t(255 * (parts[i] * color.a + float(pixel[i]) / 255 * under * (1 - color.a)) / alpha + 0.5f);
  pixel[3] = std::uint8_t(255 * alpha + 0.5f);
}

Texture Empty(int width, int height) {
  return modelling::MakePicture(width, height, [](float, float) { return Color{0, 0, 0, 0}; });
}

}  // namespace

// An orthographic view. `angles` rotate the camera.
struct Portrait::View {
  int width, height;
  Vec3 angles;       // degrees
  float pixels = 0;  // pixels per metre; 0: as large as possible
  // The camera's axes in the vehicle's coordinates; the dot product with them gives a point's
  // place in the picture and its depth.
  Vec3 X() const { return engine::FromEuler(angles) * engine::kRight; }
  Vec3 Y() const { return engine::FromEuler(angles) * engine::kUp; }
  Vec3 Z() const { return engine::FromEuler(angles) * engine::kForward; }
};

// The rasterized view: colour, depth and normal of each point.
struct Portrait::Drawing {
  int width, height;
  struct Point {
    // Infinity means that no triangle covers the point, and lets the first one that does win the
    // comparison of depths.
    float depth = std::numeric_limits<float>::infinity();
    Color color{0, 0, 0, 0};
    Vec3 normal;
    bool Seen() const { return std::isfinite(depth); }
  };
  std::vector<Point> points;
  // Coordinates outside are moved to the border, so that `OnEdge` can look at neighbours without
  // checks of its own.
  const Point& At(int x, int y) const {
    return points[std::size_t(std::clamp(y, 0, height - 1)) * std::size_t(width) +
                  std::size_t(std::clamp(x, 0, width - 1))];
  }

  // Draws onto a picture. `color` returns the colour of each point.
  template <class F> void Onto(Texture& picture, int left, int bottom, const F& color) const {
    for (int y = 0; y < height / kFiner; ++y)
      for (int x = 0; x < width / kFiner; ++x) {
        Color sum{0, 0, 0, 0};
        for (int i = 0; i < kFiner * kFiner; ++i) {
          // `color` gets coordinates of the fine points, not of the pixels; i runs through the 3 ×
          // 3 block row by row.
          const Color c = color(x * kFiner + i % kFiner, y * kFiner + i / kFiner);
          // Weighted by alpha, so that empty points make a pixel more transparent but not darker:
          // three white points out of nine give pure white with alpha 1/3.
          sum = {sum.r + c.r * c.a, sum.g + c.g * c.a, sum.b + c.b * c.a, sum.a + c.a};
        }
        if (sum.a > 0)
          Put(picture, left + x, bottom + y, {sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / (kFiner * kFiner)});
      }
  }
  // Compares a point with neighbours two fine points away, which is two thirds of a pixel. An edge
  // is the silhouette, a jump in depth of more than 0.3 m, or a bend of more than 60 degrees,
  // where the dot product of the normals falls below 0.5. Both sides of an edge count, which makes
  // the line wide enough to survive the averaging.
  bool OnEdge(int x, int y) const {
    const Point& here = At(x, y);
    for (const auto& [dx, dy] : {std::pair(2, 0), {-2, 0}, {0, 2}, {0, -2}}) {
      const Point& there = At(x + dx, y + dy);
      if (here.Seen() != there.Seen()) return true;
      if (here.Seen() && (std::abs(here.depth - there.depth) > 0.3f || Dot(here.normal, there.normal) < 0.5f))
        return true;
    }
    return false;
  }
};

// A gun whose weapon is not in `weapons` is left out. Its node must exist in the vehicle, which
// `ReadModel` ensures by adding the node together with the gun. The elevation is applied within
// the node, so the weapon tilts about its mount.
Portrait::Portrait(const Model& vehicle, const std::map<std::string, Model>& weapons) {
  Add(vehicle, {});
  for (const auto& [weapon, node, raised] : vehicle.guns)
    if (const auto found = weapons.find(weapon); found != weapons.end())
      Add(found->second, vehicle.Find(node)->ToRoot(vehicle.parts) *
                             engine::Compose({}, engine::AngleAxis(-raised, engine::kRight), engine::kOne));
}

// Leaves out what is not visible at first, such as the broken tracks and the disc of a rotor, and
// also colliders and marks. Every three corners in a row are one triangle, which `Draw` relies on.
void Portrait::Add(const Model& model, const engine::Mat4& place) {
  for (const Part& part : model.parts) {
    if (!part.mesh || part.hidden || part.material.empty() || part.material == "decal") continue;
    const engine::Mat4 here = place * part.ToRoot(model.parts);
    for (const std::uint32_t index : part.mesh->indices) {
      const engine::Vertex& vertex = part.mesh->vertices[index];
      corners_.push_back({TransformPoint(here, vertex.position), FromPacked(vertex.color)});
    }
  }
}

Portrait::Drawing Portrait::Draw(const View& view) const {
  const Vec3 x = view.X(), y = view.Y(), z = view.Z();
  engine::Bounds box;
  for (const Corner& corner : corners_)
    box.Add(Vec3{Dot(corner.position, x), Dot(corner.position, y), Dot(corner.position, z)});
  Drawing drawing{view.width * kFiner, view.height * kFiner, {}};
  drawing.points.resize(std::size_t(drawing.width) * std::size_t(drawing.height));
  const Vec3 size = box.Size(), middle = box.Center();
  // Without a given scale, the model fills 95% of the tighter direction. A model 7 m wide and 2 m
  // high in a view of 256 × 128 has 768 / 7 = 110 and 384 / 2 = 192 to choose from, so the width
  // decides.
  const float scale = view.pixels > 0 ? view.pixels * kFiner
                                      : 0.95f * std::min(float(drawing.width) / size.x, float(drawing.height) / size.y);
  // The sun is given in the camera's axes and converted to the vehicle's, because the normals are
  // in those. The light therefore comes from the upper left, whatever the angles.
  const Vec3 sun = Normalize(Vec3{-0.45f, 0.8f, -0.4f} * 1.0f), light = x * sun.x + y * sun.y + z * sun.z;
  for (std::size_t i = 0; i < corners_.size(); i += 3) {
    // Centres the model in the drawing. The depth is not scaled and stays in metres, as `OnEdge`
    // expects.
    const auto map = [&](const Corner& corner) {
      return Vec3{(Dot(corner.position, x) - middle.x) * scale + float(drawing.width) / 2,
                  (Dot(corner.position, y) - middle.y) * scale + float(drawing.height) / 2, Dot(corner.position, z)};
    };
    const Vec3 a = map(corners_[i]), b = map(corners_[i + 1]), c = map(corners_[i + 2]);
    // Twice the signed area, negative for triangles that face the camera. Those seen exactly from
    // the side have 0 and are skipped too, so the division by `area` below is always possible.
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (area >= 0) continue;  // back face
    const Vec3 normal = Normalize(
        Cross(corners_[i + 1].position - corners_[i].position, corners_[i + 2].position - corners_[i].position));
    // Ranges from 0.55 for faces turned away from the sun to 1.2 for those directly towards it.
    const float bright = 0.55f + 0.65f * std::max(0.0f, Dot(normal, light));
    // Each triangle has a single colour, that of its first corner.
    const Color color = modelling::Bright(corners_[i].color, bright);
    const int left = std::max(0, int(std::min({a.x, b.x, c.x}))), low = std::max(0, int(std::min({a.y, b.y, c.y})));
    const int right = std::min(drawing.width - 1, int(std::max({a.x, b.x, c.x})));
    const int high = std::min(drawing.height - 1, int(std::max({a.y, b.y, c.y})));
    for (int py = low; py <= high; ++py)
      for (int px = left; px <= right; ++px) {
        const Vec2 p{float(px) + 0.5f, float(py) + 0.5f};
        const auto share = [&](Vec3 from, Vec3 to) {
          // The share of a corner is the area between the point and the opposite side, relative to
          // the whole. The three shares add up to 1, and a negative one means that the point is
          // outside. Points exactly on a side count as inside, so neighbouring triangles leave no
          // gaps.
          return ((to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x)) / area;
        };
        const float ofC = share(a, b), ofA = share(b, c), ofB = share(c, a);
        if (ofA < 0 || ofB < 0 || ofC < 0) continue;
        const float depth = a.z * ofA + b.z * ofB + c.z * ofC;
        Drawing::Point& point = drawing.points[std::size_t(py) * std::size_t(drawing.width) + std::size_t(px)];
        if (depth < point.depth) point = {depth, color, normal};
      }
  }
  return drawing;
}

Texture Portrait::Seen(Vec3 angles) const {
  Texture picture = Empty(256, 256);
  const Drawing drawing = Draw({256, 256, angles});
  drawing.Onto(picture, 0, 0, [&](int x, int y) {
    const Color c = drawing.At(x, y).color;
    // The shading can push a channel above 1, which `Put` could not store.
    return drawing.At(x, y).Seen() ? Color{std::min(c.r, 1.f), std::min(c.g, 1.f), std::min(c.b, 1.f), 1} : c;
  });
  return picture;
}

void Portrait::WriteFace(const std::string& picture, const modelling::Output& out) const {
  out.Picture(picture, Seen({4, 200, 0}));
}

void Portrait::WriteIcon(const std::string& name, const modelling::Output& out) const {
  out.Picture("GUI/Icons/" + name, Seen({22, 215, 0}));
}

void Portrait::WriteIcons(const std::string& name, const modelling::Output& out) const {
  WriteIcon(name, out);

  // Drawn once, as the three pictures below differ only in how they colour its points.
  const Drawing side = Draw({256, 128, {0, -90, 0}});  // faces to the right
  const auto write = [&](const char* ending, const auto& color) {
    Texture picture = Empty(256, 128);
    side.Onto(picture, 0, 0, color);
    out.Picture("GUI/BattleBuffer/" + name + ending, picture);
    out.Data("GUI/BattleBuffer/" + name + ending + ".png.json", {{"clamp", true}});
  };
  write("_hei", [&](int x, int y) { return Color{0.06f, 0.07f, 0.08f, side.At(x, y).Seen() ? 0.75f : 0}; });
  write("_bai", [&](int x, int y) { return Color{1, 1, 1, side.At(x, y).Seen() ? 1.f : 0}; });
  // Also shows edges inside the silhouette, where depth or direction changes abruptly.
  write("_xiangao", [&](int x, int y) { return Color{1, 1, 1, side.OnEdge(x, y) ? 1.f : 0}; });
}

void WriteSheet(const std::map<std::string, Portrait>& vehicles, const modelling::Output& out) {
  constexpr int kCell = 128, kColumns = 6;
  // The same scale for all vehicles makes their sizes comparable. A cell has room for 128 / (80 /
  // 7) = 11.2 m.
  constexpr float kPixels = 80 / 7.0f;  // pixels per metre: a tank is 80 pixels long
  // Rounds up: seven vehicles need (7 + 5) / 6 = 2 rows.
  const int rows = (int(vehicles.size()) + kColumns - 1) / kColumns;
  Texture sheet = modelling::MakePicture(kColumns * kCell, rows * kCell,
                                         [](float, float) { return Color{0.62f, 0.64f, 0.58f, 1}; });
  int index = 0;
  for (const auto& [name, portrait] : vehicles) {
    // Rows are filled from the top, while `bottom` counts from the lower edge: with two rows, the
    // first vehicle is at 128 and the seventh at 0.
    const int left = index % kColumns * kCell, bottom = (rows - 1 - index / kColumns) * kCell;
    ++index;
    // Each cell holds two views, the side view in its upper half and one at an angle in the lower
    // half.
    for (const auto& [height, angles] : {std::pair(kCell / 2, Vec3{4, -90, 0}), std::pair(0, Vec3{14, 25, 0})}) {
      const Portrait::Drawing drawing = portrait.Draw({kCell, kCell / 2, angles, kPixels});
      drawing.Onto(sheet, left, bottom + height, [&](int x, int y) {
        const Color c = drawing.At(x, y).color;
        // Maps colours from black to white to greys from 0.21 to 0.42, so that even white vehicles
        // stand out darker than the background.
        const float grey = 0.42f * (0.5f + 0.5f * (c.r + c.g + c.b) / 3);
        return Color{grey, grey, grey, drawing.At(x, y).Seen() ? 1.f : 0};
      });
    }
  }
  out.Picture("../data/vehicles", sheet);
}

}  // namespace vehiclegen
