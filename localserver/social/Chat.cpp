#include "localserver/social/Chat.h"

#include "base/BBCodeHelper.h"
#include "base/Clock.h"
#include "base/Format.h"
#include "base/Number.h"
#include "localserver/ChatLine.h"
#include "localserver/NetworkLimits.h"
#include "localserver/activities/Activities.h"
#include "localserver/social/Friends.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_CHAT.h"
#include "rules/social/UnreadLines.h"

#include <algorithm>
#include <span>

namespace localserver {

using namespace PROTO_CHAT;

namespace {

using Clock::kDay, Clock::kMinute;
constexpr std::int64_t kInvites = 10 * kMinute;  // as long as a team's token is valid
constexpr std::int64_t kShownFor = 7 * kDay;
// Players who return after months get what was written to them.
constexpr std::int64_t kKeptFor = 365 * kDay;
constexpr int kShown = 50;         // as many as the game shows
constexpr int kKept = 4 * kShown;  // in a channel: more than are shown, since invitations disappear earlier
constexpr double kPause = 4;       // s between two lines to all players; the game waits a little longer

// The links that a type of lines may contain, and which field names the author.
struct LinkRule {
  std::uint32_t type;
  std::string_view kind;
  std::size_t speaker, fewest, most;  // index of a field, and numbers of fields
  std::string_view text;  // typed ones could promise anything. {0}: the link's last field, {1}: the guild's name
};
constexpr std::uint32_t kToGuild = 3;  // a link to a guild contains its id, and only members who can invite may send it
constexpr std::uint32_t kToGuildTeam = 4;  // games show these lines in the guild's channel
constexpr std::string_view kVehicle = "ShareVehicle", kRoom = "FRYQ";
constexpr LinkRule kLinks[] = {{1, "ZDYQ", 2, 3, 3, "ID_AddTeam"},
                               {1, kRoom, 2, 3, 4, "ID_AddFreedomRoom"},
                               {2, kVehicle, 1, 3, 3, "[u]ID_VehicleName_{0}[/u]"},
                               {kToGuild, "LegionInvite", 1, 2, 2, "{1}"},  // other games replace no text ids there
                               {kToGuildTeam, "JTYQ", 2, 3, 3, "ID_AddTeam"},
                               {kToGuildTeam, "ZDYQ", 2, 3, 3, "ID_AddTeam"}};

// The last field of a link to a room is its password, or empty. Readers only learn whether there is one.
void HidePassword(std::vector<std::string>& link) {
  if (link[0] != kRoom) return;
  if (link.size() == 3) link.emplace_back();
  if (link.size() == 4 && !link[3].empty()) link[3] = "*";
}

}  // namespace

std::string Chat::LineWithLink(const Player& from, std::uint32_t type, const std::string& text) const {
  auto line = BBCodeHelper::Read(text);
  if (!line) throw Refused(eChat_BadLink);
  HidePassword(line->link);
  auto& link = line->link;
  const auto rule =
      std::ranges::find_if(kLinks, [&](const LinkRule& one) { return one.type == type && one.kind == link[0]; });
  const Guild guild = type == kToGuild ? lobby_.Part<Guilds>().Need(from, &StdLegionMemLimit::GlobalInvite) : Guild();
  const std::string speaker = type == kToGuild ? guild.Uid() : from.Uid();
  if (rule == std::end(kLinks) || link.size() < rule->fewest || link.size() > rule->most ||
      link[rule->speaker] != speaker)
    throw Refused(eChat_BadLink);
  for (std::string& field : std::span(link).subspan(1, rule->fewest - 1)) {
    const auto number = ReadNumber<std::uint64_t>(field);
    if (!number) throw Refused(eChat_BadLink);
    field = std::to_string(*number);  // without zeros before it, which could fill a package
  }
  if (rule->kind != kVehicle) line->color = BBCodeHelper::LinkedLine().color;  // a vehicle's is that of its rank
  line->text = Format(rule->text, link.back(), guild.name);
  for (std::string* part : {&line->before, &line->after}) *part = LobbyLine(*part);
  return BBCodeHelper::Write(*line);
}

Chat::Chat(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables(
      "chat",
      {"CREATE TABLE chat (id INTEGER PRIMARY KEY AUTOINCREMENT, time INTEGER, channel INTEGER, type INTEGER, "
       "sender INTEGER, receiver INTEGER, text TEXT);"
       "CREATE INDEX chat_by_time ON chat (time);"
       "CREATE INDEX chat_by_people ON chat (receiver, sender);"
       "CREATE TABLE chat_heard (role INTEGER PRIMARY KEY, line INTEGER)",
       "CREATE INDEX chat_by_sender ON chat (sender)", "ALTER TABLE chat ADD COLUMN number INTEGER DEFAULT 0",
       "CREATE INDEX chat_by_receiver ON chat (receiver); CREATE INDEX chat_by_number ON chat (sender, number)"});
  lobby.OnEntered([this](Player& player) { SendMissed(player); });
}

bool Chat::HasSaid(const Player& from, std::uint32_t number) const {
  constexpr std::int64_t kAgain = 10 * kMinute;  // longer than games try to send a line again
  return number && lobby_.db.First<int>("SELECT 1 FROM chat WHERE time >= ? AND sender = ? AND number = ?",
                                        Clock::UnixTime() - kAgain, from.role, number);
}

void Chat::Say(const Player& from, Channel to, std::uint32_t type, const std::string& text, RoleId receiver,
               std::uint32_t number) {
  from.Need(FunctionType::ChatSentMsg);
  lobby_.Part<Activities>().NeedOpen("nochat");
  if (HasSaid(from, number)) return;
  if (type == kToGuildTeam && to != Legion) throw Refused(eChat_BadLink);
  const std::string said = type ? LineWithLink(from, type, text) : LobbyLine(text);
  if (said.empty()) return;
  if (type == kToGuild) lobby_.Part<Guilds>().CountInvitation(from);  // undone if the line is refused below
  const Line line{.time = std::uint32_t(Clock::UnixTime()),
                  .channel = to,
                  .type = type,
                  .sender = from.role,
                  .receiver = receiver,
                  .text = said,
                  .number = number};
  if (to != Private && to != Legion) return SayToAll(from, line);
  NeedPause(from);
  if (to == Private) return SayToPlayer(from, line);
  SayToGuild(from, line);
}

void Chat::SayToAll(const Player& from, const Line& line) {
  const std::tuple turn(from.role, line.channel, line.type);
  std::erase_if(last_, [](const auto& one) { return Clock::Now() - one.second >= kPause; });
  if (last_.contains(turn)) throw Refused(eChat_TooSoon);
  NeedPauseInNetwork(from);
  if (line.channel == Local) {
    SayLocally(from, line.text);
  } else {
    const Line kept = Keep(line);
    lobby_.ForAll([this, kept](const Player& player) { Deliver(player, kept); });
  }
  last_[turn] = Clock::Now();
}

void Chat::SayToPlayer(const Player& from, Line line) const {
  const Player other = lobby_.Of(line.receiver);
  if (other.role == from.role || other.Name().empty()) throw Refused(eChat_Nobody);
  // Players aren't told that they are blocked.
  if (lobby_.Part<Friends>().Blocks(other.role, from.role)) return Deliver(from, line);
  line = Keep(std::move(line));
  Deliver(from, line);
  Deliver(other, line);
}

void Chat::SayToGuild(const Player& from, Line line) const {
  const Guilds& guilds = lobby_.Part<Guilds>();
  const Guild guild = guilds.Need(from);
  line.receiver = guild.id;
  line = Keep(std::move(line));
  for (const Guilds::Member& one : guilds.Members(guild)) Deliver(lobby_.Of(one.role), line);
}

void Chat::NeedPause(const Player& from, std::uint32_t refusal) {
  if (!paces_.Take(from.role, Clock::Now())) throw Refused(refusal);
  NeedPauseInNetwork(from, refusal);
}
void Chat::NeedPauseInNetwork(const Player& from, std::uint32_t refusal) const {
  if (!lobby_.Part<NetworkLimits>().lines.Take(lobby_.NetworkOf(from.role))) throw Refused(refusal);
}

void Chat::SayLocally(const Player& from, const std::string& text) const {
  const std::uint32_t flag = from.Country();
  const std::vector<Player> all = lobby_.Online();
  if (std::ranges::none_of(all, [&](const Player& one) { return one.role != from.role && one.Country() == flag; }))
    throw Refused(eChat_Alone);
  lobby_.ForAll([flag, line = TSM_CHAT_REGION{.RoleID = from.Uid(), .TextContent = text}](const Player& player) {
    if (player.Country() == flag) player.Send(line);
  });
}

// Stores a line, and deletes old ones. Of each private conversation, each guild and the public channel only as many
// lines are kept as are shown, however much players write.
Chat::Line Chat::Keep(Line line) const {
  lobby_.db.Run("INSERT INTO chat (time, channel, type, sender, receiver, text, number) VALUES (?, ?, ?, ?, ?, ?, ?)",
                line.time, line.channel, line.type, line.sender, line.receiver, line.text, line.number);
  line.id = std::uint64_t(lobby_.db.LastId());
  lobby_.db.Run("DELETE FROM chat WHERE time < ?", std::int64_t(line.time) - kKeptFor);
  const bool both = line.channel == Private;
  const std::string which = Format("channel = ?1 AND receiver = ?2 AND {0} = ?3", both ? "sender" : "?3");
  lobby_.db.Run(
      Format("DELETE FROM chat WHERE {0} AND id <= (SELECT id FROM chat WHERE {0} ORDER BY id DESC LIMIT 1 OFFSET ?4)",
             which),
      line.channel, line.receiver, line.sender, both ? kShown : kKept);
  return line;
}

// Stored lines to one player, or to a guild, are sent until they have arrived, even after a reconnection or a restart.
void Chat::Deliver(const Player& player, const Line& line) const {
  if (!lobby_.Online(player.role)) return;  // the player gets it on entering, after the earlier ones
  Send(player, line);
  if (line.id && line.channel != World) MarkReceived(player.role, line.id);
}
void Chat::MarkReceived(RoleId role, std::uint64_t line) const {
  lobby_.WhenReceived(role, [&db = lobby_.db, role, line] {
    db.Run("INSERT INTO chat_heard VALUES (?, ?) ON CONFLICT (role) DO UPDATE SET line = MAX(line, excluded.line)",
           role, line);
  });
}

void Chat::Send(const Player& player, const Line& line, bool earlier) {
  const std::string sender = std::to_string(line.sender);
  const std::uint32_t number = player.role == line.sender ? line.number : 0;
  if (line.channel == World)
    player.Send(TSM_CHAT_WORLD{.RoleID = sender,
                               .TextContent = line.text,
                               .Type = line.type,
                               .ChatTime = line.time,
                               .LineID = line.id,
                               .Number = number});
  else if (line.channel == Legion)
    player.Send(PROTO_ARMY_FRAME::TSM_ARMY_CHAT{.RoleID = sender,
                                                .TextContent = line.text,
                                                .ChatTime = line.time,
                                                .LineID = line.id,
                                                .Number = number,
                                                .Earlier = earlier});
  else
    player.Send(TSM_CHAT_PRIVATE{.SendRoleID = sender,
                                 .ReceRoleID = std::to_string(line.receiver),
                                 .TextContent = line.text,
                                 .ChatTime = line.time,
                                 .LineID = line.id,
                                 .Number = number,
                                 .Earlier = earlier});
}

// The private lines of the player ?1 after the line ?2, of which ?3 are shown. A modified game can write to everybody,
// which leaves very many. Of each sender ?3 are kept, so that the latest ones are enough.
constexpr std::string_view kPrivateLines =
    "SELECT * FROM (SELECT * FROM chat WHERE channel = 3 AND sender = ?1 AND id > ?2 ORDER BY id DESC LIMIT ?3) "
    "UNION ALL "
    "SELECT * FROM (SELECT * FROM chat WHERE channel = 3 AND receiver = ?1 AND id > ?2 ORDER BY id DESC LIMIT ?3 * ?3)";

// Sends the lines that the player has missed, in their order. Invitations to teams are counted apart: if they took the
// place of other lines, older ones would follow with the next connection, when the invitations have expired. Of private
// lines, the latest of each sender come first: one who writes a lot must not push out what another one has written.
void Chat::SendMissed(const Player& player) const {
  std::uint64_t last = 0;
  const std::int64_t now = Clock::UnixTime();
  const auto lastRead =
      player.db.First<std::int64_t>("SELECT line FROM chat_heard WHERE role = ?", player.role).value_or(0);
  const auto readIn = [&](Channel channel) {
    const auto unread = player.db.First<std::int64_t>(
        "SELECT number FROM setting WHERE role = ? AND id = ? AND number > 0", player.role, UnreadSetting(channel));
    return unread ? std::min(lastRead, *unread - 1) : lastRead;
  };
  for (const auto& [id, time, channel, type, sender, receiver, text, number] :
       player.db.Rows<std::uint64_t, std::uint32_t, Channel, std::uint32_t, RoleId, RoleId, std::string, std::uint32_t>(
           Format("SELECT id, time, channel, type, sender, receiver, text, number FROM ("
                  "SELECT * FROM (SELECT * FROM chat WHERE receiver = 0 AND channel = 1 AND type <> 1 AND time >= ?4 "
                  "ORDER BY id DESC LIMIT ?3) "
                  "UNION ALL "
                  "SELECT * FROM (SELECT * FROM chat WHERE receiver = 0 AND channel = 1 AND type = 1 AND time >= ?5 "
                  "ORDER BY id DESC LIMIT ?3) "
                  "UNION ALL "
                  "SELECT * FROM (SELECT * FROM ({0}) ORDER BY "
                  "ROW_NUMBER() OVER (PARTITION BY sender ORDER BY id DESC), id DESC LIMIT ?3) "
                  "UNION ALL "
                  "SELECT * FROM (SELECT chat.* FROM chat JOIN guild_member ON guild = receiver AND role = ?1 WHERE "
                  "channel = 4 AND id > ?6 AND time >= joined AND (type = 0 OR time >= ?5) ORDER BY id DESC LIMIT ?3)"
                  ") ORDER BY id",
                  kPrivateLines),
           player.role, readIn(Private), kShown, now - kShownFor, now - kInvites, readIn(Legion)))
    Send(player, {last = id, time, channel, type, sender, receiver, text, number});
  if (last) MarkReceived(player.role, last);
}

// The latest lines first. The game leaves out those that it has got as missed ones.
void Chat::SendEarlier(const Player& player) const {
  for (const auto& [id, time, channel, sender, receiver, text] :
       player.db.Rows<std::uint64_t, std::uint32_t, Channel, RoleId, RoleId, std::string>(
           Format("SELECT id, time, channel, sender, receiver, text FROM ("
                  "SELECT * FROM (SELECT * FROM ({0}) ORDER BY id DESC LIMIT ?3) "
                  "UNION ALL "
                  "SELECT * FROM (SELECT chat.* FROM chat JOIN guild_member ON guild = receiver AND role = ?1 WHERE "
                  "channel = 4 AND time >= joined AND type = 0 ORDER BY id DESC LIMIT ?3)"
                  ") ORDER BY id DESC",
                  kPrivateLines),
           player.role, 0, kShown))
    Send(player, {.id = id, .time = time, .channel = channel, .sender = sender, .receiver = receiver, .text = text},
         true);
}

}  // namespace localserver
