#include "base/Clock.h"
#include "localserver/battle/Fights.h"
#include "localserver/social/Abstracts.h"

using namespace localserver;
using namespace PROTO_ROLEABSTRACT;

TSM_ROLEABSTRACT_REQUEST Abstracts::Of(const Player& player) const {
  TSM_ROLEABSTRACT_REQUEST answer{.RoleID = player.Uid(), .Time = std::uint32_t(Clock::UnixTime())};
  const std::string name = player.Name();
  if (name.empty()) return answer;
  stRoleAbstract& shown = answer.Abstract.Make();
  shown.RoleName = name;
  shown.Level = player.Level();
  for (const auto& part : parts) part(player, shown);
  return answer;
}

// Summaries of players, who are found by id, number, or a part of the name.
void AbstractFeature(Lobby& lobby) {
  lobby.Tables("abstracts", {"CREATE TABLE last_seen (role INTEGER PRIMARY KEY, time INTEGER)",
                             "CREATE INDEX last_seen_time ON last_seen (time)"});
  // A server that is killed doesn't let its players leave, so their time is also stored while they are here. Entering
  // counts last: until then, events need to know how long the player was away.
  const auto see = [](const Player& player) {
    player.db.Run("INSERT OR REPLACE INTO last_seen VALUES (?, ?)", player.role, Clock::UnixTime());
  };
  lobby.OnEnter(see);
  lobby.OnLeave(see);
  // Events count the players who have been here lately.
  lobby.OnDelete([](Player& player) { player.db.Run("DELETE FROM last_seen WHERE role = ?", player.role); });
  constexpr double kAMinute = 60;  // s
  lobby.schedule.Every(kAMinute, [&lobby, see] { lobby.ForAll(see); });
  Abstracts& abstracts = lobby.Part<Abstracts>();
  Fights& fights = lobby.Part<Fights>();
  abstracts.parts.push_back([&fights](const Player& player, stRoleAbstract& shown) {
    constexpr std::uint32_t kHere = 1, kFights = 2;
    if (player.lobby.Online(player.role)) shown.online = fights.IsFighting(player) ? kFights : kHere;
    shown.logouttime = std::uint32_t(player.LastSeen());
    shown.country = player.Country();
  });

  lobby.On([&abstracts](Player& player, const TCM_ROLEABSTRACT_REQUEST& request) {
    TSM_ROLEABSTRACT_REQUEST answer = abstracts.Of(player.lobby.Of(RoleOf(request.RoleID)));
    answer.RoleID = request.RoleID;  // exactly as in the request
    player.Send(std::move(answer));
  });
  lobby.On([](Player& player, const TCM_ROLEABSTRACT_NUM_ID& request) {
    const Player found = player.lobby.Of(RoleId(request.RoleNumID));
    TSM_ROLEABSTRACT_NAME answer{.src = request.src};
    if (const std::string name = found.Name(); !name.empty())
      answer.list.push_back({.RoleName = name, .RoleID = found.Uid()});
    player.Send(std::move(answer));
  });
  lobby.On([](Player& player, const TCM_ROLEABSTRACT_NAME& request) {
    constexpr std::uint32_t kWhole = 0;  // only the whole name
    constexpr auto kSame = "SELECT id, name FROM role WHERE folded(name) = folded(?) AND id <> ?";
    constexpr auto kPart =
        "SELECT id, name FROM role WHERE instr(folded(name), folded(?)) AND id <> ? ORDER BY length(name) LIMIT 20";
    TSM_ROLEABSTRACT_NAME answer{.src = request.src};
    if (!request.Name.empty())
      for (const auto& [id, name] : player.db.Rows<std::string, std::string>(request.flag == kWhole ? kSame : kPart,
                                                                             std::string(request.Name), player.role))
        answer.list.push_back({.RoleName = name, .RoleID = id});
    player.Send(std::move(answer));
  });
}
