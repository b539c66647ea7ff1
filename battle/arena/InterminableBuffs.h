#pragma once

#include "core/state/RunDatas.h"

#include <map>
#include <string>
#include <vector>

struct StdBattleEffect;
struct StdScienceBuff;

// A buff for a whole battle, which players choose between the waves of the endless mode.
struct InterminableBufferData {
  int mRemoteId = -1;  // the vehicle that has it; -1: on offer
  const StdScienceBuff* mStdScienceBuff = nullptr;
  const StdBattleEffect* mStdBattleEffect = nullptr;  // how it looks; may be missing
  int count = 1;                                      // how often the player has chosen it

  std::uint32_t GetBufferId() const;
  std::string GetBufferName() const;
  std::string GetBufferDesc() const;
  std::string GetBufferIcon() const;  // a sprite
  std::string QualityColorSprite() const;
};

// The buffs of the running battle, updated by the endless mode's messages.
struct InterminableBuffs : RunDatas<InterminableBuffs> {
  std::vector<InterminableBufferData> offer;
  float SelectBufferMaxTime = 0;  // s to choose
  std::uint32_t CurChallengeProgress = 0;
  std::map<int, std::vector<InterminableBufferData>> held;  // by vehicle
};
