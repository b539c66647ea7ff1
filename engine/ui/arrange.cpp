/*
 * Sizes widgets from their content upwards and places them from the parent downwards. Measure
 * takes the wanted size or recurses through ContentSize into the children; Arrange stores a size
 * and then lays out the children as a row or column, a grid or one by one, which calls Arrange
 * again for them. Place::given_ remembers the size last handed out, and a widget whose size
 * differs from it was resized by code. Changes between pictures gather in Arrangement, and its Run
 * redoes the affected part of the tree.
 */
#include "engine/ui/arrange.h"

#include "engine/engine.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll/scroll_bar.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/width_limit.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

namespace engine {

// The components of a node that matter for its layout.
struct Parts {
  Widget* widget = nullptr;
  Place* place = nullptr;
  Flow* flow = nullptr;
  Grid* grid = nullptr;
  UIAnchor* anchor = nullptr;
  WidthLimit* limit = nullptr;

  explicit Parts(Node& node) {
    for (Component* component : node.Components()) {
      if (auto* asWidget = dynamic_cast<Widget*>(component))
        widget = asWidget;
      else if (auto* asPlace = dynamic_cast<Place*>(component))
        place = asPlace;
      else if (auto* asFlow = dynamic_cast<Flow*>(component))
        flow = asFlow;
      else if (auto* asGrid = dynamic_cast<Grid*>(component))
        grid = asGrid;
      else if (auto* asAnchor = dynamic_cast<UIAnchor*>(component))
        anchor = asAnchor;
      else if (auto* asLimit = dynamic_cast<WidthLimit*>(component))
        limit = asLimit;
    }
  }
  float Share() const { return place ? place->share : 0; }
  float Narrow(float width) const { return limit ? std::min(width, limit->widest) : width; }
  float Widen(float width) const { return limit ? std::max(width, limit->narrowest) : width; }
  float Lower(float height) const { return limit ? std::min(height, limit->highest) : height; }
  // The size set by the layout file or by code; negative where it depends on the content.
  Vec2 WantedSize() const {
    // Without a Place the widget's present size counts as wanted, so such a node isn't measured by
    // its content.
    if (!place) return widget ? widget->size : Vec2();
    const Vec2 given = place->given_;
    if (given.x < 0 || !widget) return place->size;
    // A text that grows downwards has set its height itself, perhaps for a width that it had before it was shown.
    const auto* label = dynamic_cast<const Label*>(widget);
    const bool grows = label && label->overflow == Overflow::GrowDown;
    // Decided per axis. If 200 by 50 was given, the widget is now 300 by 50 and the Place has no
    // size, the result is 300 by -1: the width from code stays and the height follows the content.
    return {widget->size.x != given.x ? widget->size.x : place->size.x,
            widget->size.y != given.y && !grows ? widget->size.y : place->size.y};
  }
  void Give(Vec2 size) const {
    // Both are set together; otherwise the next WantedSize would take this size for one set by
    // code.
    widget->size = size;
    if (place) place->given_ = size;
  }
};

namespace {

constexpr Vec2 kHalf{0.5f, 0.5f};

// Positions of the Sides in the parent: 0 … 1 from the bottom left.
constexpr Vec2 kSides[] = {{0, 0}, {0, 0.5f}, {0, 1}, {0.5f, 1}, {1, 1}, {1, 0.5f}, {1, 0}, {0.5f, 0}, {0.5f, 0.5f}};

float& Along(Vec2& v, bool down) { return down ? v.y : v.x; }
float Along(const Vec2& v, bool down) { return down ? v.y : v.x; }

std::vector<Node*> ShownChildren(const Node& node) {
  std::vector<Node*> shown;
  std::ranges::copy_if(node.Children(), std::back_inserter(shown),
                       [](const Node* child) { return child->ActiveSelf() && child->Get<Widget>(); });
  return shown;
}

Vec2 ContentSize(Node& node, const Parts& parts, float width);

// The size that a widget needs. Texts wrap at `width` unless it is 0.
Vec2 Measure(Node& node, float width) {
  const Parts parts(node);
  Vec2 size = parts.WantedSize();
  if (size.x >= 0 && size.y >= 0) return size;
  const Vec2 content = ContentSize(node, parts, size.x >= 0 ? size.x : width);
  // Narrow comes after Widen, so the widest limit wins if the two conflict. Sizes that were asked
  // for skip the limits.
  return {size.x >= 0 ? size.x : parts.Narrow(parts.Widen(content.x)), size.y >= 0 ? size.y : parts.Lower(content.y)};
}

Vec2 FlowSize(Node& node, const Flow& flow, float width) {
  Vec2 sum;
  const auto children = ShownChildren(node);
  // A column passes its inner width on so that texts wrap; in a row 0 lets them run at full
  // length.
  const float inner = flow.down && width > 0 ? width - 2 * flow.pad.x : 0;
  for (Node* child : children) {
    const Vec2 size = Measure(*child, inner);
    Along(sum, flow.down) += Along(size, flow.down);
    Along(sum, !flow.down) = std::max(Along(sum, !flow.down), Along(size, !flow.down));
  }
  if (!children.empty()) Along(sum, flow.down) += flow.gap * float(children.size() - 1);
  return sum + flow.pad * 2;
}

int ColumnsOf(const Grid& grid, float width, int count) {
  if (grid.oneLine) return std::max(count, 1);
  if (grid.columns > 0) return grid.columns;
  // n columns have n - 1 gaps, so one more gap is added before dividing: width 320, cell 100 and
  // gap 10 give 330.01 / 110 = 3. The 0.01 absorbs rounding, and at least one column keeps callers
  // from dividing by 0.
  return std::max(1, int((width + grid.gap.x + 0.01f) / (grid.cell.x + grid.gap.x)));
}

Vec2 GridSize(Node& node, const Grid& grid, float width) {
  const int count = int(ShownChildren(node).size());
  const int columns = width > 0 || grid.columns > 0 ? ColumnsOf(grid, width, count) : std::max(count, 1);
  const int lines = (count + columns - 1) / columns;
  const Vec2 step = grid.cell + grid.gap;
  // Takes off the gap after the last column and line; without children the height would be
  // negative, hence the 0.
  return {float(columns) * step.x - grid.gap.x, std::max(float(lines) * step.y - grid.gap.y, 0.0f)};
}

Vec2 ContentSize(Node& node, const Parts& parts, float width) {
  if (parts.flow) return FlowSize(node, *parts.flow, width);
  if (parts.grid) return GridSize(node, *parts.grid, width);
  if (!parts.widget) return {};
  // NaturalSize takes no arguments, so the width to wrap at is lent to it through the widget's
  // size. That must be put back, or WantedSize would take it for a size set by code.
  const Vec2 before = std::exchange(parts.widget->size, {width, 0});
  const Vec2 natural = parts.widget->NaturalSize();
  parts.widget->size = before;
  const bool fitsChildren = parts.limit && parts.limit->narrowest > 0;
  if (natural.y > 0 && !fitsChildren) return natural;
  // A plain box is as large as its children need.
  Vec2 size{0, natural.y};
  for (Node* child : ShownChildren(node)) {
    const Ref<Place> place = child->Get<Place>();
    const float bar = width > 0 && place && place->fillWidth && node.Get<ScrollView>() ? kScrollBar : 0;
    const Vec2 inner = Measure(*child, width - bar), at{child->LocalPosition().x, child->LocalPosition().y};
    const bool fixed = !child->Get<UIAnchor>() && !node.Get<ScrollView>();  // which moves its content
    // A child that keeps its position counts twice its distance from the middle: 100 wide at x =
    // 30 it reaches 80 to the right, so a centred box needs 160.
    size.x = std::max(size.x, inner.x + (fixed ? 2 * std::abs(at.x) : 0));
    size.y = std::max(size.y, inner.y + (fixed ? 2 * std::abs(at.y) : 0));
  }
  return size;
}

// Positions a child. `corner` is its lower left corner, relative to the parent's.
void Put(Node& child, const Widget& parent, Vec2 corner, Vec2 size, bool x = true, bool y = true) {
  const Rect area = parent.Area();
  const Parts parts(child);
  const Vec2 pivot = parts.widget ? parts.widget->pivot : kHalf, shift = parts.place ? parts.place->shift : Vec2();
  Vec3 place = child.LocalPosition();
  // A local position is that of the pivot: in an area starting at -200, a child 100 wide with
  // corner 10 and pivot 0.5 lands at -200 + 10 + 50 = -140.
  if (x) place.x = area.x + corner.x + pivot.x * size.x + shift.x;
  if (y) place.y = area.y + corner.y + pivot.y * size.y + shift.y;
  child.SetLocalPosition(place);
}

// Margins that keep the children of a layout root inside the safe area of the screen.
struct Insets {
  Vec2 low, high;  // left and bottom, right and top
};
Insets InsetsOf(const Node& node) {
  if (!node.Get<LayoutRoot>() || !node.Parent() || !node.Parent()->Get<Canvas>()) return {};
  const SafeArea& safe = Module<SafeArea>();
  // A root with limited width may be inside the safe area anyway.
  const float beside =
      node.Get<WidthLimit>() ? (node.Parent()->Get<Canvas>()->Size().x - node.Get<Widget>()->size.x) / 2 : 0;
  // A root 800 wide on a canvas of 1000 has 100 free on either side, so a safe.left of 130 leaves
  // a margin of 30 and one of 40 none. The widget must have its new size by now.
  return {{std::max(safe.left - beside, 0.0f), safe.bottom}, {std::max(safe.right - beside, 0.0f), safe.top}};
}

// Where a row has no room for all of it, its texts get less and shrink. Returns how much that saves.
float Squeeze(const std::vector<Node*>& children, std::vector<Vec2>& sizes, float missing) {
  std::vector<float*> texts;
  float all = 0;
  for (std::size_t i = 0; missing > 0 && i < children.size(); ++i) {
    const Parts parts(*children[i]);
    const auto* label = dynamic_cast<const Label*>(parts.widget);
    if (!label || label->overflow != Overflow::Shrink || parts.Share() > 0 || parts.WantedSize().x >= 0) continue;
    texts.push_back(&sizes[i].x);
    all += sizes[i].x;
  }
  const float saved = std::min(missing, all / 2);
  // With 60 missing, texts of 200 and 100 lose 40 and 20. Together they give up at most half their
  // width, so a row may still overflow.
  for (float* width : texts) *width -= saved * *width / all;
  return texts.empty() ? 0 : saved;
}

void ArrangeFlow(Node& node, const Widget& widget, const Flow& flow) {
  const bool down = flow.down;
  const Insets insets = InsetsOf(node);
  const Vec2 room = widget.size - flow.pad * 2 - insets.low - insets.high;
  const auto children = ShownChildren(node);
  std::vector<Vec2> sizes;
  float used = children.empty() ? 0 : flow.gap * float(children.size() - 1), shares = 0;
  for (Node* child : children) {
    const Parts parts(*child);
    Vec2 size = Measure(*child, down ? room.x : 0);
    const bool across = parts.place && parts.place->stretch && Along(parts.WantedSize(), !down) < 0;
    // A child too large across the flow is cut to the room, even with a size of its own.
    if (across || Along(size, !down) > Along(room, !down)) Along(size, !down) = Along(room, !down);
    shares += parts.Share();
    if (parts.Share() <= 0) used += Along(size, down);
    sizes.push_back(size);
  }
  if (!down) used -= Squeeze(children, sizes, used - room.x);
  const float rest = std::max(Along(room, down) - used, 0.0f);
  // Children with shares use up the rest, so there is nothing to align. In a column the position
  // counts from the top while align.y counts from the bottom.
  float at = shares > 0 ? 0 : rest * (down ? 1 - flow.align.y : flow.align.x);
  for (std::size_t i = 0; i < children.size(); ++i) {
    Vec2& size = sizes[i];
    if (const float share = Parts(*children[i]).Share(); share > 0) Along(size, down) = rest * share / shares;
    const float across = (Along(room, !down) - Along(size, !down)) * Along(flow.align, !down);
    const Vec2 corner = down ? Vec2{across, room.y - at - size.y} : Vec2{at, across};
    Arrange(*children[i], size);
    Put(*children[i], widget, corner + flow.pad + insets.low, size);
    at += Along(size, down) + flow.gap;
  }
}

// Arranges a child that isn't in a row, column or grid: it fills its parent, is docked to a side, or keeps its
// position.
void ArrangeSingle(Node& parent, const Widget& widget, Node& child) {
  constexpr float kCaptionMargin = 5;  // between a caption and the edge of its button
  const Parts parts(child);
  const Insets insets = parts.anchor && parts.anchor->IsFitIphoneX ? InsetsOf(parent) : Insets();
  const bool wide = parts.place && parts.place->fillWidth;
  const float across = wide ? widget.size.x - (parent.Get<ScrollView>() ? kScrollBar : 0) : 0;
  Vec2 size = Measure(child, across);
  const Vec2 wanted = parts.WantedSize();
  // A share means the whole parent here, except on an axis with a size of its own.
  if (parts.Share() > 0) size = {wanted.x >= 0 ? wanted.x : widget.size.x, wanted.y >= 0 ? wanted.y : widget.size.y};
  if (parts.Share() > 0 && wanted.x < 0 && parent.Get<Button>() && child.Get<Label>()) size.x -= 2 * kCaptionMargin;
  if (wide) size.x = across;
  size.x = parts.Narrow(size.x);
  Arrange(child, size);
  if (!parts.anchor) return;
  const Vec2 side = kSides[std::size_t(parts.anchor->side)], offset = parts.anchor->offset;
  const auto place = [](float part, float whole, float own, float shift, float low, float high) {
    const float inwards = part > 0.5f ? -shift : shift;
    // At the right side, a parent 400 wide with a child of 100 and an offset of 20 gives 300 - 20
    // = 280: the child ends 20 before the edge.
    return low + (whole - low - high - own) * part + inwards;
  };
  Put(child, widget,
      {place(side.x, widget.size.x, size.x, offset.x, insets.low.x, insets.high.x),
       place(side.y, widget.size.y, size.y, offset.y, insets.low.y, insets.high.y)},
      size, parts.anchor->effectX, parts.anchor->effectY);
  parts.anchor->OnRefreshFinished(child.name);
}

// Whether the node's content can change its size or, in a row, the size of its neighbours.
bool FollowsContent(Node& node, const Parts& parts) {
  const Vec2 wanted = parts.WantedSize();
  if (wanted.x >= 0 && wanted.y >= 0) return false;
  // With a share outside a row or column the node takes its size from the parent, so its content
  // doesn't matter.
  return parts.Share() <= 0 || !node.Parent() || node.Parent()->Get<Flow>();
}

}  // namespace

void Place::RequestLayout() {
  const Ref<class Node> parent = Node().Parent();
  if (parent && parent->Get<Flow>()) Module<Arrangement>().AddFlow(*parent);
}

void Arrange(Node& node, Vec2 size) {
  const Parts parts(node);
  if (!parts.widget) return;
  parts.Give(size);
  if (parts.flow) {
    const auto children = ShownChildren(node);
    // Run compares this list with the children shown then and skips the flow if they are the same.
    parts.flow->arranged_.assign(children.begin(), children.end());
    return ArrangeFlow(node, *parts.widget, *parts.flow);
  }
  if (parts.grid) {
    // Hidden children get their size too; Reposition then places just the shown ones.
    for (Node* child : node.Children()) {
      const Vec2 wanted = Parts(*child).WantedSize(), cell = parts.grid->cell;
      Arrange(*child, {wanted.x >= 0 ? wanted.x : cell.x, wanted.y >= 0 ? wanted.y : cell.y});
    }
    return parts.grid->Reposition();
  }
  // Works on a copy, since OnRefreshFinished runs other code during the loop that may change the
  // child list.
  const std::vector<Node*> children(node.Children().begin(), node.Children().end());
  for (Node* child : children) ArrangeSingle(node, *parts.widget, *child);
}
void Arrange(Node& node) { Arrange(node, Measure(node, 0)); }

void Grid::Reposition() {
  const Ref<Widget> widget = Node().Get<Widget>();
  if (!widget) return;
  const auto children = ShownChildren(Node());
  const int count = int(children.size()), columns = ColumnsOf(*this, widget->size.x, count);
  const Vec2 step = cell + gap;
  for (int i = 0; i < count; ++i) {
    const int line = i / columns, inLine = std::min(columns, count - line * columns);
    // The room left by this line: width 340, cell 100, gap 10 and two children leave 340 - 220 +
    // 10 = 130, of which align 0.5 puts 65 in front.
    const float free = widget->size.x - float(inLine) * step.x + gap.x;
    const Vec2 corner{free * align + float(i % columns) * step.x, widget->size.y - float(line) * step.y - cell.y};
    Put(*children[std::size_t(i)], *widget, corner, cell);
  }
}

void Flow::OnEnable() { Module<Arrangement>().AddFlow(Node()); }
void Flow::Reposition() {
  if (const Ref<Widget> widget = Node().Get<Widget>()) Arrange(Node(), widget->size);
}

void UIAnchor::ResetTrans() {
  const Ref<class Node> parent = Node().Parent();
  const Ref<Widget> around = parent ? parent->Get<Widget>() : nullptr;
  // A row or column places its children itself, so an anchor has no say there.
  if (around && !parent->Get<Flow>()) ArrangeSingle(*parent, *around, Node());
}

void LayoutRoot::OnEnable() { Fit(); }

void LayoutRoot::Fit() {
  const Ref<class Node> parent = Node().Parent();
  const Ref<Canvas> canvas = parent ? parent->Get<Canvas>() : nullptr;
  if (!canvas) return;
  const SafeArea& safe = Module<SafeArea>();
  if (canvas->Size() == screen_ && safe == safe_) return;
  screen_ = canvas->Size();
  safe_ = safe;
  const Parts parts(Node());
  Arrange(Node(), parts.Share() > 0 ? Vec2{parts.Narrow(screen_.x), screen_.y} : Measure(Node(), 0));
}

void ArrangeSoon(Node& node) { Module<Arrangement>().Add(node); }

void Arrangement::AddFlow(Node& node) {
  // Its children call this one after the other.
  if (flows_.empty() || flows_.back().get() != &node) flows_.push_back(&node);
}

// Rearranges from each changed node up to the first ancestor whose size doesn't depend on its content.
void Arrangement::Run() {
  // The lists are swapped out before the loops, so nodes added while arranging wait for the next
  // Run instead of disturbing the iteration.
  for (const Ref<Node>& node : std::exchange(flows_, {}))
    if (node && !std::ranges::equal(ShownChildren(*node), node->Get<Flow>()->arranged_)) waiting_.push_back(node);
  std::set<const Node*> done;  // many labels of a list may have changed
  for (const Ref<Node>& changed : std::exchange(waiting_, {})) {
    if (!changed || !changed->Get<Widget>()) continue;
    Node* node = changed.get();
    for (;;) {
      Node* const parent = node->Parent().get();
      const Parts parts(*node), above = parent ? Parts(*parent) : Parts(*node);
      const bool keepsSize = !FollowsContent(*node, parts) || !parent || !above.widget;
      // Climbs while the parent is a row or column, whose other children must move, or is itself
      // sized by its content. A label in a row in a panel of fixed size climbs to the row and
      // stops there.
      if (!keepsSize && (above.flow || FollowsContent(*parent, above))) {
        node = parent;
        continue;
      }
      // An earlier change already led here, and that arrangement covered this one too.
      if (!done.insert(node).second) break;
      if (keepsSize)
        Arrange(*node, parts.widget->size);
      else
        ArrangeSingle(*parent, *above.widget, *node);  // its neighbours stay where they are
      break;
    }
  }
}

}  // namespace engine
