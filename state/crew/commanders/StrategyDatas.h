#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/SkillTree.h"

#include <map>
#include <vector>

// What the player's commanders have agreed on, page by page, and the points that they have left there
// (rules/crew/StrategyTree.h). Only the server's messages change it (StrategyMessages.cpp).
struct StrategyDatas : LoginDatas<StrategyDatas> {
  using Learned = PROTO_COMMANDER::TCommanderScience;

  int CurSelectStrategyPage_Index = 1;  // it fights
  int UnlockStrategyPage_Index = 1;     // their last one

  int GetSkillLevel(std::int64_t science, int page) const;  // -1: not learned there
  LevelOf LevelsOn(int page) const;                         // 1: learned, whatever level a server gives it
  int GetSkillPointByPageindex(int page) const;
  bool IsHaveUnlockSkillInPage() const;  // something is learned on the page in use
  bool CanLearn() const;                 // their points are enough for some skill there
  std::vector<Learned> SkillsOn(int page) const;

  void BeginLogin();
  void Take(const PROTO_COMMANDER::TSM_COMMANDER_SCIENCE_LIST& all);
  void AddSkillData(const Learned& one);
  void ResetSkills(int page);
  void AddSkillPoint(const PROTO_COMMANDER::TCommandSkillPoint& point) {
    mDicSkillPoint[int(point.page_idx)] = int(point.left_point);
  }

private:
  std::vector<Learned> mSkillDatas;
  std::map<int, int> mDicSkillPoint;  // by page
};

// For screens that show it.
struct StrategyEvents : RunDatas<StrategyEvents> {
  VoidFunctionCallback OnStrategyChanged;
};
