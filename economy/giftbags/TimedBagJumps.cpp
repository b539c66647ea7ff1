#include "state/economy/giftbags/TimedBagDatas.h"
#include "ui/ScreenType.h"
#include "widgets/jumps/QuickJump.h"

class TimedBagUILogic;

// A jump may name a gift bag of the hall. If that one isn't offered, the player sees the others.
std::span<const QuickJump> TimedBagJumps() {
  static constexpr QuickJump kJumps[] = {{.isOpen = [] { return !TimedBagDatas::Ins().ToBuy(BagPlace::Hall).empty(); },
                                          .screen = kScreenType<TimedBagUILogic>.name}};
  return kJumps;
}
