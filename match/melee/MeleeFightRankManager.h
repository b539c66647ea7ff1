#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_RANK.h"

#include <cstdint>
#include <vector>

// The week's ranking of melees, as far as it has been asked for.
struct MeleeFightRankManager : LoginDatas<MeleeFightRankManager> {
  static constexpr std::uint32_t kRank = 36;  // row of StdRank

  std::uint32_t MyRankIndex = 0, MyRankScore = 0;  // 0: the player isn't in it
  std::vector<PROTO_RANK::TRANK_PLAYER> ScoreRankDataList;
  VoidFunctionCallback OnRequestScoreRankCallBack;

  void AddScoreRankData(const PROTO_RANK::TSM_RANK_RESULT& result);
  void ClearScoreRankData() { ScoreRankDataList.clear(); }
};
