// What costs something takes it: a "price" line in tests/rig/requests names each request that does, and it mustn't be
// granted for nothing.
#include "base/Format.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Tables.h"

#include <algorithm>
#include <map>
#include <string>

namespace payments_test {

using namespace localserver;
using Flow = OddRequests::Flow;

struct Seen {
  int granted = 0, paid = 0;
  std::string free;  // the first one that was granted for nothing
};

bool Costs(const Flow& flow) {
  return std::ranges::any_of(flow, [](const auto& one) { return one.second < 0; });
}

// All valid requests of one kind, each in the same state, and then one after the other: what is free at first isn't for
// ever.
void TryAll(World& world, OddRequests& odd, RoleId role, const std::vector<MessageObject>& requests,
            std::map<std::string, Seen>& all) {
  std::vector<const MessageObject*> granted;
  for (const MessageObject& request : requests) {
    Flow flow;
    if (!odd.Probe(role, request, flow).granted) continue;
    granted.push_back(&request);
    Seen& seen = all[odd.LineOf(request)];
    ++seen.granted;
    if (Costs(flow))
      ++seen.paid;
    else if (seen.free.empty())
      seen.free = odd.Describe(request, proto::Sender::Client);
  }
  if (granted.empty() || all[odd.LineOf(*granted.front())].paid) return;
  constexpr std::size_t kTimes = 20;
  world.lobby.Do("one after the other", [&] {
    world.db.Execute("SAVEPOINT repeated");
    for (std::size_t time = 0; time < kTimes; ++time) {
      const MessageObject& request = *granted[time % granted.size()];
      if (odd.Try(role, request).granted && Costs(odd.FlowOf(role))) ++all[odd.LineOf(request)].paid;
    }
    world.db.Execute("ROLLBACK TO repeated; RELEASE repeated");
  });
}

TEST(Payments, WhatCostsSomethingTakesIt) {
  using namespace PROTO_CMD_TYPE;
  UseTables();
  constexpr std::int64_t kMonthsEnd = 1780254000;  // the 31st of May 2026: there are days to make up for
  Clock::Stepped clock{LocalHour(0, 19, kMonthsEnd)};
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann"), bob(world, "Bob");  // some requests exclude each other (tests/rig/requests/before.txt)
  OddRequests odd(world, 1);
  for (const Player& player : world.lobby.Online()) odd.Prepare(player);
  std::map<std::string, Seen> all;
  for (const bool again : {false, true})  // with what the first requests have brought: a guild, places for forging
    for (const Player& player : world.lobby.Online())
      for (const OddRequests::Command& command : odd.Commands()) {
        // These begin battles, or fill the log with complaints.
        if (command.first == CMD_TYPE_MATCH || command.first == CMD_TYPE_SOCIAL_TEAM ||
            command.first == CMD_TYPE_REPORT)
          continue;
        const auto requests = odd.All(player.role, command, 200);
        if (again && std::ranges::any_of(requests, [&](const auto& one) { return all.contains(odd.LineOf(one)); }))
          continue;
        TryAll(world, odd, player.role, requests, all);
        if (!again && !odd.IsRare(command))
          std::ranges::find_if(requests, [&](const auto& one) { return odd.Try(player.role, one).granted; });
      }

  const auto prices = OddRequests::Prices();
  for (const auto& [request, seen] : all)
    if (seen.paid && !prices.contains(request)) {
      ADD_FAILURE() << request << " costs something: its file in tests/rig/requests needs a \"price\" line";
    }
  for (const auto& [request, why] : prices) {
    const Seen& seen = all[request];
    EXPECT_TRUE(seen.granted || !why.empty()) << request << " was never granted";
    if (seen.granted && !seen.paid) ADD_FAILURE() << request << " costs nothing";
    if (why.empty() && !seen.free.empty()) ADD_FAILURE() << request << " was granted for nothing: " << seen.free;
  }
}

}  // namespace payments_test
