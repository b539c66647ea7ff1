#pragma once

#include <charconv>
#include <cmath>
#include <concepts>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

// The number that a text holds, all of it; a point is the decimal sign in every language. Nothing for other text, for a
// number that the type can't hold, and for infinity.
template <class T> std::optional<T> ReadNumber(std::string_view text) {
  T value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  if constexpr (std::floating_point<T>)
    if (!std::isfinite(value)) return {};
  return value;
}

// The shortest text from which ReadNumber gets the same number again.
template <class T> std::string WriteNumber(T value) {
  char text[40];
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}
