#pragma once

#include <optional>

struct WeaponValues;

namespace localserver {

// The rounds of one weapon, as far as its shots and its driver's reports tell. Times are the battle's frames. Lines
// hold reports up, so it believes a little more than what can be.
class Magazine {
public:
  Magazine() = default;
  explicit Magazine(const WeaponValues& weapon);
  void Fit(const WeaponValues& weapon);  // the weapon has other values now

  // One is fired: at this frame, or at a later one if they were early. Nothing: there can't be any left.
  std::optional<float> Take(float now);
  void Change(float now);                // the driver begins to change it
  void Filled(float now);                // it is full again, they say
  void Returned(float now, int rounds);  // so many came back by themselves, they say
  void Add(int rounds) { left_ = left_ + rounds < size_ ? left_ + rounds : size_; }
  int Left() const { return left_ > 0 ? left_ : 0; }

private:
  bool Fill(float until);
  void Return(float until, int rounds);
  int size_ = 1, left_ = 1;
  bool fillsItself_ = false, changes_ = false;
  float reload_ = 0;  // frames for all of it, as fast as can be believed
  float tried_ = 0;   // the last shot that they told, whether they had a round or not
  float spent_ = 0;  // the frame up to which its time was taken, by shots or by rounds that came: what the line held up
                     // counts once
};

}  // namespace localserver
