#pragma once

#include "engine/ui/label.h"
#include "engine/ui/tween_kinds.h"

#include <optional>
#include <random>

// Rolls a digit as on a mechanical counter: the old value leaves upwards, the new one enters from below. It belongs on
// the digit's label, whose own text stays empty:
//
//   label->Node().GetOrAdd<NumberElapseAni>()->PlayNumberElapseAni(seconds % 10, 42);
//
// Distances are units, times seconds.
class NumberElapseAni : public engine::Component {
public:
  static constexpr std::string_view kName = "NumberElapseAni";

  // To a new value. If it is already shown, nothing happens and there is no callback. While the number is still
  // spinning, it will settle on this one, without a callback.
  void PlayNumberElapseAni(int finishedValue, float moveDis, float intervalTime = 0.8f,
                           const VoidFunctionCallback& callback = {});
  // Through random digits to the value, for `allTime`; starts some time within `delayedTime`, so that neighbours don't
  // run alike.
  void PlayNumberEnterAni(int finishedValue, float moveDis, float intervalTime = 0.08f, float allTime = 0.7f,
                          float delayedTime = 0.3f);

  bool Spins() const { return mEnter.has_value(); }

  void OnUpdate() override;

private:
  struct Entry {
    int value = 0;
    float distance = 0, interval = 0;
    float wait = 0, left = 0;
  };
  void RollTo(int value, float moveDis, float intervalTime, const VoidFunctionCallback& callback = {});
  Ref<engine::Label> Digit(std::string_view name);
  Ref<engine::TweenPosition> Slide(const Ref<engine::Label>& digit, int value, float from, float to, float time);
  bool Rolls() const { return mRoll && mRoll->Enabled(); }
  void GoOn(float seconds);

  std::optional<int> mCurrentValue;
  Ref<engine::TweenPosition> mRoll;  // of the value that leaves
  std::optional<Entry> mEnter;
  std::minstd_rand mRandom{std::random_device()()};
};
