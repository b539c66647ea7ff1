/*
 * Appends each event as a line of JSON to a file named after the local day. The name is made anew
 * for every write, so a session that passes midnight goes on in the next day's file.
 */
#include "platform/journal/Journal.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "base/Format.h"
#include "base/JsonText.h"
#include "engine/engine.h"
#include "engine/platform.h"

namespace Journal {
namespace {

std::string Now(std::string_view form) {
  const std::tm now = Clock::LocalDate();
  return Format(form, now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour, now.tm_min, now.tm_sec);
}

}  // namespace

// Month and day aren't padded here: Journal_2026_2_1.log.
std::string File() { return engine::Module<engine::Folders>().Persistent() / Now("Journal_{0}_{1}_{2}.log"); }

void Write(std::string_view service, std::string_view operation, const Values& values) {
  nlohmann::ordered_json line{
      {"time", Now("{0}-{1:00}-{2:00} {3:00}:{4:00}:{5:00}")}, {"service", service}, {"operation", operation}};
  // A value named like one of the three fields above would replace it.
  for (const auto& [name, value] : values) line[name] = value;
  GameUtil::SaveStringToFile(File(), JsonText::Dump(line) + "\n", true);
}

}  // namespace Journal
