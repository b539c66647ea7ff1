#pragma once

#include <string>
#include <string_view>

// Texts in query strings and form bodies.
namespace UrlHelper {

// Letters, digits and !()*-._ stay, a space becomes "+", every other byte of the UTF-8 text "%" and two digits.
std::string UrlEncode(std::string_view text);

// ---- Nothing in the game calls what follows.
// The reverse; also supports "%uXXXX". Invalid sequences stay as they are.
std::string UrlDecode(std::string_view text);

}  // namespace UrlHelper
