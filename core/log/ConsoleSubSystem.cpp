/*
 * Runs text commands that arrive on a descriptor or are passed to Run. Init registers the built-in
 * ones; Update reads what is there without waiting, cuts it into lines and gives each to Run,
 * which splits off the name and calls the command with the rest. Bytes without a line end stay in
 * arrived_ until more comes.
 */
#include "core/log/ConsoleSubSystem.h"

#include "base/Guard.h"
#include "core/log/LogSubsystem.h"
#include "core/setting/GameQuality.h"
#include "core/setting/GameSetting.h"
#include "core/setting/Setting.h"

#include <poll.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>

void ConsoleSubSystem::Init() {
  RegisterCommand("Cmds", "lists the commands", [this](const std::string&) { engine::LogMessage("{0}", Help()); });
  RegisterCommand("Settings", "lists the stored settings",
                  [](const std::string&) { engine::LogMessage("{0}", DescribeSettings()); });
  RegisterCommand("Quit", "ends the game", [](const std::string&) { engine::Engine::Current().quit = true; });
  RegisterCommand("ClearCache", "清除全部缓存", [](const std::string&) { GamePrefs::ClearPrefs(); });
  RegisterCommand("CloseRealTimeVoice", "关闭实时语音",
                  [](const std::string&) { GameSetting::SetEnabledRealTimeVoice(false); });
  RegisterCommand("OpenRealTimeVoice", "开启实时语音",
                  [](const std::string&) { GameSetting::SetEnabledRealTimeVoice(true); });
  RegisterCommand("EnableLog", "Enable Log/Warning/Error", [](const std::string&) { LogSubsystem::SetDebug(true); });

  // Switches the most expensive effects off and on while the game runs.
  RegisterCommand("ShowGrass", "1 or 0", [](const std::string& on) { GameSetting::ShowTerrainGrass(on != "0"); });
  // Only an exact 0 switches off; without an argument the effect goes on.
  RegisterCommand("PostProcess", "1 or 0",
                  [](const std::string& on) { GameSetting::SetEnableBattlePostProcess(on != "0"); });
}

ConsoleSubSystem::~ConsoleSubSystem() { StopListening(); }

ConsoleSubSystem::Entry* ConsoleSubSystem::Find(std::string_view name) {
  const auto found = std::ranges::find_if(commands_, [name](const Entry& command) {
    // The sizes are compared first because strncasecmp looks at no more than that many characters,
    // and a string_view needn't end in a zero byte.
    return command.name.size() == name.size() && strncasecmp(command.name.data(), name.data(), name.size()) == 0;
  });
  return found == commands_.end() ? nullptr : &*found;
}

void ConsoleSubSystem::RegisterCommand(std::string name, std::string help, Command run) {
  // The first holder of a name keeps it, whatever the case: quit can't replace Quit.
  if (!Find(name)) commands_.push_back({std::move(name), std::move(help), std::move(run)});
}

bool ConsoleSubSystem::Run(std::string_view line) {
  constexpr std::string_view kSpace = " \t\r";
  // For a blank line the search yields npos, and removing more than the size is undefined, hence
  // the min. In the next line npos + 1 wraps to 0 and leaves the line empty.
  line.remove_prefix(std::min(line.find_first_not_of(kSpace), line.size()));
  line = line.substr(0, line.find_last_not_of(kSpace) + 1);
  if (line.empty() || line.front() == '#') return true;
  const std::string_view name = line.substr(0, line.find_first_of(kSpace));
  Entry* command = Find(name);
  if (!command) {
    engine::LogWarning("there is no command {0}; Cmds lists them", name);
    return false;
  }
  std::string_view arguments = line.substr(name.size());
  arguments.remove_prefix(std::min(arguments.find_first_not_of(kSpace), arguments.size()));
  // The function is copied, so it outlives a change that the command makes to commands_.
  Guard(command->name, [run = command->run, &arguments] { run(std::string(arguments)); });
  return true;
}

std::string ConsoleSubSystem::Help() const {
  std::string all;
  for (const Entry& command : commands_) all += (all.empty() ? "" : "\n") + command.name + " : " + command.help;
  return all;
}

void ConsoleSubSystem::Listen(int file) {
  StopListening();
  file_ = file;
}

void ConsoleSubSystem::StopListening() {
  // The standard streams, 0 to 2, stay open for the rest of the process; a higher descriptor
  // belongs to the console and is closed here.
  if (file_ > STDERR_FILENO) close(file_);
  file_ = -1;
}

void ConsoleSubSystem::Update() {
  pollfd waiting{.fd = file_, .events = POLLIN, .revents = 0};
  // A timeout of 0 keeps the frame from waiting, and 16 reads of 4096 bytes limit it to 65536
  // bytes. file_ is tested too because waiting still holds the old number after StopListening.
  for (int i = 0; i < 16 && file_ >= 0 && poll(&waiting, 1, 0) > 0; ++i) {
    char buffer[4096];
    const ssize_t size = read(file_, buffer, sizeof buffer);
    if (size > 0) {
      arrived_.append(buffer, std::size_t(size));
    } else {
      StopListening();
      arrived_ += '\n';  // the last line may lack its end
    }
  }
  for (std::size_t end; (end = arrived_.find('\n')) != arrived_.npos;) {
    const std::string line = arrived_.substr(0, end);
    // Taken out before it runs. If Cmds, a line end and Qu have arrived, Cmds runs and Qu waits
    // for its rest.
    arrived_.erase(0, end + 1);
    Run(line);
  }
}
