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
  return needed > 0 ? std::min(float(double(experience) / double(needed)), 1.0f) : 1.0f;
}

}  // namespace

std::vector<ExpAniEvent> MilitaryRankRuns(std::uint32_t rank, std::uint32_t experience, std::uint32_t gain) {
  std::vector<ExpAniEvent> runs;
  const StdRoleInfo* row = UICommonUtil::GetRoleInfo(rank);
  std::uint64_t from = experience, to = std::uint64_t(experience) + gain;
  while (row && runs.size() < kMostRuns) {
    const StdRoleInfo* next = UICommonUtil::GetNextRoleInfo(row->rank);
    const std::uint64_t needed = std::uint64_t(std::max<std::int64_t>(row->exp, 0));
    runs.push_back({.grade = GradeOf(row),
                    .next = GradeOf(next),
                    .start = Share(from, row->exp),
                    .end = Share(to, row->exp),
                    .begins = runs.empty() ? ExpAniEvent::kNothing : ExpAniEvent::kRises,
                    .reached = Format("{0}/{1}", std::min(to, needed), needed),
                    .highest = !next});
    if (to < needed || !next) break;
    from = 0;
    to -= needed;
    row = next;
  }
  return runs;
}

RankProgress RankBefore(RankProgress now, std::uint32_t gain) {
  while (gain > now.experience && now.rank > 1) {
    const StdRoleInfo* row = UICommonUtil::GetRoleInfo(now.rank - 1);
    if (!row) break;  // the tables have no such rank
    gain -= now.experience;
    --now.rank;
    now.experience = std::uint32_t(std::max<std::int64_t>(row->exp, 0));
  }
  now.experience -= std::min(gain, now.experience);
  return now;
}

namespace {

// The score from which the next grade counts: 50, though the row of the grade ends at 49.
template <class Row> std::int64_t EndOf(const Row& row, const Row* next) { return next ? next->min : row.max; }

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

template <class Row, class GradeOf, class Next>
std::vector<ExpAniEvent> RunsBetween(std::int64_t from, std::int64_t to, GradeOf gradeOf, Next next) {
  const Row* const old = gradeOf(std::uint32_t(std::max<std::int64_t>(from, 0)));
  const Row* const now = gradeOf(std::uint32_t(std::max<std::int64_t>(to, 0)));
  if (!old || !now) return {};
  if (old == now) return {LadderRun(*old, next(old->id), from, to)};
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
  need("AddExpLabel", mAddExpLabel);
  need("ExpLabel", mExpLabel);
  need("CurMRLabel", mCurName);
  need("NextMRLabel", mNextName);
  need("CurMilitaryRankIcon", mCurRankIcon);
  need("NexMilitaryRankIcon", mNexRankIcon);
  need("Expbar", mExpbar);
  need("ExpbarAdd", mExpbarAdd);
  need("razi_ui_BattleResultFrame_dengjitisheng", mUpLevelEffect);
  need("razi_ui_BattleResultFrame_tishengshibai", mLowerLevelEffect);
}

void GradeBar::Start(std::vector<ExpAniEvent> runs, std::int64_t gain, VoidFunctionCallback finished) {
  if (mEState != EExpAniState::None) return;
  mRuns = std::move(runs);
  mRun = 0;
  mGain = gain;
  OnAniPlayFinished = std::move(finished);
  UpdateLabel(mAddExpLabel, "");
  if (mRuns.empty()) return Finish();
  Show(mRuns.front());
  mEState = EExpAniState::Waits;
  mLeft = kBefore;
}

void GradeBar::ShowEnd(const std::vector<ExpAniEvent>& runs, std::int64_t gain) {
  Clear();
  if (runs.empty()) return;
  Show(runs.back());
  Fill(runs.back().end);
  mGain = gain;
  ShowGain(false);
}

void GradeBar::Clear() {
  mEState = EExpAniState::None;
  OnAniPlayFinished = {};
  UIHelper::PlayParitcle(mUpLevelEffect, false);
  UIHelper::PlayParitcle(mLowerLevelEffect, false);
}

void GradeBar::Show(const ExpAniEvent& run) {
  ShowGrade(run);
  mStart = run.start;
  UpdateSprite(mExpbarAdd, run.end < run.start ? "result.loss" : "result.gain");
  Fill(run.start);
  UpdateLabel(mExpLabel, run.highest ? "" : run.reached);  // the icon has its place
}
void GradeBar::ShowGrade(const ExpAniEvent& run) {
  if (mCurRankIcon && mCurName) {
    constexpr engine::Vec3 kIcon{-256, 20, 0}, kName{-256, -30, 0}, kTopIcon{-60, -30, 0}, kTopName{52, -30, 0};
    mCurRankIcon->Node().SetLocalPosition(run.highest ? kTopIcon : kIcon);
    mCurName->Node().SetLocalPosition(run.highest ? kTopName : kName);
    for (const auto& effect : {mUpLevelEffect, mLowerLevelEffect})
      if (effect) effect->SetLocalPosition(run.highest ? kTopIcon : kIcon);
  }
  UIHelper::UpdateTexture(mCurRankIcon, run.grade.icon);
  UpdateLabel(mCurName, run.grade.name);
  UpdateActive(mNexRankIcon, !run.next.icon.empty());
  if (!run.next.icon.empty()) UIHelper::UpdateTexture(mNexRankIcon, run.next.icon);
  UpdateLabel(mNextName, run.next.name);
}

// The part that was gained or lost has a colour of its own.
void GradeBar::Fill(float share) {
  mFill = share;
  UpdateFillAmount(mExpbar, std::min(mStart, share));
  UpdateFillAmount(mExpbarAdd, std::max(mStart, share));
}

void GradeBar::ShowGain(bool rolling) {
  if (mGain == 0) return UpdateLabel(mAddExpLabel, "");
  const char* format = mGain < 0 ? "-{0}" : "+{0}";
  const auto amount = std::uint64_t(std::abs(mGain));
  UpdateColor(mAddExpLabel, UICommonUtil::Ink(mGain < 0 ? "bad" : "accent"));
  if (rolling)
    RollingNumber::Roll(mAddExpLabel, amount, format);
  else
    UpdateLabel(mAddExpLabel, Format(format, amount));
}

void GradeBar::Update(float seconds) {
  switch (mEState) {
    case EExpAniState::None: return;
    case EExpAniState::Waits:
      if ((mLeft -= seconds) > 0) return;
      if (mGain > 0) SoundReplace::PlayUISound("结算中经验增长");
      ShowGain(true);
      mEState = EExpAniState::BarAni;
      return;
    case EExpAniState::UpLevelAni:
      if ((mLeft -= seconds) > 0) return;
      Show(mRuns[mRun]);
      mEState = EExpAniState::BarAni;
      return;
    case EExpAniState::BarAni:
      Fill(std::lerp(mFill, mRuns[mRun].end, std::min(seconds * kSpeed, 1.0f)));
      if (std::abs(mFill - mRuns[mRun].end) <= kClose) Next();
  }
}

void GradeBar::Next() {
  Fill(mRuns[mRun].end);
  if (++mRun == mRuns.size()) return Finish();
  mEState = EExpAniState::UpLevelAni;
  mLeft = kRise;
  ShowGrade(mRuns[mRun]);
  const bool rises = mRuns[mRun].begins == ExpAniEvent::kRises;
  if (rises) SoundReplace::PlayUISound("结算中的升级小动画");
  UIHelper::PlayParitcle(rises ? mUpLevelEffect : mLowerLevelEffect, true);
  for (const auto& icon : {mCurRankIcon, mNexRankIcon})
    if (icon) UICommonUtil::PlayTweenByTarget(&icon->Node(), rises ? kRiseTween : kFallTween);
}

void GradeBar::Finish() {
  mEState = EExpAniState::None;
  std::exchange(OnAniPlayFinished, {})();
}
