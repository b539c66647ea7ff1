/*
 * Writes errors from several threads under one lock; lines over the limit are only counted, and
 * the next line let through is preceded by that count.
 */
#include "localserver/ErrorLog.h"

#include "base/Clock.h"
#include "base/Format.h"

namespace localserver {

void ErrorLog::Report(std::string_view context, std::string_view what) {
  constexpr std::size_t kLongest = 1000;  // bytes
  const std::scoped_lock hold(lock_);
  if (!lines_.Take(Clock::Now())) return void(++missing_);
  if (const int missing = std::exchange(missing_, 0)) write_(Format("… {0} more errors …", missing));
  write_(Format("{0}: {1}", context, what.substr(0, kLongest)));
}

}  // namespace localserver
