#include "social/people/OtherRoles.h"

#include "base/Clock.h"
#include "net/session/NetSubsystem.h"

#include <utility>

namespace {
constexpr std::int64_t kFresh = 30, kPatience = 15;  // s
}

void OtherRoles::GetOtherRoleInfo(const std::string& roleId, Told OnUpdateCallback, bool bRealTime,
                                  bool isReceiveDefaultCallback) {
  if (roleId.empty()) return;
  const std::int64_t now = Clock::UnixTime();
  const bool known = roles_.contains(roleId);
  Entry& entry = roles_[roleId];
  if (!known) entry.info = std::make_shared<OtherRoleInfo>(OtherRoleInfo{.roleId = roleId});
  const std::shared_ptr<OtherRoleInfo> info = entry.info;
  if (known && !bRealTime && now - info->timestamp <= kFresh) return OnUpdateCallback(*info);
  entry.waiting.push_back(OnUpdateCallback);
  if (bRealTime || now - info->sendTime > kPatience) {
    info->sendTime = now;
    NetSubsystem::Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = roleId});
  }
  if (!known && isReceiveDefaultCallback) OnUpdateCallback(*info);
}

std::shared_ptr<const OtherRoleInfo> OtherRoles::GetOtherRoleInfo(const std::string& roleId) const {
  const auto found = roles_.find(roleId);
  return found == roles_.end() ? nullptr : found->second.info;
}

void OtherRoles::AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about) {
  Entry& entry = roles_[roleId];
  if (!entry.info) entry.info = std::make_shared<OtherRoleInfo>(OtherRoleInfo{.roleId = roleId});
  const std::shared_ptr<OtherRoleInfo> info = entry.info;
  info->timestamp = Clock::UnixTime();
  if (about) {
    info->about = *about;
    info->IsGetRoleInfo = true;
  }
  for (const Told& told : std::exchange(entry.waiting, {})) told(*info);
}

void OtherRoles::SetOnline(const std::string& roleId, bool online) {
  if (const auto found = roles_.find(roleId); found != roles_.end()) found->second.info->about.online = online;
}
