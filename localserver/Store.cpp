#include "localserver/Store.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"
#include "localserver/RunningServer.h"

#include <algorithm>

namespace localserver {
namespace {

constexpr const char *kState = "state.db", *kLog = "state.db-wal", *kCopy = "copy.db", *kOlderCopy = "copy.older.db",
                     *kBeforeUpdate = "copy.before-update.db", *kNewCopy = "copy.new";
constexpr const char* kCopies[] = {kCopy, kOlderCopy, kBeforeUpdate};  // the best one for a damaged database first
constexpr const char* kSpareCopies[] = {kBeforeUpdate, kOlderCopy};    // deleted for more space, in this order
constexpr auto kCopyAge = std::chrono::hours(24);

std::uintmax_t SizeOf(const std::filesystem::path& file) {  // 0: there is none
  std::error_code none;
  const std::uintmax_t bytes = std::filesystem::file_size(file, none);
  return none ? 0 : bytes;
}

// On a full disk nothing can be stored. What players win now counts more than the other copies.
void FreeSpaceIn(const std::filesystem::path& folder) {
  std::error_code none;
  for (const char* copy : kSpareCopies)
    if (IsFull(folder) && SizeOf(folder / kCopy) > 0 && std::filesystem::remove(folder / copy, none))
      ReportException("localserver::Store", Format("the disk is full: {0} was deleted", (folder / copy).string()));
}

}  // namespace

Store::Store(std::filesystem::path folder) : folder_(std::move(folder)) {
  if (folder_.empty()) {
    db_.emplace();
    return;
  }
  std::filesystem::create_directories(folder_);
  try {
    std::error_code none;
    const bool empty = !std::filesystem::exists(File(kState)) || std::filesystem::file_size(File(kState), none) == 0;
    if (empty && std::ranges::any_of(kCopies, [this](const char* copy) { return std::filesystem::exists(File(copy)); }))
      throw DamagedDatabase(Format("there is no {0}, but a copy of it", kState));
    Open();
  } catch (const DamagedDatabase& damage) {
    Recover(damage.what());
  }
}

// Tries the backup copies, the newest first. If none is usable, the server starts with an empty database.
void Store::Recover(const char* damage) {
  ReportException("localserver::Store", damage);
  db_.reset();
  const std::string aside = Format("damaged-{0}", Clock::UnixTime());
  int number = 0;
  const auto setAside = [&] {
    for (const char* part : {"", "-wal", "-shm"}) {
      std::error_code none;
      std::filesystem::rename(File(kState).string() + part,
                              File(Format("{0}-{1}.db", aside, number).c_str()).string() + part, none);
    }
    ++number;
  };
  setAside();
  for (const char* copy : kCopies) {
    if (SizeOf(File(copy)) == 0) continue;
    try {
      // Renamed once it is complete: the disk may be full.
      std::filesystem::copy_file(File(copy), File(kNewCopy), std::filesystem::copy_options::overwrite_existing);
      std::filesystem::rename(File(kNewCopy), File(kState));
      Open();
      const std::string old = aside + "-0.db";
      ReportException("localserver::Store", Format("continues with {0}", copy));
      if (std::filesystem::exists(File(old.c_str())))
        ReportException("localserver::Store", Format("the damaged database is kept as {0}", old));
      trouble = "The server continues with an older copy of its data. What has happened since then is lost.";
      return;
    } catch (const DamagedDatabase& also) {
      ReportException("localserver::Store", also.what());
      db_.reset();
      setAside();
    }
  }
  trouble = "The server’s data was damaged, and there was no copy. All players start again from the beginning.";
  Open();
}

void Store::Open() {
  const bool old = std::filesystem::exists(File(kState));
  db_.emplace(File(kState));
  db_->Execute("PRAGMA wal_autocheckpoint = 0");  // a checkpoint takes too long during a battle: Tidy runs them
  if (!old) return;
  db_->beforeChange = [this] {
    MakeNewCopy(*db_);
    std::filesystem::rename(File(kNewCopy), File(kBeforeUpdate));
  };
}

// A copy that doesn't fit must not take the last space: players couldn't store anything any more.
void Store::MakeNewCopy(Database& db) const {
  constexpr std::uintmax_t kSpare = 10 << 20;  // bytes
  const std::uintmax_t needed = SizeOf(File(kState)) + SizeOf(File(kLog)) + kSpare;
  std::error_code none;
  const auto fits = [&](std::uintmax_t more = 0) {
    const std::uintmax_t free = std::filesystem::space(folder_, none).available;
    return none || free + more >= needed;
  };
  const auto forget = [&] {
    for (const char* part : {"", "-journal"}) std::filesystem::remove(File(kNewCopy).string() + part, none);
  };
  forget();  // a killed server may have left one
  if (fits(SizeOf(File(kBeforeUpdate)) + SizeOf(File(kOlderCopy))) && SizeOf(File(kCopy)) > 0)
    for (const char* copy : kSpareCopies)
      if (!fits()) std::filesystem::remove(File(copy));
  if (!fits())
    throw std::runtime_error(Format("the disk has no space for a copy of the database: {0} MB must be free in {1}",
                                    (needed >> 20) + 1, folder_.string()));
  try {
    db.Run("VACUUM INTO ?", File(kNewCopy).string());
  } catch (...) {
    forget();
    throw;
  }
}

void Store::Copy(Database& db, bool keepsOlder) const {
  MakeNewCopy(db);
  // A crash of the machine may have emptied the copy.
  if (SizeOf(File(kCopy)) > 0 && !(keepsOlder && SizeOf(File(kOlderCopy)) > 0))
    std::filesystem::rename(File(kCopy), File(kOlderCopy));
  std::filesystem::rename(File(kNewCopy), File(kCopy));
}

bool Store::WritesBack() const {
  return writesBack_.valid() && writesBack_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void Store::WriteBack(bool andCopy) {
  if (WritesBack()) return;
  if (writesBack_.valid()) writesBack_.get();  // rethrows its exception
  writesBack_ = std::async(std::launch::async, [this, andCopy] {
    Database::WriteBack(File(kState));
    if (!andCopy) return;
    Database own(File(kState));
    Copy(own);
  });
}

// The checkpoint thread leaves what was written meanwhile, and the log only restarts when nothing is left.
bool Store::ShortenLog() {
  constexpr std::uintmax_t kLongest = 32 << 20;  // bytes
  if (folder_.empty()) return false;
  FreeSpaceIn(folder_);
  if (SizeOf(File(kLog)) < kLongest) return false;
  if (WritesBack()) return true;
  if (!std::exchange(mostIsWritten_, false)) {
    WriteBack();
    return mostIsWritten_ = true;
  }
  writesBack_.get();
  db_->Execute("PRAGMA wal_checkpoint(TRUNCATE)");
  return false;
}

std::chrono::file_clock::duration Store::AgeOfCopy() const {
  std::error_code none;
  const auto copied = std::filesystem::last_write_time(File(kCopy), none);
  return none ? std::chrono::file_clock::duration::max() : std::filesystem::file_time_type::clock::now() - copied;
}

void Store::CopyAtEnd() {
  if (folder_.empty()) return;
  if (writesBack_.valid()) writesBack_.get();
  Copy(*db_, AgeOfCopy() < kCopyAge);
}

void Store::Tidy(bool busy) {
  if (folder_.empty()) return;
  const auto age = AgeOfCopy();
  const bool ahead = age < -kCopyAge;  // the clock was ahead when it was made
  if (busy) return WriteBack(ahead || age > kCopyAge);
  if (WritesBack()) return;  // it may be copying
  db_->Execute("PRAGMA wal_checkpoint(PASSIVE)");
  if (ahead || age > kCopyAge) Copy(*db_);
}

}  // namespace localserver
