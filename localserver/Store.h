#pragma once

#include "localserver/Database.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

namespace localserver {

// The folder that keeps the server's state: the database, and a copy of it from time to time. A damaged database is set
// aside, and the last copy takes its place.
class Store {
public:
  explicit Store(std::filesystem::path folder);  // empty: in memory
  Database& Db() { return *db_; }

  std::string trouble;  // what players should know: that something was lost

  // Whenever little happens, some times an hour at least: a copy once a day, and the log of changes goes into the database.
  void Tidy();

private:
  void Open();
  void Copy();
  std::filesystem::path File(const char* name) const { return folder_ / name; }

  const std::filesystem::path folder_;
  std::optional<Database> db_;
};

}  // namespace localserver
