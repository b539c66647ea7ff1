#pragma once

#include "tables/row_class.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <ranges>
#include <span>
#include <vector>

class MetaDataColletion;
class RowFile;
using RowPointer = std::unique_ptr<const MetaDataBase>;

// The rows of one table, seen as their class: `for (const StdTeamMode& mode : GetMetaDataMap<StdTeamMode>())`.
template <class T> struct RowAs {
  const T& operator()(const RowPointer& row) const { return static_cast<const T&>(*row); }
};
template <class T> using RowRange = std::ranges::transform_view<std::span<const RowPointer>, RowAs<T>>;

// All tables of one installed folder. The indexes are loaded at once, a row on first use. One thread only.
class TableSet {
public:
  explicit TableSet(const std::filesystem::path& folder);  // throws std::runtime_error when a file is damaged
  ~TableSet();
  TableSet(const TableSet&) = delete;
  TableSet& operator=(const TableSet&) = delete;

  const MetaDataBase* GetMetaData(const RowClass& table, std::int64_t id);
  std::span<const RowPointer> GetMetaDataMap(const RowClass& table);

  template <class T> const T* GetMetaData(std::int64_t id) { return static_cast<const T*>(GetMetaData(T::kClass, id)); }
  template <class T> RowRange<T> GetMetaDataMap() { return RowRange<T>(GetMetaDataMap(T::kClass), RowAs<T>()); }

  // The game's own set, null before the first load. A replaced one stays in memory: its rows are valid until exit.
  static TableSet* Game() { return game_; }
  static void Publish(std::unique_ptr<TableSet> tables);

private:
  std::vector<std::unique_ptr<MetaDataColletion>> tables_;  // by RowClass::number; null: not in the manifest
  std::unique_ptr<const RowFile> rowFile_;
  static inline constinit TableSet* game_ = nullptr;
};

// A row of the game's tables, or null when there is none. Ids are often composed (vehicle × 100 + slot): compute them
// in 64 bits. The row is valid until exit. Main thread only.
template <class T> [[nodiscard]] const T* GetMetaData(std::int64_t id) {
  TableSet* tables = TableSet::Game();
  return tables ? tables->GetMetaData<T>(id) : nullptr;
}

// All rows of a table: first those that were already used, then the others in file order. If the order matters, sort by
// the key.
template <class T> [[nodiscard]] RowRange<T> GetMetaDataMap() {
  TableSet* tables = TableSet::Game();
  return tables ? tables->GetMetaDataMap<T>() : RowRange<T>();
}
