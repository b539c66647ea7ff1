#pragma once

#include "rules/crew/SkillTree.h"

struct StdCommanderSkill;

// The commanders' strategy: a tree of passive skills for all vehicles. Each is learned once, for points that all
// commanders contribute together, on each of several pages.
namespace StrategyTree {

std::vector<SkillTier> Tiers();
const StdCommanderSkill* RowOf(std::int64_t science);  // the server names skills by it; null: it is in no tree
// The first few of a tier are cheap, each further one is dearer.
int PointsFor(const StdScience& skill, const SkillTier& tier, const LevelOf& levels);

struct Terms {
  int pages = 1;
  int reset = 0, page = 0;  // in gold: to forget a page, and for another one
};
Terms PageTerms();

}  // namespace StrategyTree
