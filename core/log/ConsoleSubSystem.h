#pragma once

#include "base/Callback.h"
#include "core/app/ISubsystem.h"

#include <string>
#include <string_view>
#include <vector>

// The debug console: commands by name, in any letter case, from a file, a pipe or standard input.
//
//   console->RegisterCommand("HideUI", "hides all screens", [](const std::string&) { … });
class ConsoleSubSystem final : public ISubsystem {
public:
  using Command = Callback<void(const std::string& arguments)>;

  ~ConsoleSubSystem() override;
  void Init() override;
  void Update() override;  // runs the lines that have arrived

  // The first of a name stays.
  void RegisterCommand(std::string name, std::string help, Command run);
  // False, and a line in the log, if there is no such command.
  bool Run(std::string_view line);

  // Reads commands from an open file from now on, and closes it at its end.
  void Listen(int file);
  std::string Help() const;  // all commands, one a line

private:
  struct Entry {
    std::string name, help;
    Command run;
  };
  Entry* Find(std::string_view name);
  void StopListening();

  std::vector<Entry> commands_;
  int file_ = -1;
  std::string arrived_;
};
