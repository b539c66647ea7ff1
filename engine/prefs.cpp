#include "engine/prefs.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "engine/log.h"
#include "engine/platform.h"

#include <nlohmann/json.hpp>

namespace engine {

using nlohmann::json;

Prefs::Prefs() : file_((Module<Folders>().Settings() / "settings.json").string()) {
  if (!GameUtil::FileExsit(file_)) return;
  const json stored = json::parse(GameUtil::GetStringFromFile(file_), nullptr, false);
  if (!stored.is_object()) {
    LogError("{0} is damaged; all settings start anew", file_);
    return;
  }
  for (const auto& [key, value] : stored.items()) {
    if (value.is_string()) values_[key] = value.get<std::string>();
    else if (value.is_number_integer()) values_[key] = value.get<int>();
    else if (value.is_number()) values_[key] = value.get<float>();
  }
}

Prefs::~Prefs() { Save(); }

const Prefs::Value* Prefs::Find(std::string_view key) const {
  const auto found = values_.find(key);
  return found == values_.end() ? nullptr : &found->second;
}

void Prefs::Set(std::string_view key, Value value) {
  const auto found = values_.find(key);
  if (found == values_.end()) values_.emplace(key, std::move(value));
  else if (found->second == value) return;
  else found->second = std::move(value);
  changed_ = true;
}

void Prefs::Remove(std::string_view key) {
  const auto found = values_.find(key);
  if (found == values_.end()) return;
  values_.erase(found);
  changed_ = true;
}

void Prefs::Clear() {
  values_.clear();
  changed_ = true;
}

void Prefs::Save() {
  if (!changed_) return;
  json stored = json::object();
  for (const auto& [key, value] : values_) std::visit([&](const auto& v) { stored[key] = v; }, value);
  changed_ = !GameUtil::SaveStringToFile(file_, stored.dump(2, ' ', false, json::error_handler_t::replace) + "\n");
  if (changed_) LogError("can't write {0}", file_);
}

}  // namespace engine
