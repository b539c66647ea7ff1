#pragma once

#include <type_traits>

// The number of an enumerator.
template <class E>
requires std::is_enum_v<E>
constexpr std::underlying_type_t<E> Num(E value) {
  return static_cast<std::underlying_type_t<E>>(value);
}
