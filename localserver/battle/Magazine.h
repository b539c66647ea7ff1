#pragma once

#include <optional>

struct WeaponValues;

namespace localserver {

// The rounds of one weapon, from its shots and its driver's reports. Times are the battle's frames. Reports can be
// delayed, so it tolerates slightly more than is possible.
class Magazine {
public:
  Magazine() = default;
  explicit Magazine(const WeaponValues& weapon);
  void Fit(const WeaponValues& weapon);  // the weapon has other values now

  // One is fired: at this frame, or at a later one if they were early. Nothing: there can't be any left.
  std::optional<float> Take(float now);
  void Change(float now);                // the driver begins to reload
  void Filled(float now);                // the driver reports a full magazine
  void Returned(float now, int rounds);  // the driver reports rounds that were regained automatically
  void Add(int rounds) { left_ = left_ + rounds < size_ ? left_ + rounds : size_; }
  int Left() const { return left_ > 0 ? left_ : 0; }

private:
  bool Fill(float until);
  void Return(float until, int rounds);
  int size_ = 1, left_ = 1;
  bool fillsItself_ = false, changes_ = false;
  float reload_ = 0;  // frames for all of it, as fast as can be believed
  float tried_ = 0;   // the last reported shot, whether there was a round or not
  float spent_ = 0;  // the frame up to which its time was taken, by shots or by rounds that came: what the line held up
                     // counts once
};

}  // namespace localserver
