#include "engine/engine.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/scroll/center_on_child.h"
#include "engine/ui/scroll/follow_end.h"
#include "engine/ui/scroll/scroll_bar.h"
#include "engine/ui/scroll/scroll_list.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/touch.h"

// Layout kinds and words of scroll views and lists.
namespace engine {
namespace {

void MakeScroll(LayoutObject& object) {
  object.Be<Sprite>();
  object.node.GetOrAdd<Panel>()->clip = true;
  object.node.GetOrAdd<TouchArea>();
  object.node.GetOrAdd<ScrollView>();
}

// Rows scroll horizontally, and so do lists and grids if the view has no room for two lines.
bool GoesSideways(const LayoutObject& view, const Node& content) {
  if (const Ref<Flow> flow = content.Get<Flow>()) return !flow->down;
  const Ref<Grid> grid = content.Get<Grid>();
  const Ref<ScrollList> list = content.Get<ScrollList>();
  const Ref<Node> cell = list ? content.Child(0) : nullptr;
  const float line = grid ? grid->cell.y : cell ? cell->Get<Place>()->size.y : 0;
  return view.place.size.y > 0 && view.place.size.y < 2 * line;
}

void FinishScroll(LayoutObject& object) {
  const Ref<ScrollView> view = object.node.Get<ScrollView>();
  if (const Ref<Node> content = object.node.Child(0)) {
    if (GoesSideways(object, *content)) view->movement = Scrolling::Horizontal;
    const bool sideways = view->movement == Scrolling::Horizontal;
    if (const Ref<Grid> grid = content->Get<Grid>()) grid->oneLine = grid->oneLine || sideways;
    if (const Ref<ScrollList> list = content->Get<ScrollList>()) list->sideways = sideways;
    content->Get<Place>()->fillWidth = view->movement == Scrolling::Vertical;
  }
  object.layouts.AddInside(object, "ScrollBar scrollbar");
}

template <Scrolling movement> bool SetMovement(LayoutObject& object, std::string_view) {
  const Ref<ScrollView> view = object.node.Get<ScrollView>();
  if (view) view->movement = movement;
  return bool(view);
}

// Aligns content that is smaller than the view.
bool SetAlign(LayoutObject& object, std::string_view value) {
  const Ref<ScrollView> view = object.node.Get<ScrollView>();
  if (!view || value != "center") return false;
  view->align = 0.5f;
  return true;
}

// Number of cells per line, or "fit".
bool SetColumns(LayoutObject& object, std::string_view value) {
  const Ref<ScrollList> list = object.node.Get<ScrollList>();
  if (!list || value != "fit") return SetField<&ScrollList::perLine>(object, value);
  return list->fitsLine = true;
}

constexpr LayoutKind kKinds[] = {
    {"scroll", "stretch", &MakeScroll, &FinishScroll},
    {"scrollbar", "fill", [](LayoutObject& object) { object.Be<ScrollBar>(); }},
    {"list", "", [](LayoutObject& object) { object.Be<ScrollList>(); }},
};

// Scrolling stops with a child in the middle of the view; with "pages", each drag moves by one child at most.
template <bool pages> bool SetCentering(LayoutObject& object, std::string_view) {
  object.node.GetOrAdd<CenterOnChild>()->pages = pages;
  return true;
}

bool SetFollows(LayoutObject& object, std::string_view) {
  return object.node.Get<ScrollView>() && object.node.GetOrAdd<FollowEnd>();
}

constexpr LayoutWord kWords[] = {
    {"follows", &SetFollows},
    {"centering", &SetCentering<false>},
    {"pages", &SetCentering<true>},
    {"sideways", &SetMovement<Scrolling::Horizontal>},
    {"free", &SetMovement<Scrolling::Free>},
    {"align", &SetAlign},
    {"gap", &SetField<&ScrollList::gap>},
    {"cols", &SetColumns},
};

}  // namespace

void AddScrollKinds(Layouts& layouts) {
  layouts.Add(kKinds);
  layouts.Add(kWords);
}

}  // namespace engine
