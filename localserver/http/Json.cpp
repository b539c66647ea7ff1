#include "localserver/http/Json.h"

#include <algorithm>

namespace localserver {

namespace {

// Nesting could overflow the stack. Many members take very long, since an object compares each with all earlier ones.
bool IsTooComplex(std::string_view text) {
  constexpr int kDeepest = 50, kMostMembers = 2000;
  int depth = 0, members = 0;
  bool quoted = false;
  for (std::size_t i = 0; i < text.size() && depth <= kDeepest && members <= kMostMembers; ++i) {
    if (text[i] == '"')
      quoted = !quoted;
    else if (quoted)
      i += text[i] == '\\';
    else if (text[i] == '[' || text[i] == '{')
      ++depth;
    else if (text[i] == ']' || text[i] == '}')
      --depth;
    else if (text[i] == ':' || text[i] == ',')
      ++members;
  }
  return depth > kDeepest || members > kMostMembers;
}

}  // namespace

HttpAnswer JsonAnswer(const Json& answer) {
  return {.body = answer.dump(-1, ' ', false, Json::error_handler_t::replace)};
}

Json ReadJson(std::string_view text) {
  if (IsTooComplex(text)) return Json::object();
  // The library describes each line break and tab of a text with an error, which takes very long.
  std::string line(text);
  std::ranges::replace_if(line, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
  Json json = Json::parse(line, nullptr, false);
  return json.is_object() ? json : Json::object();
}

std::string TextOf(const Json& json, std::string_view name) {
  if (!json.is_object() || !json.contains(name)) return {};
  const Json& value = json[name];
  return value.is_string() ? value.get<std::string>() : value.is_null() ? std::string() : value.dump();
}

}  // namespace localserver
