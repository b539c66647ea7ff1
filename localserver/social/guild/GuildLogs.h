#pragma once

#include "localserver/social/guild/Guilds.h"

#include <set>
#include <string>
#include <vector>

namespace localserver {

// The logs on a guild's pages: events, draws of the wheel, donations. Players who have one of the pages open get new
// entries immediately.
//
//   lobby.Part<GuildLogs>().Note(guild, kGuildJoined, {player.Uid()});
enum GuildEvent : std::uint32_t {
  kGuildJoined = 1001,
  kGuildLeft = 1002,  // with the officer as second role: expelled
  kGuildPost = 1003,
  kGuildSkill = 1007,
  kGuildSkillSpedUp = 1008,
};  // StdNotice

class GuildLogs {
public:
  explicit GuildLogs(Lobby& lobby);

  // The parameters are roles, except for the last one of `kGuildPost`: the new post. For skills: role, skill, and the
  // new level if it has one.
  void Note(const Guild& guild, GuildEvent event, const std::vector<std::string>& parameters) const;
  void Note(const Guild& guild, const PROTO_ARMY_FRAME::TlogWelfare& drawn) const;
  void Note(const Guild& guild, const PROTO_ARMY_FRAME::TlogDonate& given) const;

  PROTO_ARMY_FRAME::TSM_LOG_ARMY_LIST Events(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_LOG_WELFARE_LIST Draws(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_LOG_DONATE_LIST Donations(const Guild& guild) const;

  std::set<RoleId> watching;

private:
  enum Kind { Event, Draw, Donation };
  struct Line {
    std::uint64_t time;
    std::uint32_t what, count;
    std::string roles;
  };
  void Keep(const Guild& guild, Kind kind, std::uint32_t what, std::uint32_t count, const std::string& roles) const;
  std::vector<Line> Lines(const Guild& guild, Kind kind) const;
  template <class T> void Send(const Guild& guild, const T& record) const;

  Lobby& lobby_;
};

}  // namespace localserver
