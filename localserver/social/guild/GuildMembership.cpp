// Joining and leaving guilds, and their leadership.
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/NameLooks.h"
#include "localserver/social/Chat.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/GuildLogs.h"
#include "localserver/social/guild/Guilds.h"
#include "rules/lobby/Errors.h"
#include "rules/social/GuildPosts.h"
#include "tables/row_names.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>

namespace localserver {

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::size_t kMostWaiting = 100;             // applications to one guild
constexpr std::size_t kAtOnce = 20;                   // guilds to which one tap applies
constexpr std::int64_t kPatience = 14 * Clock::kDay;  // s for which a leader may be away

// How many members can have a post, by the guild's level; 0: any number.
std::int32_t PostsOf(const Guild& guild, Guilds::Job job) {
  // A row of StdLegion belongs to the guild's level, so the limits can change with it. Jobs
  // without a limit of their own, such as the leader's and the normal member's, are refused here;
  // SetJob has to deal with these two before it asks.
  const StdLegion& row = guild.Row();
  switch (job) {
    case eArmyJob_ViceMaster: return row.ViceCaption_Count;
    case eArmyJob_CommanderRazi: return row.instructor1;
    case eArmyJob_CommanderArmored: return row.instructor2;
    case eArmyJob_CommanderHelicopter: return row.instructor3;
    case eArmyJob_CommanderRPG: return row.instructor4;
    default: throw Refused(eGuild_NoPost);
  }
}

}  // namespace

void Guilds::Found(Player& player, const TCM_ARMY_CREATE& request) {
  player.Need(FunctionType::ArmyGroup);
  if (Of(player.role)) throw Refused(eGuild_InGuild);
  const std::string name = CheckGuildName(request.Name);
  // All conditions are checked before the price is paid and the guild is stored.
  NeedFreeName(name);
  NeedVipLevel(request.JoinVip);
  player.Pay(GuildPrice(OtherRow::GuildFoundingPrice));
  // The number of rows in StdRoleInfo is taken as the highest level. With 80 rows, a requested
  // level of 0 becomes 1 and one of 200 becomes 80, so the guild can't demand more than the table
  // has.
  const auto highest = std::uint32_t(GetMetaDataMap<StdRoleInfo>().size());
  lobby_.db.Run("INSERT INTO guild (name, join_set, join_level, join_vip, created) VALUES (?, ?, ?, ?, ?)", name,
                request.JoinSet, std::clamp(request.JoinLevel, 1u, highest), request.JoinVip, Clock::UnixTime());
  // Must be read before the next insertion, and Join makes one.
  const std::int64_t id = lobby_.db.LastId();
  lobby_.Part<GuildNames>().Store(id, name);
  Join(player, *Find(id), eArmyJob_Master);  // the founder gets all messages directly
}

// ---- applications

// Why a player of this level can't join; 0: they can.
std::uint32_t Guilds::WhyNot(const Guild& guild, std::uint32_t level, std::uint32_t vip, bool hasRoom) {
  // Only the first reason is reported: a closed guild says so even if it is also full and the
  // player's level too low.
  if (guild.joinSet == eJoinSet_Prohibit) return eGuild_Closed;
  if (level < guild.joinLevel || vip < guild.joinVip) return eGuild_TooLow;
  return hasRoom ? 0 : std::uint32_t(eGuild_Full);
}

bool Guilds::Ask(const Player& player, const Guild& guild) const {
  const std::vector<TApprove> waiting = ApplicationsTo(guild).List;
  // Comes before the limit, so that players who are already waiting get the same answer again even
  // when the list is full. False therefore means only that there is no place for a new
  // application.
  if (std::ranges::count(waiting, player.Uid(), &TApprove::RoleID)) return true;  // players may repeat it
  if (waiting.size() >= kMostWaiting) return false;
  lobby_.db.Run("INSERT INTO guild_application (guild, role) VALUES (?, ?)", guild.id, player.role);
  Send(guild, &StdLegionMemLimit::Approval,
       TSM_APPROVE_ADD{.ID = std::uint32_t(lobby_.db.LastId()), .RoleID = player.Uid()});
  return true;
}

void Guilds::Apply(Player& player, std::int64_t id) {
  player.Need(FunctionType::ArmyGroup);
  if (Of(player.role)) throw Refused(eGuild_InGuild);
  const auto guild = Find(id);
  if (!guild) throw Refused(eGuild_Gone);
  if (const std::uint32_t why = WhyNot(*guild, player.Level(), VipLevel(player), HasRoom(*guild))) throw Refused(why);
  // Comes after the other checks, so a closed or full guild is reported as such and not as haste.
  lobby_.Part<Chat>().NeedPause(player, eRoom_TooFast);  // the members see who comes and goes, its officers who asks
  if (guild->joinSet == eJoinSet_Immediate) {
    Join(player, *guild, eArmyJob_Normal);
    // Join has sent the list to the new member only; this is for the whole guild.
    return SendMembers(*guild);
  }
  if (!Ask(player, *guild)) throw Refused(eGuild_Full);
  player.Send(TSM_ARMY_ERROR{.Error = eGuild_Applied});  // not thrown: that would undo the application
}

void Guilds::ApplyToAll(Player& player) {
  player.Need(FunctionType::ArmyGroup);
  if (Of(player.role)) throw Refused(eGuild_InGuild);
  std::vector<Guild> open;
  const std::uint32_t level = player.Level(), vip = VipLevel(player);
  // Guilds are taken in the order of All, with the same conditions as for a single application.
  for (Entry& one : All())
    if (!WhyNot(one.guild, level, vip, one.HasRoom())) open.push_back(std::move(one.guild));
  if (open.empty()) throw Refused(eGuild_NotFound);
  lobby_.Part<Chat>().NeedPause(player, eRoom_TooFast);
  // A guild that takes players at once has precedence, wherever it stands. If A wants applications
  // and B and C don't, the player joins B, and nothing is sent to A.
  const auto takes = std::ranges::find(open, eJoinSet_Immediate, &Guild::joinSet);
  if (takes != open.end()) {
    Join(player, *takes, eArmyJob_Normal);
    return SendMembers(*takes);
  }
  // The results are ignored: a guild whose list of applications is full is passed over, but still
  // counts as one of the kAtOnce.
  for (std::size_t i = 0; i < std::min(open.size(), kAtOnce); ++i) Ask(player, open[i]);
  player.Send(TSM_ARMY_ERROR{.Error = eGuild_Applied});
}

void Guilds::DropApplication(std::uint32_t id, std::int64_t to) const {
  // If the application is already gone, nobody is told about it a second time. `to` only decides
  // who gets the message; the row is found by its id alone.
  if (!lobby_.db.Run("DELETE FROM guild_application WHERE id = ?", id)) return;
  if (const auto guild = Find(to)) Send(*guild, &StdLegionMemLimit::Approval, TSM_APPROVE_DEL{.ID = id});
}

void Guilds::DropApplications(RoleId role) const {
  for (const auto& [id, to] :
       lobby_.db.Rows<std::uint32_t, std::int64_t>("SELECT id, guild FROM guild_application WHERE role = ?", role))
    DropApplication(id, to);
}

void Guilds::Answer(Player& officer, const std::vector<std::uint32_t>& applications, bool pass) {
  const Guild guild = Need(officer, &StdLegionMemLimit::Approval);
  bool joined = false;
  for (const std::uint32_t id : applications) {
    // The guild is part of the condition, so ids of applications to other guilds are passed over.
    const auto role =
        lobby_.db.First<RoleId>("SELECT role FROM guild_application WHERE id = ? AND guild = ?", id, guild.id);
    if (!role) continue;            // another officer was faster
    // Asked again for each application, since every Join takes a place. With 2 places left and 3
    // applications to accept, two players join, and the third application stays, because the loop
    // ends before it is dropped.
    if (pass && !HasRoom(guild)) {  // not thrown: the players who have just joined stay
      officer.Send(TSM_ARMY_ERROR{.Error = eGuild_Full});
      break;
    }
    DropApplication(id, guild.id);
    const Player player = lobby_.Of(*role);
    // The application is dropped without an answer if the role has no name or has found a guild in
    // the meantime.
    if (player.Name().empty() || Of(*role)) continue;
    // A refusal is always mailed, an acceptance only to players who can't be reached now.
    if (!pass || !lobby_.Reaches(*role))  // else the game announces the new guild
      lobby_.Part<Mails>().Send(*role, {.template_ = pass ? kAcceptedMail : kDeclinedMail, .params = {guild.name}});
    if (!pass) continue;
    Join(player, guild, eArmyJob_Normal);
    joined = true;
  }
  if (joined) SendMembers(guild);  // once for all new members
}

// ---- members

void Guilds::Join(const Player& player, const Guild& guild, Job job) const {
  // Nothing is checked here: callers must have made sure that the player may join and that there
  // is room. They also send the new list to the other members, so that Answer can do it once for
  // several players. Found needn't, as the founder is alone.
  lobby_.db.Run("INSERT OR REPLACE INTO guild_member (role, guild, job, joined, level_seen) VALUES (?, ?, ?, ?, ?)",
                player.role, guild.id, job, Clock::UnixTime(), guild.level);
  // Withdraws the applications to other guilds, too, so that no officer there can still accept a
  // player who already has a guild.
  DropApplications(player.role);
  lobby_.Part<GuildLogs>().Note(guild, kGuildJoined, {player.Uid()});
  SendAll(player);
  player.Send(ListOf(guild));
  Changed(player);
  Did(player, PROTO_TASKCOND::ETaskCondType_JoinArmy);
}

void Guilds::Remove(const Player& player, const Guild& guild, const Player* officer) const {
  Player member = player;
  lobby_.EndDays(member);  // what they have earned on their last day here still belongs to a member
  lobby_.db.Run("DELETE FROM guild_member WHERE role = ?", player.role);
  if (officer) {
    lobby_.Part<GuildLogs>().Note(guild, kGuildLeft, {player.Uid(), officer->Uid()});
    lobby_.Part<Mails>().Send(player.role, {.template_ = kExpelledMail, .params = {officer->Name(), guild.name}});
  } else {
    lobby_.Part<GuildLogs>().Note(guild, kGuildLeft, {player.Uid()});
  }
  // The membership is already deleted, so listeners can't look up the guild through the player and
  // get it as an argument. One of them is EndDonations, which takes the player's points off the
  // board of collectors.
  for (const Farewell& end : left_) end(player, guild, officer != nullptr);
  SendAll(player);
  SendMembers(guild);
  Changed(player);
  Did(player, PROTO_TASKCOND::ETaskCondType_JoinArmy);
}

void Guilds::Leave(Player& player) {
  const Guild guild = Need(player);
  // A leader has to hand over the guild with SetJob first, or close it with End once they are
  // alone.
  if (MemberOf(player.role)->job == eArmyJob_Master) throw Refused(eGuild_Leader);
  Remove(player, guild);
}

void Guilds::End(Player& player) {
  const Guild guild = Need(player);
  if (MemberOf(player.role)->job != eArmyJob_Master) throw Refused(eGuild_NoRight);
  if (CountOf(guild) > 1) throw Refused(eGuild_Leader);
  // Must come before Forget: Remove still writes to the guild's log and tells the listeners about
  // a guild that exists. Forget then deletes what is left, including that log line.
  Remove(player, guild);
  Forget(guild);
}

// Somebody else leads at once, even if they are away: FollowAbsentLeader replaces them later.
void Guilds::RemoveDeleted(const Player& member) const {
  // Comes before the check for a guild, since players without one can also have applications
  // waiting.
  DropApplications(member.role);
  const auto guild = Of(member.role);
  if (!guild) return;
  Remove(member, *guild);
  const std::vector<Member> rest = Members(*guild);
  if (rest.empty())
    Forget(*guild);
  else if (rest.front().job != eArmyJob_Master)
    Lead(*guild, rest.front().role);
}

void Guilds::Forget(const Guild& guild) const {
  // Listeners run while the guild's rows still exist. The guild's own row is the last to be
  // deleted.
  for (const auto& forget : ended_) forget(guild);
  for (const char* what : {"DELETE FROM guild_member WHERE guild = ?", "DELETE FROM guild_application WHERE guild = ?",
                           "DELETE FROM guild_log WHERE guild = ?", "DELETE FROM guild_look WHERE guild = ?",
                           "DELETE FROM guild WHERE id = ?"})
    lobby_.db.Run(what, guild.id);
}

// Their members have all deleted their accounts.
void Guilds::ForgetEmpty() const {
  // The join with `role` makes the difference: a member whose account is gone doesn't count, even
  // if their row in guild_member is still there.
  for (const auto id : lobby_.db.Rows<std::int64_t>(
           "SELECT id FROM guild WHERE NOT EXISTS (SELECT 1 FROM guild_member AS one JOIN role ON role.id = one.role "
           "WHERE one.guild = guild.id)"))
    Forget(*Find(id));
}

// Names that look alike count as the same.
void Guilds::NeedFreeName(const std::string& name, std::int64_t own) const {
  if (!lobby_.Part<GuildNames>().Alike(name, own).empty()) throw Refused(eRoom_NameTaken);
}

Guilds::Member Guilds::Subordinate(const Player& officer, const Guild& guild, RoleId role) const {
  const auto member = MemberOf(role);
  // Posts are compared as numbers, a higher one standing above a lower one. Since equal posts are
  // refused, officers can't act on each other or on themselves, and nobody can act on the leader.
  // `Of` may be read without a check because the membership was tested first.
  if (!member || Of(role)->id != guild.id || member->job >= MemberOf(officer.role)->job) throw Refused(eGuild_NoMember);
  return *member;
}

void Guilds::Expel(Player& officer, RoleId role) {
  const Guild guild = Need(officer, &StdLegionMemLimit::kick_out);
  Subordinate(officer, guild, role);
  Remove(lobby_.Of(role), guild, &officer);
}

void Guilds::SetJob(Player& officer, RoleId role, Job job) {
  const Guild guild = Need(officer, &StdLegionMemLimit::appointandremove);
  const Member member = Subordinate(officer, guild, role);
  if (job == member.job) return;
  lobby_.Part<Chat>().NeedPause(officer, eRoom_TooFast);  // all members get the new list
  if (job == eArmyJob_Master) {
    // The right to appoint isn't enough to give away the leadership; only the leader can do that.
    if (MemberOf(officer.role)->job != eArmyJob_Master) throw Refused(eGuild_NoRight);
    return Lead(guild, role);
  }
  // Normal members have no limit, and PostsOf would refuse to name one. For the other posts, a
  // limit of 2 refuses the third holder, and 0 lets any number pass.
  if (job != eArmyJob_Normal) {
    const std::int32_t most = PostsOf(guild, job);
    if (most && std::ranges::count(Members(guild), job, &Member::job) >= most) throw Refused(eGuild_NoPost);
  }
  Appoint(role, job);
  lobby_.Part<GuildLogs>().Note(guild, kGuildPost, {std::to_string(role), std::to_string(job)});
  SendMembers(guild);
}

// Makes the change without any checks; rights and limits are the business of the callers. `isTold`
// leaves out the mail for a player who gets another one about the same change.
void Guilds::Appoint(RoleId role, Job job, bool isTold) const {
  lobby_.db.Run("UPDATE guild_member SET job = ? WHERE role = ?", job, role);
  const Player player = lobby_.Of(role);
  player.Send(TSM_ARMY_NEW_JOB{.Job = job});
  if (!isTold && !lobby_.Reaches(role))
    lobby_.Part<Mails>().Send(
        role, {.template_ = kPostMail, .params = {Of(role)->name, std::string(GuildPostText(job))}, .replaces = true});
  // Asked after the update, so it's the new post that counts. Those who may now decide about
  // applications get the ones already waiting.
  if (May(role, &StdLegionMemLimit::Approval)) player.Send(ApplicationsTo(*Of(role)));
  Changed(player);
}

void Guilds::Lead(const Guild& guild, RoleId role, bool isTold) const {
  // The old leader steps down before the new one is appointed. After a leader was removed, the
  // loop finds nobody, and only the appointment remains. `isTold` concerns the old leader alone;
  // the new one is always told.
  for (const Member& one : Members(guild))
    if (one.job == eArmyJob_Master) Appoint(one.role, eArmyJob_Normal, isTold);
  Appoint(role, eArmyJob_Master);
  lobby_.Part<GuildLogs>().Note(guild, kGuildPost, {std::to_string(role), std::to_string(eArmyJob_Master)});
  Send(guild, TSM_ARMY_MASTER_CHG{.MasterID = std::to_string(role)});
  SendMembers(guild);
}

// Replaces a leader who was away for too long with the active member of the highest position; of several, with the one
// who has donated most.
void Guilds::FollowAbsentLeader(const Player& member) const {
  const auto guild = Of(member.role);
  if (!guild) return;
  const auto plays = [&](const Member& one) {
    // The member for whom this is called counts as active whatever their last visit says, so there
    // is always a candidate.
    if (one.role == member.role || lobby_.Online(one.role)) return true;
    const std::int64_t seen = lobby_.Of(one.role).LastSeen();
    // Members without a recorded visit are judged by the day they joined: 10 days ago still counts
    // as active, 15 days ago doesn't.
    return (seen ? seen : one.joined) > Clock::UnixTime() - kPatience;
  };
  const std::vector<Member> all = Members(*guild);
  // Takes the first active member in the order of Members. If the leader was away for 20 days and
  // the vice for 15, but a commander played yesterday, the commander leads. An active leader is
  // found first, and nothing changes.
  const auto next = std::ranges::find_if(all, plays);
  if (next == all.end() || next->job == eArmyJob_Master) return;
  const auto old = std::ranges::find(all, eArmyJob_Master, &Member::job);
  if (old != all.end())
    lobby_.Part<Mails>().Send(old->role,
                              {.template_ = kReplacedMail, .params = {guild->name, lobby_.Of(next->role).Name()}});
  // The old leader has just got a mail that names the successor, so the usual one about a new post
  // is left out.
  Lead(*guild, next->role, true);
}

}  // namespace localserver
