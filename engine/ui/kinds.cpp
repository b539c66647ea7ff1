#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/skin.h"
#include "engine/ui/touch.h"
#include "engine/ui/words.h"

#include "base/Number.h"
#include "engine/engine.h"

#include <algorithm>

namespace engine {
namespace {

// ---- values

template <class T> bool Read(std::string_view text, T& value) {
  const auto number = ReadNumber<T>(text);
  if (number) value = *number;
  return number.has_value();
}
bool Read(std::string_view text, Vec2& value) {  // "20,14", or one number for both
  const auto numbers = ReadNumbers(text);
  if (!numbers || numbers->size() > 2) return false;
  value = {numbers->front(), numbers->back()};
  return true;
}

// The field of a component that the object may have.
template <class C, class T> bool Set(LayoutObject& object, T C::*field, std::string_view value) {
  const Ref<C> component = object.node.Get<C>();
  return component && Read(value, (*component).*field);
}

Panel& PanelOf(LayoutObject& object) { return *object.node.GetOrAdd<Panel>(); }

// ---- words

bool SetSide(LayoutObject& object, std::string_view value) {
  static constexpr std::string_view kSides[] = {"bl", "l", "tl", "t", "tr", "r", "br", "b", "c"};
  const auto side = std::ranges::find(kSides, value);
  if (side == std::end(kSides)) return false;
  object.node.GetOrAdd<UIAnchor>()->side = Side(side - std::begin(kSides));
  return true;
}

// Where texts and the children of rows stand: 0 is left or bottom, 1 right or top.
bool Align(LayoutObject& object, std::string_view value) {
  static constexpr struct {
    std::string_view name;
    float x, y;  // below 0: stays
  } kPlaces[] = {{"left", 0, -1}, {"center", 0.5f, -1}, {"right", 1, -1},
                 {"top", -1, 1},  {"middle", -1, 0.5f}, {"bottom", -1, 0}};
  const auto place = std::ranges::find(kPlaces, value, [](const auto& one) { return one.name; });
  if (place == std::end(kPlaces)) return false;
  if (const Ref<Grid> grid = object.node.Get<Grid>(); grid && place->x >= 0) grid->align = place->x;
  Vec2* align = nullptr;
  if (const Ref<Label> label = object.node.Get<Label>()) align = &label->align;
  if (const Ref<Flow> flow = object.node.Get<Flow>()) align = &flow->align;
  if (align && place->x >= 0) align->x = place->x;
  if (align && place->y >= 0) align->y = place->y;
  return align || object.node.Get<Grid>();
}

bool SetInk(LayoutObject& object, std::string_view value) {
  const Ref<Widget> widget = object.node.Get<Widget>();
  if (widget) widget->color = Module<Skin>().Tint(value);
  return bool(widget);
}

bool SetBand(LayoutObject& object, std::string_view value) {
  static constexpr std::string_view kBands[] = {"",    "world", "hud",     "stack",         "guide",
                                                "tip", "toast", "loading", "loading-dialog"};
  const auto band = std::ranges::find(kBands, value);
  if (value.empty() || band == std::end(kBands)) return false;
  PanelOf(object).band = Band(band - std::begin(kBands));
  return true;
}

constexpr LayoutWord kWords[] = {
    // size and place
    {"fill",
     [](LayoutObject& o, std::string_view value) {
       o.place.share = 1;
       return value.empty() || Read(value, o.place.share);
     }},
    {"stretch", [](LayoutObject& o, std::string_view) { return o.place.stretch = true; }},
    {"across", [](LayoutObject& o, std::string_view) { return o.place.fillWidth = true; }},
    {"at",
     [](LayoutObject& o, std::string_view value) {
       Vec2 at;
       const bool good = Read(value, at);
       o.node.SetLocalPosition({at.x, at.y, 0});
       return good;
     }},
    {"dock", &SetSide},
    {"off", [](LayoutObject& o, std::string_view value) { return Set(o, &UIAnchor::offset, value); }},
    {"turn",
     [](LayoutObject& o, std::string_view value) {
       float degrees = 0;
       const bool good = Read(value, degrees);
       o.node.SetLocalEuler({0, 0, degrees});
       return good;
     }},
    // what is inside
    {"gap",
     [](LayoutObject& o, std::string_view value) { return Set(o, &Flow::gap, value) || Set(o, &Grid::gap, value); }},
    {"pad", [](LayoutObject& o, std::string_view value) { return Set(o, &Flow::pad, value); }},
    {"cols", [](LayoutObject& o, std::string_view value) { return Set(o, &Grid::columns, value); }},
    {"cell",
     [](LayoutObject& o, std::string_view value) {
       const Ref<Grid> grid = o.node.Get<Grid>();
       const auto size = ReadSize(value);
       if (grid && size) grid->cell = *size;
       return grid && size && size->x > 0 && size->y > 0;
     }},
    {"align", &Align},
    {"left", [](LayoutObject& o, std::string_view) { return Align(o, "left"); }},
    {"center", [](LayoutObject& o, std::string_view) { return Align(o, "center"); }},
    {"right", [](LayoutObject& o, std::string_view) { return Align(o, "right"); }},
    {"top", [](LayoutObject& o, std::string_view) { return Align(o, "top"); }},
    {"middle", [](LayoutObject& o, std::string_view) { return Align(o, "middle"); }},
    {"bottom", [](LayoutObject& o, std::string_view) { return Align(o, "bottom"); }},
    // looks
    {"look",
     [](LayoutObject& o, std::string_view value) {
       const Ref<Sprite> sprite = o.node.Get<Sprite>();
       if (sprite) sprite->sprite = value;
       return bool(sprite);
     }},
    {"ink", &SetInk},
    {"size", [](LayoutObject& o, std::string_view value) { return Set(o, &Label::fontSize, value); }},
    {"bold",
     [](LayoutObject& o, std::string_view) {
       const Ref<Label> label = o.node.Get<Label>();
       return label && (label->bold = true);
     }},
    {"shadow",
     [](LayoutObject& o, std::string_view) {
       const Ref<Label> label = o.node.Get<Label>();
       if (label) label->effect = TextEffect::Shadow;
       return bool(label);
     }},
    {"lines", [](LayoutObject& o, std::string_view value) { return Set(o, &Label::maxLines, value); }},
    {"id",
     [](LayoutObject& o, std::string_view value) {
       const Ref<Label> label = o.node.Get<Label>();
       if (label) label->layoutId = value;
       return bool(label);
     }},
    // behaviour
    {"hidden",
     [](LayoutObject& o, std::string_view) {
       o.node.SetActive(false);
       return true;
     }},
    {"touch", [](LayoutObject& o, std::string_view) { return bool(o.node.GetOrAdd<TouchArea>()); }},
    {"clip", [](LayoutObject& o, std::string_view) { return PanelOf(o).clip = true; }},
    {"depth", [](LayoutObject& o, std::string_view value) { return Read(value, PanelOf(o).depth); }},
    {"band", &SetBand},
};

// ---- kinds

template <bool down> void MakeFlow(LayoutObject& object) {
  object.Be<Sprite>();
  object.Be<Flow>().down = down;
}

void MakeLabel(LayoutObject& object) {
  object.Be<Label>().SetText(object.text);
  const Ref<Node> parent = object.node.Parent();
  if (const Ref<Sprite> ground = parent ? parent->Get<Sprite>() : nullptr)
    object.layouts.ApplyStyle(object, "in." + ground->sprite);
}

// Its texts are its children's business; a button without any gets a label for its caption.
void AddCaption(LayoutObject& object) {
  if (object.node.GetBelow<Label>(Include::All)) return;
  LayoutLine caption;
  caption.name = "Caption";
  caption.file = object.line.file;
  caption.number = object.line.number;
  const Ref<Node> node = Node::New(caption.name, &object.node);
  LayoutObject inner{object.layouts, caption, *node, *node->Add<Place>(), object.text};
  MakeLabel(inner);
  object.layouts.Apply(inner, "caption");
}

void MakeGrid(LayoutObject& object) {
  object.Be<Sprite>();
  object.Be<Grid>();
}

// A scroll view that isn't as high as two lines can only scroll sideways.
void FinishGrid(LayoutObject& object) {
  const Ref<Node> parent = object.node.Parent();
  const Ref<Grid> grid = object.node.Get<Grid>();
  const Ref<Place> around = parent ? parent->Get<Place>() : nullptr;
  if (!around || !parent->Get<Panel>() || !parent->Get<Panel>()->clip) return;
  if (around->size.y > 0 && around->size.y < 2 * grid->cell.y) grid->oneLine = true;
}

void MakeScroll(LayoutObject& object) {
  object.Be<Sprite>();
  PanelOf(object).clip = true;
}
void FinishScroll(LayoutObject& object) {
  for (Node* child : object.node.Children()) {
    const Ref<Place> place = child->Get<Place>();
    if (!place || child->Get<UIAnchor>()) continue;
    const bool sideways = child->Get<Grid>() && child->Get<Grid>()->oneLine;
    child->Add<UIAnchor>()->side = sideways ? Side::Left : Side::Top;
    place->fillWidth = !sideways;
  }
}

constexpr LayoutKind kKinds[] = {
    {"box", "stretch", nullptr},
    {"row", "stretch", &MakeFlow<false>},
    {"col", "stretch", &MakeFlow<true>},
    {"label", "stretch", &MakeLabel},
    {"sprite", "look=none", nullptr},
    {"picture", "", [](LayoutObject& object) { object.Be<Picture>(); }},
    {"button", "stretch button touch", nullptr, &AddCaption},
    {"close", "close touch", nullptr},
    {"reddot", "reddot", nullptr},
    {"toggle", "toggle touch", nullptr},
    {"input", "stretch input touch", nullptr},
    {"slider", "stretch slider", nullptr},
    {"bar", "stretch bar", nullptr},
    {"scroll", "stretch touch", &MakeScroll, &FinishScroll},
    {"list", "stretch", &MakeFlow<true>},
    {"grid", "stretch", &MakeGrid, &FinishGrid},
    {"table", "stretch", &MakeFlow<true>},
    {"cell", "stretch cell", nullptr},
    {"fx", "", nullptr},
    {"model", "", [](LayoutObject& object) { object.Be<Picture>(); }},
};

}  // namespace

void AddBasicKinds(Layouts& layouts) {
  layouts.Add(kKinds);
  layouts.Add(kWords);
}

}  // namespace engine
