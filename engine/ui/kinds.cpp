/*
 * Defines the basic words and kinds of layouts as two tables, which AddBasicKinds registers. A
 * kind gives the object its components, such as Flow, Grid or Label, and a word changes their
 * fields or the object's place. Handlers of words return false when the value can't be read or the
 * object lacks the component they need. Words for the preview are accepted at all times but stored
 * only when samples are wanted.
 */
#include "engine/engine.h"
#include "engine/ui/label.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/part.h"
#include "engine/ui/preview.h"
#include "engine/ui/skin.h"
#include "engine/ui/touch.h"
#include "engine/ui/width_limit.h"

#include <algorithm>

namespace engine {
namespace {

// ---- Layout words

bool SetSide(LayoutObject& object, std::string_view value) {
  // The position in this list is cast to Side, so the order has to match that enum: "tl" becomes
  // Side(2).
  static constexpr std::string_view kSides[] = {"bl", "l", "tl", "t", "tr", "r", "br", "b", "c"};
  const auto side = std::ranges::find(kSides, value);
  if (side == std::end(kSides)) return false;
  object.node.GetOrAdd<UIAnchor>()->side = Side(side - std::begin(kSides));
  return true;
}

// Alignment of texts and of the children of rows: 0 is left or bottom, 1 right or top.
bool Align(LayoutObject& object, std::string_view value) {
  // Each word sets one axis and marks the other with -1, so "left" and "top" can be combined in
  // any order.
  static constexpr struct {
    std::string_view name;
    float x, y;  // below 0: unchanged
  } kPlaces[] = {{"left", 0, -1}, {"center", 0.5f, -1}, {"right", 1, -1},
                 {"top", -1, 1},  {"middle", -1, 0.5f}, {"bottom", -1, 0}};
  const auto place = std::ranges::find(kPlaces, value, [](const auto& one) { return one.name; });
  if (place == std::end(kPlaces)) return false;
  // A grid has a single alignment, taken from the horizontal words.
  if (const Ref<Grid> grid = object.node.Get<Grid>(); grid && place->x >= 0) grid->align = place->x;
  Vec2* align = nullptr;
  if (const Ref<Label> label = object.node.Get<Label>()) align = &label->align;
  // If a node has both a label and a flow, the word goes to the flow, because the later assignment
  // wins.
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
  // As with the sides, the position becomes the enum's value: "hud" is Band(2). The empty first
  // name only holds the place of Band(0), and the check below keeps it from being chosen.
  static constexpr std::string_view kBands[] = {"",    "world", "hud",     "stack",         "guide",
                                                "tip", "toast", "loading", "loading-dialog"};
  const auto band = std::ranges::find(kBands, value);
  if (value.empty() || band == std::end(kBands)) return false;
  object.node.GetOrAdd<Panel>()->band = Band(band - std::begin(kBands));
  return true;
}

// The state is a template parameter, so that both words fit the table as plain functions. Their
// value is ignored.
template <bool shown> bool SetShown(LayoutObject& object, std::string_view) {
  object.node.SetActive(shown);
  return true;
}

bool SetCell(LayoutObject& object, std::string_view value) {
  const Ref<Grid> grid = object.node.Get<Grid>();
  const auto size = ReadSize(value);
  // A cell without width or height is refused, and so is the word on an object that has no grid.
  if (!grid || !size || size->x <= 0 || size->y <= 0) return false;
  grid->cell = *size;
  return true;
}

// A name may occur more than once: "gap" has one entry for Flow and one for Grid. The entries are
// plain functions or lambdas without captures, which lets the table be constant.
constexpr LayoutWord kWords[] = {
    // size and position
    {"fill",
     [](LayoutObject& object, std::string_view value) {
       // The share is set before the value is read, so a bare "fill" means 1 and "fill=2" replaces
       // it with 2.
       object.place.share = 1;
       return value.empty() || ReadWord(value, object.place.share);
     }},
    {"widest", &AddField<&WidthLimit::widest>},
    {"highest", &AddField<&WidthLimit::highest>},
    {"narrowest",
     [](LayoutObject& object, std::string_view value) {
       object.place.size.x = Place::kContent;  // buttons have a width of their own otherwise
       return AddField<&WidthLimit::narrowest>(object, value);
     }},
    {"stretch", &SetField<&Place::stretch>},
    {"across", &SetField<&Place::fillWidth>},
    {"at",
     [](LayoutObject& object, std::string_view value) {
       Vec2 at;
       const bool good = ReadWord(value, at);
       // The depth is set to 0, so the object lies in the plane of its parent.
       object.node.SetLocalPosition({at.x, at.y, 0});
       return good;
     }},
    {"turn",
     [](LayoutObject& object, std::string_view value) {
       float degrees = 0;
       const bool good = ReadWord(value, degrees);
       // The turn is about the z axis alone, within the plane of the canvas; turns about the other
       // axes are reset to 0.
       object.node.SetLocalEuler({0, 0, degrees});
       return good;
     }},
    {"dock", &SetSide},
    {"off", &SetField<&UIAnchor::offset>},
    // arrangement of children
    {"gap", &SetField<&Flow::gap>},
    {"gap", &SetField<&Grid::gap>},
    {"pad", &SetField<&Flow::pad>},
    {"cols", &SetField<&Grid::columns>},
    {"cell", &SetCell},
    {"align", &Align},
    // looks
    {"look", &SetField<&Sprite::sprite>},
    {"fit", &SetField<&Picture::fit>},
    {"ink", &SetInk},
    // behaviour
    {"hidden", &SetShown<false>},
    {"shown", &SetShown<true>},
    {"touch", [](LayoutObject& object, std::string_view) { return bool(object.node.GetOrAdd<TouchArea>()); }},
    {"clip", &AddField<&Panel::clip>},
    {"depth", &AddField<&Panel::depth>},
    {"band", &SetBand},
    {"slot", [](LayoutObject&, std::string_view) { return true; }},
    {"part", [](LayoutObject& object, std::string_view) { return bool(object.node.GetOrAdd<Part>()); }},
    {"sample",
     [](LayoutObject& object, std::string_view value) {
       // Drops the first and last character of a quoted value: "Hello" with its quotes has 7
       // characters, of which the 5 from place 1 remain. The check of the size keeps the
       // subtraction from going below 0 for a lone quote. A pair of quotes with nothing between
       // them leaves an empty value, which is refused.
       if (value.size() > 1 && value.front() == '"') value = value.substr(1, value.size() - 2);
       // The value is checked in either case, so a mistake in a layout shows up without the
       // preview too.
       if (Module<Samples>().wanted) object.node.GetOrAdd<Sample>()->value = value;
       return !value.empty();
     }},
    {"unseen",
     [](LayoutObject& object, std::string_view) {
       if (Module<Samples>().wanted) object.node.GetOrAdd<Sample>()->unseen = true;
       return true;
     }},
    {"optional",
     [](LayoutObject& object, std::string_view) {
       if (Module<Samples>().wanted) object.node.GetOrAdd<Sample>()->optional = true;
       return true;
     }},
};

// ---- Layout kinds

template <bool down> void MakeFlow(LayoutObject& object) {
  // The sprite lets a row or column have a ground of its own, which "look" can set and labels
  // inside it take their style from.
  object.Be<Sprite>();
  object.Be<Flow>().down = down;
}

void MakeLabel(LayoutObject& object) {
  object.Be<Label>().SetText(object.text);
  const Ref<Node> parent = object.node.Parent();
  // A label takes a style from the ground it stands on: below a sprite "button" it is "in.button".
  // The parent's sprite therefore has to be known before the label is made. A label without a
  // parent, or whose parent has no sprite, gets no such style.
  if (const Ref<Sprite> ground = parent ? parent->Get<Sprite>() : nullptr)
    object.layouts.ApplyStyle(object, "in." + ground->sprite);
}

void MakeGrid(LayoutObject& object) {
  object.Be<Sprite>();
  object.Be<Grid>();
}

// The second entry holds what a kind starts with, the third the function that adds its components,
// or null if it needs none. "table" is built by the same function as "col", so words for Flow work
// on both; likewise "model" gets a Picture just as "picture" does.
constexpr LayoutKind kKinds[] = {
    {"box", "stretch", nullptr},
    {"row", "stretch", &MakeFlow<false>},
    {"col", "stretch", &MakeFlow<true>},
    {"label", "stretch", &MakeLabel},
    {"sprite", "look=none", nullptr},
    {"picture", "", [](LayoutObject& object) { object.Be<Picture>(); }},
    {"reddot", "reddot", nullptr},
    {"grid", "stretch", &MakeGrid},
    {"table", "stretch", &MakeFlow<true>},
    {"cell", "stretch cell", nullptr},
    {"model", "", [](LayoutObject& object) { object.Be<Picture>(); }},
};

}  // namespace

// The kinds rely on the words registered with them: "stretch" and "look=none", which they start
// with, are entries of kWords.
void AddBasicKinds(Layouts& layouts) {
  layouts.Add(kKinds);
  layouts.Add(kWords);
  AddTextWords(layouts);
}

}  // namespace engine
