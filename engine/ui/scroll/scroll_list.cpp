/*
 * Shows a list of any length with a small pool of cell nodes, which pass from entry to entry as
 * the view scrolls. SetCount() stores the number of entries, resizes the list, corrects the scroll
 * offset and calls Refresh(), which also runs in each late update. Refresh() asks Seen() for the
 * visible stretch, lets FitCells() adjust the pool and maps entries to cells in a ring that starts
 * at first_. Show() then places a cell, and calls onFill only if its entry has changed or a full
 * fill was requested.
 */
#include "engine/ui/scroll/scroll_list.h"

#include "engine/engine.h"
#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/shown.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float kSpare = 0.3f;  // of a line, so that new cells are ready in time

}  // namespace

Ref<ScrollView> ScrollList::View() const {
  for (const class Node* node = &Node(); node; node = node->Parent().get())
    if (Ref<ScrollView> view = node->Get<ScrollView>()) return view;
  return {};
}

void ScrollList::OnAwake() {
  // The template only serves as a model; FitCells() activates each clone itself.
  if (const Ref<class Node> cell = Template()) cell->SetActive(false);
}

Ref<class Node> ScrollList::Template() const {
  // Cells that were handed over without a template have no separate model, so the first of them
  // gives the size.
  if (taken_) return Cell(0);
  return cellTemplate ? cellTemplate : Node().Child(0);
}

// Sizes that the template leaves open come from the list's width or from the cell's content.
Vec2 ScrollList::CellSize(float width) const {
  const Ref<class Node> cell = Template();
  const Ref<Widget> widget = cell ? cell->Get<Widget>() : nullptr;
  if (!widget) return {};
  const Ref<Place> place = cell->Get<Place>();
  Vec2 wanted = place ? place->size : widget->size;
  // There is one gap fewer than cells: with width 320, gap 10 and 3 per line, a cell gets (320 +
  // 10) / 3 - 10 = 100.
  if (wanted.x < 0 && !sideways && width > 0) wanted.x = (width + gap.x) / float(perLine) - gap.x;
  // Arranging the template is done once and remembered, because CellSize() is called several times
  // per frame. SetCount() resets the result.
  if ((wanted.x < 0 || wanted.y < 0) && contentSize_.x < 0) {
    Arrange(*cell);
    contentSize_ = widget->size;
  }
  return {wanted.x < 0 ? contentSize_.x : wanted.x, wanted.y < 0 ? contentSize_.y : wanted.y};
}

// Five entries at 2 per line need 3 lines; with cells of 100 x 40 and gaps of 10, that is 210 x
// 140. Without entries the subtraction of the gap would go below 0, hence the lower limit.
Vec2 ScrollList::NaturalSize() const {
  const Vec2 cell = CellSize(size.x);
  const float lines = float(Lines()), side = float(perLine);
  const Vec2 whole = sideways ? Vec2{lines, side} : Vec2{side, lines};
  return {std::max(whole.x * (cell.x + gap.x) - gap.x, 0.0f), std::max(whole.y * (cell.y + gap.y) - gap.y, 0.0f)};
}

// ---- ScrollList: entries

void ScrollList::SetCount(int count, int from, Fill fill) {
  count_ = std::max(count, 0);
  // Lines() and PlaceOf() divide by this number.
  perLine = std::max(perLine, 1);
  FitLine();
  if (cellTemplate && !taken_) cellTemplate->SetActive(false);
  contentSize_ = {-1, -1};
  // An empty widget is as large as its visible children: the cells must be gone before it is measured.
  for (std::size_t i = 0; count_ == 0 && i < cells_.size(); ++i) Show(i, kNothing, false);
  // The size must be right before the view is asked for its largest offset, which depends on it.
  FitSize();
  if (const Ref<ScrollView> view = View()) {
    // Seen() reads the position of the nodes, so the content must first stand where the present
    // offset puts it.
    view->Place();
    Vec2 offset = view->Offset();
    if (from >= 0) (sideways ? offset.x : offset.y) += float(from / perLine) * Along(CellSize() + gap) - Seen().start;
    const Vec2 most = view->LargestOffset();
    // SetOffset() ends any fling or spring, so it is called only for a jump or if the list has
    // become too short for the offset.
    if (from >= 0 || offset.x > most.x || offset.y > most.y) view->SetOffset(offset);
  }
  // Makes Refresh() begin the ring anew, with cell 0 at the first entry it shows.
  if (from >= 0) first_ = kNothing;
  Refresh(fill);
}

// Returns whether the number of cells per line has changed.
bool ScrollList::FitLine() {
  const Ref<ScrollView> view = fitsLine ? View() : nullptr;
  const Ref<Widget> window = view ? view->View() : nullptr;
  const float step = CellSize().x + gap.x;
  if (!window || window->size.x <= 0 || step <= 0) return false;
  // The last cell needs no gap behind it, so one is added to the window: 330 wide with a step of
  // 110 and a gap of 10 gives 340 / 110, that is 3 cells. At least one remains, however narrow the
  // window is.
  const int fit = std::max(int((window->size.x + gap.x) / step), 1);
  return std::exchange(perLine, fit) != fit;
}

void ScrollList::FitSize() {
  const Ref<ScrollView> view = View();
  const Ref<class Place> place = view ? view->Node().Get<class Place>() : nullptr;
  // The height of such a view is left open, so a longer list can change it and with it the layout
  // around the view.
  const bool viewGrows = !sideways && place && place->share <= 0 && place->size.y < 0;
  const bool scrolls = view && view->Content().get() == this;
  if (scrolls) {
    const Vec2 natural = NaturalSize();
    // A vertical list keeps the width it already has; only its height follows from the entries.
    Arrange(Node(), {sideways || size.x <= 0 ? natural.x : size.x, natural.y});
  }
  if (!scrolls || viewGrows) AskArrangement();  // otherwise no other widget has to move
  Module<WidgetLayer>().Arrange();
}

Ref<class Node> ScrollList::Cell(int number) const {
  return number >= 0 && number < CellCount() ? cells_[std::size_t(number)].node : nullptr;
}
int ScrollList::IndexOf(int number) const {
  return number >= 0 && number < CellCount() ? cells_[std::size_t(number)].index : kNothing;
}
// Cell 0 need not have the lowest entry, since the cells form a ring; all of them are searched.
int ScrollList::FirstIndex() const {
  int first = kNothing;
  for (const Slot& cell : cells_)
    if (cell.index != kNothing && (first == kNothing || cell.index < first)) first = cell.index;
  return first;
}

// ---- ScrollList: cells

ScrollList::Window ScrollList::Seen() const {
  const Ref<ScrollView> view = View();
  const Ref<Widget> window = view ? view->View() : nullptr;
  if (!window) return {0, Along(size)};  // it isn't in a scroll view: everything is visible
  Vec3 at;                               // position of the list in the view
  // Adds up plain positions, so scale and rotation between the list and the view aren't taken into
  // account.
  for (const class Node* node = &Node(); node != &view->Node(); node = node->Parent().get())
    at = at + node->LocalPosition();
  const Rect area = window->Area(), own = Area();
  const float length = Along({area.width, area.height});
  if (sideways) {
    const float left = area.x - at.x - own.x;
    return {backwards ? own.width - left - length : left, length};
  }
  const float below = area.y - at.y - own.y;
  // y grows upwards, but the start is counted from the top: if a list 1000 high has 500 units
  // below a window of 300, the window starts at 200.
  return {backwards ? below : own.height - below - length, length};
}

// Creates or destroys cells so that they fill the view. Returns whether their number has changed.
bool ScrollList::FitCells(float length) {
  const float step = Along(CellSize() + gap);
  if (step <= 0 || taken_) return false;
  // The extra line covers a window that begins in the middle of one: length 250 and step 100 give
  // ceil(2.8) + 1 = 4 lines.
  const int seen = (int(std::ceil(length / step + kSpare)) + 1) * perLine;
  // Rounded up to whole lines: at least 7 cells with 3 per line become 9.
  const int wanted = std::max(seen, (leastCells + perLine - 1) / perLine * perLine);
  const std::size_t before = cells_.size();
  while (CellCount() > wanted) {
    const Ref<class Node> last = cells_.back().node;
    cells_.pop_back();
    DestroyNow(last);
  }
  const Ref<class Node> model = Template();
  // No cells are made for entries that don't exist. When the count falls later, the surplus cells
  // stay and are hidden.
  while (model && CellCount() < std::min(wanted, count_)) {
    const int number = CellCount();
    const Ref<class Node> cell = Clone(*model, &Node());
    cell->name = "TempItem_" + std::to_string(number);
    // The slot exists before the callback runs, so Cell(number) already finds the new cell there.
    cells_.push_back({cell, kNothing});
    cell->SetActive(true);
    onNewCell(*cell, number);
  }
  return cells_.size() != before;
}

void ScrollList::TakeCells(std::vector<Ref<class Node>> cells) {
  // With a template, FitCells() may still add or destroy cells; without one, their number is
  // fixed.
  taken_ = !cellTemplate;
  cells_.clear();
  for (Ref<class Node>& cell : cells) cells_.push_back({std::move(cell), kNothing});
}

void ScrollList::Refresh(Fill fill) {
  // Another number per line changes the number of lines, and so the size that Seen() works with.
  const bool reflows = FitLine();
  if (reflows) FitSize();
  const Window seen = Seen();
  const bool fresh = FitCells(seen.length);
  if (cells_.empty()) return;
  const Vec2 cell = CellSize();
  const bool moved = reflows || !(size == laidSize_ && cell == laidSlot_);
  laidSize_ = size;
  laidSlot_ = cell;

  const int cells = CellCount(), line = int(std::floor(seen.start / Along(cell + gap)));
  // Dragging beyond the beginning gives a negative line, which becomes 0. The upper limit keeps
  // the cells on the last lines instead of running past the end.
  const int first = Clamp(line, 0, std::max(Lines() - cells / perLine, 0)) * perLine;
  // A new number of cells changes the ring's modulus, so the old start no longer fits.
  if (fresh || first_ == kNothing) first_ = first;
  const int own = ++fills_;
  // If onFill leads to another Refresh(), that one has done the work with newer values, and this
  // loop stops.
  for (int index = first; index < first + cells && own == fills_; ++index) {
    // With 4 cells and first_ = 10, entry 13 gets cell 3 and entry 14 cell 0; entry 9 gets cell 3
    // because the remainder is made positive. An entry thus keeps its cell while it stays in view,
    // and only those that come in are filled.
    const auto number = std::size_t(((index - first_) % cells + cells) % cells);
    const int shown = index < count_ ? index : kNothing;
    if (shown != cells_[number].index || moved || fill == Fill::All) Show(number, shown, fill == Fill::All);
  }
}

void ScrollList::Show(std::size_t number, int index, bool fill) {
  const Ref<class Node> cell = cells_[number].node;
  // The new entry is recorded before anything returns or calls back, so IndexOf() is already right
  // in onFill.
  const bool changed = std::exchange(cells_[number].index, index) != index;
  if (!cell) return;
  cell->SetActive(index != kNothing);
  const Ref<Widget> widget = cell->Get<Widget>();
  if (index == kNothing || !widget) return;
  if (!(widget->size == laidSlot_)) {
    cell->GetOrAdd<Place>()->size = laidSlot_;
    Arrange(*cell, laidSlot_);
  }
  const Ref<Place> place = cell->Get<Place>();
  const Vec2 shift = place ? place->shift : Vec2();  // of a tween that plays
  cell->SetLocalPosition(PlaceOf(*widget, index) + Vec3{shift.x, shift.y, 0});
  // A cell that only had to move or change its size keeps its content.
  if (!changed && !fill) return;
  cell->SetLocalScale(kOne);
  onFill(*cell, int(number), index);
}

Vec3 ScrollList::PlaceOf(const Widget& cell, int index) const {
  const float line = float(index / perLine), side = float(index % perLine);
  const Vec2 step = cell.size + gap;
  // The corner of the cell, from the top left.
  Vec2 corner = sideways ? Vec2{line * step.x, side * step.y} : Vec2{side * step.x, line * step.y};
  // Only the direction of the lines is mirrored; the order within a line stays.
  if (backwards) {
    if (sideways)
      corner.x = size.x - corner.x - cell.size.x;
    else
      corner.y = size.y - corner.y - cell.size.y;
  }
  const Rect own = Area();
  // Turns the corner, measured downwards from the top, into the position of the cell's pivot,
  // measured upwards.
  return {own.x + corner.x + cell.pivot.x * cell.size.x,
          own.y + own.height - corner.y - (1 - cell.pivot.y) * cell.size.y, 0};
}

}  // namespace engine
