#pragma once

#include <string_view>

// "3.0.638": the last number increases with each change of messages, tables or battles (tools/version.py). Without the
// project's history it is "3.0". A server refuses older games, whose battles would differ.
std::string_view GameVersion();
