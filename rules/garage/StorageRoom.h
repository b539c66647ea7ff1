#pragma once

#include <cstdint>

// How many weapons the storage has room for, and how many advance parts. What comes when it is full waits in the mail.
inline constexpr std::int64_t kMostStored = 1000;
