/*
 * Prints each line at once on the calling thread, then brings it to the hook on the main thread,
 * directly or as a posted task.
 */
#include "engine/log.h"

#include "base/Guard.h"
#include "engine/engine.h"

#include <cstdio>

namespace engine {
namespace {

void CallHook(LogLevel level, const std::string& text) {
  // Needs no lock, since only the main thread gets here.
  static constinit bool sCalling = false;
  if (sCalling) return;
  sCalling = true;
  Guard("engine.onLog", [&] { onLog(level, text); });
  sCalling = false;
}

}  // namespace

void Log(LogLevel level, std::string_view text) {
  constexpr const char* kMark[] = {"", "warning: ", "error: "};
  std::fprintf(stderr, "%s%.*s\n", kMark[int(level)], int(text.size()), text.data());
  if (MainThread::Current()) return CallHook(level, std::string(text));
  MainThread::Post([level, text = std::string(text)] { CallHook(level, text); });
}

}  // namespace engine
