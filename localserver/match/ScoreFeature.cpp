/*
 * Answers each request for a page of a leaderboard with the wanted places and the player's own
 * one. The asked id is first turned into a board, whose places come from its own callbacks if it
 * has an order, and otherwise from the points stored in `Scores`. On a new day, players also get
 * the rewards of their ended periods.
 */
#include "localserver/activities/Activities.h"
#include "localserver/match/Scores.h"
#include "protocol/PROTO_RANK.h"

using namespace localserver;
using namespace PROTO_RANK;

namespace {

// Events with a page in the activity centre send the event's id.
std::uint32_t BoardOf(const Player& player, std::uint32_t asked) {
  constexpr std::string_view kMarksmen = "marksmen";
  const Activities& events = player.lobby.Part<Activities>();
  const auto run = asked == events.IdOf(kMarksmen) ? events.Now(player, kMarksmen) : std::nullopt;
  return run ? std::uint32_t(run->param) : asked;
}

}  // namespace

// Shows the leaderboards of players, and rewards those that have ended.
void ScoreFeature(Lobby& lobby) {
  Scores& scores = lobby.Part<Scores>();
  lobby.OnNewDay([&scores](Player& player) { scores.RewardEnded(player.role); });
  lobby.On([&scores](Player& player, const TCM_RANK_REQUEST& request) {
    const std::uint32_t board = BoardOf(player, request.rank_id);
    const Scores::Order* order = scores.OrderOf(board);
    const std::uint32_t course = request.param_list.empty() ? 0 : request.param_list.front();
    const std::uint32_t from = std::max(request.from_idx, 1u);
    // A request from 0 to 500 becomes 1 to 100, also for the callbacks of an order, which get no
    // other limit here.
    const std::uint32_t to = std::min(request.to_idx, from + Scores::kPage - 1);
    const Scores::Place own = order ? order->of(player.role, course) : scores.Of(board, player.role);
    TSM_RANK_RESULT answer{.rank_id = board, .rank_idx = own.place, .rank_value = own.points, .rank_switch = 1};
    for (const Scores::Place& one : order ? order->places(from, to, course) : scores.Places(board, from, to))
      answer.player_list.push_back(
          {.role_id = std::to_string(one.who), .rank_value = one.points, .rank_idx = one.place});
    if (course) answer.param_list = {course};
    player.Send(std::move(answer));
  });
}
