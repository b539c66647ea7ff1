#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

// One argument of `Format`. Enumerations count as their number.
class FormatArg {
public:
  FormatArg(bool value) : value_(value) {}
  template <class T>
  requires(std::integral<T> || std::is_enum_v<T>)
  FormatArg(T value) {
    if constexpr (std::is_unsigned_v<T>)
      value_ = static_cast<std::uint64_t>(value);
    else
      value_ = static_cast<std::int64_t>(value);
  }
  FormatArg(float value) : value_(value) {}
  FormatArg(double value) : value_(value) {}
  FormatArg(std::string_view value) : value_(value) {}
  FormatArg(const std::string& value) : value_(std::string_view(value)) {}
  FormatArg(const char* value) : value_(std::string_view(value ? value : "")) {}

  using Value = std::variant<bool, std::int64_t, std::uint64_t, float, double, std::string_view>;
  const Value& Get() const { return value_; }

private:
  Value value_;
};

// Fills `{0}`, `{1:00}`, `{2:f1}`… independently of the machine's language. Texts come from translators and tables:
// a malformed one is returned unchanged, and nothing throws.
//
//   {0}         numbers at full precision (float: 7 digits), bool as True or False
//   {0:00}      at least two digits; also 0#, D2
//   {0:0.00}    two decimals, halves away from zero; also f2
//   {0:0.##}    up to two decimals
//   {0:g3}      three significant digits
//   {{ and }}   braces
std::string FormatArgs(std::string_view text, std::span<const FormatArg> args);

template <class... A> std::string Format(std::string_view text, const A&... args) {
  return FormatArgs(text, std::array<FormatArg, sizeof...(A)>{FormatArg(args)...});
}
