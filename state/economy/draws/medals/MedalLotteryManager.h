#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "engine/math/types.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>
#include <vector>

// A box on a board of medals.
struct MedalLotteryBoxInfo {
  engine::Vec3 mPosVec;                       // position on the board
  std::uint32_t mClientPos = 0;               // the box's number, from 1
  std::uint32_t mItemID = 0, mItemCount = 0;  // for a closed box: an arbitrary one of the remaining prizes
  bool mIsOpen = false;
};

// The boards of medals: boxes that players open one by one (MedalMessages.cpp).
struct MedalLotteryManager : LoginDatas<MedalLotteryManager> {
  using Board = PROTO_ACTIVITY::TMEDALDATA;
  std::vector<Board> all;
  std::vector<PROTO_ACTIVITY::TMEDALLOG> logs;  // one log per board

  std::vector<Board> GetMedalLotteryList() const;  // boards that the player's rank unlocks
  const Board* Find(std::uint32_t id) const;
  int ClosedBoxes() const;
  std::vector<PROTO_ACTIVITY::TLOG> GetMedalLotteryLogList(std::uint32_t medal) const;

  void Update(const PROTO_ACTIVITY::TSM_ACTIVITY_MEDAL_UPDATE& now);
  void AddLog(const PROTO_ACTIVITY::TMEDALLOG& lines);
  void Remove(const std::vector<std::uint32_t>& medals);

  // One box per place of the board; empty if there is no arrangement for this number of prizes. Closed boxes show the
  // remaining prizes in any order: only the server knows which box has which prize.
  static std::vector<MedalLotteryBoxInfo> GetShowItemDataList(const Board& board);
};

struct MedalLotteryEvents : RunDatas<MedalLotteryEvents> {
  VoidFunctionCallback OnUpdataMedalLog, OnRemoveMedal;
  Callback<void(std::uint32_t medal)> OnUpdataMedal;
};
