#pragma once

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <string>
#include <string_view>

// For answers of web services and platforms, in which numbers come as numbers or as texts.
namespace JsonText {

// An object; empty for any other text.
inline nlohmann::ordered_json Object(std::string_view text) {
  auto json = nlohmann::ordered_json::parse(text, nullptr, false);
  return json.is_object() ? json : nlohmann::ordered_json::object();
}
inline std::string Dump(const nlohmann::ordered_json& json) {
  return json.dump(-1, ' ', false, nlohmann::ordered_json::error_handler_t::replace);
}

// A member's value as text; empty when there is none.
inline std::string Text(const nlohmann::ordered_json& json, std::string_view name) {
  const auto found = json.is_object() ? json.find(name) : json.end();
  if (found == json.end() || found->is_null()) return {};
  return found->is_string() ? found->get<std::string>() : Dump(*found);
}

// Whether a member is true, or a text that says so in any letter case.
inline bool Flag(const nlohmann::ordered_json& json, std::string_view name) {
  constexpr std::string_view kTrue = "true";
  const std::string text = Text(json, name);
  return std::ranges::equal(text, kTrue, {}, [](unsigned char c) { return std::tolower(c); });
}

inline bool Read(std::string_view text, int& value) {
  return std::from_chars(text.data(), text.data() + text.size(), value).ptr == text.data() + text.size() &&
         !text.empty();
}
inline int Number(const nlohmann::ordered_json& json, std::string_view name) {  // 0 when it is none
  int value = 0;
  return Read(Text(json, name), value) ? value : 0;
}

}  // namespace JsonText
