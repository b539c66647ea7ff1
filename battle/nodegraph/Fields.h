/*
 * Converts the fields of graph objects between text and members, with a class's `Describe` as the
 * single list of what is stored. ReadFields() and WriteFields() call `Describe` with a lambda that
 * gets each name and member pointer and hands the member to ReadValue() or WriteValue(), where its
 * type picks the conversion at compile time. Lists lead back into the field functions for their
 * elements, so the two pairs call each other. Text that a field can't take ends in RefuseValue().
 */
#pragma once

#include "base/Enum.h"
#include "base/Format.h"
#include "base/Names.h"
#include "base/Number.h"
#include "battle/nodegraph/NodeSession.h"
#include "engine/fields.h"

#include <stdexcept>

// The stored fields of graph objects, from a file's values and back into its text. Classes name them in `Describe`, as
// components do. A field is a number, truth, text, enumeration (by name), or a std::vector of structs with `Describe`.
namespace graph {

// What a class stores, for tools.
struct Field {
  std::string_view name;
  std::string_view element;          // a list's struct, else empty
  std::vector<Field> elementFields;  // in their order
};

bool SameName(std::string_view a, std::string_view b);  // capitals don't count
[[noreturn]] void RefuseValue(const ValueSession& value);

template <class T> std::vector<Field> FieldsOf();
template <class T> void ReadFields(T& object, const std::vector<ValueSession>& values);
template <class T> std::string WriteFields(const T& object);  // name=value,name=value

// ---- the same for one value

template <class T> void ReadValue(T& field, const ValueSession& value) {
  if constexpr (std::is_same_v<T, bool>) {
    field = SameName(value.VirableValue, "true");
    if (!field && !SameName(value.VirableValue, "false")) RefuseValue(value);
  } else if constexpr (std::is_same_v<T, std::string>) {
    field = value.VirableValue;
  } else if constexpr (std::is_enum_v<T>) {
    using Number = std::underlying_type_t<T>;
    // A number is tried before the names, so this also reads what WriteValue() writes for a value
    // without a name.
    if (const auto number = ReadNumber<Number>(value.VirableValue)) return void(field = static_cast<T>(*number));
    for (int i = detail::kFirstValue; i <= detail::kLastValue; ++i)
      if (const auto name = NameOf(static_cast<T>(i)); !name.empty() && SameName(name, value.VirableValue))
        return void(field = static_cast<T>(i));
    RefuseValue(value);
  } else if constexpr (engine::detail::kIsVector<T>) {
    // A value without square brackets has no list and is refused; "[]" has an empty one and
    // empties the field.
    if (!value.VariableList) RefuseValue(value);
    field.clear();
    for (const ValueClass& element : *value.VariableList) ReadFields(field.emplace_back(), element.ClassValueList);
  } else {
    const auto number = ReadNumber<T>(value.VirableValue);
    if (!number) RefuseValue(value);
    field = *number;
  }
}

template <class T> std::string WriteValue(const T& field) {
  if constexpr (std::is_same_v<T, bool>) {
    return field ? "True" : "False";
  } else if constexpr (std::is_same_v<T, std::string>) {
    return field.empty() ? "None" : field;
  } else if constexpr (std::is_enum_v<T>) {
    const auto name = NameOf(field);
    return name.empty() ? WriteNumber(Num(field)) : std::string(name);
  } else if constexpr (engine::detail::kIsVector<T>) {
    // Two elements give "Name[<a=1,b=2><a=3,b=4>]", an empty list "Name[]".
    std::string text(kClassName<typename T::value_type>);
    text += '[';
    for (const auto& element : field) text += "<" + WriteFields(element) + ">";
    return text + "]";
  } else {
    return WriteNumber(field);
  }
}

// ---- the walks over `Describe`

template <class T> std::vector<Field> FieldsOf() {
  std::vector<Field> fields;
  if constexpr (engine::Described<T>) {
    // B can be a base of T: EventLevelBegin inherits EventBase's `Describe`, whose pointers are to
    // members of EventBase.
    const auto add = [&]<class V, class B>(std::string_view name, V B::*) {
      Field& field = fields.emplace_back(Field{name, {}, {}});
      if constexpr (engine::detail::kIsVector<V>) {
        field.element = kClassName<typename V::value_type>;
        // The struct must not hold a list of itself, even through another struct, or this would
        // never return.
        field.elementFields = FieldsOf<typename V::value_type>();
      }
    };
    T::Describe(add);
  }
  return fields;
}

template <class T> void ReadFields(T& object, const std::vector<ValueSession>& values) {
  if constexpr (engine::Described<T>) {
    for (const ValueSession& value : values) {
      const auto read = [&]<class V, class B>(std::string_view name, V B::* member) {
        // A value whose name matches no field is passed over, and a field without a value keeps
        // what it had. If a name comes twice, the last one counts.
        if (SameName(name, value.VirableName)) ReadValue(object.*member, value);
      };
      T::Describe(read);
    }
  }
}

template <class T> std::string WriteFields(const T& object) {
  std::string text;
  if constexpr (engine::Described<T>) {
    const auto write = [&]<class V, class B>(std::string_view name, V B::* member) {
      if (!text.empty()) text += ',';
      text.append(name) += '=';
      text += WriteValue(object.*member);
    };
    T::Describe(write);
  }
  return text;
}

}  // namespace graph
