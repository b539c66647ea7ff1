#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "tables/rows_guild.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace localserver {

enum GuildError : std::uint32_t {
  eGuild_Applied = 739,  // not a refusal: an officer will decide
  eGuild_Gone = 4401,    // there is no such guild, or they are in none
  eGuild_InGuild = 4402,
  eGuild_Full = 4403,
  eGuild_Closed = 4404,   // it accepts nobody
  eGuild_TooLow = 4405,   // their rank or VIP level
  eGuild_NoRight = 4406,  // their post doesn't allow it
  eGuild_NotFound = 4407,
  eGuild_Leader = 4408,  // leads others, and can't leave them
  eGuild_NoPost = 4409,  // the guild's level has no free post of this kind
  eGuild_NoInvites = 4410,
  eGuild_NoMember = 4411,  // they have left, or may not be touched
  eGuild_BadWord = 4412,
  eGuild_Given = 4420,  // as much as is taken from one member a day
  eGuild_Drawn = 4421,  // all of today's draws
};

struct Guild {
  std::int64_t id = 0;  // also the number by which players can find it
  std::string name, notice, manifesto;
  std::uint32_t level = 1, exp = 0;  // since this level began
  PROTO_ARMY_FRAME::EJoinSet joinSet{};
  std::uint32_t joinLevel = 1, joinVip = 0;
  std::int64_t created = 0;  // Unix time

  std::string Uid() const { return std::to_string(id); }  // as records name it
  const StdLegion& Row() const;                           // the values of its level
};

// Guilds, their members and positions. One per lobby; what it returns is a copy of the database's content:
//
//   Guilds& guilds = lobby.Part<Guilds>();
//   const Guild guild = guilds.Need(player, &StdLegionMemLimit::Notice);  // refuses who is in none, or whose post
//   lacks the right guilds.Tell(guild, TSM_ARMY_NOTICE_CHG{.Notice = …});                 // its members who are here
//
// A feature of the guild is a file …Feature.cpp in this folder with its own tables. Data that new members need at once
// is sent in `OnWelcome`.
class Guilds {
public:
  using Right = std::int32_t StdLegionMemLimit::*;
  using Job = PROTO_ARMY_FRAME::EArmyJob;
  struct Member {
    RoleId role = 0;
    Job job{};
    std::uint32_t contribution = 0;  // all that they have ever given to it
    std::uint32_t joined = 0;        // Unix time
  };

  explicit Guilds(Lobby& lobby);

  std::optional<Guild> Of(RoleId role) const;  // nothing: they are in none
  std::optional<Guild> Find(std::int64_t id) const;
  Guild Need(const Player& player) const;
  Guild Need(const Player& player, Right right) const;
  bool May(RoleId role, Right right) const;
  std::vector<Member> Members(const Guild& guild) const;  // the highest position first, then the largest donations
  std::optional<Member> MemberOf(RoleId role) const;
  std::uint32_t CountOf(const Guild& guild) const;
  bool HasRoom(const Guild& guild) const { return std::cmp_less(CountOf(guild), guild.Row().Member_Count); }
  std::vector<Guild> All() const;                                       // those that take people first, then the best
  std::uint32_t PlaceOf(const Guild& guild) const;                      // among all, by level, experience and age
  std::vector<Guild> Best(std::uint32_t from, std::uint32_t to) const;  // in that order, both places included

  template <class T> void Tell(const Guild& guild, const T& record) const {
    for (const Member& one : Members(guild))
      if (const auto here = lobby_.Online(one.role)) here->Send(record);
  }
  template <class T> void TellThose(const Guild& guild, Right may, const T& record) const {
    for (const Member& one : Members(guild))
      if (const auto here = lobby_.Online(one.role); here && May(one.role, may)) here->Send(record);
  }

  // Work for the guild: experience for all, which raises its level, and what the member has given.
  void Gain(const Guild& guild, std::uint32_t exp) const;
  void Contribute(const Player& member, std::uint32_t amount) const;

  // Adds a feature's data to the members' rows of the list.
  using Row = PROTO_ARMY_FRAME::TMember;
  std::vector<std::function<void(RoleId role, Row& row)>> rows;

  // Runs after a member has received their guild's data: on entering, and when they have joined it.
  using Welcome = std::function<void(const Player& member, const Guild& guild)>;
  void OnWelcome(Welcome tell) { welcome_.push_back(std::move(tell)); }
  // A member has left or was expelled; the feature deletes their data.
  void OnLeft(Welcome end) { left_.push_back(std::move(end)); }
  // The guild has been dissolved.
  void OnEnded(std::function<void(const Guild& guild)> forget) { ended_.push_back(std::move(forget)); }

  // ---- who comes and goes. Each refuses what can't be, and all who are concerned hear it.
  void Found(Player& player, const PROTO_ARMY_FRAME::TCM_ARMY_CREATE& wish);
  void Apply(Player& player, std::int64_t guild);  // an open guild takes them at once
  void ApplyToAll(Player& player);
  void Leave(Player& player);
  void End(Player& player);  // the leader, once they are alone in it
  void Answer(Player& officer, const std::vector<std::uint32_t>& applications, bool pass);
  void Expel(Player& officer, RoleId whom);
  void SetJob(Player& officer, RoleId whom, Job job);
  void FollowAbsentLeader(const Player& member) const;  // a guild isn't left alone for weeks

  // ---- what they hear
  void TellAll(const Player& player) const;                            // as on entering
  void TellInfo(const Player& player, bool celebrates = false) const;  // a new level, once to each member
  PROTO_ARMY_FRAME::TSM_ARMY_INFO InfoOf(const Guild& guild, const Member& member) const;
  PROTO_ARMY_FRAME::TSM_MEMBER_LIST ListOf(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_ARMY_JOB_INFO JobsOf(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_APPROVE_LIST ApplicationsTo(const Guild& guild) const;
  PROTO_ARMY_FRAME::TArmyInfo Describe(const Guild& guild) const;
  std::uint32_t InvitesOf(const Guild& guild) const;                       // into the world's chat, today
  void NeedFreeName(const std::string& name, std::int64_t own = 0) const;  // refuses one that another guild has
  void Changed(const Player& member) const;                                // what others see of them

private:
  std::uint32_t WhyNot(const Player& player, const Guild& guild) const;  // they can't come into it; 0: they can
  bool Ask(const Player& player, const Guild& guild) const;              // false: it has more to answer than it will
  void Join(const Player& player, const Guild& guild, Job job) const;    // call `TellMembers` to notify the others
  // `officer`: expels them; null: they leave by themselves.
  void Remove(const Player& player, const Guild& guild, const Player* officer = nullptr) const;
  void DropApplication(std::uint32_t id, std::int64_t guild) const;
  void Appoint(RoleId whom, Job job) const;
  Member Subordinate(const Player& officer, const Guild& guild, RoleId whom) const;  // refuses others
  void TellMembers(const Guild& guild) const;                                        // sends the list of members
  void Lead(const Guild& guild, RoleId whom) const;
  void Forget(const Guild& guild) const;  // deletes a guild without members

  Lobby& lobby_;
  std::vector<Welcome> welcome_, left_;
  std::vector<std::function<void(const Guild&)>> ended_;
};

// Texts by officers are shown to everybody: one line without mark-up, of limited length.
std::string GuildText(const std::string& text, std::size_t longest);
// Refuses a VIP level that doesn't exist: a guild that requires it would accept nobody.
void NeedVipLevel(std::uint32_t level);
// A price from StdOther: its currency and amount.
ItemCount GuildPrice(int row);

}  // namespace localserver
