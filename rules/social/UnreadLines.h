#pragma once

#include <cstdint>

// The player's setting (PROTO_SETTING) with the first line of a chat channel that has arrived, but that they haven't
// read; 0: none. The server sends the lines from there again after the next login.
constexpr std::uint32_t UnreadSetting(std::uint32_t channel) { return 16 + channel; }
