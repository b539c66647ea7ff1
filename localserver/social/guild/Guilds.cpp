/*
 * Keeps guilds, their members and applications in the database, and turns them into the records
 * that players receive. Guild values are copies read on demand: Of and Find fetch one, and Need
 * refuses players without a guild or without the right in question. Members returns a fixed order,
 * and the messages take its first entry as the leader. Features take part through callbacks stored
 * in the object: SendAll and Gain run those for a welcome, and ListOf lets others complete its
 * rows. The functions at the end check names, texts, VIP levels and prices, and refuse with an
 * exception.
 */
#include "localserver/social/guild/Guilds.h"

#include "localserver/ChatLine.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/NameLooks.h"
#include "localserver/lobby/Names.h"
#include "localserver/social/Friends.h"
#include "localserver/social/guild/GuildLogs.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_general.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <utility>

namespace localserver {

using namespace PROTO_ARMY_FRAME;

// Falls back to a default row if the table has none for this level, so callers can read its values
// without a check for null.
const StdLegion& Guild::Row() const {
  static const StdLegion kNone;
  const StdLegion* row = GetMetaData<StdLegion>(level);
  return row ? *row : kNone;
}

Guilds::Guilds(Lobby& lobby) : lobby_(lobby) {
  // AUTOINCREMENT continues from the 1000 entered in sqlite_sequence, so the first guild gets id
  // 1001, and ids of deleted guilds aren't given out again. `role` as the key of guild_member
  // keeps each player in one guild at most. NOCASE makes names that differ only in the case of
  // ASCII letters equal, and UNIQUE (guild, role) allows one open application per player and
  // guild.
  lobby.Tables("guilds",
               {"CREATE TABLE guild (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE COLLATE NOCASE, notice "
                "TEXT DEFAULT '', "
                "manifesto TEXT DEFAULT '', level INTEGER DEFAULT 1, exp INTEGER DEFAULT 0, join_set INTEGER, "
                "join_level INTEGER, "
                "join_vip INTEGER, created INTEGER, invites INTEGER DEFAULT 0, invite_day INTEGER DEFAULT 0);"
                "INSERT INTO sqlite_sequence VALUES ('guild', 1000);"
                "CREATE TABLE guild_member (role INTEGER PRIMARY KEY, guild INTEGER, job INTEGER, joined INTEGER, "
                "contribution INTEGER DEFAULT 0, level_seen INTEGER);"
                "CREATE INDEX members_of_guild ON guild_member (guild);"
                "CREATE TABLE guild_application (id INTEGER PRIMARY KEY AUTOINCREMENT, guild INTEGER, role INTEGER, "
                "UNIQUE (guild, role))",
                "CREATE INDEX guild_place ON guild (level, exp, id)"});
  lobby.Part<GuildNames>();  // creates its table
  lobby.OnDelete([this](Player& player) { RemoveDeleted(player); });
  lobby.schedule.After(0, [this] { ForgetEmpty(); });  // once all features are registered
}

// ---- guilds and their members. Deleted players are left out.

template <class... V> static std::vector<Guild> ReadGuilds(Database& db, const std::string& which, const V&... values) {
  std::vector<Guild> guilds;
  // The column list, the types and the fields of Guild must keep the same order, since the values
  // are passed on by position. `which` becomes part of the SQL text, so it must be fixed text;
  // variable values belong in `values`, for its question marks.
  for (const auto& [id, name, notice, manifesto, level, exp, joinSet, joinLevel, joinVip, created] :
       db.Rows<std::int64_t, std::string, std::string, std::string, std::uint32_t, std::uint32_t, EJoinSet,
               std::uint32_t, std::uint32_t, std::int64_t>(
           "SELECT id, name, notice, manifesto, level, exp, join_set, join_level, join_vip, created FROM guild " +
               which,
           values...))
    guilds.push_back({id, name, notice, manifesto, level, exp, joinSet, joinLevel, joinVip, created});
  return guilds;
}

std::optional<Guild> Guilds::Find(std::int64_t id) const {
  std::vector<Guild> found = ReadGuilds(lobby_.db, "WHERE id = ?", id);
  return found.empty() ? std::nullopt : std::optional(std::move(found.front()));
}

// Also returns nothing if the member's row names a guild that no longer exists.
std::optional<Guild> Guilds::Of(RoleId role) const {
  const auto id = lobby_.db.First<std::int64_t>("SELECT guild FROM guild_member WHERE role = ?", role);
  return id ? Find(*id) : std::nullopt;
}

Guild Guilds::Need(const Player& player) const {
  auto guild = Of(player.role);
  if (!guild) throw Refused(eGuild_None);
  return std::move(*guild);
}

// Membership is checked first, so a player without a guild gets eGuild_None and not
// eGuild_NoRight.
Guild Guilds::Need(const Player& player, Right right) const {
  Guild guild = Need(player);
  if (!May(player.role, right)) throw Refused(eGuild_NoRight);
  return guild;
}

// `right` points to a column of StdLegionMemLimit, whose row is chosen by the member's post; any
// value but 0 grants it. Players without a guild and posts without a row have no rights, apart
// from the leader's case below.
bool Guilds::May(RoleId role, Right right) const {
  const auto member = MemberOf(role);
  const StdLegionMemLimit* row = member ? GetMetaData<StdLegionMemLimit>(member->job) : nullptr;
  const bool aboutMembers = right == &StdLegionMemLimit::kick_out || right == &StdLegionMemLimit::appointandremove;
  if (aboutMembers && member && member->job == eArmyJob_Master) return true;  // whatever the table says
  return row && row->*right != 0;
}

// The join with `role` drops members whose player was deleted. InfoOf and Describe take the first
// entry as the leader, so the post must stay the first sort key. Equal posts and donations are
// ordered by the time of joining, then by role, which makes the order unambiguous.
std::vector<Guilds::Member> Guilds::Members(const Guild& guild) const {
  std::vector<Member> members;
  for (const auto& [role, job, contribution, joined] : lobby_.db.Rows<RoleId, Job, std::uint32_t, std::uint32_t>(
           "SELECT one.role, job, contribution, joined FROM guild_member AS one JOIN role ON role.id = one.role WHERE "
           "guild = ? "
           "ORDER BY job DESC, contribution DESC, joined, one.role",
           guild.id))
    members.push_back({role, job, contribution, joined});
  return members;
}

std::optional<Guilds::Member> Guilds::MemberOf(RoleId role) const {
  const auto row = lobby_.db.First<Job, std::uint32_t, std::uint32_t>(
      "SELECT job, contribution, joined FROM guild_member WHERE role = ?", role);
  if (!row) return std::nullopt;
  const auto& [job, contribution, joined] = *row;
  return Member{role, job, contribution, joined};
}

// Uses the same join as Members, so that the number agrees with the length of that list.
std::uint32_t Guilds::CountOf(const Guild& guild) const {
  return lobby_.db
      .First<std::uint32_t>("SELECT COUNT(*) FROM guild_member AS one JOIN role ON role.id = one.role WHERE guild = ?",
                            guild.id)
      .value_or(0);
}

// Two queries, however many guilds there are.
std::vector<Guilds::Entry> Guilds::All() const {
  std::map<std::int64_t, std::pair<std::uint32_t, RoleId>> members;
  // With MAX, the role is that of the highest post.
  for (const auto& [guild, count, leader, post] : lobby_.db.Rows<std::int64_t, std::uint32_t, RoleId, Job>(
           "SELECT guild, COUNT(*), one.role, MAX(job) FROM guild_member AS one JOIN role ON role.id = one.role GROUP "
           "BY guild"))
    members[guild] = {count, leader};
  std::vector<Entry> all;
  for (Guild& guild : ReadGuilds(lobby_.db, "ORDER BY level DESC, exp DESC, id")) {
    // A guild without members isn't in the map; the lookup then adds zeros, and Describe shows
    // leader 0 as an empty id. This must come before the next line, which moves the guild away.
    const auto [count, leader] = members[guild.id];
    all.push_back({std::move(guild), std::uint32_t(all.size() + 1), count, leader});
  }
  // Places were given above, so they survive this step: if the best guild is full, it keeps place
  // 1 but is listed after an open guild with place 2. The stable version keeps both groups sorted
  // by place.
  std::ranges::stable_partition(
      all, [](const Entry& one) { return one.guild.joinSet != eJoinSet_Prohibit && one.HasRoom(); });
  return all;
}

std::vector<Guild> Guilds::Best(std::uint32_t from, std::uint32_t to) const {
  constexpr std::uint32_t kMost = 100;  // with their texts, more might not fit into a message
  from = std::max(from, 1u);
  // Must come before the subtraction below, which is unsigned and would wrap around. From 11 to 20
  // becomes LIMIT 10 OFFSET 10.
  if (to < from) return {};
  return ReadGuilds(lobby_.db, "ORDER BY level DESC, exp DESC, id LIMIT ? OFFSET ?", std::min(to - from + 1, kMost),
                    from - 1);
}
std::uint32_t Guilds::PlaceOf(const Guild& guild) const {
  // Counts the guilds ahead, in the same order as All. The negated id puts the older guild first
  // among equals: of 1001 and 1002 with the same level and experience, 1002 has one guild ahead,
  // as -1001 > -1002, and gets place 2.
  return 1 + lobby_.db
                 .First<std::uint32_t>("SELECT COUNT(*) FROM guild WHERE (level, exp, -id) > (?, ?, ?)", guild.level,
                                       guild.exp, -guild.id)
                 .value_or(0);
}

// ---- experience

void Guilds::Gain(const Guild& guild, std::uint32_t exp) const {
  // The caller's copy may be older than the last gain, so the current values are read again.
  // Nothing happens if the guild is gone.
  auto now = Find(guild.id);
  if (!now) return;
  const std::uint32_t before = now->level;
  // Stops at the largest value instead of wrapping around to a small one.
  now->exp += std::min(exp, UINT32_MAX - now->exp);
  // MaxExp of a level is what it costs to reach it from the one before, and the rest is carried
  // over. If levels 2 and 3 cost 100 and 200, a guild of level 1 with 150 reaches level 2 and
  // keeps 50. Without a next row, the level stays and experience accumulates.
  for (const StdLegion* next;
       (next = GetMetaData<StdLegion>(now->level + 1)) && std::cmp_less_equal(next->MaxExp, now->exp); ++now->level)
    now->exp -= std::uint32_t(next->MaxExp);
  lobby_.db.Run("UPDATE guild SET level = ?, exp = ? WHERE id = ?", now->level, now->exp, now->id);
  Send(*now, TSM_ARMY_EXP_CHG{.Level = now->level,
                              .Exp = now->exp,
                              .MemberMax = std::uint32_t(now->Row().Member_Count),
                              .InviteCountMax = std::uint32_t(now->Row().invite)});
  // The welcome callbacks run only after a new level, and once even if several levels were gained,
  // with the final values.
  if (now->level == before) return;
  for (const Member& one : Members(*now))
    if (const auto here = lobby_.Online(one.role))
      for (const Welcome& send : welcome_) send(*here, *now);
}

void Guilds::Contribute(const Player& member, std::uint32_t amount) const {
  // The limit is the largest std::uint32_t, the type with which MemberOf reads the column. For a
  // player without a guild no row changes, and MemberOf then finds nothing to send.
  lobby_.db.Run("UPDATE guild_member SET contribution = MIN(contribution + ?, 4294967295) WHERE role = ?", amount,
                member.role);
  if (const auto now = MemberOf(member.role)) member.Send(TSM_CONTRIBUTION_CHG{.Value = now->contribution});
}

// ---- messages

TSM_ARMY_INFO Guilds::InfoOf(const Guild& guild, const Member& member) const {
  const std::vector<Member> all = Members(guild);
  return {.ID = guild.Uid(),
          .Name = guild.name,
          .Notice = guild.notice,
          .Manifesto = guild.manifesto,
          .Level = guild.level,
          .Exp = guild.exp,
          .Rank = PlaceOf(guild),
          .MasterID = all.empty() ? "" : std::to_string(all.front().role),
          .Member = std::uint32_t(all.size()),
          .MemberMax = std::uint32_t(guild.Row().Member_Count),
          .JoinSet = guild.joinSet,
          .JoinLevel = guild.joinLevel,
          .JoinVip = guild.joinVip,
          .FreeChgName = 0,
          .InviteCount = InvitesOf(guild),
          .InviteCountMax = std::uint32_t(guild.Row().invite),
          .CreateTime = std::uint64_t(guild.created),
          .Contribution = member.contribution,
          .Job = member.job,
          .NameID = std::uint32_t(guild.id)};
}

void Guilds::SendInfo(const Player& player, bool celebrates) const {
  const auto guild = Of(player.role);
  if (!guild) return;
  // MemberOf can be dereferenced because Of has just found the guild through the same row of
  // guild_member.
  TSM_ARMY_INFO info = InfoOf(*guild, *MemberOf(player.role));
  // The update both tests and remembers: it changes a row only while `level_seen` is lower than
  // the guild's level. A second call at the same level changes none and so doesn't celebrate
  // again.
  info.ShowSpecially =
      celebrates && lobby_.db.Run("UPDATE guild_member SET level_seen = ? WHERE role = ? AND level_seen < ?",
                                  guild->level, player.role, guild->level) > 0;
  player.Send(std::move(info));
}

void Guilds::SendAll(const Player& player) const {
  const auto guild = Of(player.role);
  // The empty ID tells the game that there is no guild; none of the records below are sent then.
  if (!guild) return player.Send(TSM_ARMY_ID{.ID = "", .WelfareCountSurplus = 0, .ApproveCount = 0});
  // Decided first because the count in the next record depends on it. Members without this right
  // get a count of 0 and no list of applications.
  const bool approves = May(player.role, &StdLegionMemLimit::Approval);
  const TSM_APPROVE_LIST applications = approves ? ApplicationsTo(*guild) : TSM_APPROVE_LIST{};
  player.Send(TSM_ARMY_ID{.ID = guild->Uid(),
                          .WelfareCountSurplus = DrawsLeft(player, *guild),
                          .ApproveCount = std::uint32_t(applications.List.size())});
  SendInfo(player);
  player.Send(JobsOf(*guild));
  if (approves) player.Send(applications);
  // Comes last, so that features can rely on the guild's own data having been sent.
  for (const Welcome& send : welcome_) send(player, *guild);
}

void Guilds::OnWelcomeAndNewDay(Welcome send) {
  // `send` is copied here and moved only afterwards; the other order would store an empty function
  // for the new day. The guild is looked up when the day begins, as the player may have changed it
  // since.
  lobby_.OnNewDay([this, send](Player& player) {
    if (const auto guild = Of(player.role)) send(player, *guild);
  });
  OnWelcome(std::move(send));
}

void Guilds::SendMembers(const Guild& guild) const {
  // One list serves both records, so the count sent first always matches the rows that follow.
  const TSM_MEMBER_LIST list = ListOf(guild);
  Send(guild, TSM_ARMY_MEMBER_COUNT_CHG{.Member = std::uint32_t(list.List.size()),
                                        .MemberMax = std::uint32_t(guild.Row().Member_Count)});
  Send(guild, list);
  Send(guild, JobsOf(guild));
}

TSM_MEMBER_LIST Guilds::ListOf(const Guild& guild) const {
  constexpr std::uint32_t kHere = 1, kFights = 2;
  TSM_MEMBER_LIST list;
  for (const Member& one : Members(guild)) {
    const auto here = lobby_.Online(one.role);
    Row row{.RoleID = std::to_string(one.role), .Job = one.job, .Contribution = one.contribution};
    // 0 means offline, 1 online and 2 in a battle. IsFighting needs a player who is online, hence
    // the order of the tests.
    row.online = !here ? 0 : lobby_.Part<Fights>().IsFighting(*here) ? kFights : kHere;
    row.joinTime = one.joined;
    // Runs after the fields above are set, so a feature's callback sees them and can also
    // overwrite them.
    for (const auto& fill : rows) fill(one.role, row);
    list.List.push_back(std::move(row));
  }
  return list;
}

// Includes the leader, so that the list is never empty: the game would ignore that, and still show the last officer.
TSM_ARMY_JOB_INFO Guilds::JobsOf(const Guild& guild) const {
  TSM_ARMY_JOB_INFO jobs;
  for (const Member& one : Members(guild))
    if (one.job != eArmyJob_Normal) jobs.info_list.push_back({.MemberID = std::to_string(one.role), .Job = one.job});
  return jobs;
}

TSM_APPROVE_LIST Guilds::ApplicationsTo(const Guild& guild) const {
  TSM_APPROVE_LIST list;
  // The oldest application comes first, and those of deleted players are left out by the join.
  // `level` is the player's current one, as the application doesn't store any.
  for (const auto& [id, role, level] : lobby_.db.Rows<std::uint32_t, std::string, std::uint32_t>(
           "SELECT one.id, role.id, level FROM guild_application AS one JOIN role ON role.id = one.role WHERE guild = "
           "? ORDER BY one.id",
           guild.id))
    list.List.push_back({.ID = id, .RoleID = role, .Select = false, .Level = level});
  return list;
}

// For a single guild, with separate queries for its members and its place. For many guilds, All
// provides entries that the other overload converts without any query.
TArmyInfo Guilds::Describe(const Guild& guild) const {
  const std::vector<Member> all = Members(guild);
  return Describe({guild, PlaceOf(guild), std::uint32_t(all.size()), all.empty() ? 0 : all.front().role});
}

TArmyInfo Guilds::Describe(const Entry& entry) {
  const Guild& guild = entry.guild;
  return {.Rank = entry.place,
          .ID = guild.Uid(),
          .Name = guild.name,
          .Manifesto = guild.manifesto,
          .Level = guild.level,
          .MasterID = entry.leader ? std::to_string(entry.leader) : "",
          .Member = entry.members,
          .MemberMax = std::uint32_t(guild.Row().Member_Count),
          .JoinLevel = guild.joinLevel,
          .JoinVip = guild.joinVip,
          .Exp = guild.exp};
}

std::uint32_t Guilds::InvitesOf(const Guild& guild) const {
  // A count from another day doesn't match `invite_day` and is read as 0, so nothing has to reset
  // it at midnight.
  return lobby_.db
      .First<std::uint32_t>("SELECT invites FROM guild WHERE id = ? AND invite_day = ?", guild.id, lobby_.Day())
      .value_or(0);
}

void Guilds::CountInvitation(const Player& officer) const {
  const Guild guild = Need(officer, &StdLegionMemLimit::GlobalInvite);
  const std::uint32_t count = InvitesOf(guild) + 1;
  // With a limit of 3, the third invitation has count 3 and passes, and the next has 4 and is
  // refused before anything is stored.
  if (std::cmp_greater(count, guild.Row().invite)) throw Refused(eGuild_NoInvites);
  // The day is stored together with the count: it replaces the count of an earlier day, which
  // InvitesOf has already read as 0.
  lobby_.db.Run("UPDATE guild SET invites = ?, invite_day = ? WHERE id = ?", count, lobby_.Day(), guild.id);
  Send(guild, TSM_INVITE_COUNT{.Count = count});
}

void Guilds::Changed(const Player& member) const { lobby_.Part<Friends>().SendSummary(member); }

// ---- helpers of its features

// "*" could hide a letter of a bad word.
static bool HidesLetters(std::string_view text) { return text.find('*') != text.npos; }

std::string CheckGuildName(std::string_view typed) {
  std::string name = CheckPublicName(typed);
  // Checks the name as CheckPublicName returned it, which is also what the caller gets.
  if (HidesLetters(name)) throw Refused(eRoom_NameForbidden);
  return name;
}

std::string GuildText(const std::string& text, std::size_t longest) {
  std::string line = text;
  // Line breaks become blanks before the text passes through LobbyLine and ChatLine. The check for
  // bad words comes last, on the exact text that is returned.
  std::ranges::replace(line, '\n', ' ');  // the game's field has several lines
  line = ChatLine(LobbyLine(line), longest);
  if (HidesLetters(line) || HasBadWord(line)) throw Refused(eGuild_BadWord);
  return line;
}

void NeedVipLevel(std::uint32_t level) {
  // VIP levels start at 0 and the table's rows at 1, so level 0 needs row 1. The level is widened
  // before adding, otherwise the largest value would wrap around to row 0.
  if (!GetMetaData<StdVip>(std::int64_t(level) + 1)) throw Refused(eRoom_TooMuch);
}

ItemCount GuildPrice(int row) {
  const StdOther* price = GetMetaData<StdOther>(row);
  if (!price) throw Refused(eGuild_Gone);  // a missing row doesn't make anything free
  // The row holds the currency in `type_int` and the amount in `type_float`, whose fraction is cut
  // off: 99.9 becomes 99.
  return {MoneyItem(std::uint32_t(price->type_int)), std::int64_t(price->type_float)};
}

}  // namespace localserver
