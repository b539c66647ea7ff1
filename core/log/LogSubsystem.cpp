/*
 * Turns error lines of the engine log into analytics points and, in debug mode, into on-screen
 * messages and a log file for each day. Init clears out old files, reads the debug marker, and
 * only then subscribes to the log. Exceptions caught by a Guard are logged as errors, so they take
 * the same path through OnLine.
 */
#include "core/log/LogSubsystem.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/stage/StageSubsystem.h"
#include "engine/platform.h"

namespace fs = std::filesystem;

namespace {

fs::path DataFolder() { return engine::Module<engine::Folders>().Persistent(); }
fs::path DebugMarker() { return DataFolder() / "tarskdebug.txt"; }

// The end of the file names of a day's logs.
std::string DayLog(std::int64_t unixTime) {
  const std::tm date = Clock::LocalDate(unixTime);
  // Numbers aren't padded: 7 March 2024 gives "_2024_3_7.log".
  return Format("_{0}_{1}_{2}.log", date.tm_year + 1900, date.tm_mon + 1, date.tm_mday);
}

std::string Yesterday() {
  std::tm date = Clock::LocalDate();
  // On the first of a month this makes day 0, which mktime turns into the last day of the month
  // before.
  date.tm_mday -= 1;
  date.tm_hour = 12;  // not midnight, since days differ in length
  return DayLog(std::mktime(&date));
}

// Indexed by the number of the stage type, so the order must match that enum and a new stage needs
// a name here.
constexpr std::string_view kStageNames[] = {"StageType_None",        "StageType_Login", "StageType_Depot",
                                            "StageType_Arena",       "StageType_Guide", "StageType_RunMap",
                                            "StageType_ReplaceDepot"};

}  // namespace

void LogSubsystem::Init() {
  DeleteOldLogs();
  debug_ = GameUtil::FileExsit(DebugMarker());
  // Comes after `debug_` is set, because Log writes nothing while it is false.
  Log("Debug mode is on. Without the file {0} it is off.", DebugMarker().string());
  engine::onLog += {this, &LogSubsystem::OnLine};
  SetExceptionReport(
      [](std::string_view context, std::string_view what) { engine::LogError("{0}: {1}", context, what); });
}

LogSubsystem::~LogSubsystem() { SetExceptionReport(nullptr); }

void LogSubsystem::CreateDebugLogFile() {
  // Set before the file is written, so this run is in debug mode even if the marker can't be
  // saved. The toast shows whether it was.
  debug_ = true;
  const bool made = GameUtil::SaveStringToFile(DebugMarker(), "");
  Services::Ins().Toast(Format("CreateDebugLogFile:{0}", made));
}

// Only the game uses this folder, so all logs in it are its own.
void LogSubsystem::DeleteOldLogs() {
  const std::string today = DayLog(Clock::UnixTime()), yesterday = Yesterday();
  // With an error code, a folder that can't be opened gives an empty loop instead of an exception.
  std::error_code error;
  for (const auto& file : fs::directory_iterator(DataFolder(), error)) {
    const std::string name = file.path().filename();
    if (name.ends_with(".log") && !name.ends_with(today) && !name.ends_with(yesterday)) fs::remove(file.path(), error);
  }
}

void LogSubsystem::OnLine(engine::LogLevel level, const std::string& text) {
  if (level != engine::LogLevel::Error) return;
  const auto stage = std::size_t(StageSubsystem::CurStateType());
  // The stage is part of the text that is compared below, so the same error in two stages counts
  // as two messages.
  const std::string report = Format("{0} [{1}]", text, kStageNames[stage]);
  const Services& services = Services::Ins();
  services.PointEvent("异常信息", Format("CodeV:[{0}] DataV:[{1}] -> {2}", GameManager::SVN_VERSION,
                                         services.ResourceVersionNum(), report));
  if (!debug_) return;
  services.ShowException(text);
  constexpr std::size_t kMost = 1000;  // different messages
  // The size is tested first: once 1000 messages are known, nothing more is inserted or written,
  // which bounds both the set and the file's growth in a run.
  if (reported_.size() >= kMost || !reported_.insert(report).second) return;
  GameUtil::SaveStringToFile(DataFolder() / ("Exception" + DayLog(Clock::UnixTime())), report + "\n", true);
}
