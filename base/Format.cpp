#include "base/Format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

namespace {

// A number as decimal digits: 0.d₁d₂d₃… × 10^point, without leading or trailing zeros. Zero has no digits.
struct Decimal {
  bool negative = false;
  std::string digits;
  int point = 0;
};

void Trim(Decimal& d) {
  while (!d.digits.empty() && d.digits.back() == '0') d.digits.pop_back();
  if (d.digits.empty()) d.point = 0;
}

// Keeps `count` digits, halves away from zero.
void Round(Decimal& d, int count) {
  if (count >= int(d.digits.size())) return;
  if (count < 0) {
    d.digits.clear();
  } else {
    const bool up = d.digits[std::size_t(count)] >= '5';
    d.digits.resize(std::size_t(count));
    if (up) {
      auto digit = d.digits.rbegin();
      for (; digit != d.digits.rend() && *digit == '9'; ++digit) *digit = '0';
      if (digit != d.digits.rend()) {
        ++*digit;
      } else {
        d.digits.insert(d.digits.begin(), '1');
        ++d.point;
      }
    }
  }
  Trim(d);
}

template <class F> Decimal FromFloat(F value, int precision) {
  char buffer[64];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, std::abs(value), std::chars_format::scientific);
  Decimal d{.negative = std::signbit(value), .digits = {}, .point = 0};
  const std::string_view text(buffer, std::size_t(end - buffer));
  const std::size_t e = text.find('e');
  for (char c : text.substr(0, e))
    if (c != '.') d.digits += c;
  const char* exponent = text.data() + e + 1 + (text[e + 1] == '+');
  std::from_chars(exponent, end, d.point);
  ++d.point;
  Trim(d);
  Round(d, precision);
  return d;
}

template <class I> Decimal FromInt(I value) {
  const std::string text = std::to_string(value);
  const bool negative = text.front() == '-';
  Decimal d{.negative = negative, .digits = text.substr(negative), .point = 0};
  if (d.digits == "0") d.digits.clear();
  d.point = int(d.digits.size());
  Trim(d);
  return d;
}

std::string Sign(const Decimal& d) { return d.negative && !d.digits.empty() ? "-" : ""; }

// At least `whole` digits before the point, at least `least` and at most `most` after it.
std::string Fixed(Decimal d, int whole, int least, int most) {
  Round(d, d.point + most);
  std::string out;
  for (int i = std::min(d.point, 0); i < d.point; ++i)
    if (i >= 0) out += i < int(d.digits.size()) ? d.digits[std::size_t(i)] : '0';
  if (int(out.size()) < whole) out.insert(0, std::size_t(whole) - out.size(), '0');
  std::string decimals;
  for (int i = d.point; i < d.point + most; ++i)
    decimals += i >= 0 && i < int(d.digits.size()) ? d.digits[std::size_t(i)] : '0';
  while (int(decimals.size()) > least && decimals.back() == '0') decimals.pop_back();
  if (!decimals.empty()) out += '.' + decimals;
  return Sign(d) + out;
}

// The shortest text of up to `precision` digits; very large and very small numbers with an exponent.
std::string General(Decimal d, int precision) {
  Round(d, precision);
  if (d.digits.empty()) return "0";
  if (d.point > precision || d.point < -4) {
    const int exponent = d.point - 1;
    std::string out = Sign(d) + d.digits.substr(0, 1);
    if (d.digits.size() > 1) out += '.' + d.digits.substr(1);
    out += exponent < 0 ? "E-" : "E+";
    if (std::abs(exponent) < 10) out += '0';
    return out + std::to_string(std::abs(exponent));
  }
  return Fixed(d, 1, 0, std::max(0, int(d.digits.size()) - d.point));
}

constexpr int kFloatDigits = 7, kDoubleDigits = 15, kIntDigits = 20;

struct Number {
  Decimal value;
  int precision;
  std::optional<std::string> special;  // NaN and infinities
};

std::optional<Number> AsNumber(const FormatArg::Value& value) {
  return std::visit(
      [](auto v) -> std::optional<Number> {
        using T = decltype(v);
        if constexpr (std::floating_point<T>) {
          const int precision = std::same_as<T, float> ? kFloatDigits : kDoubleDigits;
          if (std::isnan(v)) return Number{{}, precision, "NaN"};
          if (std::isinf(v)) return Number{{}, precision, v > 0 ? "Infinity" : "-Infinity"};
          return Number{FromFloat(v, precision), precision, {}};
        } else if constexpr (std::same_as<T, std::int64_t> || std::same_as<T, std::uint64_t>) {
          return Number{FromInt(v), kIntDigits, {}};
        } else {
          return std::nullopt;
        }
      },
      value);
}

bool IsOneOf(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }

// "00", "0#", "0.0#": after the first 0 each place before the point counts as one digit.
std::optional<std::string> Pattern(const Decimal& value, std::string_view form) {
  const std::size_t point = std::min(form.find('.'), form.size());
  const std::string_view whole = form.substr(0, point), decimals = form.substr(std::min(point + 1, form.size()));
  if (form.empty() || !std::ranges::all_of(whole, [](char c) { return IsOneOf(c, "0#"); }) ||
      !std::ranges::all_of(decimals, [](char c) { return IsOneOf(c, "0#"); }))
    return std::nullopt;
  const std::size_t zero = std::min(whole.find('0'), whole.size());
  const std::size_t last = decimals.rfind('0');
  return Fixed(value, int(whole.size() - zero), last == std::string_view::npos ? 0 : int(last) + 1,
               int(decimals.size()));
}

std::optional<std::string> Item(const FormatArg& arg, std::string_view form) {
  const auto& value = arg.Get();
  if (auto* text = std::get_if<std::string_view>(&value)) return std::string(*text);
  if (auto* flag = std::get_if<bool>(&value)) return *flag ? "True" : "False";
  const Number number = *AsNumber(value);
  if (number.special) return *number.special;
  if (form.empty()) return General(number.value, number.precision);
  if (!IsOneOf(form.front(), "fFdDgG")) return Pattern(number.value, form);

  int count = -1;
  const std::string_view digits = form.substr(1);
  if (!digits.empty()) {
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), count);
    if (error != std::errc() || end != digits.data() + digits.size() || count < 0 || count > 99) return std::nullopt;
  }
  switch (form.front() | 0x20) {
    case 'f': return Fixed(number.value, 1, count < 0 ? 2 : count, count < 0 ? 2 : count);
    case 'd': return Fixed(number.value, std::max(count, 1), 0, 0);
    default: return General(number.value, count < 1 ? number.precision : count);
  }
}

}  // namespace

std::string FormatArgs(std::string_view text, std::span<const FormatArg> args) {
  std::string out;
  out.reserve(text.size() + 16);
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c != '{' && c != '}') {
      out += c;
    } else if (i + 1 < text.size() && text[i + 1] == c) {
      out += c;
      ++i;
    } else {
      const std::size_t close = text.find('}', i);
      if (c == '}' || close == std::string_view::npos) return std::string(text);
      std::string_view item = text.substr(i + 1, close - i - 1);
      std::size_t index = 0;
      auto [end, error] = std::from_chars(item.data(), item.data() + item.size(), index);
      if (error != std::errc() || index >= args.size()) return std::string(text);
      item.remove_prefix(std::size_t(end - item.data()));
      if (!item.empty() && item.front() != ':') return std::string(text);
      auto filled = Item(args[index], item.empty() ? item : item.substr(1));
      if (!filled) return std::string(text);
      out += *filled;
      i = close;
    }
  }
  return out;
}
