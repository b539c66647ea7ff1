#pragma once

#include "base/Callback.h"
#include "base/Clock.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Summaries of others, such as players (OtherRoles) or guilds, requested when they are needed. `Info` begins with their
// id, and has `timestamp` and `sendTime`: seconds of Clock::Now() at the last answer, and at the last request; 0: none.
template <class Info> class Summaries {
public:
  using OnInfo = Callback<void(const Info&)>;
  using Ask = void (*)(const std::string& id);
  explicit Summaries(Ask ask) : ask_(ask) {}

  // The callback comes at once, perhaps with an old or empty summary, and again when there is a newer one. `now`: what
  // is known already isn't good enough; `evenOld`: an old or empty summary is better than none.
  void Get(const std::string& id, OnInfo callback, bool now = false, bool evenOld = true) {
    if (id.empty()) return;
    const bool known = all_.contains(id);
    Entry& entry = Of(id);
    const std::shared_ptr<Info> info = entry.info;
    if (known && !now && IsFresh(*info)) return callback(*info);
    entry.waiting.push_back(callback);
    AskFor(id, *info, now);
    if (evenOld && (!known || !now)) callback(*info);
  }
  std::shared_ptr<const Info> Known(const std::string& id) const {  // null: unknown
    const auto found = all_.find(id);
    return found == all_.end() ? nullptr : found->second.info;
  }
  // The known data, however old. If it isn't fresh, a request is sent, and `changed` is called for the answer.
  std::shared_ptr<const Info> Follow(const std::string& id) {
    const std::shared_ptr<Info> info = Of(id).info;
    if (!id.empty() && !IsFresh(*info)) AskFor(id, *info, false);
    return info;
  }
  Callback<void(const std::string& id)> changed;  // after each answer
  // After a lost connection: requests whose answers were lost with it would delay new ones.
  void ForgetRequests() {
    for (const auto& [id, entry] : all_)
      if (entry.info->sendTime > entry.info->timestamp) entry.info->sendTime = 0;
  }

protected:
  std::shared_ptr<Info> InfoOf(const std::string& id) { return Of(id).info; }
  void Answered(const std::string& id) {
    Entry& entry = Of(id);
    const std::shared_ptr<Info> info = entry.info;
    info->timestamp = Now();
    for (const OnInfo& callback : std::exchange(entry.waiting, {})) callback(*info);
    changed(id);
  }

private:
  static constexpr std::int64_t kFresh = 30, kPatience = 15;  // s
  struct Entry {
    std::shared_ptr<Info> info;
    std::vector<OnInfo> waiting;
  };
  static std::int64_t Now() { return std::int64_t(Clock::Now()); }  // the calendar may be set back
  static bool IsFresh(const Info& info) { return info.timestamp && Now() - info.timestamp <= kFresh; }
  Entry& Of(const std::string& id) {
    Entry& entry = all_[id];
    if (!entry.info) entry.info = std::make_shared<Info>(Info{id});
    return entry;
  }
  void AskFor(const std::string& id, Info& info, bool now) const {
    if (!now && info.sendTime && Now() - info.sendTime <= kPatience) return;
    info.sendTime = Now();
    ask_(id);
  }
  const Ask ask_;
  std::map<std::string, Entry> all_;
};
