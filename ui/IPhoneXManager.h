#pragma once

#include "base/Callback.h"

#include <cstdint>
#include <string_view>

// Screens with a camera hole or round corners: what stands at their left or right edge moves 60 units inwards on the
// side where the hole is. Docked widgets do so by themselves (engine::SafeArea).
namespace IPhoneXManager {

enum class E_Orientation : std::int32_t { Left, Right, None };  // side of the hole

inline void Init() {}
bool IsIPhoneX();  // asks the platform once a run
inline bool IsBezelLessScreen() { return IsIPhoneX(); }
E_Orientation GetRotateOrientation();

// The platform says "0" for left and "1" for right; anything else is ignored. The callback runs after a change.
void OnChangeRotate(std::string_view text, const VoidFunctionCallback& callback);

}  // namespace IPhoneXManager
