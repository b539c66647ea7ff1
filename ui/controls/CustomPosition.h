#pragma once

#include "engine/math/types.h"
#include "engine/node.h"

#include <optional>
#include <string_view>

// Players can move and resize the controls of a battle. Each control has its own setting, such as "C_Joystick": x and y
// as shares of the screen, then the scale, joined by "-".
namespace UICommonUtil {

struct CustomPos {
  engine::Vec2 position;  // pixels from the bottom left
  float scale = 1;
};
std::optional<CustomPos> GetCustomFuncScreenPos(std::string_view Type);  // nothing when they left it where it was
void SetCustomFunScreenPos(const Ref<engine::Node>& Tran, engine::Vec2 Position);
void PlaceCustom(const Ref<engine::Node>& Control, std::string_view Type);  // applies the player's setting

}  // namespace UICommonUtil
