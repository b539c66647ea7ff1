#pragma once

#include <nlohmann/json_fwd.hpp>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Named texts for a web service, in the order in which they were added.
class SDKParamters {
public:
  SDKParamters() = default;
  SDKParamters(std::initializer_list<std::pair<std::string, std::string>> values) : values_(values) {}

  void AddParamter(std::string name, std::string value);  // the first of a name stays
  std::string operator[](std::string_view name) const;    // empty when there is none

  // A value that is the text of a JSON object goes in as that object, any other as text.
  nlohmann::ordered_json ToJson() const;

private:
  std::vector<std::pair<std::string, std::string>> values_;
};
