#include "state/economy/giftbags/TimedBagDatas.h"
#include "widgets/jumps/QuickJump.h"

namespace {

// Notices link to a gift bag only while it is offered.
template <std::uint32_t bag> bool IsOffered() {
  const TimedBag* one = TimedBagDatas::Ins().Find(bag);
  return one && one->CanBuy();
}

}  // namespace

std::span<const QuickJump> TimedBagJumps() {
  static constexpr QuickJump kJumps[] = {{.id = QUI_TimedBag1, .isOpen = IsOffered<1>},
                                         {.id = QUI_TimedBag2, .isOpen = IsOffered<2>},
                                         {.id = QUI_TimedBag3, .isOpen = IsOffered<3>},
                                         {.id = QUI_TimedBag4, .isOpen = IsOffered<4>}};
  return kJumps;
}
