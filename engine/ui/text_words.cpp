/*
 * Gives layouts the words that set up a label. AddTextWords hands over a table that pairs each
 * word with a function, which gets the object and the word's value. Plain fields go through
 * SetField, named choices through Choose, and the other words have setters of their own, which
 * return false if the node has no Label.
 */
#include "engine/ui/label.h"
#include "engine/ui/layout_words.h"
#include "engine/ui/marquee.h"

#include <algorithm>
#include <span>
#include <utility>

// Layout words of labels.
namespace engine {
namespace {

template <class T> using Names = std::span<const std::pair<std::string_view, T>>;

// Sets a field to the value with this name.
template <class T> bool Choose(LayoutObject& object, T Label::* field, std::string_view name, Names<T> names) {
  const Ref<Label> label = object.node.Get<Label>();
  const auto found = std::ranges::find(names, name, [](const auto& one) { return one.first; });
  // An unknown name leaves the field as it was.
  if (!label || found == names.end()) return false;
  (*label).*field = found->second;
  return true;
}

// A label holds one effect, so of shadow and outline the word applied last wins.
template <TextEffect effect> bool SetEffect(LayoutObject& object, std::string_view value) {
  const Ref<Label> label = object.node.Get<Label>();
  if (label) label->effect = effect;
  return label && value.empty();
}

bool SetOverflow(LayoutObject& object, std::string_view value) {
  static constexpr std::pair<std::string_view, Overflow> kNames[] = {
      {"shrink", Overflow::Shrink}, {"clamp", Overflow::Clamp}, {"grow", Overflow::Grow}, {"down", Overflow::GrowDown}};
  // The type is spelled out because it can't be deduced from an array that has yet to become a
  // span.
  return Choose<Overflow>(object, &Label::overflow, value, kNames);
}

bool SetMarkUp(LayoutObject& object, std::string_view value) {
  static constexpr std::pair<std::string_view, MarkUp> kNames[] = {
      {"bracket", MarkUp::Bracket}, {"angle", MarkUp::Angle}, {"plain", MarkUp::Plain}};
  return Choose<MarkUp>(object, &Label::markUp, value, kNames);
}

bool SetRolls(LayoutObject& object, std::string_view value) {
  const Ref<Label> label = object.node.Get<Label>();
  // Checked before anything changes, so that a refused word adds no components to the node.
  if (!label || !value.empty()) return false;
  label->bCreateTextRoll = true;
  object.node.GetOrAdd<Panel>()->clip = true;
  object.node.GetOrAdd<UILabelMask>();
  return true;
}

constexpr LayoutWord kWords[] = {
    {"size", &SetField<&Label::fontSize>},
    {"bold", &SetField<&Label::bold>},
    {"font", &SetField<&Label::font>},
    {"lines", &SetField<&Label::maxLines>},
    {"justified", &SetField<&Label::justified>},
    {"overflow", &SetOverflow},
    {"markup", &SetMarkUp},
    {"emoji", &SetField<&Label::emoji>},
    {"rolls", &SetRolls},
    {"shadow", &SetEffect<TextEffect::Shadow>},
    {"outline", &SetEffect<TextEffect::Outline>},
    {"id", &SetField<&Label::layoutId>},
};

}  // namespace

void AddTextWords(Layouts& layouts) { layouts.Add(kWords); }

}  // namespace engine
