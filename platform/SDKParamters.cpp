/*
 * Keeps named texts as a list of pairs and searches it from the front, which preserves the order
 * of adding. ToJson builds one object in that same order.
 */
#include "platform/SDKParamters.h"

#include <nlohmann/json.hpp>

#include <algorithm>

void SDKParamters::AddParamter(std::string name, std::string value) {
  if (std::ranges::find(values_, name, [](const auto& pair) { return pair.first; }) == values_.end())
    values_.emplace_back(std::move(name), std::move(value));
}

std::string SDKParamters::operator[](std::string_view name) const {
  const auto found = std::ranges::find(values_, name, [](const auto& pair) { return pair.first; });
  return found == values_.end() ? std::string() : found->second;
}

namespace {

// Some platforms write an object as "{'id': 1}", with the quotation marks around it.
std::string Unquoted(std::string text) {
  if (!text.starts_with("\"{") || !text.ends_with("}\"")) return text;
  // Objects inside lose their quotation marks too. Each round removes one mark, so both loops end:
  // "{'id': 1}" becomes {"id": 1}.
  for (std::size_t at; (at = text.find("\"{")) != text.npos;) text.erase(at, 1);
  for (std::size_t at; (at = text.find("}\"")) != text.npos;) text.erase(at + 1, 1);
  std::ranges::replace(text, '\'', '"');
  return text;
}

}  // namespace

nlohmann::ordered_json SDKParamters::ToJson() const {
  auto json = nlohmann::ordered_json::object();
  for (const auto& [name, value] : values_) {
    json[name] = value;
    const std::string text = Unquoted(value);
    if (!text.starts_with('{')) continue;
    // Without exceptions, parsing bad text gives a discarded value, which is no object, so the
    // plain text set above stays.
    if (auto object = nlohmann::ordered_json::parse(text, nullptr, false); object.is_object())
      json[name] = std::move(object);
  }
  return json;
}
