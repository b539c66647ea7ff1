#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ROLEABSTRACT.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// What the player sees of another one, or of himself: the server's summary, under the record's own names.
struct OtherRoleInfo {
  std::string roleId;
  PROTO_ROLEABSTRACT::stRoleAbstract about{.country = 1, .Level = 1};
  bool IsGetRoleInfo = false;             // the server has told
  std::int64_t timestamp = 0, sendTime = 0;  // Unix time of the last answer, of the last question
};

// Summaries of players, asked for when somebody wants to show them:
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

  void AddRoleAbstract(const std::string& roleId, const PROTO_ROLEABSTRACT::stRoleAbstract* about);
  void SetOnline(const std::string& roleId, bool online);
  void ClearOtherRoleInfoCB() { roles_.clear(); }  // nobody is told any more

private:
  struct Entry {
    std::shared_ptr<OtherRoleInfo> info;
    std::vector<Told> waiting;
  };
  std::map<std::string, Entry> roles_;
};
