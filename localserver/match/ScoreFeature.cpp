#include "localserver/match/Scores.h"

#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_RANK.h"

using namespace localserver;
using namespace PROTO_RANK;

// Shows the rankings of players, and rewards those that have ended.
void ScoreFeature(Lobby& lobby) {
  Scores& scores = lobby.Part<Scores>();
  lobby.OnNewDay([&scores](Player& player) { scores.RewardEnded(player.role); });
  lobby.On([&scores](Player& player, const TCM_RANK_REQUEST& wish) {
    const Scores::Place own = scores.Of(wish.rank_id, player.role);
    TSM_RANK_RESULT answer{.rank_id = wish.rank_id, .rank_idx = own.place, .rank_value = own.points};
    for (const Scores::Place& one : scores.Places(wish.rank_id, wish.from_idx, wish.to_idx))
      answer.player_list.push_back(
          {.role_id = std::to_string(one.who), .rank_value = one.points, .rank_idx = one.place});
    answer.param_list = wish.param_list;
    player.Send(std::move(answer));
  });
}
