#pragma once

#include <string_view>

struct StdTaskComplete;

// What a condition asks for, as a text id: "Destroy vehicles". How many of them is shown beside it.
std::string_view TaskTextOf(const StdTaskComplete& condition);
