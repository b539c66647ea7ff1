#pragma once

#include <string>
#include <string_view>

// Bytes as letters, for command lines and answers that hold only text.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);  // empty when it is none
