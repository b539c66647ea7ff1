#pragma once

#include "base/Callback.h"

#include <array>
#include <cstdint>

// A set of state numbers of one owner. Its words serve different numbers: the first holds lock values of actions in
// flight, or control events in force; the third holds gears. A number names bit n mod 64; bit 0 of a word is never set.
class FrameActorState {
public:
  static constexpr int STATE_LENGTH = 3, ELE_BYTE_LEN = 64, MAX_ASD_VALUE = STATE_LENGTH * ELE_BYTE_LEN;

  // With `hiCount` ≥ 0 the number has two parts: all but the lowest 32 - hiCount bits go to the third word.
  void SetActorState(int asd, bool b, int hiCount);
  void SetActorStateSingle(int asd, bool b, int index);

  bool IsActorHaveState(int asd) const { return IsActorHaveStateSingle(asd, 0); }
  bool IsActorHaveStateSingle(int asd, int index) const;
  bool IsActorHaveStateMul(int asd, int hiCount) const;  // both parts

  static int GetIndex(int asd);  // the word of a number, -1 when it has none
  static std::uint32_t GetCoverValue(int hiCount);

  // Called with the number and its new state right before a bit changes.
  Callback<void(int st, bool bChange)> mChangeCallback;

  const std::array<std::uint64_t, STATE_LENGTH>& GetStateRecord() const { return mStateRecord; }

  // ---- Nothing in the game calls what follows.
  bool IsStateClear() const { return mStateRecord == Words{}; }

private:
  using Words = std::array<std::uint64_t, STATE_LENGTH>;
  Words mStateRecord{};
};
