#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace engine {

// Where the program writes: Module<Folders>(). By default these are in a new temporary folder, which is deleted on
// exit, so that tests and tools leave no traces.
class Folders {
public:
  ~Folders();
  void UsePlayersOwn();  // of the desktop's user
  void UseBelow(const std::filesystem::path& folder);

  const std::filesystem::path& Persistent();  // downloads, installed tables, logs. Ours alone: updates may empty it
  const std::filesystem::path& Temporary();   // may be gone at the next start
  const std::filesystem::path& Settings();    // nothing but the player empties it

private:
  void Need();
  const std::filesystem::path& Scratch();
  std::filesystem::path persistent_, temporary_, settings_, scratch_;
};

// Free bytes on the disk of a folder; empty if unknown.
std::optional<std::uint64_t> FreeSpace(const std::filesystem::path& folder);
std::uint64_t MemoryMegabytes();
std::string DeviceModel();  // as its maker calls it; may be empty

std::string UserLocale();

// Services of the desktop, and its state: Module<Desktop>(). A window fills it; without one, nothing happens.
struct Desktop {
  std::function<void(const std::string& text)> copyText = [](const std::string&) {};
  std::function<bool(const std::string& address)> openAddress = [](const std::string&) { return false; };
  std::function<void(bool full)> fullScreen = [](bool) {};
  // What players call a key that counts by its position; empty: by the letter of its code.
  std::function<std::string(int code)> keyName = [](int) { return std::string(); };
  int refreshRate = -1;               // pictures a second that the display can show; -1: unknown
  std::string graphicsDevice;         // as its driver calls it
  std::string openGl;                 // the driver's version of it; empty without a window
  std::string locale = UserLocale();  // "zh_CN.UTF-8": the language and country of the player's other programs
};

}  // namespace engine
