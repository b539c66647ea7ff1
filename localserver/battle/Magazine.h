#pragma once

#include <optional>

struct WeaponValues;

namespace localserver {

// Share of a reload that must have passed. It is only for rounding: a modified game would always use the rest.
inline constexpr float kReloaded = 0.97f;

// The rounds of one weapon, calculated from its shots and its driver's reports. Times are frames of the battle. Since
// reports can be delayed, it tolerates slightly more than is possible.
class Magazine {
public:
  Magazine() = default;
  explicit Magazine(const WeaponValues& weapon);
  void Fit(const WeaponValues& weapon);  // applies changed values of the weapon

  // Fires a round between these two frames, as early as possible, and returns when. Nothing: the magazine must be
  // empty. `reports`: players' games report returned rounds and changed ammunition, those that drive for the computer
  // don't.
  std::optional<float> Take(float since, float now, bool reports);
  void Filled(float now);                // the driver reports a full magazine
  void Returned(float now, int rounds);  // the driver reports rounds that were regained automatically
  // Regains what the driver couldn't report while they were away. Returns the frames since the last shot or reload.
  float Rest(float now);
  void Shorten(float frames) { spent_ -= frames; }  // an ability skips this part of the reload
  void Add(int rounds) { left_ = left_ + rounds < size_ ? left_ + rounds : size_; }
  int Left() const { return left_ > 0 ? left_ : 0; }
  bool Full() const { return left_ == size_; }

private:
  bool Fill(float until);
  void Return(float until, int rounds);
  int size_ = 1, left_ = 1;
  bool fillsItself_ = false;
  float reload_ = 0;  // frames for a full magazine, with the tolerance
  float tried_ = 0;   // frame of the last reported shot, even if it was refused
  float spent_ = 0;   // frame up to which the reload time has been used, so that each delay is tolerated only once
};

}  // namespace localserver
