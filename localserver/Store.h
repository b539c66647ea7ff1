#pragma once

#include "localserver/Database.h"

#include <cstdint>
#include <filesystem>
#include <future>
#include <optional>
#include <string>

namespace localserver {

// The folder that keeps the server's state: the database, and two copies of it from different days. A damaged database
// is set aside, and the last copy takes its place; so it does when the database is gone or empty.
class Store {
public:
  explicit Store(std::filesystem::path folder);  // empty: in memory
  Database& Db() { return *db_; }

  std::string trouble;  // what players should know: that something was lost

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
