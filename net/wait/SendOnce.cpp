#include "net/wait/SendOnce.h"

#include "base/Clock.h"
#include "core/state/RunDatas.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>
#include <vector>

namespace {

struct LastRequests : RunDatas<LastRequests> {
  struct One {
    std::vector<std::uint8_t> package;
    double time;  // of Clock::Now
  };
  std::vector<One> all;  // of the last second
};

}  // namespace

void SendOnce(const MessageObject& message) {
  constexpr double kPause = 1;  // s
  const auto package = NetProtocolManager::SerializeMessageObject(message);
  auto& last = LastRequests::Ins().all;
  std::erase_if(last, [now = Clock::Now()](const auto& one) { return now - one.time >= kPause; });
  const auto same = [&package](const auto& one) { return std::ranges::equal(one.package, package); };
  if (!package.empty() && std::ranges::any_of(last, same)) return;
  last.push_back({{package.begin(), package.end()}, Clock::Now()});
  NetSubsystem::Send(message);
}
