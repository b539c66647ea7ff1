#pragma once

#include <array>
#include <cstddef>
#include <iterator>
#include <string_view>
#include <type_traits>
#include <utility>

// The names of classes and enumerators as the source has them, for data files that call them by name.

namespace detail {
template <class T> constexpr std::string_view SpeltType() { return __PRETTY_FUNCTION__; }
template <auto V> constexpr std::string_view SpeltValue() { return __PRETTY_FUNCTION__; }

// The last name in the brackets of a "… [with auto V = tables::Kind::Tank; …]".
constexpr std::string_view LastName(std::string_view spelt) {
  const std::size_t start = spelt.find(" = ") + 3;
  spelt = spelt.substr(start, spelt.find_first_of(";]", start) - start);
  const std::size_t scope = spelt.rfind("::");
  return scope == spelt.npos ? spelt : spelt.substr(scope + 2);
}

inline constexpr int kFirstValue = -1, kLastValue = 100;
template <class E, int V> constexpr std::string_view ValueName() {
  constexpr std::string_view spelt = SpeltValue<static_cast<E>(V)>();
  // A number without a name is spelt as a cast.
  return spelt[spelt.find(" = ") + 3] == '(' ? std::string_view() : LastName(spelt);
}
template <class E> inline constexpr auto kValueNames = []<std::size_t... I>(std::index_sequence<I...>) {
  return std::array{ValueName<E, int(I) + kFirstValue>()...};
}(std::make_index_sequence<kLastValue - kFirstValue + 1>());
}  // namespace detail

template <class T> inline constexpr std::string_view kClassName = detail::LastName(detail::SpeltType<T>());

// Empty for a number without a name, and for those outside of -1 … 100.
template <class E>
requires std::is_enum_v<E>
constexpr std::string_view NameOf(E value) {
  const auto index = static_cast<long long>(value) - detail::kFirstValue;
  return index < 0 || index >= std::ssize(detail::kValueNames<E>) ? std::string_view() : detail::kValueNames<E>[index];
}
