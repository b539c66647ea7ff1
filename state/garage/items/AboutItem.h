#pragma once

#include <string>

struct StdItem;

// The item's description. That of a paint names the vehicles or the weapon that it is made for.
std::string AboutItem(const StdItem& item);
