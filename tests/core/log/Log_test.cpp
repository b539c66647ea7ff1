/*
 * Covers the log files, the reports of errors and the console's command files. The log tests work
 * in the engine's persistent folder and compare the file names found there. The console test reads
 * its commands through a file descriptor, and they have run after one step.
 */
#include "core/log/ConsoleSubSystem.h"
#include "core/log/LogSubsystem.h"

#include "base/Files.h"
#include "base/Guard.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/setting/GameSetting.h"
#include "engine/platform.h"
#include "tests/core/TestGame.h"

#include <gtest/gtest.h>

#include <fcntl.h>

namespace {

namespace fs = std::filesystem;

// A set makes the comparison independent of the order in which the folder is listed.
std::set<std::string> Names(const fs::path& folder) {
  std::set<std::string> names;
  for (const auto& file : fs::directory_iterator(folder)) names.insert(file.path().filename());
  return names;
}

TEST(LogSubsystem, KeepsTheLogsOfTodayAndYesterday) {
  Clock::Stepped clock(1709294400);  // 1 March 2024, noon
  engine::Engine engine;
  const fs::path folder = engine::Module<engine::Folders>().Persistent();
  // 2024 is a leap year, so yesterday is 29 February. Init removes the older log and other.log,
  // whose name has no date, but leaves a.txt alone.
  for (const char* name :
       {"Exception_2024_3_1.log", "Exception_2024_2_29.log", "Exception_2024_2_28.log", "other.log", "a.txt"})
    GameUtil::SaveStringToFile(folder / name, "x");
  LogSubsystem log;
  log.Init();
  EXPECT_EQ(Names(folder), (std::set<std::string>{"Exception_2024_2_29.log", "Exception_2024_3_1.log", "a.txt"}));
}

TEST(LogSubsystem, ReportsErrorsAndCaughtExceptions) {
  TestGame game({Subsystem<LogSubsystem>("LogSubsystem")});
  std::vector<std::string> reports;
  Services::Ins().PointEvent = [&](std::string_view, const std::string& text) { reports.push_back(text); };
  engine::LogWarning("not this");
  Guard("Step", [] { throw std::runtime_error("broken"); });
  // The warning is not reported. Guard catches the exception and reports it under the name it was
  // given.
  EXPECT_EQ(reports, std::vector<std::string>{"CodeV:[1442970] DataV:[] -> Step: broken [StageType_None]"});
  const fs::path folder = engine::Module<engine::Folders>().Persistent();
  EXPECT_TRUE(Names(folder).empty());

  GameManager::GetSubsystem<LogSubsystem>()->CreateDebugLogFile();
  engine::LogError("again");
  EXPECT_EQ(Names(folder).size(), 2u);
  LogSubsystem next;
  // Switched off by hand, so that the expectation below shows that Init switched it on again.
  LogSubsystem::SetDebug(false);
  next.Init();
  EXPECT_TRUE(LogSubsystem::Debug());
}

TEST(Console, RunsACommandFile) {
  TestGame game({Subsystem<ConsoleSubSystem>("ConsoleSubSystem")});
  auto& console = *GameManager::GetSubsystem<ConsoleSubSystem>();
  std::string log;
  console.RegisterCommand("Say", "", [&log](const std::string& text) { log += text + ";"; });
  // Names ignore case and the first registration stays, so "second" is never written.
  console.RegisterCommand("SAY", "", [&log](const std::string&) { log += "second"; });
  const fs::path file = engine::Module<engine::Folders>().Temporary() / "commands";
  // Covers a comment, surplus blanks with a carriage return, an empty line, an unknown command, a
  // command not registered here and a last line without a line break.
  GameUtil::SaveStringToFile(file, "# a comment\nsay  two words \r\n\nnothing like it\nCloseRealTimeVoice\nSay last");
  console.Listen(open(file.c_str(), O_RDONLY));
  game.Step();
  EXPECT_EQ(log, "two words;last;");
  EXPECT_FALSE(GameSetting::EnabledRealTimeVoice());
  EXPECT_FALSE(console.Run("nothing"));
}

}  // namespace
