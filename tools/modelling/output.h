#pragma once

#include "engine/fields.h"

#include <filesystem>
#include <mutex>
#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <vector>

// Writes asset files below a folder, with the paths under which the game loads them.
namespace modelling {

using Json = nlohmann::ordered_json;

class Output {
public:
  explicit Output(std::filesystem::path folder) : folder_(std::move(folder)) {}
  ~Output();
  // Files of older runs are only deleted at the end, so that a running game finds all its files.
  void Clear(const std::string& folder) const { cleared_.push_back(folder); }
  void Text(const std::string& file, std::string_view text) const;
  void Bytes(const std::string& file, std::span<const std::uint8_t> bytes) const;
  void Data(const std::string& file, const Json& json) const;
  void Mesh(const std::string& path, const engine::Mesh& mesh) const;
  void Picture(const std::string& path, const engine::Texture& picture) const;

private:
  std::filesystem::path folder_;
  mutable std::vector<std::string> cleared_;
  mutable std::mutex writing_;
  mutable std::set<std::filesystem::path> written_;
};

Json Numbers(engine::Vec3 v);

// Converts a record to the JSON of its file, using its `Describe`.
template <class T> Json ToJson(const T& value) {
  if constexpr (engine::Described<T>) {
    Json json;
    auto member = [&](const char* name, auto T::* field) { json[name] = ToJson(value.*field); };
    T::Describe(member);
    return json;
  } else if constexpr (engine::detail::kIsVector<T>) {
    Json json = Json::array();
    for (const auto& item : value) json.push_back(ToJson(item));
    return json;
  } else {
    return value;
  }
}

}  // namespace modelling
