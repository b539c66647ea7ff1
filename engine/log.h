#pragma once

#include "base/Callback.h"
#include "base/Format.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel : std::uint8_t { Message, Warning, Error };

// Writes one line to standard error; from any thread.
void Log(LogLevel level, std::string_view text);
template <class... A> void LogMessage(std::string_view text, const A&... args) {
  Log(LogLevel::Message, Format(text, args...));
}
template <class... A> void LogWarning(std::string_view text, const A&... args) {
  Log(LogLevel::Warning, Format(text, args...));
}
template <class... A> void LogError(std::string_view text, const A&... args) {
  Log(LogLevel::Error, Format(text, args...));
}

// Called for every line, on the main thread: lines of other threads at the start of the next frame. Not called for what
// the hook itself writes.
inline constinit Callback<void(LogLevel, const std::string&)> onLog;

}  // namespace engine
