/*
 * Computes baked light from depth pictures of triangles. Shade gathers all meshes as occluders,
 * takes one sample point per vertex and asks SkyLight how much of the sky each sees. SkyLight
 * renders one DepthPicture per sky direction in parallel and averages the results, and Shade
 * multiplies them into the vertex colours.
 */
#include "tools/modelling/light.h"

#include "engine/math/trig.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>
#include <thread>

namespace modelling {
namespace {

using engine::Bounds;
using engine::Clamp01;
using engine::Cross;
using engine::Dot;
using engine::Normalize;

// Directions that are evenly distributed over the upper hemisphere.
std::vector<Vec3> SkyDirections(int count) {
  std::vector<Vec3> directions;
  for (int i = 0; i < count; ++i) {
    // Equal steps in height cut the hemisphere into bands of equal area, and turning by the golden
    // angle keeps neighbours apart. With 48 directions, y runs from about 0.01 to 0.99, so none is
    // exactly level or vertical.
    const float y = (float(i) + 0.5f) / float(count), flat = std::sqrt(1 - y * y);
    const float angle = float(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.0f));
    directions.push_back({trig::Cos(angle) * flat, y, trig::Sin(angle) * flat});
  }
  return directions;
}

}  // namespace

void InParallel(std::size_t count, const std::function<void(std::size_t)>& each) {
  // Threads take the next job from this counter, so slow jobs don't hold up the others. It is
  // declared before the threads, whose destructors wait for them to end, so it outlives its users.
  // An exception that leaves `each` ends the program.
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> threads;
  // The number of cores may be reported as 0, hence at least one thread; more than eight are never
  // started.
  for (unsigned i = 0; i < std::max(1u, std::min(std::thread::hardware_concurrency(), 8u)); ++i)
    threads.emplace_back([&] {
      for (std::size_t job = next++; job < count; job = next++) each(job);
    });
}

void Occluders::Add(const engine::Mesh& mesh, const engine::Mat4& place) {
  const auto corner = [&](std::size_t i) { return TransformPoint(place, mesh.vertices[mesh.indices[i]].position); };
  for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3)
    triangles.push_back({corner(i), corner(i + 1), corner(i + 2)});
}

// ---- depth

Vec3 DepthPicture::Map(Vec3 point) const {
  // x and y are in pixels; z stays in world units and grows towards the light.
  return {(Dot(point, right_) - low_.x) * scale_, (Dot(point, up_) - low_.y) * scale_, Dot(point, toLight_)};
}

DepthPicture::DepthPicture(const Occluders& occluders, Vec3 toLight, int size)
    : size_(size), toLight_(Normalize(toLight)) {
  // A light from almost straight above is nearly parallel to kUp, and their cross product would be
  // too short to give a direction. So kForward replaces it there.
  right_ = Normalize(Cross(std::fabs(toLight_.y) > 0.9f ? engine::kForward : engine::kUp, toLight_));
  up_ = Cross(toLight_, right_);
  Bounds area;
  for (const auto& triangle : occluders.triangles)
    for (const Vec3 p : triangle) area.Add(Vec3{Dot(p, right_), Dot(p, up_), 0});
  low_ = area.min;
  // One scale for both axes, so that the longer side fits into the picture. The lower limit
  // prevents a division by zero.
  scale_ = float(size - 2) / std::max({area.Size().x, area.Size().y, 1e-3f});
  // Pixels without a surface stay far behind everything, so points there count as lit.
  nearest_.assign(std::size_t(size) * std::size_t(size), -1e9f);

  for (const auto& triangle : occluders.triangles) {
    const Vec3 a = Map(triangle[0]), b = Map(triangle[1]), c = Map(triangle[2]);
    const float area2 = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // Triangles seen edge-on cover no pixels, and dividing by their area would fail.
    if (std::fabs(area2) < 1e-9f) continue;
    const Vec3 low = engine::Min(a, engine::Min(b, c)), high = engine::Max(a, engine::Max(b, c));
    for (int y = std::max(int(low.y), 0); y <= std::min(int(high.y) + 1, size - 1); ++y)
      for (int x = std::max(int(low.x), 0); x <= std::min(int(high.x) + 1, size - 1); ++x) {
        const float px = float(x), py = float(y);
        // v and w are the weights of b and c. Dividing by the signed area makes them positive
        // inside the triangle for either winding, so both sides of a face cast shadows.
        const float v = ((px - a.x) * (c.y - a.y) - (py - a.y) * (c.x - a.x)) / area2;
        const float w = ((b.x - a.x) * (py - a.y) - (b.y - a.y) * (px - a.x)) / area2;
        if (v < 0 || w < 0 || v + w > 1) continue;
        float& nearest = nearest_[std::size_t(y * size + x)];
        nearest = std::max(nearest, a.z + v * (b.z - a.z) + w * (c.z - a.z));
      }
  }
}

float DepthPicture::At(int x, int y) const {
  return x < 0 || y < 0 || x >= size_ || y >= size_ ? -1e9f : nearest_[std::size_t(y * size_ + x)];
}

float DepthPicture::Light(Vec3 point, float blur) const {
  const Vec3 at = Map(point);
  const auto sample = [&](float x, float y) {  // the four nearest pixels, weighted by their distance
    const int i = int(std::floor(x)), j = int(std::floor(y));
    const float u = x - float(i), v = y - float(j);
    // Compares first and averages the results afterwards; averaging depths would invent surfaces
    // between near and far ones. There is no tolerance, so callers must lift points off their own
    // surface.
    const auto lit = [&](int dx, int dy) { return At(i + dx, j + dy) <= at.z ? 1.0f : 0.0f; };
    return (lit(0, 0) * (1 - u) + lit(1, 0) * u) * (1 - v) + (lit(0, 1) * (1 - u) + lit(1, 1) * u) * v;
  };
  if (blur <= 0) return sample(at.x, at.y);
  float sum = 0;
  constexpr int kAround = 2;
  // Spreads 5 × 5 samples over the blur's width. With a blur of 1 m and 20 pixels per metre, the
  // step is 5 pixels and the samples reach 10 pixels to each side.
  const float step = blur * 0.5f * scale_ / kAround;
  for (int y = -kAround; y <= kAround; ++y)
    for (int x = -kAround; x <= kAround; ++x) sum += sample(at.x + float(x) * step, at.y + float(y) * step);
  return sum / ((2 * kAround + 1) * (2 * kAround + 1));
}

// ---- the sky

std::vector<float> SkyLight(const Occluders& occluders, std::span<const SurfacePoint> points, int directions,
                            int size) {
  const std::vector<Vec3> sky = SkyDirections(directions);
  std::vector<std::vector<float>> parts(sky.size());
  // Each job writes only its own element of `parts`, so no lock is needed. Summing later in a
  // fixed order keeps the result independent of the threads' timing.
  InParallel(sky.size(), [&](std::size_t i) {
    const DepthPicture depth(occluders, sky[i], size);
    parts[i].resize(points.size());
    for (std::size_t p = 0; p < points.size(); ++p) {
      const float facing = Dot(points[p].normal, sky[i]);
      if (facing > 0) parts[i][p] = facing * depth.Light(points[p].position);
    }
  });
  std::vector<float> light(points.size());
  for (std::size_t p = 0; p < points.size(); ++p) {
    // Divides by the light that an open sky would give. If directions with weights 0.8 and 0.4
    // face the point and only the first is free, it gets 0.8 / 1.2 = 0.67. The tiny start value
    // covers points that face no direction.
    float got = 0, most = 1e-6f;
    for (std::size_t i = 0; i < sky.size(); ++i) {
      got += parts[i][p];
      most += std::max(0.0f, Dot(points[p].normal, sky[i]));
    }
    light[p] = got / most;
  }
  return light;
}

void Shade(std::span<const std::pair<engine::Mesh*, engine::Mat4>> meshes, float strength) {
  Occluders occluders;
  std::vector<SurfacePoint> points;
  Bounds area;
  for (const auto& [mesh, place] : meshes) {
    occluders.Add(*mesh, place);
    area.Add(Transform(place, mesh->bounds));
  }
  // Moves the points off their faces by 0.6 % of the scene's diagonal, or they would shade
  // themselves.
  const float lift = Length(area.Size()) * 0.006f;
  for (const auto& [mesh, place] : meshes) {
    // Samples the inside of each face. At its corners alone, which often touch other faces, it would get too dark.
    std::vector<Vec3> middles(mesh->vertices.size());
    // Faces around each vertex. Vertices without any are divided by 1 below instead of 0.
    std::vector<float> counts(mesh->vertices.size());
    for (std::size_t i = 0; i < mesh->indices.size(); i += 3) {
      const auto corner = [&](std::size_t k) { return mesh->vertices[mesh->indices[i + k]].position; };
      for (std::size_t k = 0; k < 3; ++k) {
        middles[mesh->indices[i + k]] += (corner(0) + corner(1) + corner(2)) / 3;
        ++counts[mesh->indices[i + k]];
      }
    }
    for (std::size_t i = 0; i < mesh->vertices.size(); ++i) {
      const engine::Vertex& vertex = mesh->vertices[i];
      const Vec3 normal = Normalize(TransformVector(place, vertex.normal));
      const Vec3 inside = engine::Lerp(vertex.position, middles[i] / std::max(counts[i], 1.0f), 0.5f);
      // Faces that point downwards get light that the ground reflects.
      const Vec3 open = Normalize(normal + Vec3{0, normal.y < 0 ? -1.2f * normal.y + 0.4f : 0.4f, 0});
      // A normal that points straight down gets y = -1 + 1.2 + 0.4 = 0.6 and so is tested as if it
      // faced up, but from a position below the face.
      points.push_back({TransformPoint(place, inside) + normal * lift, open});
    }
  }
  const std::vector<float> light = SkyLight(occluders, points, 48, 256);
  std::size_t next = 0;
  for (const auto& [mesh, place] : meshes)
    for (engine::Vertex& vertex : mesh->vertices) {
      // Takes the results in the order in which the points were added, so both loops must visit
      // meshes and vertices alike. With a strength of 0.5 and a light of 0.4, colours are
      // multiplied by 0.7. Alpha is kept, and a second call would darken further.
      const float bright = 1 - strength * (1 - light[next++]);
      std::uint32_t color = vertex.color & 0xFF000000u;
      for (int shift = 0; shift < 24; shift += 8)
        color |= std::uint32_t(float(vertex.color >> shift & 255) * bright + 0.5f) << shift;
      vertex.color = color;
    }
}

}  // namespace modelling
