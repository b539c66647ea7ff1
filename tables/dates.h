#pragma once

#include <ctime>
#include <optional>
#include <string_view>

// "2024-01-31 18:00:00", in no particular time zone. Other publishers write "2024/1/31 18:00" or "2024-01-31". Nothing
// for any other text, or a date that doesn't exist.
std::optional<std::tm> ReadCalendarDate(std::string_view text);
