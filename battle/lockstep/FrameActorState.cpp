/*
 * Keeps state numbers as bits in three words. SetActorState splits a number into a low and a high
 * part, and SetActorStateSingle flips the bit of each after telling the callback.
 */
#include "battle/lockstep/FrameActorState.h"

#include <algorithm>

int FrameActorState::GetIndex(int asd) {
  const int index = asd / ELE_BYTE_LEN;
  return index >= 0 && index < STATE_LENGTH ? index : -1;
}

std::uint32_t FrameActorState::GetCoverValue(int hiCount) {
  // Shifted in 64 bits, because a count of 32 would be undefined in 32. For hiCount 16 the mask is
  // 0xFFFF.
  return std::uint32_t((std::uint64_t(1) << std::clamp(32 - hiCount, 0, 32)) - 1);
}

void FrameActorState::SetActorStateSingle(int asd, bool b, int index) {
  // Multiples of 64 are refused, so an order without a gear leaves the third word alone.
  if (asd < 0 || asd % ELE_BYTE_LEN == 0 || index < 0 || index >= STATE_LENGTH) return;
  asd %= ELE_BYTE_LEN;
  if (IsActorHaveStateSingle(asd, index) == b) return;
  mChangeCallback(asd, b);
  // Flipping is enough, since the bit is known to differ from `b`.
  mStateRecord[std::size_t(index)] ^= std::uint64_t(1) << asd;
}

void FrameActorState::SetActorState(int asd, bool b, int hiCount) {
  if (asd < 0) return;
  if (hiCount < 0) return SetActorStateSingle(asd, b, 0);
  const std::uint32_t cover = GetCoverValue(hiCount), all = std::uint32_t(asd);
  // With hiCount 16, 0x20001 sets bit 1 of the first word and bit 2 of the third.
  const int low = int(all & cover);
  SetActorStateSingle(low, b, GetIndex(low));
  SetActorStateSingle(int(std::uint64_t(all & ~cover) >> hiCount), b, 2);
}

bool FrameActorState::IsActorHaveStateSingle(int asd, int index) const {
  if (asd < 0 || index < 0 || index >= STATE_LENGTH) return false;
  return mStateRecord[std::size_t(index)] >> (asd % ELE_BYTE_LEN) & 1;
}

bool FrameActorState::IsActorHaveStateMul(int asd, int hiCount) const {
  if (asd < 0) return false;
  if (hiCount < 0) return IsActorHaveState(asd);
  const std::uint32_t cover = GetCoverValue(hiCount), all = std::uint32_t(asd);
  return IsActorHaveStateSingle(int(all & cover), 0) &&
         IsActorHaveStateSingle(int(std::uint64_t(all & ~cover) >> hiCount), 2);
}
