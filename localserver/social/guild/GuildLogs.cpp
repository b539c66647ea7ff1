/*
 * Keeps three kinds of log in one table and passes new entries on to members who have the pages
 * open. Each Note stores its entry through Keep, which also trims that kind to its limit, and then
 * sends it through Send. Events, Draws and Donations read the rows back through Lines and build
 * the whole lists. An event stores its number and its parameters joined by commas, with a count of
 * 0; draws and donations store an item, an amount and one role.
 */
#include "localserver/social/guild/GuildLogs.h"

#include "base/Clock.h"
#include "base/Split.h"

namespace localserver {

using namespace PROTO_ARMY_FRAME;

namespace {
// Indexed by Kind, so the order must stay that of the enum.
constexpr int kShown[] = {100, 30, 30};  // lines of each kind, as many as the pages show
}

GuildLogs::GuildLogs(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables(
      "guild logs",
      {"CREATE TABLE guild_log (id INTEGER PRIMARY KEY AUTOINCREMENT, guild INTEGER, kind INTEGER, time INTEGER, "
       "what INTEGER, count INTEGER, roles TEXT);"
       "CREATE INDEX log_of_guild ON guild_log (guild, kind)",
       "UPDATE guild_log SET what = 1002 WHERE kind = 0 AND what = 1009"});
}

void GuildLogs::Keep(const Guild& guild, Kind kind, std::uint32_t what, std::uint32_t count,
                     const std::string& roles) const {
  lobby_.db.Run("INSERT INTO guild_log (guild, kind, time, what, count, roles) VALUES (?, ?, ?, ?, ?, ?)", guild.id,
                int(kind), Clock::UnixTime(), what, count, roles);
  // The subquery finds the newest line that is too many. With a limit of 30 and 31 lines, it skips
  // 30 and deletes the oldest; with 30 or fewer it finds nothing, and nothing is deleted.
  lobby_.db.Run(
      "DELETE FROM guild_log WHERE guild = ?1 AND kind = ?2 AND id <= (SELECT id FROM guild_log WHERE guild = ?1 AND "
      "kind = ?2 ORDER BY id DESC LIMIT 1 OFFSET ?3)",
      guild.id, int(kind), kShown[kind]);
}

std::vector<GuildLogs::Line> GuildLogs::Lines(const Guild& guild, Kind kind) const {
  std::vector<Line> lines;
  for (const auto& [time, what, count, roles] :
       lobby_.db.Rows<std::uint64_t, std::uint32_t, std::uint32_t, std::string>(
           "SELECT time, what, count, roles FROM guild_log WHERE guild = ? AND kind = ? ORDER BY id", guild.id,
           int(kind)))
    lines.push_back({time, what, count, roles});
  return lines;
}

template <class T> void GuildLogs::Send(const Guild& guild, const T& record) const {
  // `watching` isn't divided by guild, so it is checked against the members of this one.
  for (const Guilds::Member& one : lobby_.Part<Guilds>().Members(guild))
    if (watching.contains(one.role)) lobby_.Of(one.role).Send(record);
}

void GuildLogs::Note(const Guild& guild, GuildEvent event, const std::vector<std::string>& parameters) const {
  std::string all;
  // Events splits this text at the commas again, so a parameter must not contain one.
  for (const std::string& one : parameters) all += (all.empty() ? "" : ",") + one;
  Keep(guild, Event, event, 0, all);
  TSM_LOG_ARMY_ADD news;
  TlogArmy& line = news.Log.Make();
  line = {.Time = std::uint64_t(Clock::UnixTime()), .EventID = event};
  line.Param.assign(parameters.begin(), parameters.end());
  Send(guild, news);
}

void GuildLogs::Note(const Guild& guild, const TlogWelfare& drawn) const {
  Keep(guild, Draw, drawn.ItemID, drawn.Count, drawn.RoleID);
  Send(guild, TSM_LOG_WELFARE_ADD{.Log = drawn});
}
void GuildLogs::Note(const Guild& guild, const TlogDonate& given) const {
  Keep(guild, Donation, given.ItemID, given.Count, given.RoleID);
  Send(guild, TSM_LOG_DONATE_ADD{.Log = given});
}

TSM_LOG_ARMY_LIST GuildLogs::Events(const Guild& guild) const {
  TSM_LOG_ARMY_LIST list;
  for (const Line& one : Lines(guild, Event)) {
    TlogArmy& line = list.List.emplace_back(TlogArmy{.Time = one.time, .EventID = one.what});
    ForEachPart(one.roles, ",", [&](std::string_view part) { line.Param.emplace_back(std::string(part)); });
  }
  return list;
}
TSM_LOG_WELFARE_LIST GuildLogs::Draws(const Guild& guild) const {
  TSM_LOG_WELFARE_LIST list;
  for (const Line& one : Lines(guild, Draw))
    list.List.push_back({.RoleID = one.roles, .ItemID = one.what, .Count = one.count});
  return list;
}
TSM_LOG_DONATE_LIST GuildLogs::Donations(const Guild& guild) const {
  TSM_LOG_DONATE_LIST list;
  for (const Line& one : Lines(guild, Donation))
    list.List.push_back({.RoleID = one.roles, .ItemID = one.what, .Count = one.count});
  return list;
}

}  // namespace localserver
