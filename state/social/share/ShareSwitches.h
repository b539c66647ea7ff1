#pragma once

#include "base/Number.h"
#include "state/lobby/CustomParams.h"

// The server may switch the club's page and the microblog off: 1 is on. With other numbers than 0, players can still
// share in other ways.
namespace ShareManager {

inline int SwitchOf(std::uint32_t param) {
  const auto* texts = CustomParams::Ins().Find(param);
  return !texts || texts->empty() ? 1 : ReadNumber<int>(texts->front()).value_or(0);
}
inline bool GetMomentOnOff() { return SwitchOf(8) == 1; }
inline bool GetSinaOnOff() { return SwitchOf(9) == 1; }
inline bool GetTotalOnOff() { return SwitchOf(8) || SwitchOf(9); }

}  // namespace ShareManager
