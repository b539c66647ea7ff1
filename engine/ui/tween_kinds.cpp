/*
 * Reads and writes the properties that tweens change. A step of a value tween ends in SetValue,
 * while Value lets a tween begin or end at what is shown now. The component is looked up anew in
 * each call; where a widget, sprite or picture is missing, writes do nothing and reads give a
 * default. The alpha classes share Value and SetValue and differ in Faded, which picks what they
 * fade.
 */
#include "engine/ui/tween_kinds.h"

#include "engine/particles/system.h"
#include "engine/ui/arrange.h"

#include <algorithm>

namespace engine {
namespace {

template <class T> std::vector<Ref<Component>> AllBelow(const Node& node, Include include) {
  std::vector<Ref<T>> found;
  node.Collect(found, include);
  return {found.begin(), found.end()};
}

// ---- Alpha of widgets, panels and renderers

float AlphaOf(const Component& component) {
  if (auto* widget = dynamic_cast<const Widget*>(&component)) return widget->color.a;
  if (auto* panel = dynamic_cast<const Panel*>(&component)) return panel->alpha;
  if (auto* renderer = dynamic_cast<const Renderer*>(&component)) return renderer->MainColor().a;
  return 1;
}

void SetAlpha(Component& component, float alpha) {
  if (auto* widget = dynamic_cast<Widget*>(&component))
    widget->color.a = alpha;
  else if (auto* panel = dynamic_cast<Panel*>(&component))
    panel->alpha = alpha;
  else if (auto* renderer = dynamic_cast<Renderer*>(&component)) {
    const Color color = renderer->MainColor();
    // The property takes all four channels, so red, green and blue are written back as they were
    // read.
    renderer->SetProperty("_Color", Vec4{color.r, color.g, color.b, alpha});
  }
}

// ---- Fill amount of sprites and pictures

float* FillOf(const Node& node) {
  // The pointer leads into the component, so use it at once and don't keep it. A sprite wins over
  // a picture on the same node.
  if (const Ref<Sprite> sprite = node.Get<Sprite>()) return &sprite->fillAmount;
  if (const Ref<Picture> picture = node.Get<Picture>()) return &picture->fillAmount;
  return nullptr;
}

}  // namespace

// ---- Tweens of position and size

Vec3 TweenPosition::Value() const {
  const Ref<engine::Place> place = Node().Get<engine::Place>();
  if (space == Space::World) return Node().Position();
  if (space == Space::Place && place) return {place->shift.x, place->shift.y, 0};
  return Node().LocalPosition();
}
void TweenPosition::SetValue(const Vec3& value) {
  const Ref<engine::Place> place = Node().Get<engine::Place>();
  if (space == Space::World) return Node().SetPosition(value);
  if (space != Space::Place || !place) return Node().SetLocalPosition(value);
  // Only the change of the shift moves the node, so the place that the layout gave it is kept.
  // With a shift of 10 at x 110, a value of 25 gives a step of 15 and x 125: home stays at 100.
  const Vec2 shift{value.x, value.y}, step = shift - std::exchange(place->shift, shift);
  Node().SetLocalPosition(Node().LocalPosition() + Vec3{step.x, step.y, 0});
}

Vec3 TweenPosition::Home() const {
  const Ref<engine::Place> place = Node().Get<engine::Place>();
  return space == Space::Place && place ? Node().LocalPosition() - Vec3{place->shift.x, place->shift.y, 0} : Vec3();
}
void TweenPosition::CountFromParent() {
  if (space != Space::Place) return;
  // Home() needs the old shift and space, so both ends move before these two are reset. With home
  // at 100, a way from 0 to 20 becomes 100 to 120. A second call changes nothing, as the space is
  // no longer Place.
  from += Home();
  to += Home();
  if (const Ref<engine::Place> place = Node().Get<engine::Place>()) place->shift = {};
  space = Space::Parent;
}

float TweenHeight::Value() const {
  const Ref<Widget> widget = Node().Get<Widget>();
  return widget ? widget->size.y : 0;
}
void TweenHeight::SetValue(const float& value) {
  const Ref<Widget> widget = Node().Get<Widget>();
  if (!widget) return;
  widget->size.y = value;
  // Otherwise the layout would reset it.
  if (const Ref<engine::Place> place = Node().Get<engine::Place>()) place->size.y = value;
  if (const Ref<engine::Node> parent = Node().Parent()) ArrangeSoon(*parent);
}

// ---- Tweens of fill, colour and alpha

float TweenFill::Value() const {
  const float* fill = FillOf(Node());
  return fill ? *fill : 1;
}
void TweenFill::SetValue(const float& value) {
  if (float* fill = FillOf(Node())) *fill = value;
}

Color TweenColor::Value() const {
  const Ref<Widget> widget = Node().Get<Widget>();
  return widget ? widget->color : Color();
}
void TweenColor::SetValue(const Color& value) {
  if (const Ref<Widget> widget = Node().Get<Widget>()) widget->color = value;
}

float TweenAlpha::Value() const {
  const auto faded = Faded();
  // The first component speaks for all: with panels at 0.2 and 0.8, a tween that starts from the
  // current value sets both to 0.2 at first.
  return faded.empty() ? 1 : AlphaOf(*faded.front());
}
void TweenAlpha::SetValue(const float& value) {
  for (const Ref<Component>& one : Faded()) SetAlpha(*one, value);
}

std::vector<Ref<Component>> TweenAlpha::Faded() const {
  if (const Ref<Widget> own = Node().Get<Widget>()) return {own};
  if (const Ref<Panel> own = Node().Get<Panel>()) return {own};
  if (const Ref<Renderer> own = Node().Get<Renderer>()) return {own};
  // The first widget or panel below. A panel fades everything in it.
  const Ref<Widget> widget = Node().GetBelow<Widget>();
  const Ref<Panel> panel = Node().GetBelow<Panel>();
  // The panel is taken if it holds the widget and has no widget on its own node. Fading it then
  // reaches the widget and also what lies beside it in the panel.
  const bool inPanel = widget && panel && widget->Node().IsBelow(panel->Node()) && !panel->Node().Get<Widget>();
  if (inPanel) return {panel};
  if (widget) return {widget};
  return {};
}

Ref<TweenAlphaEx> TweenAlphaEx::Begin(const Ref<engine::Node>& node, float duration, float alpha) {
  const Ref<TweenAlphaEx> tween = BeginTween<TweenAlphaEx>(node, duration, alpha);
  if (tween) tween->group = 9;
  return tween;
}

std::vector<Ref<Component>> TweenAlphaPanel::Faded() const { return AllBelow<Panel>(Node(), Include::Active); }

// Fading a widget also fades its descendants, so only the topmost widgets are needed.
std::vector<Ref<Component>> TweenCanvasAlpha::Faded() const {
  if (const Ref<Widget> own = Node().Get<Widget>()) return {own};
  if (!Grouped) return {};
  auto all = AllBelow<Widget>(Node(), Include::Active);
  std::vector<Ref<Component>> top;
  // Comparing with the last kept widget is enough only while each node comes before those below
  // it, and these follow without a gap. For A, A/B and C, B is dropped and C is kept.
  for (const Ref<Component>& one : all)
    if (top.empty() || !one->Node().IsBelow(top.back()->Node())) top.push_back(one);
  return top;
}

// ---- Tweens of particle effects

std::vector<Ref<Component>> TweenAlphaParticle::Faded() const {
  return IsOnlyParticleSystemRender ? AllBelow<ParticleSystem>(Node(), Include::All)
                                    : AllBelow<Renderer>(Node(), Include::All);
}

// Holds the effect back through the delay and the duration; Show starts it at the end.
void TweenPlayParticle::OnEnable() {
  const Ref<ParticleSystem> system = Node().GetBelow<ParticleSystem>();
  if (!system) return;
  system->playOnAwake = false;  // it may wake up after this tween
  PlayParticles(system->Node(), false);
}
void TweenPlayParticle::Show(float, bool finished) {
  // Steps before the end come with `finished` false. Played backwards, the tween ends without
  // starting the effect.
  const Ref<ParticleSystem> system = finished && Forward() ? Node().GetBelow<ParticleSystem>() : nullptr;
  if (system) PlayParticles(system->Node(), true);
}

}  // namespace engine
