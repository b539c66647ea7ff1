#include "localserver/battle/Magazine.h"

#include "battle/rules/WeaponValues.h"
#include "localserver/battle/Battle.h"

#include <algorithm>

namespace localserver {

namespace {
constexpr float kFast = 0.8f;  // share of a reload that must have passed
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

bool Magazine::CanBeFull(int now) const {
  const bool since = fillsItself_ || left_ <= 0;  // an empty one is changed at once
  const int began = changes_ >= 0 ? changes_ : since ? last_ : now;
  return float(now - began) >= reload_ - Battle::kFramesPerSecond;
}

bool Magazine::Take(int now) {
  if (size_ == 1) return true;  // its pause between two shots says all
  if (left_ <= (fillsItself_ ? -kLate : 0) && CanBeFull(now)) left_ = size_;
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

void Magazine::Returned(int now, int rounds) {
  if (!fillsItself_ || reload_ <= 0) return;
  const int most = int(float(now - counted_ + Battle::kFramesPerSecond) * float(size_) / reload_);
  left_ = std::min(size_, left_ + std::clamp(rounds, 0, most));
  counted_ = now;
}

}  // namespace localserver
