#pragma once

#include "core/state/LoginDatas.h"
#include "state/social/people/OtherRoleInfo.h"
#include "state/social/people/Summaries.h"

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

// Summaries of players, requested when they are needed. Rows that show a player are PersonCells; other code asks:
//
//   OtherRoles::Ins().GetOtherRoleInfo(
//       id, {*this, [this](const OtherRoleInfo& who) { UpdateLabel("Name", who.about.RoleName); }});
//
// The callback comes at once, perhaps with an empty summary, and again when there is a newer one.
class OtherRoles : public LoginDatas<OtherRoles>, public Summaries<OtherRoleInfo> {
public:
  OtherRoles();
  void GetOtherRoleInfo(const std::string& roleId, OnInfo OnUpdateCallback, bool bRealTime = false,
                        bool isReceiveDefaultCallback = true) {
    Get(roleId, std::move(OnUpdateCallback), bRealTime, isReceiveDefaultCallback);
  }
  std::shared_ptr<const OtherRoleInfo> GetOtherRoleInfo(const std::string& roleId) const { return Known(roleId); }

  // `changed` is also called when a player logs in or out, or begins to wait or fight.
  void AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about);
  void SetOnline(const std::string& roleId, bool online);
  void SetFight(const std::string& roleId, std::uint32_t fightingStatus);  // as sent to friends: TFriendInfo
  void AddName(const std::string& roleId, const std::string& name);        // from a search, until there is a summary
};
