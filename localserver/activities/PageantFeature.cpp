/*
 * Runs a contest in which players trade items from battles and purchases for points. UseItems adds
 * the points to the player's own tally, which decides what the player may claim, and to a score
 * board, whose sum gives the common progress and whose order gives the final places. Tallies and
 * scores are kept under the beginning of the run, so each run starts afresh. Claims are marked as
 * they are made, which lets the requests and the settlement at the end share the same functions.
 * Players with the screen open are told when the common progress changes.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/battle/Earnings.h"
#include "localserver/garage/QuickBuys.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_PAGEANT.h"
#include "rules/activities/PageantPlaces.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace localserver;

namespace {

constexpr char kPageantEvent[] = "pageant";
// The client is told this limit in SendContest, while the purchase condition in PageantFeature
// enforces it.
constexpr std::int64_t kBuysADay = 10;  // items for points

bool IsForPoints(std::uint32_t item) { return std::ranges::count(PageantItems(), std::int32_t(item)) > 0; }

// Players who have the contest's screen open: they are told the common progress.
struct Watchers {
  std::set<RoleId> roles;
  // The progress last sent to the watchers. It is kept in memory only, so it starts from 0 again
  // with the program.
  std::uint32_t announced = 0;
};

Counter Points(const Player& player, const Run& run) { return player.Tally("pageant points", run.begin); }
// The word in the name keeps the two reward tables apart: "pageant way 3" and "pageant points 3"
// are different claims although the ids are equal.
Counter Claimed(const Player& player, const Run& run, std::string_view what, std::int64_t id) {
  return player.Tally("pageant " + std::string(what) + " " + std::to_string(id), run.begin);
}

// What players had earned before they deleted their accounts. It still counts for the others.
Counter PointsOfDeleted(Lobby& lobby, const Run& run) { return lobby.Tally("pageant points of deleted", run.begin); }

// The number of players by which the common progress is divided: those who could take part when it was first needed. It
// doesn't change later, so that the progress never falls.
std::int64_t PlayersOf(Lobby& lobby, const Run& run) {
  constexpr std::int64_t kTwoWeeks = 14 * Clock::kDay;  // s
  Counter players = lobby.Tally("pageant players", run.begin);
  // A stored number wins over a new count, which is what keeps the divisor fixed for the run.
  if (players) return players;
  const std::int64_t now = lobby.Part<Activities>().PeopleFor(kPageantEvent, run.begin - kTwoWeeks);
  const std::int64_t before = lobby.Tally("pageant players before", run.begin);
  // With 40 players now and 25 before, 25 is stored; with no earlier number, 40. The lower bound
  // of 1 prevents a division by zero and also makes the stored value count as set.
  players = std::max<std::int64_t>(1, before ? std::min(now, before) : now);
  return players;
}
// The division drops the remainder: 1000 points on the board and 50 of deleted players, shared by
// 4, give 262. An empty board has no sum and counts as 0.
std::uint32_t ReachedByAll(Lobby& lobby, const Run& run) {
  const auto sum = lobby.db.First<std::int64_t>("SELECT SUM(points) FROM score WHERE board = ? AND period = ?",
                                                BoardId::Pageant, run.begin);
  return std::uint32_t((sum.value_or(0) + PointsOfDeleted(lobby, run)) / PlayersOf(lobby, run));
}

void SendContest(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kPageantEvent);
  if (!run) return;
  PROTO_PAGEANT::TSM_ACTIVITY_PAGEANT info{.money = std::uint32_t(Points(player, *run)),
                                           .activity_begin = std::uint32_t(run->begin),
                                           .activity_end = std::uint32_t(run->end),
                                           .activity_show_begin = std::uint32_t(run->shown),
                                           .activity_show_end = std::uint32_t(run->showEnd),
                                           .buys_a_day = kBuysADay};
  for (const StdPageantserveraward* row : PageantWay())
    if (Claimed(player, *run, "way", row->id)) info.reward_list.push_back(std::uint32_t(row->id));
  for (const StdPageantpoints& row : GetMetaDataMap<StdPageantpoints>())
    if (Claimed(player, *run, "points", row.id)) info.score_reward.push_back(std::uint32_t(row.id));
  player.Send(std::move(info));
  player.Send(PROTO_PAGEANT::TSM_ACTIVITY_PAGEANT_SERVER{.score_server = ReachedByAll(player.lobby, *run)});
}

// Using and buying items pass true for plays, claiming rewards passes false.
Run Need(const Player& player, bool plays) {
  return player.lobby.Part<Activities>().Need(player, kPageantEvent, plays);
}

// The next reward for the common progress, if the player and all players together have enough points. Marks it as
// claimed.
Items ClaimNextCommonReward(const Player& player, const Run& run, std::uint32_t reached) {
  // Rewards are claimed strictly in the order of PageantWay. The first unclaimed row decides: if
  // it needs 50 from all and 49 are reached, the result is empty, even if a later row would ask
  // for less.
  for (const StdPageantserveraward* row : PageantWay()) {
    Counter claimed = Claimed(player, run, "way", row->id);
    if (claimed) continue;
    if (Points(player, run) < row->Forintegral || std::cmp_less(reached, row->serverintegral)) return {};
    // Marking the row here is what makes the next call move on to the following one; the loop in
    // Settle relies on it to end.
    ++claimed;
    return PageantRewards(*row);
  }
  return {};
}
// These rewards have no order among them; each depends only on its own claim and the player's
// points. An empty result means that there is nothing to give.
Items ClaimForPoints(const Player& player, const Run& run, const StdPageantpoints& row) {
  Counter claimed = Claimed(player, run, "points", row.id);
  if (claimed || Points(player, run) < row.Forintegral) return {};
  ++claimed;
  return PageantRewards(row);
}
// The claim functions report a failure by an empty list, which becomes a refusal here. On success
// the contest is sent again, so that the client sees the new claim.
void GiveOrRefuse(const Player& player, const Items& rewards) {
  if (rewards.empty()) throw Refused(eSign_NotNow);
  player.Give(rewards);
  SendContest(player);
}

void UseItems(Player& player, const PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_INC_SCORE& request) {
  const Run run = Need(player, true);
  const auto* most = GetMetaData<StdOther>(OtherRow::PageantItemsAtOnce);
  // A request must name exactly one item, with a count from 1 to the limit in the table; without
  // that table row, it is refused. The size is tested first because the other tests read the first
  // element.
  if (request.item_list.size() != 1 || !request.item_list[0].ItemCount || !most ||
      std::cmp_greater(request.item_list[0].ItemCount, most->type_int))
    throw Refused(eRoom_TooMuch);
  const auto& [item, count, extra] = request.item_list[0];
  if (!IsForPoints(item)) throw Refused(eRoom_NotForSale);
  // Paying comes first, so that an exception from it leaves the points untouched.
  player.Pay({item, count});
  // The value is widened before the multiplication, so that it is done in 64 bits. 30 items worth
  // 5 points each give 150.
  const std::int64_t points = std::int64_t(GetMetaData<StdItem>(item)->item_to_param2) * count;
  // The tally and the board must grow by the same amount, or a player's own rewards and the common
  // progress would drift apart.
  Points(player, run) += points;
  player.lobby.Part<Scores>().Add(BoardId::Pageant, player.role, points);
  SendContest(player);
}

// ---- the end of the event

void MailPrizes(Lobby& lobby, const Run& run) {
  // The two lists run in parallel: places[i] belongs to roles[i]. Sorting by role among equal
  // points keeps the order the same from one query to the next.
  std::vector<RoleId> roles;
  std::vector<std::uint32_t> points;
  for (const auto& [role, sum] : lobby.db.Rows<RoleId, std::uint32_t>(
           "SELECT who, points FROM score WHERE board = ? AND period = ? ORDER BY points DESC, who", BoardId::Pageant,
           run.begin)) {
    roles.push_back(role);
    points.push_back(sum);
  }
  const std::vector<std::uint32_t> places = PageantPlaces(points);
  // A place outside the brackets gets no mail.
  for (std::size_t i = 0; i < roles.size(); ++i)
    if (const StdPageant* bracket = PageantBracket(places[i]))
      lobby.Part<Mails>().Send(
          roles[i],
          {.template_ = kPageantMail, .params = {std::to_string(places[i])}, .items = PageantRewards(*bracket)});
}

// What a player has earned and not claimed. Unused items for points become silver.
Items Settle(const Player& player, const Run& run) {
  // Claiming doesn't change the common progress, so one reading serves the whole loop.
  const std::uint32_t reached = ReachedByAll(player.lobby, run);
  constexpr std::int64_t kSilverEach = 20;  // for each point
  Items rest;
  for (Items next; !(next = ClaimNextCommonReward(player, run, reached)).empty();)
    std::ranges::copy(next, std::back_inserter(rest));
  for (const StdPageantpoints& row : GetMetaDataMap<StdPageantpoints>())
    std::ranges::copy(ClaimForPoints(player, run, row), std::back_inserter(rest));
  for (const std::int32_t item : PageantItems())
    if (const std::int64_t left = player.Count(std::uint32_t(item))) {
      // Paying the items away keeps a second settlement from turning them into silver again. Three
      // items worth 5 points each become 3 * 5 * 20 = 300 silver; they add no points.
      player.Pay({item, left});
      rest.push_back({MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver),
                      left * GetMetaData<StdItem>(item)->item_to_param2 * kSilverEach});
    }
  return rest;
}

void FindPoints(Earned& earned) {
  const auto run = earned.player.lobby.Part<Activities>().Now(earned.player, kPageantEvent);
  if (!run || !run->IsOn() || !earned.result.AgainstPlayers()) return;
  // PageantItems must keep this order. A deed beyond the end of a shorter list gives nothing.
  enum Deed : std::size_t { Battle, Victory, FirstVictory };  // places in the list
  const auto find = [&earned, items = PageantItems()](Deed deed) {
    if (deed < items.size()) earned.found.push_back({items[deed], 1});
  };
  const bool won = earned.result.Won(earned.of);
  // A victory replaces the item for the battle instead of adding to it. A loss gives the first
  // item of the list, a victory the second, and the day's first victory the second and the third.
  find(won ? Victory : Battle);
  if (!won) return;
  Counter today = earned.player.Tally("pageant victories", Period::Day);
  if (!today) find(FirstVictory);
  ++today;
}

}  // namespace

// A contest of all players together: battles give items that are worth points, and the common progress unlocks rewards.
void PageantFeature(Lobby& lobby) {
  // Newcomers were once counted, too: a parade that has begun counts again. Others may have come since, so it keeps the
  // lower number.
  lobby.Tables("pageant", {"UPDATE tally SET name = 'pageant players before' WHERE name = 'pageant players'"});
  Activities& events = lobby.Part<Activities>();
  // The prizes for places go out once for the run, whereas Settle works out the leftovers of a
  // single player.
  events.On(kPageantEvent, {.over = [&lobby](const Run& run) { MailPrizes(lobby, run); }, .unclaimed = Settle});
  events.OnSend(SendContest);
  lobby.OnDelete([&lobby, &events](Player& player) {
    if (const auto run = events.Now(kPageantEvent)) PointsOfDeleted(lobby, *run) += Points(player, *run);
  });
  // The queries above look for scores under run.begin, so the board has to store them under that
  // same period.
  lobby.Part<Scores>().Has(BoardId::Pageant, {.period = [&events] { return events.Period(kPageantEvent); }});
  lobby.Part<Earnings>().changes.push_back(FindPoints);
  // Items that aren't worth points pass without a check. With 8 bought today, 2 more are accepted
  // and 3 are refused; an accepted purchase is added to the day's count right here.
  lobby.Part<QuickBuys>().conditions.push_back([](const Player& player, std::uint32_t item, std::int64_t count) {
    if (!IsForPoints(item)) return;
    Need(player, true);
    Counter today = player.Tally("pageant bought", Period::Day);
    if (today + count > kBuysADay) throw Refused(ePageant_Bought);
    today += count;
  });

  // The handlers below keep this reference after the function returns, so it has to be the lobby's
  // part and not a local object.
  Watchers& watchers = lobby.Part<Watchers>();
  constexpr auto kArea = PROTO_CMD_TYPE::CMD_TYPE_PAGEANT;
  lobby.On(kArea, PROTO_PAGEANT::CM_ACTIVITY_PAGEANT, [&watchers](Player& player) {
    SendContest(player);
    watchers.roles.insert(player.role);
  });
  lobby.On(kArea, PROTO_PAGEANT::CM_ACTIVITY_PAGEANT_CLOSE,
           [&watchers](Player& player) { watchers.roles.erase(player.role); });
  lobby.OnLeave([&watchers](Player& player) { watchers.roles.erase(player.role); });
  constexpr double kLook = 5;  // s
  lobby.schedule.Every(kLook, [&lobby, &events, &watchers] {
    // While nobody watches, the sum over the score board isn't computed.
    const auto run = watchers.roles.empty() ? std::nullopt : events.Now(kPageantEvent);
    if (!run) return;
    const std::uint32_t reached = ReachedByAll(lobby, *run);
    // The exchange stores the new value and compares the old one, so watchers hear only of
    // changes. Those who have just opened the screen got the current value from SendContest.
    if (std::exchange(watchers.announced, reached) == reached) return;
    for (const RoleId role : watchers.roles)
      lobby.Of(role).Send(PROTO_PAGEANT::TSM_ACTIVITY_PAGEANT_SERVER{.score_server = reached});
  });

  // The request names no reward: each one claims the next in order.
  lobby.On([](Player& player, const PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_REWARD&) {
    const Run run = Need(player, false);
    GiveOrRefuse(player, ClaimNextCommonReward(player, run, ReachedByAll(player.lobby, run)));
  });
  lobby.On([](Player& player, const PROTO_PAGEANT::TCM_ACTIVITY_PAGEANT_SCORE_REWARD& request) {
    const Run run = Need(player, false);
    const auto* row = GetMetaData<StdPageantpoints>(request.reward_id);
    // An unknown id ends in the same refusal as a reward that can't be claimed yet.
    GiveOrRefuse(player, row ? ClaimForPoints(player, run, *row) : Items{});
  });
  lobby.On(UseItems);
}
