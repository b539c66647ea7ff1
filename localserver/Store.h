#pragma once

#include "localserver/Database.h"

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <future>
#include <optional>
#include <string>

namespace localserver {

// The folder with the server's state: the database, two copies of it from different days, and one from before the last
// update that changed its tables, which older servers still accept. A damaged database is set aside and replaced by the
// last copy, and so is a missing or empty one.
class Store {
public:
  explicit Store(std::filesystem::path folder);  // empty: in memory
  Database& Db() { return *db_; }

  std::string trouble;  // what players read when data was lost, in words that data/texts translates

  // Call it a few times an hour. Makes a copy once a day, and moves the write-ahead log into the database. While
  // players are here (`busy`), another thread does so.
  void Tidy(bool busy = false);
  void CopyAtEnd();  // when the server stops: after an evening, its operator may save the copy
  // Call it every second, outside of transactions: players who write a lot could fill the disk with the log in a
  // minute. Returns true while a long log is being written back: call it again soon.
  bool ShortenLog();

private:
  void Open();
  void Recover(const char* damage);
  void MakeNewCopy(Database& db) const;  // under a name of its own, until it is complete
  // `keepsOlder`: replaces only the last copy, so that both aren't of the same day.
  void Copy(Database& db, bool keepsOlder = false) const;
  std::chrono::file_clock::duration AgeOfCopy() const;
  // On another thread, one at a time.
  void WriteBack(bool andCopy = false);
  bool WritesBack() const;
  std::filesystem::path File(const char* name) const { return folder_ / name; }

  const std::filesystem::path folder_;
  std::optional<Database> db_;
  std::future<void> writesBack_;
  bool mostIsWritten_ = false;  // of a long log, by that thread
};

}  // namespace localserver
