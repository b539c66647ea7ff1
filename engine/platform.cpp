/*
 * Chooses and creates the folders that the program writes to, and reads facts about the system.
 * UsePlayersOwn or UseBelow sets the places; if neither was called, the first getter puts all of
 * them into a scratch folder. That folder is made once at most, also replaces a player's folder
 * that can't be written, and is deleted with the object.
 */
#include "engine/platform.h"

#include "base/HomeFolder.h"
#include "engine/log.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace engine {
namespace {

fs::path PlayersFolder(const char* variable, const char* belowHome) {
  const char* chosen = std::getenv(variable);
  // An empty or relative value is treated like an unset one.
  if (chosen && fs::path(chosen).is_absolute()) return fs::path(chosen) / "tarskwar";
  return HomeFolder() / belowHome / "tarskwar";
}

// Removes temporary files of programs that were killed while they saved.
void ForgetDrafts(const fs::path& folder) {
  std::error_code ignored;
  const auto old = fs::file_time_type::clock::now() - std::chrono::hours(1);  // newer ones may still be in use
  // A folder that can't be opened gives an empty loop.
  for (const auto& entry : fs::directory_iterator(folder, ignored))
    if (entry.path().extension() == ".new" && entry.last_write_time(ignored) < old) fs::remove(entry.path(), ignored);
}

}  // namespace

Folders::~Folders() {
  std::error_code ignored;
  if (!scratch_.empty()) fs::remove_all(scratch_, ignored);
}

// Whatever can't be written is replaced by a temporary folder, except the settings: those of earlier runs, such as the
// player's account, can still be read.
void Folders::UsePlayersOwn() {
  persistent_ = PlayersFolder("XDG_DATA_HOME", ".local/share");
  temporary_ = PlayersFolder("XDG_CACHE_HOME", ".cache");
  settings_ = PlayersFolder("XDG_CONFIG_HOME", ".config");
  for (fs::path* const folder : {&persistent_, &temporary_, &settings_}) {
    std::error_code error;
    fs::create_directories(*folder, error);
    // Creating a folder that exists already is no error, even if it is read-only, hence the
    // separate check.
    if (!error && access(folder->c_str(), W_OK) == 0) continue;
    LogWarning("{0} can't be written: what belongs there isn't kept after this run", folder->string());
    if (folder == &settings_) continue;
    *folder = Scratch() / (folder == &persistent_ ? "data" : "cache");
    // Throws on failure, unlike above, as there is nothing left to fall back on.
    fs::create_directories(*folder);
  }
  ForgetDrafts(settings_);
}

void Folders::UseBelow(const fs::path& folder) {
  persistent_ = folder / "data";
  temporary_ = folder / "cache";
  settings_ = folder / "settings";
  for (const fs::path& one : {persistent_, temporary_, settings_}) fs::create_directories(one);
}

const fs::path& Folders::Scratch() {
  if (!scratch_.empty()) return scratch_;
  std::string name = (fs::temp_directory_path() / "tarskwar-XXXXXX").string();
  // mkdtemp replaces the X's in place, so that `name` then holds the real path.
  if (!mkdtemp(name.data())) throw std::runtime_error("can't make a folder like " + name);
  return scratch_ = name;
}

void Folders::Need() {
  // One path stands for all three, since they are set together.
  if (persistent_.empty()) UseBelow(Scratch());
}

const fs::path& Folders::Persistent() { return Need(), persistent_; }
const fs::path& Folders::Temporary() { return Need(), temporary_; }
const fs::path& Folders::Settings() { return Need(), settings_; }

std::string UserLocale() {
  // The first variable that is set and not empty wins, so LC_ALL overrides the others.
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (const char* value = std::getenv(variable); value && *value) return value;
  return {};
}

std::optional<std::uint64_t> FreeSpace(const fs::path& folder) {
  std::error_code error;
  const fs::space_info space = fs::space(folder, error);
  if (error) return std::nullopt;
  return space.available;
}

std::uint64_t MemoryMegabytes() {
  // Widened before multiplying: 4194304 pages of 4096 bytes give 16384.
  return std::uint64_t(sysconf(_SC_PHYS_PAGES)) * std::uint64_t(sysconf(_SC_PAGE_SIZE)) / (1024 * 1024);
}

std::string DeviceModel() {
  std::ifstream file("/sys/class/dmi/id/product_name");
  std::string name;
  // If the file can't be read, the name stays empty.
  std::getline(file, name);
  return name;
}

}  // namespace engine
