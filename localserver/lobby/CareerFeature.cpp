// What a player has done in all his battles against others, as they read it in his summary.
#include "base/Number.h"
#include "localserver/battle/Fights.h"
#include "localserver/people/Abstracts.h"

#include <algorithm>

using namespace localserver;
using namespace BATTLEPROP;
using PROTO_ROLEABSTRACT::stRoleAbstract;

namespace {

// Sums over all battles, under these names.
constexpr std::pair<const char*, std::uint32_t stRoleAbstract::*> kSums[] = {
    {"career.battles", &stRoleAbstract::battle_count}, {"career.wins", &stRoleAbstract::win_count},
    {"career.losses", &stRoleAbstract::lose_count},    {"career.kills", &stRoleAbstract::atk_kill},
    {"career.deaths", &stRoleAbstract::die_count},     {"career.shots", &stRoleAbstract::atk_count},
    {"career.hits", &stRoleAbstract::atk_hit},         {"career.damage", &stRoleAbstract::atk_out},
    {"career.mvp", &stRoleAbstract::mvp_count},        {"career.max kills", &stRoleAbstract::max_kill},
    {"career.max damage", &stRoleAbstract::max_atk_out}, {"ladder", &stRoleAbstract::rank_single},
    {"ladder.battles", &stRoleAbstract::rank_count},   {"ladder.wins", &stRoleAbstract::rank_win}};

// Adds one player's battle to his tallies. The names must be those in kSums, else the summary
// doesn't show them.
void Add(const Player& player, const BattleResult& result, const BattleResult::Of& of) {
  const auto add = [&](const char* name, std::int64_t more) {
    if (more) player.Tally(name, Period::Ever) += more;
  };
  const auto most = [&](const char* name, std::int64_t value) {
    // Raises the tally only if this battle beats it, so it holds a maximum and not a sum.
    if (Counter best = player.Tally(name, Period::Ever); value > best) best = value;
  };
  const bool won = result.Won(of);
  add("career.battles", 1);
  // Whoever doesn't win a scuffle hasn't lost it either, so wins and losses together can be fewer
  // than battles.
  const bool loses = result.Lost(of) && result.matchMode != EMatchMode::EMatchModeNormalScuffle;
  if (won || loses) add(won ? "career.wins" : "career.losses", 1);
  add("career.kills", of.Stat(EBattleStatAtkKill));
  add("career.deaths", of.Stat(EBattleStatDie));
  add("career.shots", of.Stat(EBattleStatAtkCount));
  add("career.hits", of.Stat(EBattleStatAtkHit));
  add("career.damage", of.Stat(EBattleStatAtkOut));
  add("career.mvp", of.report.mvp == 1);
  most("career.max kills", of.Stat(EBattleStatAtkKill));
  most("career.max damage", of.Stat(EBattleStatAtkOut));
  // What follows counts ladder battles only. They are in the career sums above as well.
  if (result.matchMode != EMatchMode::EMatchModeLadder) return;
  add("ladder.battles", 1);
  add("ladder.wins", won);
}

}  // namespace

// Tallies are written when a battle ends and read when a summary is put together. Averages and
// rates aren't stored, but computed from the sums each time.
void CareerFeature(Lobby& lobby) {
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    if (!result.AgainstPlayers()) return;
    // Seats whose role isn't a number are passed over.
    for (const BattleResult::Of& of : result.seats)
      if (const auto role = ReadNumber<RoleId>(of.role)) Add(lobby.Of(*role), result, of);
  });
  lobby.Part<Abstracts>().parts.push_back([](const Player& player, stRoleAbstract& shown) {
    for (const auto& [name, member] : kSums)
      shown.*member = std::uint32_t(std::min<std::int64_t>(player.Tally(name, Period::Ever), 0xffffffff));
    // At least 1, so that a player without battles gets zeros and no division by zero.
    const std::uint32_t battles = std::max(shown.battle_count, 1u);
    // Whole numbers, rounded down: 7 kills in 2 battles show as 3.
    shown.average_kill = shown.atk_kill / battles;
    shown.average_out = shown.atk_out / battles;
    // In hundredths of a percent: 1 win in 3 battles gives 3333. The product needs 64 bits, as 32
    // would overflow from 429497 wins on.
    shown.rate_total = std::uint32_t(std::uint64_t(shown.win_count) * 10000 / battles);
    shown.rate_rank = std::uint32_t(std::uint64_t(shown.rank_win) * 10000 / std::max(shown.rank_count, 1u));
    shown.rank = shown.rank_single;  // there is one ladder
  });
}
