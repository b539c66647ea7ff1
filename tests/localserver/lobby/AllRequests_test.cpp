// What holds for all requests, whatever they are about. A rich player asks for everything: what costs something takes
// it, what is free comes to an end, and some things need a rank, or a post in the guild. Lines in tests/rig/requests
// name the requests that cost or need something (tests/rig/OddRequests.h).
#include "base/Format.h"
#include "localserver/lobby/Midnight.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/OddRequests.h"
#include "tests/rig/Tables.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>

namespace all_requests_test {

using namespace localserver;
using Flow = OddRequests::Flow;

// The word of the line, and what makes somebody else of the player.
constexpr struct {
  const char *line, *change, *who;
} kNeeds[] = {{"rank", "UPDATE role SET level = 1 WHERE id = ?", "a beginner"},
              {"post", "UPDATE guild_member SET job = 5 WHERE role = ?", "a member without a post"}};

// All requests with one command. If none was granted, it is here because a beginner may not use its function.
struct Seen {
  int granted = 0, paid = 0;
  bool both = false;                                // takes a thing, such as a weapon, and money or items
  bool limited = false;                             // can't be bought again and again, though there is money left
  std::string free, endless;                        // the first one that was granted for nothing, or again and again
  std::array<int, std::size(kNeeds)> without = {};  // how many were granted to those without a rank or a post
};

bool Costs(const Flow& flow) {
  return std::ranges::any_of(flow, [](const auto& one) { return one.second < 0; });
}

bool TakesThingAndPrice(const Flow& flow) {
  int taken = 0;
  for (const auto& [what, amount] : flow)
    if (amount < 0) taken |= what.starts_with("item ") || what.starts_with("money ") ? 1 : 2;
  return taken == 3;
}

class Attempts {
public:
  Attempts() {
    // Battles, teams and the pace of chats are only in memory, where nothing can be undone; complaints fill the log.
    using namespace PROTO_CMD_TYPE;
    constexpr std::array kLeftOut = {CMD_TYPE_MATCH, CMD_TYPE_SOCIAL_TEAM, CMD_TYPE_SOCIAL_CHAT, CMD_TYPE_REPORT};
    for (const Player& player : world_.lobby.Online()) odd_.Prepare(player);
    for (const bool again : {false, true}) {  // with what the first requests have brought: a guild, places for forging
      if (again) JoinOneGuild();
      for (const Player& player : world_.lobby.Online())
        for (const OddRequests::Command& command : odd_.Commands()) {
          if (std::ranges::count(kLeftOut, int(command.first))) continue;
          const auto requests = Some(player.role, command);
          if (again && std::ranges::any_of(requests, [&](const auto& one) { return all.contains(odd_.LineOf(one)); }))
            continue;
          TryAll(player.role, requests);
          // Half of what is free, so that "claim all" finds some, too, or one thing that costs something.
          for (std::size_t i = 0; i < requests.size() && !again && !odd_.IsRare(command); i += 2)
            if (odd_.Try(player.role, requests[i]).granted && Costs(odd_.FlowOf(player.role))) break;
        }
    }
    for (const OddRequests::Command& command : odd_.Commands())
      if (command.first != CMD_TYPE_REPORT) TryAsBeginner(command);
  }

  std::map<std::string, Seen> all;  // by "PROTO_SHOP/CM_BUY"

private:
  // All that are possible, or random ones if there are too many: the first ones would differ only in their last field.
  std::vector<MessageObject> Some(RoleId role, OddRequests::Command command) {
    constexpr std::size_t kMost = 100;
    odd_.Seed(std::uint32_t(command.first << 16 | command.second));  // whatever other requests there are
    std::vector<MessageObject> some = odd_.All(role, command, kMost);
    if (some.size() == kMost)
      for (MessageObject& one : some)
        if (auto other = odd_.NextOf(command, role)) one = std::move(*other);
    return some;
  }
  // Some requests are about other members.
  void JoinOneGuild() {
    world_.lobby.Do("a guild", [&] {
      world_.db.Execute(
          "UPDATE guild_member SET guild = (SELECT MIN(id) FROM guild), job = CASE role WHEN 1 THEN 15 ELSE 5 END");
    });
  }
  // What wasn't granted so far is at least refused to beginners, before anything happens.
  void TryAsBeginner(OddRequests::Command command) {
    constexpr std::size_t kEnough = 10;
    const auto requests = Some(1, command);
    for (std::size_t i = 0; i < std::min(requests.size(), kEnough); ++i) {
      const std::string line = odd_.LineOf(requests[i]);
      Flow flow;
      if (all.contains(line)) return;
      const std::uint32_t refusal = odd_.Probe(1, requests[i], flow, {}, kNeeds[0].change).refusal;
      if (refusal / 1000 == PROTO_ERROR::eRoom_FunctionClosed / 1000) all[line];
    }
    for (const auto leave : {PROTO_TEAM::CM_TEAM_MATCH_CANCEL, PROTO_TEAM::CM_TEAM_EXIT})
      odd_.Try(1, MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_TEAM, leave));
  }
  // Each in the same state, and then one after the other: what is free at first isn't for ever.
  void TryAll(RoleId role, const std::vector<MessageObject>& requests) {
    std::vector<const MessageObject*> granted;
    for (const MessageObject& request : requests) {
      Flow flow;
      if (!odd_.Probe(role, request, flow).granted) continue;
      granted.push_back(&request);
      Seen& seen = all[odd_.LineOf(request)];
      ++seen.granted;
      seen.both |= TakesThingAndPrice(flow);
      if (Costs(flow) && !seen.paid) seen.limited = IsLimited(role, request);
      if (Costs(flow))
        ++seen.paid;
      else if (seen.free.empty())
        seen.free = odd_.Describe(request, proto::Sender::Client);
      if (seen.endless.empty() && !flow.empty() && !Costs(flow) && IsEndless(role, request))
        seen.endless = odd_.Describe(request, proto::Sender::Client);
      for (std::size_t i = 0; i < std::size(kNeeds); ++i)
        if (!seen.without[i]) seen.without[i] += odd_.Probe(role, request, flow, {}, kNeeds[i].change).granted;
    }
    if (granted.empty() || all[odd_.LineOf(*granted.front())].paid) return;
    constexpr std::size_t kTimes = 20;
    Undone([&] {
      for (std::size_t time = 0; time < kTimes; ++time) {
        const MessageObject& request = *granted[time % granted.size()];
        if (odd_.Try(role, request).granted && Costs(odd_.FlowOf(role))) ++all[odd_.LineOf(request)].paid;
      }
    });
  }
  // Whether it brings something for nothing as often as one likes.
  bool IsEndless(RoleId role, const MessageObject& request) {
    constexpr int kTimes = 60;
    int times = 0;
    const auto brings = [&] {
      if (!odd_.Try(role, request).granted) return false;
      const Flow flow = odd_.FlowOf(role);
      return !flow.empty() && !Costs(flow);
    };
    Undone([&] {
      while (times < kTimes && brings()) ++times;
    });
    return times == kTimes;
  }
  bool IsLimited(RoleId role, const MessageObject& request) {
    constexpr int kTimes = 40;
    OddRequests::Outcome outcome{.granted = true};
    Undone([&] {
      for (int time = 0; time < kTimes && outcome.granted; ++time) outcome = odd_.Try(role, request);
    });
    return !outcome.granted && outcome.refusal != eRoom_ItemNotEnough && outcome.refusal != eRoom_GoldNotEnough;
  }
  void Undone(const std::function<void()>& work) {
    world_.lobby.Do("what is undone", [&] {
      world_.db.Execute("SAVEPOINT before");
      work();
      world_.db.Execute("ROLLBACK TO before; RELEASE before");
    });
  }

  static constexpr std::int64_t kMonthsEnd =
      1782813600;  // the 30th of June 2026 everywhere: there are days to make up for
  Clock::Stepped clock_{LocalHour(0, 19, kMonthsEnd)};
  World world_{std::make_shared<IoLoop>(), {}};
  LobbyClient ann_{world_, "Ann"}, bob_{world_, "Bob"};  // some requests exclude each other (requests/before.txt)
  OddRequests odd_{world_, 1};
};

const std::map<std::string, Seen>& AllRequests() {
  static const std::map<std::string, Seen> all = (UseTables(), Attempts().all);
  return all;
}
Seen Of(const std::string& request) {
  const auto found = AllRequests().find(request);
  return found == AllRequests().end() ? Seen() : found->second;
}

TEST(AllRequests, WhatCostsSomethingTakesIt) {
  const auto prices = OddRequests::Lines("price");
  for (const auto& [request, seen] : AllRequests())
    if (seen.paid && !prices.contains(request)) {
      ADD_FAILURE() << request << " costs something: its file in tests/rig/requests needs a \"price\" line";
    }
  for (const auto& [request, why] : prices) {
    const Seen seen = Of(request);
    EXPECT_TRUE(seen.granted || !why.empty()) << request << " was never granted";
    if (seen.granted && !seen.paid) ADD_FAILURE() << request << " costs nothing";
    if (why.empty() && !seen.free.empty()) ADD_FAILURE() << request << " was granted for nothing: " << seen.free;
  }
  const auto both = OddRequests::Lines("both");
  for (const auto& [request, seen] : AllRequests())
    if (seen.both != both.contains(request)) {
      ADD_FAILURE() << request
                    << (seen.both ? " takes a thing and a price: its file in tests/rig/requests needs a \"both\" line"
                                  : " takes either the old thing or the price, not both");
    }
}

TEST(AllRequests, MostThingsCanBeBoughtOnlySoOften) {
  const auto unlimited = OddRequests::Lines("again");
  for (const auto& [request, seen] : AllRequests())
    if (seen.paid && seen.limited == unlimited.contains(request)) {
      ADD_FAILURE() << request
                    << (seen.limited ? " is limited now: its \"again\" line in tests/rig/requests is wrong"
                                     : " has no limit any more, or needs an \"again\" line in tests/rig/requests");
    }
}

TEST(AllRequests, WhatIsFreeComesToAnEnd) {
  for (const auto& [request, seen] : AllRequests())
    if (!seen.endless.empty()) ADD_FAILURE() << request << " gives something each time, for nothing: " << seen.endless;
}

TEST(AllRequests, SomeNeedARankOrAPost) {
  for (std::size_t i = 0; i < std::size(kNeeds); ++i) {
    const auto& [line, change, who] = kNeeds[i];
    const auto needed = OddRequests::Lines(line);
    for (const auto& [request, seen] : AllRequests()) {
      const bool refused = seen.granted ? !seen.without[i] : i == 0;
      if (!refused && needed.contains(request))
        ADD_FAILURE() << request << " is granted to " << who;
      else if (refused && !needed.contains(request))
        ADD_FAILURE() << request << " isn't granted to " << who << ": its file in tests/rig/requests needs a \"" << line
                      << "\" line";
    }
    for (const auto& [request, why] : needed)
      EXPECT_TRUE(AllRequests().contains(request)) << request << " was never granted, and not refused to " << who;
  }
}

}  // namespace all_requests_test
