/*
 * Feeds the leaderboards from battles against players and registers how each board gets its order.
 * Listeners on ended battles and on earnings note victories, best players and experience, while
 * the boards for ranks and races work out their places from the database and from BestTimes. The
 * week's points and the lifetime total also go into player abstracts and guild rows.
 */
#include "base/Format.h"
#include "localserver/battle/Earnings.h"
#include "localserver/battle/Fights.h"
#include "localserver/match/BestTimes.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Mails.h"
#include "localserver/social/guild/Guilds.h"
#include "tables/row_names.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr const char* kTotal = "experience in battles";

// The share of victories this month in hundredths of a per cent, once there are enough battles to compare it.
void NoteVictories(const Player& player, bool won) {
  constexpr std::int64_t kEnough = 30;  // battles
  Counter battles = player.Tally("month battles", Period::Month), wins = player.Tally("month wins", Period::Month);
  ++battles;
  if (won) ++wins;
  // Whole numbers: 20 wins in 30 battles give 200000 / 30 = 6666, which is 66.66 per cent. Up to
  // the 29th battle of the month only the tallies grow.
  if (battles >= kEnough) player.lobby.Part<Scores>().Set(BoardId::WinRate, player.role, wins * 10000 / battles);
}

void NoteBattle(Lobby& lobby, const BattleResult& result) {
  if (!result.AgainstPlayers()) return;
  for (const BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    // Seats without a player have no role to note anything for.
    if (!role) continue;
    NoteVictories(lobby.Of(role), result.Won(of));
    if (of.report.mvp == 1) lobby.Part<Scores>().Add(BoardId::BestOfBattle, role, 1);
  }
}

// Only what players have earned by fighting: cards and bonuses don't count.
void NoteExperience(const Earned& earned) {
  if (!earned.result.AgainstPlayers()) return;
  const std::int64_t done = WithoutBonuses(earned.exp);
  // The board counts the points of its week, while the tally below is never reset; TotalOf reads
  // it back by the same key.
  earned.player.lobby.Part<Scores>().Add(BoardId::WeekExp, earned.player.role, done);
  earned.player.Tally(kTotal, Period::Ever) += done;
}

std::uint32_t TotalOf(const Player& player) {
  // Totals beyond 32 bits stop at 4294967295 instead of wrapping round to a small number.
  return std::uint32_t(std::min<std::int64_t>(player.Tally(kTotal, Period::Ever), 0xffffffff));
}

// Players by rank; those of the same rank by experience.
Scores::Order RanksOf(Lobby& lobby) {
  // The LEFT JOIN keeps players who have no row for this currency, and COALESCE counts them as 0.
  constexpr const char* kAll =
      "FROM role LEFT JOIN money ON money.role = role.id AND money.currency = ?1 WHERE role.name IS NOT NULL";
  // Places count from 1: 11 to 20 reads ten rows after skipping ten. If `to` is below `from`, the
  // limit is 0, because the unsigned difference could wrap.
  const auto places = [&lobby, kAll](std::uint32_t from, std::uint32_t to, std::uint32_t) {
    std::vector<Scores::Place> all;
    for (const auto& [role, level] : lobby.db.Rows<RoleId, std::uint32_t>(
             Format(
                 "SELECT role.id, level {0} ORDER BY level DESC, COALESCE(amount, 0) DESC, role.id LIMIT ?2 OFFSET ?3",
                 kAll),
             PROTO_ITEMPACK::CurrencyType_Exp, to < from ? 0 : to - from + 1, from - 1))
      all.push_back({from + std::uint32_t(all.size()), role, level});
    return all;
  };
  // Counts the players ahead, so four better ones make place 5. The comparison must match the
  // ORDER BY above: the negated id lets the lower id win a tie.
  const auto of = [&lobby, kAll](std::int64_t who, std::uint32_t) -> Scores::Place {
    const Player player = lobby.Of(who);
    const auto better = lobby.db.First<std::uint32_t>(
        Format("SELECT COUNT(*) {0} AND (level, COALESCE(amount, 0), -role.id) > (?2, ?3, ?4)", kAll),
        PROTO_ITEMPACK::CurrencyType_Exp, player.Level(), player.Count(MoneyItem(PROTO_ITEMPACK::CurrencyType_Exp)),
        -who);
    return {better.value_or(0) + 1, who, player.Level()};
  };
  return {places, of};
}

// The third argument of the order is the course here, and the time takes the place that the level
// has in RanksOf.
Scores::Order CoursesOf(Lobby& lobby) {
  const auto place = [](const BestTimes::Time& one) { return Scores::Place{one.place, one.role, one.time}; };
  return {[&lobby, place](std::uint32_t from, std::uint32_t to, std::uint32_t course) {
            std::vector<Scores::Place> all;
            std::ranges::transform(lobby.Part<BestTimes>().Places(BestTimes::Race(course), from, to),
                                   std::back_inserter(all), place);
            return all;
          },
          [&lobby, place](std::int64_t who, std::uint32_t course) {
            return place(lobby.Part<BestTimes>().Of(BestTimes::Race(course), who));
          }};
}

}  // namespace

// The leaderboards for battles and ranks. Others belong to their features.
void LeaderboardFeature(Lobby& lobby) {
  Scores& scores = lobby.Part<Scores>();
  scores.Has(BoardId::WeekExp, {.period = [&lobby] { return lobby.Week(); }, .mail = kWeekBestMail});
  // This period must match that of the tallies in NoteVictories, whose share of victories restarts
  // each month.
  for (const std::uint32_t board : {BoardId::WinRate, BoardId::BestOfBattle})
    scores.Has(board, {.period = &Scores::Month});
  scores.Has(BoardId::MilitaryRanks, {.order = RanksOf(lobby)});
  scores.Has(BoardId::Races, {.order = CoursesOf(lobby)});
  lobby.Part<Earnings>().changes.push_back(NoteExperience);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { NoteBattle(lobby, result); });
  // season_score gets the points of the weekly board, not those of a ranked season.
  lobby.Part<Abstracts>().parts.push_back([&scores](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    shown.season_score = scores.Of(BoardId::WeekExp, player.role).points;
    shown.season_total = TotalOf(player);
  });
  lobby.Part<Guilds>().rows.push_back([&lobby, &scores](RoleId role, Guilds::Row& row) {
    row.socre = scores.Of(BoardId::WeekExp, role).points;
    row.totalSocre = TotalOf(lobby.Of(role));
  });
}
