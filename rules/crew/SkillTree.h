#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

struct StdScience;

// A tree of skills: each tier is unlocked by the levels learned in the one above. The server checks requests with it,
// and screens show it (crew/science/screens/SkillTreeView.h). It works for any kind of skills: the levels are passed as
// a function.
struct SkillTier {
  int number = 0;
  std::vector<const StdScience*> skills{};
  std::uint32_t item = 0;  // what a level costs; 0: something else
  int opensAt = 0;         // points that the tier above must have
  int cap = 0;             // points that it takes
  int cheap = 0;           // so many of them have the usual price, which its locks invite to pay
  int most = 0;            // of its skills may have any; 0: all
};

using LevelOf = std::function<int(const StdScience& skill)>;  // -1: not learned; 0: learned, and worth nothing yet

int PointsOf(const SkillTier& tier, const LevelOf& levels);
int RaisedIn(const SkillTier& tier, const LevelOf& levels);  // skills that have any

struct TierState {
  int points = 0, above = 0;  // its own, and those of the tier above
  int raised = 0;
  bool open = false;
  // Whether the tree allows a skill of this level to be learned or raised.
  bool Allows(const SkillTier& tier, int level) const {
    return open && (level > 0 || tier.most <= 0 || raised < tier.most);
  }
};
std::vector<TierState> StatesOf(std::span<const SkillTier> tiers, const LevelOf& levels);

// ---- the trees of the kinds of vehicles

std::vector<SkillTier> ScienceTiers(int vehicleType);
std::vector<const StdScience*> ResearchOf(int vehicleType);

// Research begins once every tier is full; the levels of all pages are added.
bool IsResearchOpen(int vehicleType, const LevelOf& levelsOfAllPages);
std::int64_t ResearchLevelExp();  // between two of its levels
