/*
 * Gives a canvas its scale and projection, and draws sprites and pictures. Canvas::PixelsPerUnit
 * ties units to the screen; Size and, for a canvas outside the world, ToClip follow from it. A
 * canvas is listed in the WidgetLayer while it is enabled. Both Fill methods set the visible part
 * before they draw, and a Picture numbers its requests so that a late texture can't replace a
 * newer one.
 */
#include "engine/ui/widget.h"

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/ui/arrange.h"
#include "engine/ui/painter.h"
#include "engine/ui/shown.h"
#include "engine/ui/skin.h"
#include "engine/ui/touch_router.h"

#include <algorithm>

namespace engine {
namespace {

// Aspect ratio; narrower screens show more units vertically, not fewer horizontally.
constexpr float kNarrowest = 4.0f / 3;

}  // namespace

void Widget::AskArrangement() { ArrangeSoon(Node()); }

int Panel::ShownDepth() const {
  int sum = 0;
  for (const class Node* node = &Node(); node; node = node->Parent().get())
    for (const Component* component : node->Components())
      if (auto* panel = dynamic_cast<const Panel*>(component)) sum += panel->depth + panel->raise;
  return sum;
}

// ---- Canvas

float Canvas::PixelsPerUnit() const {
  const Screen& screen = Module<Screen>();
  // With a `height` of 720, a screen of 1920 x 1080 has 1.5 pixels a unit. One of 900 x 1600 has
  // 675 / 720, which makes it 960 units wide. The lower limit of 1 keeps Size() from dividing by
  // zero when the screen has no extent.
  return std::max(std::min(float(screen.height), float(screen.width) / kNarrowest), 1.0f) / height;
}
Vec2 Canvas::Size() const {
  const Screen& screen = Module<Screen>();
  return Vec2{float(screen.width), float(screen.height)} * (1 / PixelsPerUnit());
}

Mat4 Canvas::ToClip() const {
  if (inWorld) {
    const Ref<Camera> camera = Camera::Main();
    // Without a camera the scale is zero, which draws everything together into one point.
    return camera ? camera->Projection() * camera->WorldToView() * Node().ToWorld() : Compose({}, {}, {});
  }
  const Vec2 size = Size();
  return Compose({}, {}, {2 / size.x, 2 / size.y, 0});
}

Ref<Canvas> Canvas::Of(const class Node& node) {
  for (const class Node* one = &node; one; one = one->Parent().get())
    if (Ref<Canvas> canvas = one->Get<Canvas>()) return canvas;
  return {};
}

void Canvas::OnEnable() {
  Module<WidgetLayer>().canvases.push_back(this);
  Module<TouchRouter>();
}
void Canvas::OnDisable() { std::erase(Module<WidgetLayer>().canvases, this); }

// ---- Sprite and Picture

Vec2 Sprite::NaturalSize() const { return Module<Skin>().NaturalSize(sprite); }

void Sprite::Fill(Painter& painter) const {
  if (sprite.empty()) return;
  painter.ShowPart(Area(), fillMode, fillAmount);
  Module<Skin>().Draw(painter, sprite, Area(), {color, mirrored, grey});
}

Callback<void(std::shared_ptr<Texture>)> Picture::Await() {
  // The number is fixed when the request is made. After two calls request_ is 2, so the first
  // texture, with 1, is dropped even if it comes last. SetTexture outdates both.
  return {*this, [this, request = ++request_](std::shared_ptr<Texture> arrived) {
            if (request == request_) texture = std::move(arrived);
          }};
}
void Picture::SetTexture(std::shared_ptr<const Texture> value) {
  ++request_;
  texture = std::move(value);
}

Vec2 Picture::NaturalSize() const {
  return texture ? Vec2{float(texture->width) * part.width, float(texture->height) * part.height} : size;
}

void Picture::Fill(Painter& painter) const {
  if (!texture && standIn.empty()) return;
  painter.ShowPart(Area(), fillMode, fillAmount);
  if (!texture) return Module<Skin>().Draw(painter, standIn, Area(), {color, false, grey});
  Rect area = Area();
  if (const Vec2 natural = NaturalSize(); fit && natural.x > 0 && natural.y > 0) {
    // A natural size of 100 x 100 in 200 x 100 is scaled by 1, the smaller of 2 and 1, and starts
    // 50 from the left.
    const Vec2 shown = natural * std::min(size.x / natural.x, size.y / natural.y);
    area = {area.x + (size.x - shown.x) / 2, area.y + (size.y - shown.y) / 2, shown.x, shown.y};
  }
  painter.Picture(area, texture, color, part, grey ? UiPaint::Picture | UiPaint::Grey : UiPaint::Picture);
}

}  // namespace engine
