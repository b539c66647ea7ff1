#include "localserver/Store.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Guard.h"

#include <stdexcept>

namespace localserver {
namespace {

constexpr const char *kState = "state.db", *kCopy = "copy.db", *kNewCopy = "copy.new";
constexpr auto kCopyAge = std::chrono::hours(24);

}  // namespace

Store::Store(std::filesystem::path folder) : folder_(std::move(folder)) {
  if (folder_.empty()) {
    db_.emplace();
    return;
  }
  std::filesystem::create_directories(folder_);
  try {
    Open();
  } catch (const DamagedDatabase& damage) {
    ReportException("localserver::Store", damage.what());
    db_.reset();
    const std::string aside = Format("damaged-{0}.db", Clock::UnixTime());
    for (const char* part : {"", "-wal", "-shm"}) {
      std::error_code none;
      std::filesystem::rename(File(kState).string() + part, File(aside.c_str()).string() + part, none);
    }
    const bool copied = std::filesystem::exists(File(kCopy)) && std::filesystem::copy_file(File(kCopy), File(kState));
    trouble = copied ? "The server's data was damaged. It goes on with those of the last copy."
                     : "The server's data was damaged and there was no copy. All players begin anew.";
    Open();
  }
}

void Store::Open() {
  const bool old = std::filesystem::exists(File(kState));
  db_.emplace(File(kState));
  db_->Execute("PRAGMA wal_autocheckpoint = 0");  // it takes too long for a battle: Tidy does it
  if (old) db_->beforeChange = [this] { Copy(); };
}

void Store::Copy() {
  std::filesystem::remove(File(kNewCopy));
  db_->Run("VACUUM INTO ?", File(kNewCopy).string());
  std::filesystem::rename(File(kNewCopy), File(kCopy));
}

void Store::Tidy() {
  if (folder_.empty()) return;
  db_->Execute("PRAGMA wal_checkpoint(PASSIVE)");
  std::error_code none;
  const auto copied = std::filesystem::last_write_time(File(kCopy), none);
  if (none || std::filesystem::file_time_type::clock::now() - copied > kCopyAge) Copy();
}

}  // namespace localserver
