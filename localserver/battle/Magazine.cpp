#include "localserver/battle/Magazine.h"

#include "battle/rules/WeaponValues.h"
#include "localserver/battle/Battle.h"

#include <algorithm>
#include <utility>

namespace localserver {

namespace {
constexpr float kFast = 0.8f;  // share of a reload that must have passed
constexpr int kHolds = 6;      // frames without a shot from which on he holds his fire
constexpr int kLate = 8;       // rounds that may be fired before the report of those that came back is here
}  // namespace

Magazine::Magazine(const WeaponValues& weapon) {
  Fit(weapon);
  left_ = size_;
}

void Magazine::Fit(const WeaponValues& weapon) {
  size_ = std::max(1, weapon.BulletCount);
  left_ = std::min(left_, size_);
  fillsItself_ = weapon.AutoReloadBullet;
  reload_ = weapon.CachedTotolReloadCD * kFast * Battle::kFramesPerSecond;
}

// A new one takes its whole time, in which nothing was fired.
bool Magazine::CanBeFull(int now) const {
  const int began = changes_ >= 0 ? changes_ : last_;
  return float(now - began) >= reload_ - Battle::kFramesPerSecond;
}

bool Magazine::Take(int now) {
  if (size_ == 1) return true;  // its pause between two shots says all
  // Of what comes back or is changed only players' games tell, not those that drive for the computer.
  const bool held = now - std::exchange(tried_, now) > kHolds;
  if (fillsItself_ && held) Return(now, size_, 0);
  if (!fillsItself_ && CanBeFull(now)) left_ = size_;
  if (left_ <= (fillsItself_ ? -kLate : 0)) return false;
  --left_;
  last_ = now;
  changes_ = -1;
  return true;
}

void Magazine::Change(int now) {
  if (changes_ < 0) changes_ = now;
}

void Magazine::Filled(int now) {
  if (!CanBeFull(now)) return;
  left_ = size_;
  changes_ = -1;
  counted_ = now;
}

void Magazine::Returned(int now, int rounds) { Return(now, rounds, Battle::kFramesPerSecond); }

// One by one, since he holds his fire. `late`: frames that his report may have taken.
void Magazine::Return(int now, int rounds, int late) {
  if (!fillsItself_ || reload_ <= 0) return;
  const int most = int(float(now - std::max(counted_, last_) + late) * float(size_) / reload_);
  left_ = std::min(size_, left_ + std::clamp(rounds, 0, std::max(0, most)));
  counted_ = now;
}

}  // namespace localserver
