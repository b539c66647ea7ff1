// Contests: for a week, players earn points in battles against each other. Only the five best battles of each day
// count, so that playing a lot isn't enough to win.
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/Contests.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_RANK.h"
#include "rules/activities/RankPrize.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_RANK;

namespace {

// The calendar's `param` is the ranking that runs: a row of StdRank, which defines what gives points.
constexpr std::string_view kRanking = "ranking", kMarksmen = "marksmen";
// The values serve as the param of a run and as the number of the score board. Their order
// matters: EventOf gives those before Accuracy to "ranking" and the rest to "marksmen".
enum Contest : std::uint32_t { Damage = 201, Victories, Destroyed, Accuracy, BrokenParts };
constexpr Contest kContests[] = {Damage, Victories, Destroyed, Accuracy, BrokenParts};
constexpr std::string_view EventOf(Contest contest) { return contest < Accuracy ? kRanking : kMarksmen; }

// A victory with 3 kills gives 13 points in Victories, a defeat 0. In Accuracy, 30 hits from 40
// shots give 75, rounded down, while 9 shots give 0 however well they hit; that test also prevents
// a division by zero.
std::uint32_t PointsOf(Contest contest, const BattleResult& result, const BattleResult::Of& of) {
  using enum BATTLEPROP::EBattleStat;
  constexpr std::uint32_t kForVictory = 10, kFewestShots = 10, kPercent = 100;
  const std::uint32_t shots = of.Stat(EBattleStatAtkCount);
  switch (contest) {
    case Damage: return of.Stat(EBattleStatAtkOut);
    case Victories: return result.Won(of) ? kForVictory + of.Stat(EBattleStatAtkKill) : 0;
    case Destroyed: return of.Stat(EBattleStatAtkKill);
    case Accuracy: return shots < kFewestShots ? 0 : of.Stat(EBattleStatAtkHit) * kPercent / shots;
    case BrokenParts: return of.Stat(EBattleStatPeiJianSunHuai);
  }
  // Reached when the run's param is none of the contests, since the enum is cast from the
  // calendar's number.
  return 0;
}

Counter Battles(const Player& player, std::string_view event, const Run& run) {
  // The beginning of the run stands in for the period, so each run has a count of its own.
  return player.Tally(Format("contest {0} battles", event), run.begin);
}

void Count(const Player& player, std::string_view event, const BattleResult& result, const BattleResult::Of& of) {
  constexpr int kCounting = 5;
  const auto run = player.lobby.Part<Activities>().Now(player, event);
  if (!run || !run->IsOn()) return;
  // Counted before the points are looked at, because prizes ask for a number of battles, including
  // those that don't make it into the day's best.
  ++Battles(player, event, *run);
  // At least one point, so that the ranking lists all players who have fought.
  const std::int64_t points = std::max(1u, PointsOf(Contest(run->param), result, of));
  // The day's places start at 0, so the first five battles fill them. Later, with 50, 40, 30, 20
  // and 10, a battle of 35 takes the place of the 10 and adds 25 to the score. Adding only the
  // difference keeps the score equal to the sum of the best battles.
  int worst = 0;                                         // index among the day's best battles
  const Period today = run->begin + player.lobby.Day();  // unique for this run
  const auto best = [&](int i) { return player.Tally(Format("contest {0} best {1}", event, i), today); };
  for (int i = 1; i < kCounting; ++i)
    if (best(i) < best(worst)) worst = i;
  Counter replaced = best(worst);
  // A battle that only equals the worst one changes nothing.
  if (points <= replaced) return;
  player.lobby.Part<Scores>().Add(std::uint32_t(run->param), player.role, points - replaced);
  // Must follow Add, which still needs the old value for the difference.
  replaced = points;
}

// ---- prizes

std::vector<const StdRankRewardActivity*> PrizesOf(std::uint32_t activity) {
  std::vector<const StdRankRewardActivity*> prizes;
  for (const StdRankRewardActivity& row : GetMetaDataMap<StdRankRewardActivity>())
    if (std::cmp_equal(row.activityID, activity)) prizes.push_back(&row);
  return prizes;
}

// The prizes of "ranking" are in a table of their own, which its screen shows.
void MailPrize(Lobby& lobby, std::string_view event, std::uint32_t board, const Scores::Place& one) {
  // The other event's prizes come from the score board itself.
  if (event != kRanking) return lobby.Part<Scores>().Reward(one.who, board, one.place, kContestMail);
  for (const StdRankRewardActivity* row : PrizesOf(lobby.Part<Activities>().IdOf(event)))
    if (RankPrize::Covers(*row, one.place))
      lobby.Part<Mails>().Send(
          one.who, {.template_ = kContestMail, .params = {std::to_string(one.place)}, .items = RankPrize::In(*row)});
}

constexpr std::int64_t kEnoughBattles = 10;

void MailPrizes(Lobby& lobby, std::string_view event, const Run& run) {
  constexpr std::uint32_t kWinners = 10;  // they need none in a contest that began before an update
  // Applies to places 1 to 10 only; from place 11 on, kEnoughBattles is asked in any case.
  const std::int64_t ofWinners = lobby.Part<Activities>().LeastFor(event, run);
  const auto board = std::uint32_t(run.param);
  // Goes through the board page by page. A page that isn't full is the last one; if the last
  // places fill a page exactly, one more, empty page ends the loop.
  for (std::uint32_t from = 1;; from += Scores::kPage) {
    const auto places = lobby.Part<Scores>().Places(board, from, from + Scores::kPage - 1, run.begin);
    // Whoever has fought too few battles is passed over, but nobody moves up: the others get the
    // prize of the place they reached.
    for (const Scores::Place& one : places)
      if (Battles(lobby.Of(one.who), event, run) >= (one.place > kWinners ? kEnoughBattles : ofWinners))
        MailPrize(lobby, event, board, one);
    if (places.size() < Scores::kPage) return;
  }
}

// ---- the ranking's screen

// The points of the last place with the next better prize. 0: there is none.
std::uint32_t PointsOfNextPrize(Lobby& lobby, const Run& run, std::uint32_t own) {
  // Looks for the largest rank_min below the player's own place, without the last row. With rows
  // at 1, 3, 10 and 100, place 7 leads to 3 and place 50 to 10. A player without a place gets 10
  // too, and the first place finds nothing.
  std::int64_t last = 0;
  const auto prizes = PrizesOf(lobby.Part<Activities>().IdOf(kRanking));
  for (const StdRankRewardActivity* row : prizes)
    if (row != prizes.back() && (!own || std::cmp_less(row->rank_min, own)))
      last = std::max(last, std::int64_t(row->rank_min));
  const auto place = std::uint32_t(last);
  // Place 0 means that no row matched, so the board isn't asked.
  const auto there = last ? lobby.Part<Scores>().Places(std::uint32_t(run.param), place, place, run.begin)
                          : std::vector<Scores::Place>();
  return there.empty() ? 0 : there[0].points;
}

void SendRanking(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kRanking);
  // A run is sent while it is shown, even when it can't be played; Count is what insists on IsOn.
  if (!run) return;
  PROTO_ACTIVITY::TSM_ACTIVITY_RANK_NEW message;
  message.rank_info.push_back({.rank_id = std::uint32_t(run->param),
                               .activity_id = player.lobby.Part<Activities>().IdOf(kRanking),
                               .begin_time = std::uint32_t(run->begin),
                               .end_time = std::uint32_t(run->end),
                               .show_start_time = std::uint32_t(run->shown),
                               .show_end_time = std::uint32_t(run->showEnd),
                               .activity_name = Format("ID_Contest_{0}", run->param),
                               .description = Format("ID_Contest_{0}Text", run->param)});
  player.Send(std::move(message));
}

void SendPlaces(const Player& player, const TCM_RANK_ACTIVITY& request) {
  // The client names the ranking itself, so any but the one that runs now is refused before its
  // number is used as a board.
  const auto run = player.lobby.Part<Activities>().Now(player, kRanking);
  if (!run || std::cmp_not_equal(run->param, request.rank_id))
    throw Refused(PROTO_ERROR::eTeam_TaskVehicle_ActivityNotOpen);
  const Scores& scores = player.lobby.Part<Scores>();
  const Scores::Place own = scores.Of(request.rank_id, player.role, run->begin);
  TSM_RANK_ACTIVITY message{.rank_id = request.rank_id,
                            .rank_idx = own.place,
                            .rank_value = own.points,
                            .last_value = PointsOfNextPrize(player.lobby, *run, own.place),
                            .param_list = {std::uint32_t(run->begin)}};
  for (const Scores::Place& one : scores.Places(request.rank_id, request.from_idx, request.to_idx, run->begin))
    message.player_list.push_back(
        {.role_id = std::to_string(one.who), .rank_value = one.points, .rank_idx = one.place});
  player.Send(std::move(message));
}

}  // namespace

void localserver::CountForContests(Lobby& lobby, const BattleResult& result) {
  if (!result.AgainstPlayers()) return;
  for (const BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role || !HasFought(of) || of.deserted || of.report.noFule) continue;  // these get no reward either
    // Both events are tried, as they may run at the same time; Count returns at once for one that
    // isn't on.
    for (const std::string_view event : {kRanking, kMarksmen}) Count(lobby.Of(role), event, result, of);
  }
}

void ContestFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  // `event` is captured by value because the handler runs long after this loop. Its text is a
  // constant, so the view stays valid.
  for (const std::string_view event : {kRanking, kMarksmen})
    events.On(event,
              {.over = [&lobby, event](const Run& run) { MailPrizes(lobby, event, run); }, .least = kEnoughBattles});
  // The period is asked for through a function, not stored, since it changes with each run of the
  // event.
  for (const Contest contest : kContests)
    lobby.Part<Scores>().Has(contest, {.period = [&events, contest] { return events.Period(EventOf(contest)); }});
  events.OnSend(SendRanking);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { CountForContests(lobby, result); });
  lobby.On([](Player& player, const TCM_RANK_ACTIVITY& request) { SendPlaces(player, request); });
}
