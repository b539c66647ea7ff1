#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Invalid sequences become U+FFFD.
inline constexpr char32_t kBadCharacter = 0xFFFD;

// The character at `position`, which moves behind it. A broken sequence reads as one `kBadCharacter`.
char32_t NextCharacter(std::string_view text, std::size_t& position);
void AppendCharacter(std::string& text, char32_t character);

bool IsUtf8(std::string_view text);

// The text with each broken sequence replaced by U+FFFD.
std::string Utf8Sanitize(std::string_view text);
