/*
 * Turns the results of one match mode into a weekly ranking, pays its prizes and answers requests
 * for parts of a ranking. Scores come in when a fight ends and go into WeekScores, which the three
 * handlers share. They leave it in two ways: as prizes by mail when a player's new day begins, or
 * as the places a client asks for.
 */
#include "base/Number.h"
#include "localserver/battle/Fights.h"
#include "localserver/lobby/WeekScores.h"
#include "localserver/people/Mails.h"
#include "protocol/PROTO_RANK.h"
#include "tables/helpers.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_RANK;

namespace {

constexpr std::uint32_t kMelee = 36;  // a row of StdRank

// What a place brings at the end of a week.
Items PrizeOf(std::uint32_t board, std::uint32_t place) {
  // The better end of a band is its smaller number, rank_max: with rank_max 4 and rank_min 10,
  // places 4 to 10 match, both ends included. The first band that matches wins.
  for (const StdRankReward& band : GetMetaDataMap<StdRankReward>()) {
    if (band.rank_type != std::int64_t(board) || std::int64_t(place) < band.rank_max || std::int64_t(place) > band.rank_min) continue;
    return ReadPairs(band, "reward_item_{}_id", "reward_item_{}_count", PairRule::StopAtEmptyId);
  }
  // An empty prize keeps the caller from sending a mail.
  return {};
}

}  // namespace

// The points of melees are added up through the week, and on Monday the best find their prizes in the mail.
void MeleeFeature(Lobby& lobby) {
  WeekScores& scores = lobby.Part<WeekScores>();
  lobby.Part<Fights>().OnEnded([&scores](BattleResult& result) {
    if (result.matchMode != EMatchMode::EMatchModeNormalScuffle) return;
    // A seat whose role can't be read as a number scores nothing.
    for (const BattleResult::Of& of : result.seats)
      if (const auto role = ReadNumber<RoleId>(of.role)) scores.Add(kMelee, *role, of.report.scuffle_score);
  });
  lobby.OnNewDay([&lobby, &scores](Player& player) {
    // The board comes with the place, so prizes aren't limited to kMelee.
    for (const auto& [board, at] : scores.TakeEnded(player.role))
      if (const Items prize = PrizeOf(board, at.place); !prize.empty())
        lobby.Part<Mails>().Send(player.role, {.template_ = kMeleeMail, .params = {std::to_string(at.place)}, .items = prize});
  });
  lobby.On([&lobby, &scores](Player& player, const TCM_RANK_REQUEST& wish) {
    // The player's own place is sent even if it is outside the range asked for.
    const WeekScores::Place own = scores.Of(wish.rank_id, player.role, lobby.Week());
    TSM_RANK_RESULT answer{.rank_id = wish.rank_id, .rank_idx = own.place, .rank_value = own.points};
    for (const WeekScores::Place& one : scores.Places(wish.rank_id, wish.from_idx, wish.to_idx))
      answer.player_list.push_back({.role_id = std::to_string(one.role), .rank_value = one.points, .rank_idx = one.place});
    answer.param_list = wish.param_list;
    player.Send(std::move(answer));
  });
}
