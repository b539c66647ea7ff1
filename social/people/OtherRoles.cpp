/*
 * Caches one summary per player and asks the server when it is missing or older than 30 seconds.
 * Ask sends the request, and the answer reaches AddRoleAbstract, which updates the summary, runs
 * the callbacks waiting for it and then calls changed. Online and fight messages alter the same
 * shared summary in between.
 */
#include "social/people/OtherRoles.h"

#include "base/Clock.h"
#include "net/session/NetSubsystem.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::int64_t kFresh = 30, kPatience = 15;  // s

bool IsFresh(const OtherRoleInfo& info) { return Clock::UnixTime() - info.timestamp <= kFresh; }

}  // namespace

// Creates the entry on first use, so info isn't null afterwards. The reference survives later
// insertions, as std::map doesn't move its nodes.
OtherRoles::Entry& OtherRoles::Of(const std::string& roleId) {
  Entry& entry = roles_[roleId];
  if (!entry.info) entry.info = std::make_shared<OtherRoleInfo>(OtherRoleInfo{.roleId = roleId});
  return entry;
}

void OtherRoles::Ask(OtherRoleInfo& info, bool now) {
  // Holds back a repeat while an answer may still come: after a request at 100, the next can go
  // out at 116. With now set, it is sent regardless.
  if (!now && Clock::UnixTime() - info.sendTime <= kPatience) return;
  info.sendTime = Clock::UnixTime();
  NetSubsystem::Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = info.roleId});
}

void OtherRoles::GetOtherRoleInfo(const std::string& roleId, Told OnUpdateCallback, bool bRealTime,
                                  bool isReceiveDefaultCallback) {
  if (roleId.empty()) return;
  // Must be checked before Of, which creates the entry.
  const bool known = roles_.contains(roleId);
  Entry& entry = Of(roleId);
  const std::shared_ptr<OtherRoleInfo> info = entry.info;
  if (known && !bRealTime && IsFresh(*info)) return OnUpdateCallback(*info);
  // Queued even if Ask sends nothing, because the answer to the earlier request will serve this
  // callback too.
  entry.waiting.push_back(OnUpdateCallback);
  Ask(*info, bRealTime);
  // Only a player never heard of gets the empty summary at once; for one whose summary is stale,
  // the callback waits for the answer.
  if (!known && isReceiveDefaultCallback) OnUpdateCallback(*info);
}

std::shared_ptr<const OtherRoleInfo> OtherRoles::GetOtherRoleInfo(const std::string& roleId) const {
  const auto found = roles_.find(roleId);
  return found == roles_.end() ? nullptr : found->second.info;
}

std::shared_ptr<const OtherRoleInfo> OtherRoles::Follow(const std::string& roleId) {
  const std::shared_ptr<OtherRoleInfo> info = Of(roleId).info;
  if (!roleId.empty() && !IsFresh(*info)) Ask(*info, false);
  return info;
}

void OtherRoles::AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about) {
  Entry& entry = Of(roleId);
  const std::shared_ptr<OtherRoleInfo> info = entry.info;
  info->timestamp = Clock::UnixTime();
  // Without a summary the old data stays, but the entry still counts as fresh and the waiting
  // callbacks still run.
  if (about) {
    const std::uint32_t seenGoing = info->about.logouttime;
    info->about = *about;
    // SetOnline may have noted a later logout than the answer carries: 900 held and 850 received
    // gives 900.
    info->about.logouttime = std::max(info->about.logouttime, seenGoing);
    info->waits = info->waits && about->online;
    info->IsGetRoleInfo = true;
  }
  // The queue is emptied before the calls, so a callback that asks again joins a new queue and
  // doesn't disturb this loop.
  for (const Told& told : std::exchange(entry.waiting, {})) told(*info);
  changed(roleId);
}

void OtherRoles::SetOnline(const std::string& roleId, bool online) {
  const auto found = roles_.find(roleId);
  if (found == roles_.end()) return;
  OtherRoleInfo& info = *found->second.info;
  info.about.online = online;
  info.waits = false;
  if (!online) info.about.logouttime = std::uint32_t(GlobalDatas::Datas().CurServerTime() - 1);
  changed(roleId);
}

// Who fights on while his line is down is offline.
void OtherRoles::SetFight(const std::string& roleId, std::uint32_t fightingStatus) {
  constexpr std::uint32_t kHere = 1, kFights = 2, kWaits = 1;
  const auto found = roles_.find(roleId);
  // A fight message neither creates an entry nor brings an offline player back online.
  if (found == roles_.end() || !found->second.info->about.online) return;
  // Status 2 gives online 2 and no waiting; status 1 gives online 1 with waits set.
  found->second.info->about.online = fightingStatus == kFights ? kFights : kHere;
  found->second.info->waits = fightingStatus == kWaits;
  changed(roleId);
}

void OtherRoles::AddName(const std::string& roleId, const std::string& name) {
  OtherRoleInfo& info = *Of(roleId).info;
  // The name only fills a gap: once a summary has come, its own name stands.
  if (!info.IsGetRoleInfo) info.about.RoleName = name;
}
