#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <string>
#include <vector>

// The events and their times, from the server. `activityList` has all of them; those with their own screen, and those
// that a higher rank unlocks, are hidden from the activity centre ("shielded").
struct ActivityDatas : LoginDatas<ActivityDatas> {
  using Activity = PROTO_ACTIVITY::TACTIVITY;

  std::vector<Activity> activityList;  // in the order of the activity centre
  VoidFunctionCallback changed;
  Callback<void(const std::vector<std::uint32_t>& ids)> onActivityExpired;

  void AddActivityList(std::vector<Activity> all);  // replaces the existing ones
  void DeleteActivities(const std::vector<std::uint32_t>& ids);

  static bool IsShielded(const Activity& one);
  static std::string PictureOf(const Activity& one);  // an address, or one of our own pictures; empty: none
  static bool ActivityIsOpen(const Activity& one);    // can be played now
  bool ActivityIsOpen(std::uint32_t id) const;        // false for events that are hidden from the activity centre

  // Pointers are valid until `changed`. Null: there is none.
  const Activity* Find(std::uint32_t id) const;         // also events that are hidden from the activity centre
  const Activity* GetActivity(std::uint32_t id) const;  // only events that the activity centre shows
  std::vector<const Activity*> GetShieldActivityListData(std::uint32_t type) const;
  std::vector<const Activity*> GetDaylyActivityList() const;
  // also events that have ended, until the server removes them
  std::vector<const Activity*> GetTimeLimitActivityList() const;
  // Unix time of the event's next change: its start, its end, then the end of its display. 0 if there is no such event.
  std::int64_t EndOf(std::uint32_t id) const;
  bool IsAnnounced(std::uint32_t id) const;  // from its announcement until it is no longer displayed
  // False in an event's last days, when rewards can only be claimed and spent.
  bool RunsNow(std::uint32_t id) const;
  // For MainEntrance::shown and ::ends. Ids are those of our own server. An event that has messages with its times asks
  // its store instead, so that it also opens with other servers.
  template <std::uint32_t id> static bool Runs() { return Ins().RunsNow(id); }
  template <std::uint32_t id> static std::int64_t Ends() { return Ins().EndOf(id); }

  // Whether the player hasn't looked at the event since it started. A repeated event is new each time.
  static bool IsNew(const Activity& one);
  static void SetSeen(const Activity& one);
  bool IsShowActivityRedPoint(std::uint32_t id) const;  // a red dot in the activity centre's list
  int CountWaiting() const;  // number of events with a claimable reward, for the main screen's red dot

  // ---- Nothing in the game calls what follows.
  bool ShieldActivityIsOpen(std::uint32_t id) const;
  const Activity* GetShieldActivityData(std::uint32_t type) const;
};
