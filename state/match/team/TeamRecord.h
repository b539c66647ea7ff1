#pragma once

#include "base/Callback.h"
#include "protocol/PROTO_TEAM.h"

#include <cstdint>
#include <functional>
#include <string>

struct StdTeamMode;

// A team, from the server's messages. Only they change it; screens listen to `changed` and redraw.
//
//   if (MatchDatas::Ins().mTeamInfodata) …  // they are in a team
class TeamRecord : public Tracked {
public:
  explicit operator bool() const { return exists_; }
  const PROTO_TEAM::TSM_TEAM_INFO* operator->() const { return &info_; }
  const PROTO_TEAM::TSM_TEAM_INFO& operator*() const { return info_; }
  const StdTeamMode* Mode() const;  // null: in no team, or its row is missing
  std::uint32_t LeastRank() const;  // from which on one may play that in a team

  const PROTO_TEAM::stTeamMember* Member(const std::string& role) const;
  const PROTO_TEAM::stTeamMember* Own() const;  // the player
  bool OwnerisCaptain() const { return Own() && Own()->IsCaptain == 1; }
  bool OwnerisReady() const { return Own() && Own()->IsReady == 1; }
  bool IsTeam() const { return exists_ && info_.Members.size() > 1; }

  void Apply(const PROTO_TEAM::TSM_TEAM_INFO& info);
  void Apply(const PROTO_TEAM::TSM_TEAM_ADD& added);
  void Apply(const PROTO_TEAM::TSM_TEAM_DEL& gone);
  void Apply(const PROTO_TEAM::TSM_TEAM_READY& ready);
  void Apply(const PROTO_TEAM::TSM_TEAM_CAPTAIN_CHG& captain);
  void Apply(const PROTO_TEAM::TSM_TEAM_CHANGE_MODE& mode);
  void Apply(const PROTO_TEAM::TSM_TEAM_CHANGE_VEHICLE& vehicle);
  void Clear();

  VoidFunctionCallback changed;

private:
  PROTO_TEAM::stTeamMember* Find(const std::string& role);
  void Change(const std::string& role, const std::function<void(PROTO_TEAM::stTeamMember&)>& change);

  PROTO_TEAM::TSM_TEAM_INFO info_;
  bool exists_ = false;
};
