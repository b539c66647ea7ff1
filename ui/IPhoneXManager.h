#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <string_view>

// Phones with a camera hole or round corners: widgets at the left or right edge move 60 units inwards on the side of
// the hole. Docked widgets do so by themselves (engine::SafeArea).
// Nothing in the game uses this.
namespace IPhoneXManager {

enum class E_Orientation : std::int32_t { Left, Right, None };  // side of the hole

inline void Init() {}
bool IsIPhoneX();  // asks the platform once a run
inline bool IsBezelLessScreen() { return IsIPhoneX(); }
E_Orientation GetRotateOrientation();

// The platform sends "0" for left and "1" for right; anything else is ignored. The callback runs after a change.
void OnChangeRotate(std::string_view text, const VoidFunctionCallback& callback);

}  // namespace IPhoneXManager
