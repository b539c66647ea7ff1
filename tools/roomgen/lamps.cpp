/*
 * Bakes the light of lamps into vertex colours. The meshes are first cut finely enough, then their
 * vertices are gathered as points in one list across all surfaces, and the triangles that cast
 * shadows in another. Each point gets the direct light of the lamps, and only when all have it
 * does a second pass add ambient light and one bounce from surrounding surfaces. The results go
 * back in the order in which the vertices were gathered, so no vertex may be added or removed in
 * between.
 */
#include "tools/roomgen/lamps.h"

#include "tools/modelling/light.h"
#include "tools/modelling/shapes.h"
#include "tools/roomgen/rays.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace roomgen {
namespace {

using namespace engine;

constexpr int kRays = 96;  // rays per point for indirect light

// Red is in the lowest byte: 0xFF008040 gives red 64/255, green 128/255, blue 0 and alpha 1.
Color Unpack(std::uint32_t c) {
  return {float(c & 255) / 255, float(c >> 8 & 255) / 255, float(c >> 16 & 255) / 255, float(c >> 24) / 255};
}

// Divides edges that are too long. Neighbouring triangles share the new vertices.
void Cut(Mesh& mesh, float longestEdge) {
  // Repeats until a pass cuts nothing: with a limit of 1.2, an edge of 4 becomes 2 and then 1. The
  // limit must be above 0, or the passes wouldn't end.
  for (bool again = true; again;) {
    again = false;
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> halves;
    const auto half = [&](std::uint32_t a, std::uint32_t b) {
      // The smaller index comes first in the key, so that both directions of an edge find the same
      // vertex.
      const auto [place, fresh] = halves.try_emplace(std::minmax(a, b), std::uint32_t(mesh.vertices.size()));
      if (fresh) {
        const Vertex &from = mesh.vertices[a], &to = mesh.vertices[b];
        Vertex middle = from;
        middle.position = (from.position + to.position) * 0.5f;
        middle.normal = Normalize(from.normal + to.normal);
        middle.uv = (from.uv + to.uv) * 0.5f;
        mesh.vertices.push_back(middle);
      }
      return place->second;
    };
    std::vector<std::uint32_t> cut;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
      // Divides the longest edge first, which avoids thin triangles.
      std::uint32_t corners[] = {mesh.indices[i], mesh.indices[i + 1], mesh.indices[i + 2]};
      const auto length = [&](int from) {
        return Length(mesh.vertices[corners[from]].position - mesh.vertices[corners[(from + 1) % 3]].position);
      };
      const int longest = length(0) >= length(1) && length(0) >= length(2) ? 0 : length(1) >= length(2) ? 1 : 2;
      // Rotating keeps the winding and puts the longest edge between corners 0 and 1, where the
      // cut below expects it.
      std::rotate(corners, corners + longest, corners + 3);
      if (length(0) <= longestEdge) {
        cut.insert(cut.end(), corners, corners + 3);
        continue;
      }
      const std::uint32_t middle = half(corners[0], corners[1]);
      cut.insert(cut.end(), {corners[0], middle, corners[2], middle, corners[1], corners[2]});
      again = true;
    }
    mesh.indices = std::move(cut);
  }
}

// Directions on a hemisphere around +y, denser towards its top, in proportion to their share of the light.
std::vector<Vec3> Directions() {
  std::vector<Vec3> all;
  for (int i = 0; i < kRays; ++i) {
    // Each direction has length 1, as the squares of radius and height add up to 1. Equal steps of
    // part give all rays the same weight; the first has a height of 0.997, the last of 0.07.
    const float part = (float(i) + 0.5f) / kRays, radius = std::sqrt(part);
    const float angle = float(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.0f));
    all.push_back({radius * std::cos(angle), std::sqrt(1 - part), radius * std::sin(angle)});
  }
  return all;
}

struct Point {
  Vec3 position, normal;
  Color color;
  Color direct{0, 0, 0, 0};
  float key = 0;  // share of the key lamp
};

float Bright(Color c) { return c.r + c.g + c.b; }

void ShineOn(Point& point, const Lamp& lamp, const RayScene& room) {
  static constexpr Vec3 kSpots[] = {{0, 0, 0},       {1, 0, 0},         {-1, 0, 0},        {0, 0, 1},        {0, 0, -1},
                                    {0.6f, 1, 0.6f}, {-0.6f, 1, -0.6f}, {0.6f, -1, -0.6f}, {-0.6f, -1, 0.6f}};
  float light = 0;
  // Tests several spots on and around the lamp. If only some are hidden, the point gets part of
  // the light, which softens the shadow's edge.
  for (const Vec3 spot : kSpots) {
    const Vec3 at = lamp.at + spot * lamp.size, way = at - point.position;
    const float distance = Length(way), facing = Dot(way, point.normal) / distance;
    if (facing <= 0) continue;
    // Both vectors point towards the lamp, so the angle is 0 on its axis. The clamp keeps rounding
    // errors from leaving the range of acos.
    const float off =
        std::acos(std::clamp(Dot(way, lamp.at - lamp.to) / (distance * Length(lamp.at - lamp.to)), -1.f, 1.f));
    // The light fades over the last 14 degrees: a cone of 60 has full light up to 46, half at 53
    // and none from 60.
    const float inside = Clamp01((lamp.cone - off * 180 / std::numbers::pi_v<float>) / 14);
    if (inside > 0 && room.Clear(point.position, at)) light += facing * inside / (distance * distance);
  }
  light /= float(std::size(kSpots));
  const Color more{lamp.color.r * light, lamp.color.g * light, lamp.color.b * light, 0};
  point.direct = {point.direct.r + more.r, point.direct.g + more.g, point.direct.b + more.b, 0};
  if (lamp.key) point.key += Bright(more);
}

}  // namespace

Lamp Lamp::Read(const modelling::SourceLine& line) {
  if (line.words.empty()) line.Fail("a lamp's colour is missing");
  const float power = line.Number("power", 10);
  const Color color = modelling::ParseColor(line.words[0], line);
  const Vec3 at = line.Vector("at", {});
  // Without "to", the lamp is directed straight down.
  return {.at = at,
          .color = {color.r * power, color.g * power, color.b * power, 1},
          .size = line.Number("size", 0.2f),
          .to = line.Vector("to", at - kUp),
          .cone = line.Number("cone", 180),
          .key = line.Word("key")};
}

void Light(std::span<const Surface> parts, const std::vector<Lamp>& lamps, Color air) {
  std::vector<Point> points;
  std::vector<std::array<Vec3, 3>> triangles;
  std::vector<std::array<std::uint32_t, 3>> corners;  // indices in `points` for each triangle
  for (const auto& [mesh, grain, shades] : parts) {
    Cut(*mesh, grain);
    const auto first = std::uint32_t(points.size());
    // The triangles below are built from these shifted points too, so a surface and its points
    // move together.
    for (const Vertex& vertex : mesh->vertices)
      points.push_back({vertex.position + vertex.normal * 0.01f, vertex.normal, Unpack(vertex.color)});
    for (std::size_t i = 0; shades && i < mesh->indices.size(); i += 3) {
      const std::array<std::uint32_t, 3> one{first + mesh->indices[i], first + mesh->indices[i + 1],
                                             first + mesh->indices[i + 2]};
      if (points[one[0]].color.a == 0) continue;  // lamps don't block their own light
      // Both lists grow together, so that the number of a hit triangle is also the index of its
      // corners.
      corners.push_back(one);
      triangles.push_back({points[one[0]].position, points[one[1]].position, points[one[2]].position});
    }
  }
  const RayScene room(triangles);
  // Each call writes only to its own point, so the threads need no lock.
  modelling::InParallel(points.size(), [&](std::size_t i) {
    for (const Lamp& lamp : lamps) ShineOn(points[i], lamp, room);
  });

  const std::vector<Vec3> directions = Directions();
  std::vector<Color> lit(points.size());
  modelling::InParallel(points.size(), [&](std::size_t i) {
    const Point& point = points[i];
    if (point.color.a == 0) {
      lit[i] = {point.color.r, point.color.g, point.color.b, 0};
      return;
    }
    const Quat up = FromToRotation(kUp, point.normal);
    Color around{0, 0, 0, 0};
    for (const Vec3 direction : directions) {
      constexpr float kFar = 60, kOpen = 5;  // metres; points with surfaces closer than kOpen get less ambient light
      const RayScene::Hit hit = room.Nearest(point.position, up * direction, kFar);
      // Ambient light has its full share from 5 m on, and half of it at 2.5 m.
      const float open = Clamp01(hit.distance / kOpen) / kRays;
      around = {around.r + air.r * open, around.g + air.g * open, around.b + air.b * open, 0};
      // After a miss the triangle number is just 0, and must not be used below.
      if (hit.distance >= kFar) continue;
      // The bounce is the mean of the three corners' direct light, tinted by their colours and
      // divided among the rays.
      for (const std::uint32_t corner : corners[hit.triangle]) {
        const Point& other = points[corner];
        constexpr float kShare = 1.0f / (3 * kRays);
        around.r += other.direct.r * other.color.r * kShare;
        around.g += other.direct.g * other.color.g * kShare;
        around.b += other.direct.b * other.color.b * kShare;
      }
    }
    const Color all{point.direct.r + around.r, point.direct.g + around.g, point.direct.b + around.b, 0};
    lit[i] = {point.color.r * all.r, point.color.g * all.g, point.color.b * all.b,
              Bright(all) > 0 ? Clamp01(point.key / Bright(all)) : 0};
  });

  std::size_t next = 0;
  for (const auto& [mesh, grain, shades] : parts) {
    for (Vertex& vertex : mesh->vertices) {
      const Color& light = lit[next++];
      // Light 1 is stored as 0.5, and light 4 as 1.
      vertex.color = PackColor({std::sqrt(light.r / 4), std::sqrt(light.g / 4), std::sqrt(light.b / 4), light.a});
    }
    mesh->parts.clear();
    mesh->Finish();
  }
}

}  // namespace roomgen
