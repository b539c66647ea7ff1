#pragma once

#include <string_view>

// A server refuses games of a lower version. `tools/version.py raise` increases the last number, for a release whose
// server older games can't play with: they wouldn't understand its messages, or their battles would differ.
constexpr std::string_view GameVersion() { return "3.1.6"; }

// What messages, tables, maps and recorded battles were when tools/version.py was last told about them:
// content 1d70e88bde261cd0
