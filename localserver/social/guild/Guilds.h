#pragma once

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/tables.h"
#include "tables/rows_guild.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver {

enum GuildError : std::uint32_t {
  eGuild_Applied = 739,  // not a refusal: an officer will decide
  eGuild_Gone = 4401,    // the guild doesn't exist
  eGuild_InGuild = 4402,
  eGuild_Full = 4403,
  eGuild_Closed = 4404,   // the guild accepts no new members
  eGuild_TooLow = 4405,   // the player's rank or VIP level is too low
  eGuild_NoRight = 4406,  // the member's post doesn't allow this
  eGuild_NotFound = 4407,
  eGuild_Leader = 4408,  // the leader can't leave while there are other members
  eGuild_NoPost = 4409,  // the guild's level has no free post of this kind
  eGuild_NoInvites = 4410,
  eGuild_NoMember = 4411,  // not a member any more, or with an equal or higher post
  eGuild_BadWord = 4412,
  eGuild_None = 4413,   // the player is in no guild
  eGuild_Given = 4420,  // today's limit for donations is reached
  eGuild_Drawn = 4421,  // today's draws are used up
};

struct Guild {
  std::int64_t id = 0;  // also the number with which players search for the guild
  std::string name, notice, manifesto;
  std::uint32_t level = 1, exp = 0;  // exp: since this level was reached
  PROTO_ARMY_FRAME::EJoinSet joinSet{};
  std::uint32_t joinLevel = 1, joinVip = 0;
  std::int64_t created = 0;  // Unix time

  std::string Uid() const { return std::to_string(id); }  // the guild's id in records
  const StdLegion& Row() const;                           // the values of the guild's level
};

// Guilds, their members and posts. One per lobby; the returned values are copies of the database's content:
//
//   Guilds& guilds = lobby.Part<Guilds>();
//   const Guild guild = guilds.Need(player, &StdLegionMemLimit::Notice);  // refuses players without this right
//   guilds.Send(guild, TSM_ARMY_NOTICE_CHG{.Notice = …});                 // to all members who are online
//
// A feature of the guild is a file …Feature.cpp in this folder with its own tables. Data that new members need
// immediately is sent in `OnWelcome`.
class Guilds {
public:
  using Right = std::int32_t StdLegionMemLimit::*;
  using Job = PROTO_ARMY_FRAME::EArmyJob;
  struct Member {
    RoleId role = 0;
    Job job{};
    std::uint32_t contribution = 0;  // all donations
    std::uint32_t joined = 0;        // Unix time
  };

  explicit Guilds(Lobby& lobby);

  std::optional<Guild> Of(RoleId role) const;  // nothing if the player has no guild
  std::optional<Guild> Find(std::int64_t id) const;
  Guild Need(const Player& player) const;
  Guild Need(const Player& player, Right right) const;
  bool May(RoleId role, Right right) const;
  std::vector<Member> Members(const Guild& guild) const;  // the highest post first, then the largest donations
  std::optional<Member> MemberOf(RoleId role) const;
  std::uint32_t CountOf(const Guild& guild) const;
  bool HasRoom(const Guild& guild) const { return std::cmp_less(CountOf(guild), guild.Row().Member_Count); }
  // A guild among all others.
  struct Entry {
    Guild guild;
    std::uint32_t place = 0, members = 0;
    RoleId leader = 0;
    bool HasRoom() const { return std::cmp_less(members, guild.Row().Member_Count); }
  };
  std::vector<Entry> All() const;                   // guilds that accept members first, then by place
  std::uint32_t PlaceOf(const Guild& guild) const;  // among all guilds, by level, experience and age
  std::vector<Guild> Best(std::uint32_t from, std::uint32_t to) const;  // in that order, both inclusive

  template <class T> void Send(const Guild& guild, const T& record) const {
    for (const Member& one : Members(guild))
      if (const auto here = lobby_.Online(one.role)) here->Send(record);
  }
  // What a member has changed: to them at once, to the others as `Lobby::TellOthers` does. `about`: which of several
  // things the record describes.
  template <class T> void Tell(const Player& by, const Guild& guild, const T& record, std::int64_t about = 0) const {
    by.Send(record);
    const std::string what = std::string(T::kRecord.name) + std::to_string(about) + " of guild " + guild.Uid();
    lobby_.schedule.TellOthers(what, [this, by = by.role, guild, record] {
      for (const Member& one : Members(guild))
        if (const auto here = lobby_.Online(one.role); here && one.role != by) here->Send(record);
    });
  }
  template <class T> void Send(const Guild& guild, Right may, const T& record) const {  // to members with this right
    for (const Member& one : Members(guild))
      if (const auto here = lobby_.Online(one.role); here && May(one.role, may)) here->Send(record);
  }

  // The results of a member's work: experience for the guild, which raises its level, and the member's own
  // contribution.
  void Gain(const Guild& guild, std::uint32_t exp) const;
  void Contribute(const Player& member, std::uint32_t amount) const;

  // Adds a feature's data to the rows of the member list.
  using Row = PROTO_ARMY_FRAME::TMember;
  std::vector<std::function<void(RoleId role, Row& row)>> rows;
  // Draws that the wheel still gives the member today: the game marks its tab with a red dot.
  std::function<std::uint32_t(const Player& member, const Guild& guild)> DrawsLeft = [](const Player&, const Guild&) {
    return 0u;
  };

  // Runs after a member has received their guild's data: after the login, after joining, and after each new level of
  // the guild, since it may allow more.
  using Welcome = std::function<void(const Player& member, const Guild& guild)>;
  void OnWelcome(Welcome send) { welcome_.push_back(std::move(send)); }
  void OnWelcomeAndNewDay(Welcome send);  // also on each new day
  // A member has left or was expelled; the feature deletes their data.
  using Farewell = std::function<void(const Player& member, const Guild& guild, bool expelled)>;
  void OnLeft(Farewell end) { left_.push_back(std::move(end)); }
  // The guild has been dissolved.
  void OnEnded(std::function<void(const Guild& guild)> forget) { ended_.push_back(std::move(forget)); }

  // ---- membership: requests refuse what isn't possible, and notify all players concerned
  void Found(Player& player, const PROTO_ARMY_FRAME::TCM_ARMY_CREATE& request);
  void Apply(Player& player, std::int64_t guild);  // an open guild accepts the player immediately
  void ApplyToAll(Player& player);
  void Leave(Player& player);
  void End(Player& player);  // only the leader, as the last member
  void Answer(Player& officer, const std::vector<std::uint32_t>& applications, bool pass);
  void Expel(Player& officer, RoleId role);
  void SetJob(Player& officer, RoleId role, Job job);
  void FollowAbsentLeader(const Player& member) const;  // replaces a leader who has been absent for weeks

  // ---- messages
  void SendAll(const Player& player) const;  // the same as after the login
  // `celebrates`: shows the new level, once to each member.
  void SendInfo(const Player& player, bool celebrates = false) const;
  PROTO_ARMY_FRAME::TSM_ARMY_INFO InfoOf(const Guild& guild, const Member& member) const;
  PROTO_ARMY_FRAME::TSM_MEMBER_LIST ListOf(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_ARMY_JOB_INFO JobsOf(const Guild& guild) const;
  PROTO_ARMY_FRAME::TSM_APPROVE_LIST ApplicationsTo(const Guild& guild) const;
  PROTO_ARMY_FRAME::TArmyInfo Describe(const Guild& guild) const;
  static PROTO_ARMY_FRAME::TArmyInfo Describe(const Entry& entry);
  std::uint32_t InvitesOf(const Guild& guild) const;                       // invitations in the world chat today
  void CountInvitation(const Player& officer) const;                       // refuses it if none is left today
  void NeedFreeName(const std::string& name, std::int64_t own = 0) const;  // refuses the name of another guild
  void Changed(const Player& member) const;                                // after a change of the member's summary

private:
  static std::uint32_t WhyNot(const Guild& guild, std::uint32_t level, std::uint32_t vip, bool hasRoom);
  bool Ask(const Player& player, const Guild& guild) const;  // false: the guild has too many open applications
  void Join(const Player& player, const Guild& guild, Job job) const;  // call `SendMembers` to notify the others
  // `officer`: who expels the player; null: the player leaves.
  void Remove(const Player& player, const Guild& guild, const Player* officer = nullptr) const;
  void RemoveDeleted(const Player& member) const;  // who deletes their account
  void DropApplication(std::uint32_t id, std::int64_t guild) const;
  void DropApplications(RoleId role) const;                       // all of this player
  void Appoint(RoleId role, Job job, bool isTold = false) const;  // `isTold`: they get another mail about it
  // Refuses members whose post isn't lower.
  Member Subordinate(const Player& officer, const Guild& guild, RoleId role) const;
  void SendMembers(const Guild& guild) const;                             // sends the list of members
  void Lead(const Guild& guild, RoleId role, bool isTold = false) const;  // `isTold`: the old leader
  void Forget(const Guild& guild) const;                                  // deletes a guild without members
  void ForgetEmpty() const;                                               // deletes those that older databases have

  Lobby& lobby_;
  std::vector<Welcome> welcome_;
  std::vector<Farewell> left_;
  std::vector<std::function<void(const Guild&)>> ended_;
};

// Returns a guild's name without surrounding blanks, and refuses what the game refuses.
std::string CheckGuildName(std::string_view typed);
// A text by an officer, which all players can see: one line without mark-up, of limited length.
std::string GuildText(const std::string& text, std::size_t longest);
// Refuses a VIP level that doesn't exist, since the guild would accept no player.
void NeedVipLevel(std::uint32_t level);
// A price from StdOther, with its currency.
ItemCount GuildPrice(int row);

}  // namespace localserver
