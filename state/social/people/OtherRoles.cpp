#include "state/social/people/OtherRoles.h"

#include "net/session/NetSubsystem.h"

#include <algorithm>
#include <utility>

OtherRoles::OtherRoles()
    : Summaries([](const std::string& id) {
        NetSubsystem::Send(PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST{.RoleID = id});
      }) {}

void OtherRoles::AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about) {
  const std::shared_ptr<OtherRoleInfo> info = InfoOf(roleId);
  if (about) {
    const auto before = std::exchange(info->about, *about);
    info->about.logouttime = std::max(info->about.logouttime, before.logouttime);
    if (info->about.RoleName.empty()) info->about.RoleName = before.RoleName;  // known from a search, for example
    info->IsGetRoleInfo = true;
  }
  Answered(roleId);
}

void OtherRoles::SetOnline(const std::string& roleId, bool online) {
  if (!Known(roleId)) return;
  OtherRoleInfo& info = *InfoOf(roleId);
  info.about.online = online;
  if (!online) info.about.logouttime = std::uint32_t(GlobalDatas::Datas().CurServerTime() - 1);
  changed(roleId);
}

// Players who have lost their connection during a battle stay offline. Some servers send the list of friends before
// their summaries, which may not say who fights.
void OtherRoles::SetFight(const std::string& roleId, std::uint32_t fightingStatus) {
  constexpr std::uint32_t kHere = 1, kFights = 2;
  OtherRoleInfo& info = *InfoOf(roleId);
  info.fight = fightingStatus;
  if (info.about.online) info.about.online = fightingStatus == kFights ? kFights : kHere;
  changed(roleId);
}

void OtherRoles::AddName(const std::string& roleId, const std::string& name) {
  OtherRoleInfo& info = *InfoOf(roleId);
  if (!info.IsGetRoleInfo) info.about.RoleName = name;
}
