#include "localserver/battle/Magazine.h"

#include "localserver/battle/Battle.h"
#include "rules/battle/WeaponValues.h"

#include <algorithm>
#include <utility>

namespace localserver {

namespace {
constexpr float kHolds = 6;  // frames without a shot after which the weapon isn't firing any more
constexpr int kLate = 8;     // rounds that may be fired before their return is reported
constexpr float kLine = 10;  // frames by which the connection may delay a report
}  // namespace

Magazine::Magazine(const WeaponValues& weapon) {
  Fit(weapon);
  left_ = size_;
}

void Magazine::Fit(const WeaponValues& weapon) {
  size_ = std::max(1, weapon.BulletCount);
  left_ = std::min(left_, size_);
  fillsItself_ = weapon.AutoReloadBullet;
  reload_ = weapon.CachedTotolReloadCD * kReloaded * Battle::kFramesPerSecond;
}

// A complete reload takes its whole time, in which nothing is fired.
bool Magazine::Fill(float until) {
  if (spent_ + reload_ > until) return false;
  left_ = size_;
  spent_ += reload_;
  return true;
}

std::optional<float> Magazine::Take(float since, float now, bool reports) {
  if (size_ == 1) {  // the pause between two shots is limit enough
    left_ = 0;
    return spent_ = since;
  }
  const bool held = now - std::exchange(tried_, now) > kHolds;
  if (fillsItself_ && held) Return(now, size_);
  if (!fillsItself_) Fill(left_ == 0 ? now + kLine : reports ? since : now);
  if (left_ <= (fillsItself_ ? -kLate : 0)) return {};
  --left_;
  spent_ = std::max(spent_, since);
  return fillsItself_ ? since : spent_;
}

void Magazine::Filled(float now) { Fill(now + kLine); }

void Magazine::Returned(float now, int rounds) { Return(now + kLine, rounds); }

float Magazine::Rest(float now) {
  if (fillsItself_)
    Return(now, size_);
  else
    Fill(now);
  return std::max(0.f, now - spent_);
}

// Rounds return one by one while the weapon isn't firing.
void Magazine::Return(float until, int rounds) {
  if (!fillsItself_ || reload_ <= 0) return;
  const float each = reload_ / float(size_);
  const int most = std::min(size_ - left_, int(std::max(0.f, until - spent_) / each)),
            back = std::clamp(rounds, 0, most);
  left_ += back;
  spent_ += float(back) * each;
}

}  // namespace localserver
