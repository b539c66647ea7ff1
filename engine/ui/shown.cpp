/*
 * Collects the visible widgets of the canvases and turns them into one list of draw commands.
 * ShownWidgets() walks each tree, handing band, depth, alpha and clip down to the children, and
 * sorts the result by a single 64-bit key. DrawWidgets() then sets up the painter for each widget
 * and lets it fill itself. ShowLeaving() records the same kind of output in advance for something
 * that is about to disappear, and WidgetLayer::Draw() inserts those recordings between the live
 * widgets, by the same key, until they run out.
 */
#include "engine/ui/shown.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/render/build_list.h"
#include "engine/render/camera.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "engine/ui/leaving.h"
#include "engine/ui/painter.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <utility>

namespace engine {
namespace {

constexpr float kInvisible = 0.002f;  // alpha below which a widget isn't drawn

// What a panel passes on to the widgets below it.
struct Above {
  Band band = Band::Stack;
  int depth = 0;
  ShownWidget widget;  // canvas, alpha, clip and softness for those below
};

// The lowest 24 bits of the key are the place in the tree; ShowLeaving() separates them from the
// rest with this mask.
constexpr std::uint64_t kPlaceBits = 0xFFFFFF;

// Sort key: band, then the panels' depths, the widget's depth, and the order in the tree.
std::uint64_t OrderOf(const Above& above, int depth, std::size_t place) {
  // Moves signed depths into the unsigned range so that negative ones sort first: with 16 bits, -1
  // becomes 32767 and 0 becomes 32768. The limits keep a large depth from spilling into the next
  // field.
  const auto field = [](int value, int bits) {
    const int half = 1 << (bits - 1);
    return std::uint64_t(Clamp(value, -half, half - 1) + half);
  };
  // The fields don't overlap: place in bits 0 to 23, depth in 24 to 39, panel depth in 40 to 59,
  // band from 60.
  return std::uint64_t(above.band) << 60 | field(above.depth, 20) << 40 | field(depth, 16) << 24 | (place & kPlaceBits);
}

// Both are left, bottom, right, top: {0, 0, 100, 100} and {50, 20, 200, 80} leave {50, 20, 100,
// 80}. If they don't meet, a lower limit exceeds its upper one.
Vec4 Cut(Vec4 a, Vec4 b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::min(a.z, b.z), std::min(a.w, b.w)}; }

// All four corners are needed, since the node may be rotated; the result is then the upright box
// around it, larger than the area itself.
Vec4 BoundsOf(const Mat4& m, Rect area) {
  Bounds box;
  for (float x : {area.x, area.x + area.width})
    for (float y : {area.y, area.y + area.height}) box.Add(TransformPoint(m, {x, y, 0}));
  return {box.min.x, box.min.y, box.max.x, box.max.y};
}

// The lower ends of letters such as g and Q reach out of a low line. Digits that roll up and down stay within theirs.
Rect ClippedTo(const Widget& widget) {
  Rect area = widget.Area();
  if (const auto* label = dynamic_cast<const Label*>(&widget); label && label->bCreateTextRoll) {
    // At font size 20, this adds 4 units at the bottom and 4 at the top.
    const float ends = label->fontSize * 0.2f;
    area.y -= ends;
    area.height += 2 * ends;
  }
  return area;
}

void Enter(Above& above, const Panel& panel, const Widget* widget) {
  // A panel with Band::Above stays in the band it has inherited.
  if (panel.band != Band::Above) above.band = panel.band;
  // Depths add up, so a nested panel is sorted relative to the one around it.
  above.depth += panel.depth + panel.raise;
  above.widget.alpha *= panel.alpha;
  // The clip area is that of the widget on the same node; without one, the panel can't clip.
  if (!panel.clip || !widget) return;
  // The clip can only shrink on the way down, so an inner panel never uncovers what an outer one
  // hides. The softness is replaced instead.
  above.widget.clip =
      Cut(above.widget.clip, BoundsOf(ToCanvas(*above.widget.canvas, panel.Node()), ClippedTo(*widget)));
  above.widget.softness = panel.softness;
}

// The role of a component depends only on its class and is cached for it, since a screen has thousands of components.
enum class Role { None, Widget, Panel, Canvas };
struct Roles {
  std::unordered_map<const ComponentType*, Role> known;

  Role Of(Component& component) {
    // Inserts a placeholder and tells in the same lookup whether the class is new; the casts below
    // run only then.
    const auto [found, isNew] = known.try_emplace(&component.Type(), Role::None);
    if (!isNew) return found->second;
    return found->second = dynamic_cast<Widget*>(&component)   ? Role::Widget
                           : dynamic_cast<Panel*>(&component)  ? Role::Panel
                           : dynamic_cast<Canvas*>(&component) ? Role::Canvas
                                                               : Role::None;
  }
};

// `above` is a copy, so what a node changes reaches its children but not its siblings. An inactive
// or flattened node hides everything below it.
void Collect(const Node& node, Above above, Roles& roles, std::vector<ShownWidget>& shown) {
  if (!node.ActiveSelf() || node.LocalScale().x == 0 || node.LocalScale().y == 0) return;
  Widget* widget = nullptr;
  const Panel* panel = nullptr;
  // If a node has several enabled ones, the first widget and the last panel count.
  for (Component* component : node.Components()) {
    if (!component->Enabled()) continue;
    const Role role = roles.Of(*component);
    if (role == Role::Widget)
      widget = widget ? widget : static_cast<Widget*>(component);
    else if (role == Role::Panel)
      panel = static_cast<Panel*>(component);
    else if (role == Role::Canvas && component != above.widget.canvas)
      return;  // another canvas, which is collected separately
  }
  // Comes before the widget is added, so a panel's alpha, depth and clip also apply to the widget
  // on its own node.
  if (panel) Enter(above, *panel, widget);
  if (widget) {
    ShownWidget& added = shown.emplace_back(above.widget);
    added.widget = widget;
    // The list grows through all canvases, so at equal band and depths, what is later in the tree
    // is drawn on top.
    added.order = OrderOf(above, widget->depth, shown.size());
    // Only for the children: the widget's own alpha isn't in its entry, and DrawWidgets()
    // multiplies it in when it checks visibility.
    above.widget.alpha *= widget->color.a;
  }
  for (const Node* child : node.Children()) Collect(*child, above, roles, shown);
}

// Widgets in the world are hidden with it: while a screen covers it, or its camera draws into a texture.
bool IsSeen(const Canvas& canvas) {
  if (!canvas.inWorld) return true;
  const Ref<Camera> camera = Camera::Main();
  return camera && camera->mask && !camera->target;
}

}  // namespace

Mat4 ToCanvas(const Canvas& canvas, const Node& node) { return Inverse(canvas.Node().ToWorld()) * node.ToWorld(); }

std::vector<ShownWidget> ShownWidgets() {
  std::vector<ShownWidget> shown;
  for (Canvas* canvas : Module<WidgetLayer>().canvases) {
    if (!IsSeen(*canvas)) continue;
    Above above;
    above.band = canvas->band;
    above.widget.canvas = canvas;
    Collect(canvas->Node(), above, Module<Roles>(), shown);
  }
  // Widgets of all canvases are sorted together, so the band outweighs the canvas, and neighbours
  // in the result can belong to different ones.
  std::ranges::sort(shown, {}, &ShownWidget::order);
  return shown;
}

WidgetLayer::WidgetLayer(Engine& engine) {
  engine.At(Phase::Draw, [this] {
    auto& builder = Module<FrameBuilder>();
    if (builder.waits) Arrange();
    builder.Make([this] { Draw(Module<FrameBuilder>().frame.ui); });
  });
}

// Looks for layout roots only directly below a canvas, and fits them before the pending
// arrangement runs. Scroll views and lists call this too, so it can run several times in a frame.
void WidgetLayer::Arrange() {
  for (const Canvas* canvas : canvases)
    for (const Node* child : canvas->Node().Children())
      if (const Ref<LayoutRoot> root = child->Get<LayoutRoot>(); root && root->Running()) root->Fit();
  Module<Arrangement>().Run();
}

namespace {

void DrawWidgets(std::span<const ShownWidget> widgets, DrawList& list) {
  Painter painter(list);
  const Canvas* canvas = nullptr;
  Mat4 fromWorld;
  UiCommand state;
  for (const ShownWidget& shown : widgets) {
    if (shown.alpha * shown.widget->color.a < kInvisible) continue;
    // Matrices and painter scale are renewed only when the canvas changes; the null at the start
    // makes the first widget set them.
    if (shown.canvas != canvas) {
      canvas = shown.canvas;
      fromWorld = Inverse(canvas->Node().ToWorld());
      state.matrix = canvas->ToClip();
      painter.SetCanvas(canvas->Size(), canvas->PixelsPerUnit());
    }
    state.clip = shown.clip;
    state.softness = shown.softness;
    painter.SetState(state);
    painter.SetWidget(fromWorld * shown.widget->Node().ToWorld(), shown.alpha);
    Guard(shown.widget->Type().name, [&] { shown.widget->Fill(painter); });
  }
}

void Append(DrawList& list, const DrawList& more) {
  // Both sizes are taken before anything is added, since they are the shift for the new part:
  // behind 100 vertices and 150 indices, index 2 becomes 102 and a command that starts at 0 starts
  // at 150.
  const auto vertices = std::uint32_t(list.vertices.size()), indices = std::uint32_t(list.indices.size());
  list.vertices.insert(list.vertices.end(), more.vertices.begin(), more.vertices.end());
  for (const std::uint32_t index : more.indices) list.indices.push_back(vertices + index);
  for (UiCommand command : more.commands) {
    command.first += indices;
    list.commands.push_back(std::move(command));
  }
}

// What has been switched off, but is still seen leaving.
struct Leaving {
  double begun = 0;         // s
  std::uint64_t order = 0;  // of what is now where it was in the tree, and so in front of it
  std::vector<DrawList> moments;
};
struct AllLeaving {
  std::vector<Leaving> all;
};
constexpr double kMoment = 1.0 / 60;  // s for which each is shown

}  // namespace

// Must be called while the object is still active in its canvas, since each moment is drawn from
// the live tree. 0.04 s give three moments, at 0, 1/60 and 2/60 s.
void ShowLeaving(const Node& root, float seconds, const std::function<void(float passed)>& pose) {
  Leaving leaving{.begun = Time().now};
  for (double passed = 0; passed < seconds; passed += kMoment) {
    pose(float(passed));
    std::vector<ShownWidget> shown = ShownWidgets();
    std::erase_if(shown, [&root](const ShownWidget& one) {
      return &one.widget->Node() != &root && !one.widget->Node().IsBelow(root);
    });
    // If nothing of it is visible at one of the moments, the whole recording is dropped.
    if (shown.empty()) return;
    const auto place = [](const ShownWidget& one) { return one.order & kPlaceBits; };
    // Takes band and depths from its frontmost widget, but the lowest place that any of its
    // widgets has. Whatever moves up to that place afterwards doesn't sort below it.
    leaving.order = (shown.back().order & ~kPlaceBits) | place(std::ranges::min(shown, {}, place));
    DrawWidgets(shown, leaving.moments.emplace_back());
  }
  Module<AllLeaving>().all.push_back(std::move(leaving));
}

void WidgetLayer::Draw(DrawList& list) {
  Arrange();
  list.Clear();
  const std::vector<ShownWidget> shown = ShownWidgets();
  std::span<const ShownWidget> rest = shown;
  std::vector<Leaving>& leaving = Module<AllLeaving>().all;
  const auto momentOf = [](const Leaving& one) { return std::size_t((Time().now - one.begun) / kMoment); };
  // Removes finished recordings first, so the index into `moments` below stays in range.
  std::erase_if(leaving, [&](const Leaving& one) { return momentOf(one) >= one.moments.size(); });
  // The loop only moves forward through the widgets, so the recordings must come in the order of
  // their keys.
  std::ranges::stable_sort(leaving, {}, &Leaving::order);
  for (const Leaving& one : leaving) {
    // Widgets with a smaller key are drawn first and end up behind the recording; one with an
    // equal key comes after it, in front.
    const auto before = std::ranges::lower_bound(rest, one.order, {}, &ShownWidget::order) - rest.begin();
    DrawWidgets(rest.first(std::size_t(before)), list);
    Append(list, one.moments[momentOf(one)]);
    rest = rest.subspan(std::size_t(before));
  }
  DrawWidgets(rest, list);
}

}  // namespace engine
