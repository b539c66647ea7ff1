#pragma once

#include "base/Number.h"
#include "engine/ui/layout.h"
#include "engine/ui/words.h"

#include <concepts>
#include <string>
#include <string_view>

// For tables of `LayoutWord`s: a word that sets one field of a component.
//
//   {"lines", &SetField<&Label::maxLines>},   // only on objects that have a label
//   {"depth", &AddField<&Panel::depth>},      // gives the object a panel
namespace engine {

template <class T>
requires std::integral<T> || std::floating_point<T>
bool ReadWord(std::string_view text, T& value) {
  const auto number = ReadNumber<T>(text);
  if (number) value = *number;
  return number.has_value();
}
inline bool ReadWord(std::string_view text, bool& value) {  // the word alone switches on
  value = true;
  return text.empty();
}
inline bool ReadWord(std::string_view text, std::string& value) {
  value = text;
  return !text.empty();
}
inline bool ReadWord(std::string_view text, Vec2& value) {  // "20,14", or one number for both
  const auto numbers = ReadNumbers(text);
  if (!numbers || numbers->size() > 2) return false;
  value = {numbers->front(), numbers->back()};
  return true;
}

namespace detail {
template <class C, class T> C ClassOf(T C::*);
}

// The nearest one around an object.
template <class C> Ref<C> FindAbove(const Node& node) {
  for (Node* one = node.Parent().get(); one; one = one->Parent().get())
    if (Ref<C> found = one->Get<C>()) return found;
  return {};
}

template <auto Field> bool SetField(LayoutObject& object, std::string_view value) {
  const auto component = object.node.Get<decltype(detail::ClassOf(Field))>();
  return component && ReadWord(value, (*component).*Field);
}
template <auto Field> bool AddField(LayoutObject& object, std::string_view value) {
  return ReadWord(value, (*object.node.GetOrAdd<decltype(detail::ClassOf(Field))>()).*Field);
}

void AddTextWords(Layouts& layouts);

}  // namespace engine
