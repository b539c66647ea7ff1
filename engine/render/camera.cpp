/*
 * Enters enabled cameras in the FrameBuilder's list and converts points between world, picture and
 * pixels. WorldToView and Projection are the base for this and for the frame's views.
 */
#include "engine/render/camera.h"

#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/screen.h"

namespace engine {

void Camera::OnEnable() { Module<FrameBuilder>().cameras.push_back(this); }
void Camera::OnDisable() { std::erase(Module<FrameBuilder>().cameras, this); }

Ref<Camera> Camera::Main() {
  // The first match in the order of enabling wins.
  for (Camera* camera : Module<FrameBuilder>().cameras)
    if (camera->Node().tag == "MainCamera") return camera;
  return {};
}

Vec2 Camera::PixelSize() const {
  if (target) return {float(target->width), float(target->height)};
  const Screen& screen = Module<Screen>();
  return {float(screen.width), float(screen.height)};
}

Mat4 Camera::WorldToView() const {
  Mat4 flip;
  // Nodes look along +z but view space has z pointing back, so z is negated. The node's own scale
  // is left out.
  flip(2, 2) = -1;
  return flip * Inverse(Compose(Node().Position(), Node().Rotation(), kOne));
}

Mat4 Camera::Projection() const {
  const Vec2 pixels = PixelSize();
  const float aspect = pixels.y > 0 ? pixels.x / pixels.y : 1;
  return orthographic ? Orthographic(size, aspect, near, far) : Perspective(fov, aspect, near, far);
}

Vec3 Camera::WorldToViewport(Vec3 world) const {
  const Vec3 seen = TransformPoint(WorldToView(), world), clip = TransformPoint(Projection(), seen);
  // In perspective, x and y are divided by the depth in front of the camera; a tiny value replaces
  // a depth of zero.
  const float w = orthographic ? 1 : seen.z == 0 ? -1e-6f : -seen.z;
  return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, -seen.z};
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
  const Vec2 pixels = PixelSize();
  return Scale(WorldToViewport(world), {pixels.x, pixels.y, 1});
}

Vec3 Camera::ScreenToWorld(Vec3 pixel) const {
  const Vec2 pixels = PixelSize();
  const Mat4 projection = Projection();
  // Undoes the perspective division: at 800 pixels' width, x = 600 gives 0.5 * z / projection(0,
  // 0).
  const float reach = orthographic ? 1 : pixel.z;
  const Vec3 seen{(pixel.x / pixels.x * 2 - 1) * reach / projection(0, 0),
                  (pixel.y / pixels.y * 2 - 1) * reach / projection(1, 1), pixel.z};
  return Node().Position() + Node().Rotation() * seen;
}

Ray Camera::ScreenRay(Vec2 pixel) const {
  // Starts on the near plane; a second point one metre deeper gives the direction.
  const Vec3 from = ScreenToWorld({pixel.x, pixel.y, near}), to = ScreenToWorld({pixel.x, pixel.y, near + 1});
  return {from, Normalize(to - from)};
}

}  // namespace engine
