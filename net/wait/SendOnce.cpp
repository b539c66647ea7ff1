#include "net/wait/SendOnce.h"

#include "base/Clock.h"
#include "core/state/RunDatas.h"
#include "protocol/tables.h"

#include <map>

namespace {

struct LastRequests : RunDatas<LastRequests> {
  std::map<std::string, double> times;  // of Clock::Now
};

constexpr double kPause = 1;  // s

}  // namespace

bool IsFirstTap(std::string request) {
  auto& times = LastRequests::Ins().times;
  std::erase_if(times, [now = Clock::Now()](const auto& one) { return now - one.second >= kPause; });
  return times.emplace(std::move(request), Clock::Now()).second;
}

bool IsFirstTap(proto::AnyRecord request) {
  return IsFirstTap(std::string(request.type->name) + proto::Describe(request));
}
