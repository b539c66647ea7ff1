/*
 * Hands exception reports to one replaceable handler, or to standard error while none is set.
 */
#include "base/Guard.h"

#include <atomic>
#include <cstdio>

namespace {
constinit std::atomic<ExceptionReport> sReport = nullptr;
}

void SetExceptionReport(ExceptionReport report) { sReport = report; }

void ReportException(std::string_view context, std::string_view what) {
  // One load, so a concurrent reset can't slip between test and call.
  if (ExceptionReport report = sReport) return report(context, what);
  std::fprintf(stderr, "%.*s: %.*s\n", int(context.size()), context.data(), int(what.size()), what.data());
}
