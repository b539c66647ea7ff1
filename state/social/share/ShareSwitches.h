#pragma once

#include "base/Number.h"
#include "state/lobby/CustomParams.h"

// The server may switch the club's page and the microblog off.
namespace ShareManager {

inline bool IsOn(std::uint32_t param) {
  const auto* texts = CustomParams::Ins().Find(param);
  return !texts || texts->empty() || ReadNumber<int>(texts->front()).value_or(0) != 0;
}
inline bool GetMomentOnOff() { return IsOn(8); }
inline bool GetSinaOnOff() { return IsOn(9); }
inline bool GetTotalOnOff() { return GetMomentOnOff() || GetSinaOnOff(); }  // at least one kind is enabled

}  // namespace ShareManager
