/*
 * Merges the ranking entries of an answer into the shared list, matching them by rank_idx, then
 * notifies the listeners.
 */
#include "match/melee/MeleeFightRankManager.h"

#include <algorithm>

void MeleeFightRankManager::AddScoreRankData(const PROTO_RANK::TSM_RANK_RESULT& result) {
  MyRankIndex = result.rank_idx;
  MyRankScore = result.rank_value;
  for (const PROTO_RANK::TRANK_PLAYER& player : result.player_list) {
    // Asking for the same ranks again overwrites their entries instead of doubling them; new ranks
    // go to the end.
    const auto known = std::ranges::find(ScoreRankDataList, player.rank_idx, &PROTO_RANK::TRANK_PLAYER::rank_idx);
    if (known == ScoreRankDataList.end()) ScoreRankDataList.push_back(player);
    else *known = player;
  }
  OnRequestScoreRankCallBack();
}
