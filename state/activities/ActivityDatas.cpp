/*
 * Keeps the server's list of events and answers what is shown, open, new or waiting at the moment.
 * AddActivityList and DeleteActivities change the list and then fire `changed`; the queries
 * compare its times with the server clock on each call, so nothing has to be updated as time
 * passes. Find sees the whole list, while GetActivity leaves out shielded events, and which of the
 * two a query uses decides whether hidden events count.
 */
#include "state/activities/ActivityDatas.h"

#include "base/Format.h"
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalConfig.h"
#include "core/state/GlobalDatas.h"
#include "state/activities/centre/ActivityLines.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/unlock/RedPointRank.h"
#include "tables/enums.h"
#include "tables/rows_guide.h"
#include "tables/store.h"

#include <algorithm>

using Activity = ActivityDatas::Activity;

namespace {

std::int64_t ServerNow() { return GlobalDatas::Datas().CurServerTime(); }

// For switches, which are only set when the list arrives. It arrives when an event begins or ends, and the game's clock
// may be a little behind the server's.
bool HasBegun(std::uint32_t id) {
  // Shifts both ends: with a start of 1000 and an end of 2000, the switch is on for clock times
  // from 995 to 1994.
  constexpr std::int64_t kBehind = 5;  // s
  const Activity* one = ActivityDatas::Ins().GetActivity(id);
  const std::int64_t now = ServerNow() + kBehind;
  return one && one->start_time <= now && now < one->end_time;
}

// The player's id is part of the key, so accounts on one device keep separate marks.
std::string SeenKey(const Activity& one) {
  return Format("{0}_Activity_{1}", GlobalDatas::Datas().Uid, one.activity_id);
}

// The results point into `all`, so it must outlive them and stay unchanged while they are used.
template <class F> std::vector<const Activity*> ActivitiesWhere(const std::vector<Activity>& all, F&& fits) {
  std::vector<const Activity*> some;
  for (const Activity& one : all)
    if (fits(one)) some.push_back(&one);
  return some;
}
template <class F> const Activity* FirstActivityWhere(const std::vector<Activity>& all, F&& fits) {
  const auto found = std::ranges::find_if(all, fits);
  return found == all.end() ? nullptr : &*found;
}

}  // namespace

void ActivityDatas::AddActivityList(std::vector<Activity> all) {
  // Highest `sort` first. Being stable, it keeps the server's order for equal values: 3, 9, 3
  // becomes 9, then the first 3, then the second.
  std::ranges::stable_sort(all, std::ranges::greater(), &Activity::sort);
  activityList = std::move(all);
  // The list is stored and the check is set before ApplyActivities and `changed`, so whoever asks
  // during these calls gets answers from the new list.
  Services::Ins().ActivityIsOpen = HasBegun;
  std::vector<std::uint32_t> ids;
  for (const Activity& one : activityList) ids.push_back(one.activity_id);
  GlobalConfig::Ins().ApplyActivities(ids);
  changed();
}

void ActivityDatas::DeleteActivities(const std::vector<std::uint32_t>& ids) {
  std::erase_if(activityList,
                [&](const Activity& one) { return std::ranges::find(ids, one.activity_id) != ids.end(); });
  // Comes after the removal, so listeners no longer find these events. They get the ids as
  // received, even those that weren't in the list.
  if (!ids.empty()) onActivityExpired(ids);
  changed();
}

// ---- queries

bool ActivityDatas::IsShielded(const Activity& one) {
  return one.tab_hide == 1 || GlobalDatas::Datas().Militaryrank() < one.show_level ||
         VipDatas::Ins().GetVipLv() < one.show_viplevel;
}

std::string ActivityDatas::PictureOf(const Activity& one) { return one.picture.empty() ? one.advert_url : one.picture; }

bool ActivityDatas::ActivityIsOpen(const Activity& one) {
  // The start is included and the end is not: from 100 to 200, it is open at 100 and closed at
  // 200.
  return one.start_time <= ServerNow() && ServerNow() < one.end_time;
}
bool ActivityDatas::ActivityIsOpen(std::uint32_t id) const {
  const Activity* one = GetActivity(id);
  return one && ActivityIsOpen(*one);
}
bool ActivityDatas::ShieldActivityIsOpen(std::uint32_t id) const {
  const Activity* one = Find(id);
  return one && IsShielded(*one) && ActivityIsOpen(*one);
}

const Activity* ActivityDatas::Find(std::uint32_t id) const {
  return FirstActivityWhere(activityList, [id](const Activity& one) { return one.activity_id == id; });
}
const Activity* ActivityDatas::GetActivity(std::uint32_t id) const {
  const Activity* one = Find(id);
  return one && !IsShielded(*one) ? one : nullptr;
}
const Activity* ActivityDatas::GetShieldActivityData(std::uint32_t type) const {
  return FirstActivityWhere(activityList,
                            [type](const Activity& one) { return one.activity_type == type && IsShielded(one); });
}
std::vector<const Activity*> ActivityDatas::GetShieldActivityListData(std::uint32_t type) const {
  return ActivitiesWhere(activityList,
                         [type](const Activity& one) { return one.activity_type == type && IsShielded(one); });
}

std::vector<const Activity*> ActivityDatas::GetDaylyActivityList() const {
  return ActivitiesWhere(activityList, [](const Activity& one) {
    return one.page_type == PROTO_ACTIVITY::EPAGE_DAILY && !IsShielded(one) && one.show_start_time <= ServerNow() &&
           ServerNow() < one.show_end_time;
  });
}
std::vector<const Activity*> ActivityDatas::GetTimeLimitActivityList() const {
  return ActivitiesWhere(activityList, [](const Activity& one) {
    return one.page_type == PROTO_ACTIVITY::EPAGE_TIME_LIMIT && !IsShielded(one) && one.show_start_time <= ServerNow();
  });
}

std::int64_t ActivityDatas::EndOf(std::uint32_t id) const {
  const Activity* one = Find(id);
  if (!one) return 0;
  const std::int64_t now = ServerNow();
  // With start 100, end 200 and display end 300, time 50 gives 100, time 150 gives 200 and time
  // 250 gives 300. After that it stays 300, a time in the past.
  return now < one->start_time ? one->start_time : now < one->end_time ? one->end_time : one->show_end_time;
}
bool ActivityDatas::IsAnnounced(std::uint32_t id) const {
  const Activity* one = Find(id);
  return one && one->show_start_time < ServerNow() && ServerNow() < one->show_end_time &&
         GlobalDatas::Datas().Militaryrank() >= one->show_level;
}
// Not while it is only announced: its screen would be empty, or say that it is over.
bool ActivityDatas::RunsNow(std::uint32_t id) const {
  // Uses Find and checks the rank itself, so tab_hide and the VIP level don't matter here, unlike
  // in ActivityIsOpen(id).
  const Activity* one = Find(id);
  return one && ActivityIsOpen(*one) && GlobalDatas::Datas().Militaryrank() >= one->show_level;
}

// ---- red points

bool ActivityDatas::IsNew(const Activity& one) {
  // Without a stored value, -1 differs from the start time and the event is new. Both sides are
  // cast to int in the same way, so they still match if the cast narrows.
  return GamePrefs::GetIntValue(SeenKey(one), -1) != int(one.start_time);
}
void ActivityDatas::SetSeen(const Activity& one) { GamePrefs::SetIntValue(SeenKey(one), int(one.start_time)); }

bool ActivityDatas::IsShowActivityRedPoint(std::uint32_t id) const {
  const Activity* one = HasRedPointRank(int(FunctionType::Activity)) ? GetActivity(id) : nullptr;
  // A new event gets its dot even before it starts; a waiting reward counts only while the event
  // is open.
  return one && (IsNew(*one) || (ActivityIsOpen(*one) && ActivityLines::Ins().Waits(*one)));
}

int ActivityDatas::CountWaiting() const {
  if (!HasRedPointRank(int(FunctionType::Activity))) return 0;  // the events have no dots either
  // The open check is needed because the time-limited list keeps events that have ended. New
  // events without a reward aren't counted.
  const auto waits = [](const Activity* one) { return ActivityIsOpen(*one) && ActivityLines::Ins().Waits(*one); };
  return int(std::ranges::count_if(GetDaylyActivityList(), waits) +
             std::ranges::count_if(GetTimeLimitActivityList(), waits));
}
