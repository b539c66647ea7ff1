#pragma once

#include <string>
#include <string_view>

// Lengths, masks and hashes of the game count UTF-16 units. Broken sequences and lone surrogates become U+FFFD.
std::u16string Utf16(std::string_view utf8);
std::string Utf8(std::u16string_view utf16);
