#pragma once

#include <string>
#include <string_view>

// What players may call themselves. The server checks it again.
namespace PlayerNames {

std::string Problem(std::string_view name);  // the id of the text that explains why it is refused; empty if it is valid
std::string LengthLimit();                   // "up to 14 letters"

}  // namespace PlayerNames
