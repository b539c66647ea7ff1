#pragma once

struct WeaponValues;

namespace localserver {

// The rounds of one weapon, as far as its shots and its driver's reports tell. Times are the battle's frames. Lines hold
// reports up, so it believes a little more than what can be.
class Magazine {
public:
  Magazine() = default;
  explicit Magazine(const WeaponValues& weapon);
  void Fit(const WeaponValues& weapon);  // the weapon has other values now

  bool Take(int now);              // one is fired; false: there can't be any left
  void Change(int now);            // the driver begins to change it
  void Filled(int now);            // it is full again, he says
  void Returned(int now, int rounds);  // so many came back by themselves, he says
  int Left() const { return left_ > 0 ? left_ : 0; }

private:
  bool CanBeFull(int now) const;
  void Return(int now, int rounds, int late);
  int size_ = 1, left_ = 1;
  bool fillsItself_ = false;
  float reload_ = 0;      // frames for all of it, as fast as can be believed
  int last_ = 0;          // the last shot
  int tried_ = 0;         // the last one that he told, whether he had a round or not
  int changes_ = -1;      // since when he changes it; -1: he doesn't
  int counted_ = 0;       // up to when rounds that came back were counted
};

}  // namespace localserver
