/*
 * Holds settings in a map and writes them as one JSON object. Set and Remove change the map and
 * note the key; Save reads the file again and lays only the noted keys over it, so values that
 * another process wrote meanwhile survive.
 */
#include "engine/prefs.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/platform.h"

#include <nlohmann/json.hpp>

namespace engine {

using nlohmann::json;

// Read needs file_, which is therefore declared before values_.
Prefs::Prefs() : file_((Module<Folders>().Settings() / "settings.json").string()), values_(Read()) {}

// A file that can't be parsed is kept under another name, since it may only lack a comma.
Prefs::Values Prefs::Read() {
  Values values;
  if (!GameUtil::FileExsit(file_)) return values;
  const auto bytes = GameUtil::GetByteFromFile(file_);
  // A syntax error yields a discarded value instead of an exception; like null, it isn't an
  // object.
  const json stored = bytes ? json::parse(*bytes, nullptr, false) : json();
  if (!stored.is_object()) {
    const std::string kept = file_ + ".damaged";
    std::error_code error;
    std::filesystem::rename(file_, kept, error);
    LogError("{0} is damaged; all settings restart, and the old ones stay in {1}", file_, error ? file_ : kept);
    return values;
  }
  // Other types, such as booleans and arrays, are skipped. Integers count as numbers too, so they
  // are tested first.
  for (const auto& [key, value] : stored.items()) {
    if (value.is_string())
      values[key] = value.get<std::string>();
    else if (value.is_number_integer())
      values[key] = value.get<int>();
    else if (value.is_number())
      values[key] = value.get<float>();
  }
  return values;
}

Prefs::~Prefs() { Save(); }

const Prefs::Value* Prefs::Find(std::string_view key) const {
  const auto found = values_.find(key);
  return found == values_.end() ? nullptr : &found->second;
}

void Prefs::Set(std::string_view key, Value value) {
  const auto found = values_.find(key);
  if (found == values_.end())
    values_.emplace(key, std::move(value));
  else if (found->second == value)
    return;
  else
    found->second = std::move(value);
  changed_.emplace(key);
}

void Prefs::Remove(std::string_view key) {
  const auto found = values_.find(key);
  if (found == values_.end()) return;
  values_.erase(found);
  // A noted key without a value tells Save to delete it from the file.
  changed_.emplace(key);
}

void Prefs::Clear() {
  values_.clear();
  changed_.clear();
  // Makes Save skip the merge, which would bring the old values back.
  cleared_ = true;
}

void Prefs::Save() {
  if (changed_.empty() && !cleared_) return;
  if (!cleared_) {
    Values saved = Read();
    for (const std::string& key : changed_) {
      saved.erase(key);
      if (const Value* value = Find(key)) saved.emplace(key, *value);
    }
    values_ = std::move(saved);
  }
  json stored = json::object();
  for (const auto& [key, value] : values_) std::visit([&](const auto& v) { stored[key] = v; }, value);
  // Invalid UTF-8 is replaced, since dump would throw. After a failed write the notes stay for the
  // next Save.
  if (!GameUtil::SaveStringToFile(file_, stored.dump(2, ' ', false, json::error_handler_t::replace) + "\n"))
    return LogError("can't write {0}", file_);
  changed_.clear();
  cleared_ = false;
}

}  // namespace engine
