#include "battle/results/GradeBar.h"

#include "base/Format.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_ranking.h"
#include "ui/Effects.h"
#include "ui/RollingNumber.h"
#include "ui/TweenPlayback.h"
#include "ui/UISoundPlayer.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Players.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float kBefore = 2, kRise = 1.2f;    // s until it moves; that a new grade takes
constexpr float kSpeed = 5, kClose = 0.002f;  // share of the rest a second; of the bar, that counts as there
constexpr std::size_t kMostRuns = 3;

ExpAniEvent::Grade GradeOf(const StdRoleInfo* row) {
  if (!row) return {};
  return {GamePathHelper::GetMilitaryIcon(row->iconname), Format("lv.{0}\n{1}", row->rank, L(row->rankname))};
}

// A rank that needs nothing is full.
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
                    .rises = !runs.empty(),
                    .reached = Format("{0}/{1}", std::min(to, needed), needed)});
    if (to < needed || !next) break;
    from = 0;
    to -= needed;
    row = next;
  }
  return runs;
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
}

void GradeBar::Start(std::vector<ExpAniEvent> runs, std::uint32_t gain, VoidFunctionCallback finished) {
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

void GradeBar::ShowEnd(const std::vector<ExpAniEvent>& runs, std::uint32_t gain) {
  Clear();
  if (runs.empty()) return;
  Show(runs.back());
  Fill(runs.back().end);
  UpdateLabel(mAddExpLabel, Format("+{0}", gain));
}

void GradeBar::Clear() {
  mEState = EExpAniState::None;
  OnAniPlayFinished = {};
  UIHelper::PlayParitcle(mUpLevelEffect, false);
}

void GradeBar::Show(const ExpAniEvent& run) {
  ShowGrade(run);
  UpdateFillAmount(mExpbar, run.start);  // what he had stays to be seen beside what comes
  Fill(run.start);
  UpdateLabel(mExpLabel, run.reached);
}
void GradeBar::ShowGrade(const ExpAniEvent& run) {
  UIHelper::UpdateTexture(mCurRankIcon, run.grade.icon);
  UpdateLabel(mCurName, run.grade.name);
  UpdateActive(mNexRankIcon, !run.next.icon.empty());
  if (!run.next.icon.empty()) UIHelper::UpdateTexture(mNexRankIcon, run.next.icon);
  UpdateLabel(mNextName, run.next.name);
}
void GradeBar::Fill(float share) { UpdateFillAmount(mExpbarAdd, mFill = share); }

void GradeBar::Update(float seconds) {
  switch (mEState) {
    case EExpAniState::None: return;
    case EExpAniState::Waits:
      if ((mLeft -= seconds) > 0) return;
      if (mGain) SoundReplace::PlayUISound("结算中经验增长");
      RollingNumber::Roll(mAddExpLabel, mGain, "+{0}");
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
  SoundReplace::PlayUISound("结算中的升级小动画");
  UIHelper::PlayParitcle(mUpLevelEffect, true);
  for (const auto& icon : {mCurRankIcon, mNexRankIcon})
    if (icon) UICommonUtil::PlayTweenByTarget(&icon->Node(), 1, true, {}, false, true);
}

void GradeBar::Finish() {
  mEState = EExpAniState::None;
  std::exchange(OnAniPlayFinished, {})();
}
