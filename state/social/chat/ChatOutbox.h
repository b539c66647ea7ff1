#pragma once

#include "base/Callback.h"
#include "base/Clock.h"
#include "core/event/TimerSubsystem.h"
#include "core/state/LoginDatas.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_TEAM.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <functional>
#include <random>
#include <string>
#include <utility>
#include <vector>

// Lines that the player has sent and the server hasn't answered. After a reconnection they are sent again; the server
// ignores those that it already has. What the player writes before then waits, so that it doesn't overtake them.
struct ChatOutbox : LoginDatas<ChatOutbox> {
  template <class T> void Say(T line) {
    line.Number = ++mLast;
    mWaiting.push_back({.number = mLast,
                        .text = line.TextContent,
                        .since = Clock::Now(),
                        .toAll = std::same_as<T, PROTO_CHAT::TCM_CHAT_WORLD>,
                        .toTeam = std::same_as<T, PROTO_TEAM::TCM_CHAT_TEAM>,
                        .send = [line] { NetSubsystem::Send(T(line)); }});
    if (!mReturns) mWaiting.back().send();
  }
  // A line that a player has said. Servers needn't repeat its number: then it is the oldest one with the same text, or
  // just the oldest, whose words the server has changed. Lines that come during a login are older ones.
  void Delivered(const std::string& role, std::uint32_t number, const std::string& text) {
    if (!GlobalDatas::Datas().IsSelf(role)) return;
    auto line = std::ranges::find_if(mWaiting,
                                     [&](const Line& one) { return number ? one.number == number : one.text == text; });
    if (line == mWaiting.end() && !number && !mNumbered && !mReturns) line = mWaiting.begin();
    if (line != mWaiting.end()) mWaiting.erase(line);
    mNumbered |= number != 0;
  }
  // The player can then correct it. Lines to their country have no number: 0.
  void Refused(std::uint32_t number) {
    mNumbered |= number != 0;
    if (!number && !mNumbered && !mWaiting.empty()) number = mWaiting.front().number;
    std::erase_if(mWaiting, [number](const Line& one) { return one.number == number; });
    refused(number);
  }
  TFunctionCallback<std::uint32_t> refused;
  std::uint32_t Last() const { return mLast; }  // the number of the newest line
  void LeaveTeam() {                            // lines to the old team aren't repeated
    std::erase_if(mWaiting, [](const Line& one) { return one.toTeam; });
  }
  void Relogin() { mReturns = true; }  // the server has accepted the player again; `Return` follows
  void Return() {                      // they are in the lobby again
    mReturns = false;
    constexpr double kOld = 300;  // s: afterwards they are dropped
    constexpr double kPause = 5;  // s: the server's minimum time between two public lines
    std::erase_if(mWaiting, [](const Line& one) { return Clock::Now() - one.since > kOld; });
    double wait = 0;
    for (const Line& one : mWaiting) {
      if (!one.toAll)
        one.send();
      else
        TimerSubsystem::After(std::exchange(wait, wait + kPause), one.send);
    }
  }

private:
  struct Line {
    std::uint32_t number;
    std::string text;
    double since;
    bool toAll, toTeam;
    std::function<void()> send;
  };
  std::vector<Line> mWaiting;
  bool mNumbered = false;                            // the server repeats the numbers
  bool mReturns = false;                             // between `Relogin` and `Return`
  std::uint32_t mLast = std::random_device()() / 2;  // other runs of the game have used others
};
