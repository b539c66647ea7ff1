/*
 * Works out how a gain of experience or a change of ladder score moves a bar through grades, and
 * plays that movement. The free functions read the tables and return runs without touching a
 * widget; GradeBar knows nothing of ranks or scores and just plays the runs it is given. Start
 * shows the first run and waits, then Update fills the bar until Next either announces the
 * following run or ends in Finish. Update does nothing while no animation is under way, so ShowEnd
 * can set the final picture without it.
 */
#include "battle/results/GradeBar.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "tables/rows_ranking.h"
#include "ui/UISoundPlayer.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/RollingNumber.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float kBefore = 2, kRise = 1.2f;  // s: delay before the bar moves; duration of a change of grade
// share of the remaining distance per second; distance that counts as reached
constexpr float kSpeed = 5, kClose = 0.002f;
constexpr std::size_t kMostRuns = 3;
constexpr int kRiseTween = 1, kFallTween = 2;  // tween groups of the icons

ExpAniEvent::Grade GradeOf(const StdRoleInfo* row) {
  if (!row) return {};
  return {UICommonUtil::MilitaryRankPicture(row->rank), Format(L("ID_Lv"), row->rank) + "\n" + L(row->rankname)};
}

// Full if the rank needs no experience.
float Share(std::uint64_t experience, std::int64_t needed) {
  // The check keeps a need of 0 or less out of the division. The cap matters when the gain goes
  // beyond the grade: 1100 of 900 gives 1, not 1.22.
  return needed > 0 ? std::min(float(double(experience) / double(needed)), 1.0f) : 1.0f;
}

}  // namespace

// Each pass makes the run of one rank and carries what is left over into the next. If the rank
// needs 900 and the next one 1200, 800 experience and a gain of 300 give a run from 0.89 to 1 with
// "900/900", then one from 0 to 0.17 with "200/1200". A rank without a row gives no runs.
std::vector<ExpAniEvent> MilitaryRankRuns(std::uint32_t rank, std::uint32_t experience, std::uint32_t gain) {
  std::vector<ExpAniEvent> runs;
  const StdRoleInfo* row = UICommonUtil::GetRoleInfo(rank);
  // In 64 bits, as the sum of two 32-bit numbers may not fit into 32.
  std::uint64_t from = experience, to = std::uint64_t(experience) + gain;
  while (row && runs.size() < kMostRuns) {
    const StdRoleInfo* next = UICommonUtil::GetNextRoleInfo(row->rank);
    const std::uint64_t needed = std::uint64_t(std::max<std::int64_t>(row->exp, 0));
    // A length of 0 makes Share return 1 for both ends, so the bar of the highest rank stands
    // still.
    const std::int64_t length = next ? row->exp : 0;  // the highest rank is full, as in the hall
    runs.push_back({.grade = GradeOf(row),
                    .next = GradeOf(next),
                    .start = Share(from, length),
                    .end = Share(to, length),
                    .begins = runs.empty() ? ExpAniEvent::kNothing : ExpAniEvent::kRises,
                    .reached = Format("{0}/{1}", std::min(to, needed), needed),
                    .highest = !next});
    // Exactly reaching the need counts as the next rank: 900 of 900 adds another run that starts
    // and ends at 0.
    if (to < needed || !next) break;
    from = 0;
    to -= needed;
    row = next;
  }
  return runs;
}

// Takes the gain back rank by rank. With 100 experience in rank 5 and a gain of 250, the first 100
// lead down to rank 4; if that needs 900, the other 150 leave 750 there. A gain equal to the
// experience stays in the rank, at 0.
RankProgress RankBefore(RankProgress now, std::uint32_t gain) {
  while (gain > now.experience && now.rank > 1) {
    const StdRoleInfo* row = UICommonUtil::GetRoleInfo(now.rank - 1);
    if (!row) break;  // the tables have no such rank
    gain -= now.experience;
    --now.rank;
    // The lower rank is entered from its top, so its whole need is there to subtract from.
    now.experience = std::uint32_t(std::max<std::int64_t>(row->exp, 0));
  }
  // The smaller of the two is subtracted, so a gain too large for rank 1 ends at 0 instead of
  // wrapping around.
  now.experience -= std::min(gain, now.experience);
  return now;
}

// Reverses RankBefore: from 750 in rank 4, which needs 900, to 100 in rank 5 it is 100 - 750 + 900
// = 250. The sum is signed because the first difference may be negative; a total loss comes out as
// 0.
std::uint32_t ExperienceBetween(RankProgress before, RankProgress now) {
  std::int64_t between = std::int64_t(now.experience) - before.experience;
  for (std::uint32_t rank = before.rank; rank < now.rank; ++rank)
    if (const StdRoleInfo* row = UICommonUtil::GetRoleInfo(rank)) between += row->exp;
  return std::uint32_t(std::max<std::int64_t>(between, 0));
}

namespace {

// The score from which the next grade counts: 50, though the row of the grade ends at 49.
template <class Row> std::int64_t EndOf(const Row& row, const Row* next) { return next ? next->min : row.max; }

// The fill is relative to the grade, but the text shows whole scores. In a grade from 50 whose
// successor starts at 100, a score of 75 fills half the bar and reads "75/100".
template <class Row> ExpAniEvent LadderRun(const Row& row, const Row* next, std::int64_t from, std::int64_t to) {
  const auto grade = [](const Row& one) {
    return ExpAniEvent::Grade{GamePathHelper::GetIconPath(one.icon), L(one.name)};
  };
  const std::int64_t end = EndOf(row, next);
  const auto share = [&](std::int64_t score) {
    if (!next) return 1.0f;  // the highest grade has no end
    return Share(std::uint64_t(std::max<std::int64_t>(score - row.min, 0)), end - row.min);
  };
  return {.grade = grade(row),
          .next = next ? grade(*next) : ExpAniEvent::Grade{},
          .start = share(from),
          .end = share(to),
          .reached = next ? Format("{0}/{1}", to, end) : std::to_string(to)};
}

// Gives one run within a grade, or two when the grade changes. If grades start at 0, 50 and 100,
// going from 45 to 55 fills 0.9 to 1 and then 0 to 0.1; going back empties 0.1 to 0 and then 1 to
// 0.9. Without a row for either score there are no runs.
template <class Row, class GradeOf, class Next>
std::vector<ExpAniEvent> RunsBetween(std::int64_t from, std::int64_t to, GradeOf gradeOf, Next next) {
  // Negative scores look up the grade of 0, while the runs still get the real score for their
  // text.
  const Row* const old = gradeOf(std::uint32_t(std::max<std::int64_t>(from, 0)));
  const Row* const now = gradeOf(std::uint32_t(std::max<std::int64_t>(to, 0)));
  if (!old || !now) return {};
  if (old == now) return {LadderRun(*old, next(old->id), from, to)};
  // Relies on higher grades having higher ids.
  const bool rises = now->id > old->id;
  const Row *const afterOld = next(old->id), *const afterNow = next(now->id);
  auto first = LadderRun(*old, afterOld, from, rises ? EndOf(*old, afterOld) : old->min);
  auto second = LadderRun(*now, afterNow, rises ? now->min : EndOf(*now, afterNow), to);
  second.begins = rises ? ExpAniEvent::kRises : ExpAniEvent::kFalls;
  return {std::move(first), std::move(second)};
}

}  // namespace

std::vector<ExpAniEvent> LadderRuns(std::int64_t score, std::int32_t change, bool inTeam) {
  return inTeam ? RunsBetween<StdTeamSports>(score, score + change, UICommonUtil::GetTeamRank,
                                             UICommonUtil::GetNextTeamRank)
                : RunsBetween<StdSports>(score, score + change, UICommonUtil::GetRank, UICommonUtil::GetNextRank);
}

void GradeBar::LoadUI() {
  need("AddExpLabel", addExpLabel_);
  need("ExpLabel", expLabel_);
  need("CurMRLabel", curName_);
  need("NextMRLabel", nextName_);
  need("CurMilitaryRankIcon", curRankIcon_);
  need("NexMilitaryRankIcon", nextRankIcon_);
  need("Expbar", expBar_);
  need("ExpbarAdd", expBarAdd_);
  need("razi_ui_BattleResultFrame_dengjitisheng", upLevelEffect_);
  need("razi_ui_BattleResultFrame_tishengshibai", lowerLevelEffect_);
}

// The gain stays hidden until the wait is over, so its label is emptied first. With no runs,
// `finished` is called before this returns, and the widgets of the grade stay as they were.
void GradeBar::Start(std::vector<ExpAniEvent> runs, std::int64_t gain, VoidFunctionCallback finished) {
  if (state_ != EExpAniState::None) return;
  runs_ = std::move(runs);
  run_ = 0;
  gain_ = gain;
  onAniPlayFinished_ = std::move(finished);
  UpdateLabel(addExpLabel_, "");
  if (runs_.empty()) return Finish();
  Show(runs_.front());
  state_ = EExpAniState::Waits;
  left_ = kBefore;
}

// Clear comes first, so that an animation under way can't go on over the final picture. Show sets
// the start of the last run, and Fill then moves to its end, which leaves the changed part
// visible.
void GradeBar::ShowEnd(const std::vector<ExpAniEvent>& runs, std::int64_t gain) {
  Clear();
  if (runs.empty()) return;
  Show(runs.back());
  Fill(runs.back().end);
  gain_ = gain;
  ShowGain(false);
}

void GradeBar::Clear() {
  state_ = EExpAniState::None;
  onAniPlayFinished_ = {};
  UIHelper::PlayParitcle(upLevelEffect_, false);
  UIHelper::PlayParitcle(lowerLevelEffect_, false);
}

void GradeBar::Show(const ExpAniEvent& run) {
  ShowGrade(run);
  start_ = run.start;
  UpdateSprite(expBarAdd_, run.end < run.start ? "result.loss" : "result.gain");
  // Relies on start_ being set above, since Fill splits the bar there.
  Fill(run.start);
  UpdateLabel(expLabel_, run.highest ? "" : run.reached);  // the icon has its place
}
// Moves the widgets in both cases, because the same ones may have shown the highest rank before.
// The effects go with the icon they play on.
void GradeBar::ShowGrade(const ExpAniEvent& run) {
  if (curRankIcon_ && curName_) {
    constexpr engine::Vec3 kIcon{-256, 20, 0}, kName{-256, -30, 0}, kTopIcon{-60, -30, 0}, kTopName{52, -30, 0};
    curRankIcon_->Node().SetLocalPosition(run.highest ? kTopIcon : kIcon);
    curName_->Node().SetLocalPosition(run.highest ? kTopName : kName);
    for (const auto& effect : {upLevelEffect_, lowerLevelEffect_})
      if (effect) effect->SetLocalPosition(run.highest ? kTopIcon : kIcon);
  }
  UIHelper::UpdateTexture(curRankIcon_, run.grade.icon);
  UpdateLabel(curName_, run.grade.name);
  UpdateActive(nextRankIcon_, !run.next.icon.empty());
  if (!run.next.icon.empty()) UIHelper::UpdateTexture(nextRankIcon_, run.next.icon);
  UpdateLabel(nextName_, run.next.name);
}

// The part that was gained or lost has a colour of its own.
void GradeBar::Fill(float share) {
  // One bar reaches to the smaller share and the other to the larger, so the band between them is
  // the change. A start of 0.2 and a share of 0.5 give 0.2 and 0.5, and so does a loss from 0.5 to
  // 0.2; there the sprite chosen in Show makes the difference.
  fill_ = share;
  UpdateFillAmount(expBar_, std::min(start_, share));
  UpdateFillAmount(expBarAdd_, std::max(start_, share));
}

void GradeBar::ShowGain(bool rolling) {
  if (gain_ == 0) return UpdateLabel(addExpLabel_, "");
  const char* format = gain_ < 0 ? "-{0}" : "+{0}";
  const auto amount = std::uint64_t(std::abs(gain_));
  UpdateColor(addExpLabel_, UICommonUtil::Ink(gain_ < 0 ? "bad" : "accent"));
  if (rolling)
    RollingNumber::Roll(addExpLabel_, amount, format);
  else
    UpdateLabel(addExpLabel_, Format(format, amount));
}

void GradeBar::Update(float seconds) {
  switch (state_) {
    case EExpAniState::None: return;
    case EExpAniState::Waits:
      if ((left_ -= seconds) > 0) return;
      if (gain_ > 0) SoundReplace::PlayUISound("结算中经验增长");
      ShowGain(true);
      state_ = EExpAniState::BarAni;
      return;
    case EExpAniState::UpLevelAni:
      if ((left_ -= seconds) > 0) return;
      // The bar kept the end of the previous run during the effect; now it jumps to the start of
      // this one.
      Show(runs_[run_]);
      state_ = EExpAniState::BarAni;
      return;
    case EExpAniState::BarAni:
      // Covers a part of the remaining distance, so the bar slows down towards the end: a frame of
      // 0.02 s moves it by a tenth of what is left. The cap at 1 keeps a long frame from
      // overshooting.
      Fill(std::lerp(fill_, runs_[run_].end, std::min(seconds * kSpeed, 1.0f)));
      // Steps of this kind may never hit the end exactly, hence the tolerance; Next then sets the
      // exact value.
      if (std::abs(fill_ - runs_[run_].end) <= kClose) Next();
  }
}

// Advances run_ before the comparison, so the index is valid for all that follows. Grades that
// were lost pass through the same state as those that were gained, with another effect and tween.
void GradeBar::Next() {
  Fill(runs_[run_].end);
  if (++run_ == runs_.size()) return Finish();
  state_ = EExpAniState::UpLevelAni;
  left_ = kRise;
  // Changes the grade but not the bar, which follows when the effect is over.
  ShowGrade(runs_[run_]);
  const bool rises = runs_[run_].begins == ExpAniEvent::kRises;
  if (rises) SoundReplace::PlayUISound("结算中的升级小动画");
  UIHelper::PlayParitcle(rises ? upLevelEffect_ : lowerLevelEffect_, true);
  for (const auto& icon : {curRankIcon_, nextRankIcon_})
    if (icon) UICommonUtil::PlayTweenByTarget(&icon->Node(), rises ? kRiseTween : kFallTween);
}

void GradeBar::Finish() {
  state_ = EExpAniState::None;
  // The state is reset and the callback taken out of the member before the call, so that the
  // callback may start the bar again without being turned away or losing its new callback.
  std::exchange(onAniPlayFinished_, {})();
}
