/*
 * Keeps the score of battles between guilds by week and by month. Count books a finished battle in
 * the table guild_war, with one row per member and one for the guild as a whole, and passes the
 * resulting points to the boards in Scores. The statistics are read from both: sums come from the
 * table and places from the boards. When a period has ended, RewardEnded looks up the places of
 * the guilds a player fought for and marks the player's rows as taken, so that each is rewarded
 * once.
 */
#include "localserver/social/guild/GuildWar.h"

#include "base/Clock.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

namespace localserver {

using namespace PROTO_ARMY_FRAME;

namespace {

constexpr std::int64_t kCounted = 5;  // battles a day that count
constexpr int kWon = 100;             // points for a victory

// A counted battle is booked once for the week and once for the month. Rows in guild_war use
// `guilds` as their board, even those of single members; `persons` names a board in Scores only.
struct WarSpan {
  std::uint32_t guilds, persons;  // BoardId
  MailTemplate guildMail, personMail;
  bool month;
};
constexpr WarSpan kSpans[] = {{BoardId::GuildWarWeek, BoardId::WarWeek, kGuildWeekMail, kWarWeekMail, false},
                              {BoardId::GuildWarMonth, BoardId::WarMonth, kGuildMonthMail, kWarMonthMail, true}};

constexpr int kPast = 24;  // number of past months in the history

// Besides its members' rows, each guild has one that counts their common battles once.
constexpr RoleId kWholeGuild = 0;
// Each run counts one battle, as `battles` is fixed at 1 and not a parameter. `taken` isn't
// listed, so a new row starts with 0 and later battles leave it alone.
constexpr std::string_view kAdd =
    "INSERT INTO guild_war (board, period, guild, role, points, kills, wins, battles, best) VALUES (?, ?, ?, ?, ?, ?, "
    "?, 1, ?) ON CONFLICT DO UPDATE SET points = points + excluded.points, kills = kills + excluded.kills, "
    "wins = wins + excluded.wins, battles = battles + 1, best = best + excluded.best";

Counter BattlesOfDay(const Player& player, std::int64_t begun = Clock::UnixTime()) {
  // Counts for the day on which the battle began: one from 23:55 to 00:05 uses up a battle of the
  // earlier day. The default is evaluated at each call and asks about today.
  return player.DayTally("guild war", begun);
}

}  // namespace

GuildWar::GuildWar(Lobby& lobby) : lobby_(lobby) {
  // `board`: that of guilds, for a week or a month.
  lobby.Tables(
      "guild war",
      {"CREATE TABLE guild_war (board INTEGER, period INTEGER, guild INTEGER, role INTEGER, points INTEGER, "
       "kills INTEGER, wins INTEGER, battles INTEGER, best INTEGER, taken INTEGER DEFAULT 0, "
       "PRIMARY KEY (board, period, guild, role)) WITHOUT ROWID;"
       "CREATE INDEX guild_war_role ON guild_war (role, board, period)",
       // Guilds get a row of their own. For earlier wars: the battles of their busiest member.
       "INSERT INTO guild_war SELECT board, period, guild, 0, 0, 0, MAX(wins), MAX(battles), 0, 1 FROM guild_war "
       "GROUP BY board, period, guild"});
  Scores& scores = lobby.Part<Scores>();
  for (const WarSpan& span : kSpans) {
    // Called whenever the period is needed, so the boards move on by themselves. `month` is copied
    // into the function, while the lobby is held by reference and must outlive it.
    const auto period = [&lobby, month = span.month] { return month ? Scores::Month() : lobby.Week(); };
    scores.Has(span.guilds, {.period = period, .kept = kPast, .guilds = true});
    // Only the boards of persons get a mail here. A guild's reward goes to its members one by one,
    // through RewardEnded.
    scores.Has(span.persons, {.period = period, .mail = span.personMail});
  }
}

Guild GuildWar::Need(const Player& player) const {
  Guild guild = lobby_.Part<Guilds>().Need(player);
  const StdOther* row = GetMetaData<StdOther>(OtherRow::GuildWarWait);
  // MemberOf can be used without a check because the Need above has already refused players
  // without a guild.
  const std::int64_t since = Clock::UnixTime() - lobby_.Part<Guilds>().MemberOf(player.role)->joined;
  // The full wait must have passed: with a type_int of 100, a member of 100 seconds is refused and
  // one of 101 may fight. Without the row there is no wait.
  if (row && since <= row->type_int) throw Refused(eWar_TooNew);
  return guild;
}

// ---- counting battles

std::uint32_t GuildWar::BattlesLeft(const Player& player) const {
  // Held at zero before the cast, as a negative number would turn into a huge unsigned one.
  return std::uint32_t(std::max<std::int64_t>(0, kCounted - BattlesOfDay(player)));
}

void GuildWar::Count(const BattleResult& result) {
  // Results of other modes are ignored, so callers may pass any battle.
  if (result.matchMode != kMode) return;
  Scores& scores = lobby_.Part<Scores>();
  const std::int64_t begun = Clock::UnixTime() - result.seconds;
  std::map<std::int64_t, bool> fought;  // the guilds for which the battle counts, and whether they won
  for (const BattleResult::Of& of : result.seats) {
    const Player player = lobby_.Of(RoleOf(of.role));
    const auto guild = player.role ? lobby_.Part<Guilds>().Of(player.role) : std::nullopt;
    // Not if the player has changed guilds during the battle.
    const bool wasMember = guild && lobby_.Part<Guilds>().MemberOf(player.role)->joined <= begun;
    if (!wasMember || !HasFought(of)) continue;
    Counter counted = BattlesOfDay(player, begun);
    // A sixth battle adds nothing for this player, but the guild's own row still counts it if
    // another member of the guild has one left.
    if (counted >= kCounted) continue;
    ++counted;
    // Players who were gone at the end keep the points of their score but get none for the
    // victory, even if their side won.
    const bool won = result.Won(of) && of.present;
    const bool enemies = std::ranges::any_of(
        result.seats, [&](const BattleResult::Of& one) { return one.camp != of.camp && !one.role.empty(); });
    fought[guild->id] |= won;
    // Without a player on another side the points are halved, rounding down: a score of 75 and a
    // victory give 175, or 87 without enemies.
    const int points = (ScoreOf(of) + (won ? kWon : 0)) / (enemies ? 1 : 2);
    for (const WarSpan& span : kSpans) {
      // The period is the one at the time of counting, not at the beginning. Ended periods
      // therefore get no more battles after RewardEnded may have marked them.
      const std::int64_t period = scores.Period(span.guilds);
      lobby_.db.Run(kAdd, span.guilds, period, guild->id, player.role, points, of.Stat(BATTLEPROP::EBattleStatAtkKill),
                    int(won), int(of.report.mvp == 1));
      scores.Add(span.persons, player.role, points);
      // A person's points can simply be added, but the guild's must be summed again after the
      // insert, since the five best may change. With 500, 400, 300, 200, 100 and 90 the guild has
      // 1500; if the sixth rises to 150, it has 1550. The guild's own row holds no points and
      // doesn't disturb the sum.
      scores.Set(span.guilds, guild->id,
                 lobby_.db
                     .First<std::int64_t>("SELECT SUM(points) FROM (SELECT points FROM guild_war WHERE board = ? AND "
                                          "period = ? AND guild = ? ORDER BY points DESC LIMIT 5)",
                                          span.guilds, period, guild->id)
                     .value_or(0));
    }
  }
  // Runs after all seats, so three members in one battle give their guild one battle and not
  // three. It is won if any of the members counted has won.
  for (const auto& [guild, won] : fought)
    for (const WarSpan& span : kSpans)
      lobby_.db.Run(kAdd, span.guilds, scores.Period(span.guilds), guild, kWholeGuild, 0, 0, int(won), 0);
}

// ---- statistics

GuildWar::Sum GuildWar::Of(RoleId role, std::uint32_t guildBoard) const {
  // Sums over guilds, as the player may have changed during the period. TOTAL yields zero where
  // SUM would yield NULL, so a player without battles gets zeros.
  const auto sum = lobby_.db.First<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
      "SELECT TOTAL(points), TOTAL(kills), TOTAL(wins), TOTAL(battles), TOTAL(best) FROM guild_war WHERE role = ? AND "
      "board = ? AND period = ?",
      role, guildBoard, lobby_.Part<Scores>().Period(guildBoard));
  if (!sum) return {};
  const auto& [points, kills, wins, battles, best] = *sum;
  return {points, kills, wins, battles, best};
}

TArmyBattleData GuildWar::Record(const Guild& guild, std::uint32_t board, std::int64_t period) const {
  const bool month = board == BoardId::GuildWarMonth;
  const Scores::Place place = lobby_.Part<Scores>().Of(board, guild.id, period);
  TArmyBattleData record{.Score = place.points, .Rank = place.place};
  record.BeginTime = std::uint32_t(month ? Scores::MonthBegins(period) : Scores::WeekBegins(period));
  for (const auto& [role, points, kills, wins, battles] :
       lobby_.db.Rows<std::string, std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT role, points, kills, wins, battles FROM guild_war WHERE board = ? AND period = ? AND guild = ? "
           "ORDER BY points DESC, role",
           board, period, guild.id)) {
    // Wins and battles come from the guild's own row, because members' rows count a common battle
    // several times. It must be skipped before the best scorer is chosen: if nobody has points,
    // role 0 sorts first.
    if (RoleOf(role) == kWholeGuild) {
      record.WinCount = wins;
      record.BattleCount = battles;
      continue;
    }
    // The rows are sorted by points, so the first member is the best; equal points are decided by
    // the lower role.
    if (record.ScoreRoleID.empty()) {
      record.ScoreRoleID = role;
      record.TopScore = points;
    }
    record.Kill += kills;
  }
  return record;
}

TSM_ARMY_BATTLE_ASK GuildWar::RecordsOf(const Guild& guild, EArmyBattleData which) const {
  const std::uint32_t board = which == EArmyBattleData_Week ? BoardId::GuildWarWeek : BoardId::GuildWarMonth;
  const std::int64_t now = lobby_.Part<Scores>().Period(board);
  const bool past = which == EArmyBattleData_History;
  TSM_ARMY_BATTLE_ASK message{.DataType = std::uint32_t(which)};
  // The comparison yields 1 for ended periods and is matched with `past`. If the current month is
  // 10, the history lists 9, 8 and so on, while the other choice finds only 10. A guild that
  // hasn't fought gets an empty list.
  for (const std::int64_t period :
       lobby_.db.Rows<std::int64_t>("SELECT DISTINCT period FROM guild_war WHERE board = ? AND guild = ? AND (period < "
                                    "?) = ? ORDER BY period DESC LIMIT ?",
                                    board, guild.id, now, int(past), kPast)) {
    TArmyBattleData& one = message.ArmyBattleDataList.emplace_back(Record(guild, board, period));
    one.DataType = std::uint32_t(which);
  }
  return message;
}

// ---- the end of a week or month

void GuildWar::RewardEnded(RoleId role) const {
  const Scores& scores = lobby_.Part<Scores>();
  for (const WarSpan& span : kSpans) {
    // Read once for both statements below, so that exactly the periods looked at are marked, even
    // if a new one begins in between.
    const std::int64_t now = scores.Period(span.guilds);
    // The best place by period: the player may have fought for several guilds.
    std::map<std::int64_t, std::uint32_t> best;
    for (const auto& [guild, period] : lobby_.db.Rows<std::int64_t, std::int64_t>(
             "SELECT guild, period FROM guild_war WHERE role = ? AND board = ? AND period < ? AND taken = 0", role,
             span.guilds, now))
      // The last guild wins nothing, unless it is the only one: its members fought together.
      if (const std::uint32_t place = scores.Of(span.guilds, guild, period).place;
          place == 1 || (place && !scores.IsLast(span.guilds, place, period))) {
        // Guilds at places 4 and 2 in the same period leave 2, and so a single reward. A place of
        // 0 never gets here.
        std::uint32_t& known = best.try_emplace(period, place).first->second;
        known = std::min(known, place);
      }
    for (const auto& [period, place] : best) scores.Reward(role, span.guilds, place, span.guildMail);
    // Also marks rows that won nothing, so they aren't looked at again. The mark is on the
    // player's own rows; other members collect theirs separately.
    lobby_.db.Run("UPDATE guild_war SET taken = 1 WHERE role = ? AND board = ? AND period < ? AND taken = 0", role,
                  span.guilds, now);
  }
}

void GuildWar::Forget(const Guild& guild) const {
  // Only the score on the boards is cleared. The rows in guild_war stay, so RewardEnded can still
  // find a former member's battles.
  for (const WarSpan& span : kSpans) lobby_.Part<Scores>().Set(span.guilds, guild.id, 0);
}

}  // namespace localserver
