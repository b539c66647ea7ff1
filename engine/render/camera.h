#pragma once

#include "engine/component.h"
#include "engine/render/frame_list.h"
#include "engine/render/frustum.h"
#include "engine/render/texture.h"

namespace engine {

// Draws the scene as seen from its node, looking along +z.
class Camera : public Component {
public:
  static constexpr std::string_view kName = "Camera";
  int mask = -1;    // bit n: draws layer n
  float depth = 0;  // cameras with less draw first
  ClearMode clear = ClearMode::Sky;
  Color background{0, 0, 0, 1};
  float fov = 50;  // from bottom to top, degrees
  float near = 0.25f, far = 1000;
  bool orthographic = false;
  float size = 5;                         // orthographic: half the height it sees, metres
  std::shared_ptr<RenderTexture> target;  // instead of the screen
  bool fog = true, shadows = true;
  PostSettings post;
  static void Describe(auto& v) {
    v("mask", &Camera::mask);
    v("depth", &Camera::depth);
    v("clear", &Camera::clear);
    v("background", &Camera::background);
    v("fov", &Camera::fov);
    v("near", &Camera::near);
    v("far", &Camera::far);
    v("orthographic", &Camera::orthographic);
    v("size", &Camera::size);
    v("fog", &Camera::fog);
    v("shadows", &Camera::shadows);
  }

  // Pixels of the screen or the target, from the bottom left; z is the distance in front of the camera, metres.
  Vec3 WorldToScreen(Vec3 world) const;
  Vec3 ScreenToWorld(Vec3 pixel) const;
  Ray ScreenRay(Vec2 pixel) const;
  Vec3 WorldToViewport(Vec3 world) const;  // the same with 0 … 1 for x and y
  Vec2 PixelSize() const;

  Mat4 WorldToView() const;  // z points back, as OpenGL expects it
  Mat4 Projection() const;
  engine::Frustum Frustum() const { return engine::Frustum(Projection() * WorldToView()); }

  // The enabled camera tagged "MainCamera".
  static Ref<Camera> Main();

  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
