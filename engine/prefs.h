#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <variant>

namespace engine {

// What the program remembers between runs, by key: Module<Prefs>(). One JSON file in the settings folder, which is read
// at the first use and written by `Save` and at the end.
class Prefs {
public:
  using Value = std::variant<std::string, int, float>;

  Prefs();
  ~Prefs();

  // The default, when there is none or one of another type.
  template <class T> T Get(std::string_view key, T fallback) const {
    const auto found = values_.find(key);
    const T* value = found == values_.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : fallback;
  }
  const Value* Find(std::string_view key) const;  // null when there is none
  bool Has(std::string_view key) const { return values_.contains(key); }
  void Set(std::string_view key, Value value);
  void Remove(std::string_view key);
  void Clear();
  void Save();

private:
  using Values = std::map<std::string, Value, std::less<>>;
  Values Read();

  std::string file_;
  Values values_;
  std::set<std::string, std::less<>> changed_;  // since the last save; other windows of the game save the rest
  bool cleared_ = false;
};

}  // namespace engine
