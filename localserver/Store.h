#pragma once

#include "localserver/Database.h"

#include <cstdint>
#include <filesystem>
#include <future>
#include <optional>
#include <string>

namespace localserver {

// The folder with the server's state: the database, and two copies of it from different days. A damaged database is set
// aside and replaced by the last copy, and so is a missing or empty one.
class Store {
public:
  explicit Store(std::filesystem::path folder);  // empty: in memory
  Database& Db() { return *db_; }

  std::string trouble;  // a message for players: data was lost

  // Some times an hour: a copy once a day, and the log of changes goes into the database. While people fight (`busy`)
  // the copy waits as long as it can, and the log is left to another thread.
  void Tidy(bool busy = false);

private:
  void Open();
  void Recover(const char* damage);
  void Copy();
  void WriteBack();
  std::filesystem::path File(const char* name) const { return folder_ / name; }

  const std::filesystem::path folder_;
  std::optional<Database> db_;
  std::future<void> writesBack_;
};

}  // namespace localserver
