#pragma once

#include <string>
#include <string_view>

// Chat lines are shown with colours and links that the game writes. What a player types must not look like them.
namespace BBCodeHelper {

std::string Format(std::string_view text);  // without any mark-up and line breaks

}  // namespace BBCodeHelper
