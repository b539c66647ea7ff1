/*
 * Builds the parts of a FrameList that display tests need: a box, plain materials and textures, a
 * camera and neutral light. A test pushes a view first and then adds its items, which count for
 * the last view. A view's items are one continuous range, so they must all be added before the
 * next view is pushed.
 */
#pragma once

#include "engine/render/frame_list.h"

#include <memory>

// Simple meshes and materials for display tests.
namespace sketch {

using namespace engine;

inline std::shared_ptr<Mesh> Box(Vec3 half = kOne) {
  auto mesh = std::make_shared<Mesh>();
  for (int axis = 0; axis < 3; ++axis)
    for (float side : {-1.0f, 1.0f}) {
      Vec3 n, u, v;
      n[axis] = side;
      // The side turns u as well, so that u × v equals the normal on all six faces and their
      // corners run the same way round seen from outside. For axis 0 and side -1, -y × z gives -x.
      u[(axis + 1) % 3] = side;
      v[(axis + 2) % 3] = 1;
      const auto first = std::uint32_t(mesh->vertices.size());
      const std::pair<Vec3, Vec2> corners[] = {
          {n - u - v, {0, 0}}, {n + u - v, {1, 0}}, {n + u + v, {1, 1}}, {n - u + v, {0, 1}}};
      for (const auto& [corner, uv] : corners) mesh->vertices.push_back({Scale(corner, half), n, uv, {}});
      for (std::uint32_t i : {0, 1, 2, 0, 2, 3}) mesh->indices.push_back(first + i);
    }
  mesh->Finish();
  return mesh;
}

inline std::shared_ptr<Material> Paint(Color color, std::string shader = "Scenery") {
  auto material = std::make_shared<Material>();
  material->shader = std::move(shader);
  material->properties.Set("_Color", color);
  return material;
}

inline std::shared_ptr<Texture> Plain(Color color) {
  auto texture = std::make_shared<Texture>();
  texture->width = texture->height = 1;
  // Expects parts from 0 to 1 and cuts off fractions: 0.5 becomes 127.
  for (float part : {color.r, color.g, color.b, color.a}) texture->pixels.push_back(std::uint8_t(part * 255));
  return texture;
}

inline View LookAt(Vec3 eye, Vec3 at, float aspect = 1, float fov = 60) {
  View view;
  view.eye = eye;
  // The view matrix is the inverse of the camera's placement. The scale of -1 flips z, because
  // OpenGL looks along negative z.
  view.view = Inverse(Compose(eye, LookRotation(at - eye), {1, 1, -1}));
  view.projection = Perspective(fov, aspect, 0.25f, 1000);
  return view;
}

// Adds an item to the last view.
inline DrawItem& Add(FrameList& frame, std::shared_ptr<const Mesh> mesh, std::shared_ptr<const Material> material,
                     Vec3 position = {}, Quat turn = {}, Vec3 scale = kOne) {
  View& view = frame.views.back();
  if (!view.itemCount++) view.firstItem = std::uint32_t(frame.items.size());
  DrawItem& item = frame.items.emplace_back();
  item.mesh = std::move(mesh);
  item.material = std::move(material);
  item.matrix = Compose(position, turn, scale);
  return item;
}

// Neutral light that doesn't change colours.
inline void FlatLight(FrameList& frame) {
  // A black sun adds nothing and white ambient light multiplies by 1, so colours stay exact.
  frame.surroundings.sun = {0, 0, 0, 1};
  frame.surroundings.ambientSky = frame.surroundings.ambientGround = {1, 1, 1, 1};
  frame.surroundings.fog = FogMode::None;
}

}  // namespace sketch
