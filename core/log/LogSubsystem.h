#pragma once

#include "core/app/ISubsystem.h"
#include "engine/log.h"

#include <atomic>
#include <set>
#include <string>

// Reports errors: every one that reaches `engine::LogError`, or that a Guard caught, becomes an analytics point. In
// debug mode it is also shown on the screen and written to the day's log file, and debug lines are written:
//
//   LogSubsystem::Log("{0} vehicles", count);
//
// A file "tarskdebug.txt" in the data folder switches debug mode on, and so does the console command EnableLog.
class LogSubsystem final : public ISubsystem {
public:
  ~LogSubsystem() override;
  void Init() override;

  template <class... A> static void Log(std::string_view text, const A&... args) {
    if (debug_) engine::LogMessage(text, args...);
  }
  static bool Debug() { return debug_; }
  static void SetDebug(bool on) { debug_ = on; }
  void CreateDebugLogFile();  // debug mode from now on, at the next starts too

private:
  void DeleteOldLogs();
  void OnLine(engine::LogLevel level, const std::string& text);

  std::set<std::string> reported_;                           // each is logged once per run
  static inline constinit std::atomic<bool> debug_ = false;  // any thread may log
};
