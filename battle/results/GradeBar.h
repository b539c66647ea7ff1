#pragma once

#include "base/Callback.h"
#include "ui/cells.h"

#include <cstdint>
#include <string>
#include <vector>

// One run of a bar within a grade. Fills are shares of it, 0 to 1.
struct ExpAniEvent {
  struct Grade {
    std::string icon, name;  // path of a picture, text
  };
  Grade grade, next;  // the next one is empty at the top
  float start = 0, end = 0;
  enum { kNothing, kRises, kFalls } begins = kNothing;  // starts with the animation of another grade
  std::string reached;                                  // "562/900"
  bool highest = false;                                 // the last military rank: its icon stands in the middle
};

// The progress of a military rank. It shows two new ranks at most; after more the bar ends full.
std::vector<ExpAniEvent> MilitaryRankRuns(std::uint32_t rank, std::uint32_t experience, std::uint32_t gain);

// The rank and experience from which this gain led to the given ones.
struct RankProgress {
  std::uint32_t rank = 0, experience = 0;
};
RankProgress RankBefore(RankProgress now, std::uint32_t gain);
std::uint32_t ExperienceBetween(RankProgress before, RankProgress now);

// How a battle moves a score in the ladder, alone or in a team. Of the grades between the old and the new one it shows
// none.
std::vector<ExpAniEvent> LadderRuns(std::int64_t score, std::int32_t change, bool inTeam);

// A bar that fills through the grades that the player has gained, or empties through those that they have lost. Its
// owner steps it.
class GradeBar : public CellBase {
public:
  using CellBase::CellBase;
  void LoadUI() override;

  // `finished` comes once, at once when there is nothing to wait for. While it runs, another start changes nothing.
  void Start(std::vector<ExpAniEvent> runs, std::int64_t gain, VoidFunctionCallback finished);
  void ShowEnd(const std::vector<ExpAniEvent>& runs, std::int64_t gain);  // at once
  void Update(float seconds);
  void Clear();  // its `finished` won't come any more

private:
  enum class EExpAniState { None, Waits, BarAni, UpLevelAni };
  void Next();
  void Show(const ExpAniEvent& run);
  void ShowGrade(const ExpAniEvent& run);
  void Fill(float share);
  void ShowGain(bool rolling);
  void Finish();

  Ref<engine::Label> addExpLabel_, expLabel_, curName_, nextName_;
  Ref<engine::Picture> curRankIcon_, nextRankIcon_;
  Ref<engine::Sprite> expBar_, expBarAdd_;
  Ref<engine::Node> upLevelEffect_, lowerLevelEffect_;

  std::vector<ExpAniEvent> runs_;
  std::size_t run_ = 0;
  EExpAniState state_ = EExpAniState::None;
  float left_ = 0;  // s of the state
  float start_ = 0, fill_ = 0;
  std::int64_t gain_ = 0;
  VoidFunctionCallback onAniPlayFinished_;
};
