#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SCIENCE.h"
#include "rules/crew/SkillTree.h"

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// What the player has learned for each kind of vehicle (EVehicleType), page by page, and what they have researched.
// Only the server's messages change it (ScienceMessages.cpp).
struct SkillDatas : LoginDatas<SkillDatas> {
  int GetSkillLevel(std::int64_t skill,
                    std::uint32_t page) const;               // -1: not learned there; 0: learned, and worth nothing yet
  LevelOf LevelsOn(std::uint32_t page) const;                // the same for trees
  int GetSkillPointNum(int tier, std::uint32_t page) const;  // free ones, which a reset has given back
  std::vector<PROTO_SCIENCE::TSCIENCE> SkillsOn(std::uint32_t page) const;

  const PROTO_SCIENCE::TRESEARCH* GetSkillResearchData(std::uint32_t id) const;  // null: not begun
  std::vector<PROTO_SCIENCE::TRESEARCH> GetSkillResearchDatas(int vehicleType) const;
  bool IsCanShowResearch(int vehicleType) const;
  bool TakesResearch() const;  // there is a level left for any kind of vehicle

  std::int64_t GetSkillResetTime() const { return mSkillResetTime; }  // Unix time from which it is free
  std::uint32_t GetSkillResetCost() const { return mSkillResetCost; }
  std::uint32_t GetSkillResetCurrencyType() const { return mSkillResetCurrencyType; }
  std::uint32_t GetSkillExpstore() const { return mExpStore; }

  bool RedPoint(int vehicleType) const;  // the player has such a vehicle, and can upgrade a skill
  bool RedPoint() const;                 // for any of theirs

  void BeginLogin();
  void Take(const PROTO_SCIENCE::TSM_SCIENCE& science);
  void SetSkillExpstore(std::uint32_t exp) { mExpStore = exp; }

private:
  std::map<std::pair<std::uint32_t, std::int64_t>, PROTO_SCIENCE::TSCIENCE> mSkillDatas;  // by page and skill
  std::map<std::pair<std::uint32_t, int>, int> mSkillPointData;                           // by page and tier
  std::map<std::uint32_t, PROTO_SCIENCE::TRESEARCH> mSkillResearch;
  std::int64_t mSkillResetTime = 0;
  std::uint32_t mSkillResetCost = 0, mSkillResetCurrencyType = 0, mExpStore = 0;
};

// For screens that show them.
struct ScienceEvents : RunDatas<ScienceEvents> {
  VoidFunctionCallback OnReceiveSkillDataCallback;  // also another page in use, or more in the store of experience
  VoidFunctionCallback OnReceiveSkilExpUpdate;      // notes were handed in
  VoidFunctionCallback OnReceiveSkillPageUpdate;    // one was bought, or has another name
  VoidFunctionCallback OnReceiveSkillError;
};
