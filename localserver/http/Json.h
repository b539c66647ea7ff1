#pragma once

#include "localserver/http/Http.h"

#include <nlohmann/json.hpp>

#include <string_view>

// For those who answer the launcher's requests.
namespace localserver {

using Json = nlohmann::ordered_json;

inline HttpAnswer JsonAnswer(const Json& answer) {
  return {.body = answer.dump(-1, ' ', false, Json::error_handler_t::replace)};
}

// Whoever nests ever more only wants to use up the stack.
inline bool IsDeep(std::string_view text) {
  constexpr int kDeepest = 50;
  int depth = 0;
  bool quoted = false;
  for (std::size_t i = 0; i < text.size() && depth <= kDeepest; ++i) {
    if (text[i] == '"')
      quoted = !quoted;
    else if (quoted)
      i += text[i] == '\\';
    else if (text[i] == '[' || text[i] == '{')
      ++depth;
    else if (text[i] == ']' || text[i] == '}')
      --depth;
  }
  return depth > kDeepest;
}

// An object, empty for any other text.
inline Json ReadJson(std::string_view text) {
  if (IsDeep(text)) return Json::object();
  Json json = Json::parse(text, nullptr, false);
  return json.is_object() ? json : Json::object();
}

// A member as text, whether it was sent as text or as number; empty when there is none.
inline std::string TextOf(const Json& json, std::string_view name) {
  if (!json.is_object() || !json.contains(name)) return {};
  const Json& value = json[name];
  return value.is_string() ? value.get<std::string>() : value.is_null() ? std::string() : value.dump();
}

}  // namespace localserver
