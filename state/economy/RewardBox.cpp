/*
 * Derives a box's state from the bar's progress and the claimed flag.
 */
#include "state/economy/RewardBox.h"

#include <algorithm>

using State = CarnivalActiveBoxState;

// With needs of 100, a progress of 99 gives E_Close, even if claimed; from 100 on, the flag
// decides.
State RewardBox::StateOf(const RewardBox& box, std::int64_t progress) {
  return progress < box.needs ? State::E_Close : box.claimed ? State::E_Opend : State::E_Open;
}

bool RewardBox::Waits(const std::vector<RewardBox>& boxes, std::int64_t progress) {
  return std::ranges::any_of(boxes, [=](const RewardBox& box) { return StateOf(box, progress) == State::E_Open; });
}
