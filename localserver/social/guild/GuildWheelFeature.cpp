// The guild's wheel: each member draws from data/server/guild_wheel.tsv, some times a day.
#include "localserver/lobby/ServerData.h"
#include "localserver/social/guild/GuildLogs.h"
#include "localserver/social/guild/Guilds.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARMY_FRAME;

namespace {

// The two lists run in parallel: entry i of `weights` belongs to entry i of `places`. Draw relies
// on it, since it picks an index by weight and uses it on `places`.
struct Wheel {
  std::vector<TWelfare> places;
  std::vector<std::int64_t> weights;  // of the same places
};

Wheel ReadWheel(const Lobby& lobby) {
  constexpr std::size_t kPlaces = 12;  // on the wheel
  Wheel wheel;
  for (const DataRow& row : ServerRows(lobby, "guild_wheel.tsv")) {
    const std::int64_t item = row.Number("item"), count = row.Number("count"), weight = row.Number("weight");
    // Tested before adding, so rows 1 to 12 get a place, and each later one is reported and
    // skipped without spoiling the wheel.
    if (wheel.places.size() == kPlaces) {
      row.Report("item", "has no place: the wheel has only 12");
      continue;
    }
    // The ID is the place's number from 1, taken from the size before the row is added: the first
    // row sees size 0 and gets 1.
    wheel.places.push_back(
        {.ID = std::uint32_t(wheel.places.size() + 1), .ItemID = std::uint32_t(item), .Count = std::uint32_t(count)});
    wheel.weights.push_back(weight);
  }
  return wheel;
}

// One a day, and one more at the guild's levels 3, 6 and 9.
std::uint32_t DrawsOf(const Guild& guild) { return 1 + std::min(guild.level / 3, 3u); }
Counter DrawnToday(const Player& player) { return player.Tally("guild.drawn", Period::Day); }
// The tally belongs to the player, not to the guild. Who drew twice in a guild of level 3 and then
// joins one of level 1 has 1 - 2, which counts as 0.
std::int64_t DrawsLeft(const Player& player, const Guild& guild) {
  return std::max<std::int64_t>(0, DrawsOf(guild) - DrawnToday(player));
}

void SendWheel(const Player& player, const Guild& guild) {
  player.Send(TSM_WELFARE_INFO{
      .List = ReadWheel(player.lobby).places, .Count = std::uint32_t(DrawnToday(player)), .MaxCount = DrawsOf(guild)});
}

// Everything that can refuse the request comes before the first prize, so a refused player has
// neither prizes nor log entries.
void Draw(const Guilds& guilds, Player& player, const TCM_WELFARE_RANDOM& request) {
  const Guild guild = guilds.Need(player);
  const Wheel wheel = ReadWheel(player.lobby);
  Counter drawn = DrawnToday(player);
  const std::int64_t left = DrawsLeft(player, guild);
  if (left == 0 || wheel.places.empty()) throw Refused(eGuild_Drawn);
  TSM_WELFARE_RESULT result;
  Items items;
  // Weights are relative and needn't add up to anything: with weights 1 and 3, the second place
  // comes up in three of four draws.
  std::discrete_distribution<std::size_t> chance(wheel.weights.begin(), wheel.weights.end());
  // `Repeat` uses up all draws left today in one request. Each draw is independent, so the same
  // place can come up more than once.
  for (std::int64_t i = request.Repeat ? left : 1; i > 0; --i) {
    const TWelfare& prize = wheel.places[chance(player.lobby.Random)];
    items.push_back({prize.ItemID, prize.Count});
    // The game takes the places for the next draw from it.
    result.List.push_back({.ID = prize.ID, .NextList = wheel.places});
    player.lobby.Part<GuildLogs>().Note(
        guild, TlogWelfare{.RoleID = player.Uid(), .ItemID = prize.ItemID, .Count = prize.Count});
  }
  // Counts all draws of the request at once. `left` was calculated before, so this doesn't shorten
  // the loop.
  drawn += std::ssize(result.List);
  player.Give(Summed(items), {.show = PROTO_ITEMPACK::emItemShowType_None});  // the wheel shows them
  result.Count = std::uint32_t(drawn);
  player.Answer(std::move(result));
}

}  // namespace

void GuildWheelFeature(Lobby& lobby) {
  Guilds& guilds = lobby.Part<Guilds>();
  // Replaces the default, which returns 0; Guilds::SendAll sends this number to the player.
  guilds.DrawsLeft = [](const Player& player, const Guild& guild) { return std::uint32_t(DrawsLeft(player, guild)); };
  guilds.OnWelcomeAndNewDay(SendWheel);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SOCIAL_ARMY_FRAME, CM_WELFARE_ASK,
           [&guilds](Player& player) { SendWheel(player, guilds.Need(player)); });
  lobby.On([&guilds](Player& player, const TCM_WELFARE_RANDOM& request) { Draw(guilds, player, request); });
}
