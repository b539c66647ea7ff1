#pragma once

#include <string>

// Adds to a list that players read: "Kestrel, Oriole", as their language separates it.
void AppendAnd(std::string& list, const std::string& one);
