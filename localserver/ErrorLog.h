#pragma once

#include "base/RateLimit.h"

#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

namespace localserver {

// Writes errors into the server's log. Players can cause any number of them, and must not fill the disk: after a
// thousand at once, only one line a second is written, and says how many are missing.
class ErrorLog {
public:
  explicit ErrorLog(std::function<void(const std::string& line)> write) : write_(std::move(write)) {}
  void Report(std::string_view context, std::string_view what);  // on any thread

private:
  const std::function<void(const std::string&)> write_;
  std::mutex lock_;  // guards the next two
  RateLimit lines_{1000, 1};
  int missing_ = 0;
};

}  // namespace localserver
