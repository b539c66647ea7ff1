#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "social/people/OtherRoleInfo.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// Summaries of players, asked for when somebody wants to show them. Rows that show a player are PersonCells; others ask:
//
//   OtherRoles::Ins().GetOtherRoleInfo(id, {*this, [this](const OtherRoleInfo& who) { UpdateLabel("Name", who.about.RoleName); }});
//
// The callback comes at once, perhaps with an empty summary, and again when there is a newer one.
class OtherRoles : public LoginDatas<OtherRoles> {
public:
  using Told = Callback<void(const OtherRoleInfo&)>;
  // bRealTime: what is known already isn't good enough. isReceiveDefaultCallback: an empty summary is better than none.
  void GetOtherRoleInfo(const std::string& roleId, Told OnUpdateCallback, bool bRealTime = false,
                        bool isReceiveDefaultCallback = true);
  std::shared_ptr<const OtherRoleInfo> GetOtherRoleInfo(const std::string& roleId) const;  // null: never heard of
  // What is known, however old, and asks behind that unless it is fresh: `changed` tells when there is an answer.
  std::shared_ptr<const OtherRoleInfo> Follow(const std::string& roleId);

  // After each answer, and when somebody comes, goes, waits or fights.
  Callback<void(const std::string& roleId)> changed;

  void AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about);
  void SetOnline(const std::string& roleId, bool online);
  void SetFight(const std::string& roleId, std::uint32_t fightingStatus);  // as friends hear it: TFriendInfo
  void AddName(const std::string& roleId, const std::string& name);        // from a search, until there is a summary

private:
  struct Entry {
    std::shared_ptr<OtherRoleInfo> info;
    std::vector<Told> waiting;
  };
  Entry& Of(const std::string& roleId);
  static void Ask(OtherRoleInfo& info, bool now);
  std::map<std::string, Entry> roles_;
};
