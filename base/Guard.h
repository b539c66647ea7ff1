#pragma once

#include <exception>
#include <string_view>
#include <utility>

// Where guarded steps report their exceptions: context, then what was thrown. Standard error until the log takes it
// over.
using ExceptionReport = void (*)(std::string_view context, std::string_view what);
void SetExceptionReport(ExceptionReport report);
void ReportException(std::string_view context, std::string_view what);

// Runs one step of a loop that must continue, whatever the step throws. True if it finished without an exception.
template <class F> bool Guard(std::string_view context, F&& step) {
  try {
    std::forward<F>(step)();
    return true;
  } catch (const std::exception& error) {
    ReportException(context, error.what());
  } catch (...) {
    ReportException(context, "unknown exception");
  }
  return false;
}
